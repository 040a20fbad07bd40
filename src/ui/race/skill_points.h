// Points for what the player dares: the streak while it runs, then what it brought.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/localisation/keys.h"

namespace torvex::game {

class CarSkillActionTrackingHUD : public Component {
    REGISTERED(CarSkillActionTrackingHUD)
public:
    void Init();  // for a new race
    void OnUpdate() override;

    bool ShowTrackPanels = false;  // said by the race display in each frame of the race

    // One frame: the points of the running streak, 0 for none, and the action that has just scored, or None.
    void Follow(int streak, int multiplier, LocalisationKeys action);

private:
    void EndStreak();

    Ref<Node> m_scoreStreakPanel, m_totalPointsPanel;
    Ref<Label> m_scoreStreakText, m_multiplierText, m_descriptionText, m_totalScoreText;
    float m_scoreStreakExtraShowTime = 1, m_totalShowTime = 2;  // seconds after the end of a streak

    float m_currentScoreStreakExtraShowTime = 0, m_currentTotalShowTime = 0;  // since then
    int m_lastScoreStreak = 0, m_lastMultiplier = 1, m_lastTotalScore = 0;
};

}  // namespace torvex::game
