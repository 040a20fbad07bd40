// The player's place, whom or what the race asks to beat, and how far that is done.
#pragma once

#include "engine/animation/animator.h"
#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/races/race_database.h"

namespace torvex::game {

class RaceController;

struct HUDGoal {
    // Whole metres and places, and tenths of a second in the air: more can't be read on the way.
    static float ReadableProgress(RaceEventWinConditionType goal, float done);

    void SetupGoal(const RaceController& race, bool isExplained);  // not to a new player
    void StartGoal(const RaceController& race);
    void UpdatePosition(const RaceController& race, bool isRacing);
    void UpdateWinConditionProgress(const RaceController& race);
    void UpdateObjectiveIcons(const RaceController& race);
    void TranslateGoal(const RaceController& race);
    bool HasRival(const RaceController& race) const;  // somebody to beat, and the player knows it

    // ---- set in the template
    Ref<Node> m_posPanel;
    Ref<Label> m_pos, m_posTotal, m_posLabel;
    Ref<Image> m_posBackground;
    Ref<Animator> m_posAnimator;
    Ref<Node> m_objectivePanel;
    Ref<Label> m_objectiveLabel;
    Ref<Animator> m_objectiveAnimator;
    Ref<Node> m_winConditionPanel;
    Ref<Label> m_winConditionProgressText;
    Ref<Image> m_winConditionProgressBar;

private:
    void ShowPosition(bool isShown);
    void ShowObjectiveMet(bool isMet);
    void SetObjectiveText(const RaceController& race);

    bool m_showObjectiveIndicators = false;
    bool m_objectiveAccomplished = false;
    int m_lastPos = 0;                    // as it is shown, also over a restart
    std::optional<float> m_lastProgress;  // towards the goal
};

}  // namespace torvex::game
