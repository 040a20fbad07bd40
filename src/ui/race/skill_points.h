// Points for what the player dares: the streak while it runs, then what it brought.
#pragma once

#include "engine/uikit/canvas.h"
#include "engine/uikit/localisation/keys.h"
#include "engine/uikit/widgets/animated_value_text.h"

namespace torvex::game {

class CarController;

class CarSkillActionTrackingHUD : public Component {
    REGISTERED(CarSkillActionTrackingHUD)
public:
    void Init();  // for a new race
    void OnCreate() override { m_parentCanvas = FindInParents<Canvas>(Inactive::Too); }
    void OnUpdate() override;

    bool ShowTrackPanels = false;  // said by the race display in each frame of the race

    // One frame: the points of the running streak, 0 for none, and the action that has just scored, or None.
    void Follow(int streak, float multiplier, LocalisationKeys action);

private:
    void EndStreak();

    Ref<Node> m_scoreStreakPanel, m_totalPointsPanel;
    Ref<VantorAnimatedValueText> m_scoreStreakText;
    Ref<Label> m_multiplierText, m_descriptionText, m_totalScoreText;
    float m_scoreStreakExtraShowTime = 1, m_totalShowTime = 2;  // seconds after the end of a streak

    Ref<Canvas> m_parentCanvas;
    Ref<CarController> m_car;  // whose points count; none in the very first race
    float m_currentScoreStreakExtraShowTime = 0, m_currentTotalShowTime = 0;  // since then
    int m_lastScoreStreak = 0, m_lastTotalScore = 0;
    float m_lastMultiplier = 1;
    LocalisationKeys m_lastAction = LocalisationKeys::None;
};

}  // namespace torvex::game
