// A new player's first races have places where boosting and drifting are explained, each once in a race.
#pragma once

#include "ui/race/driving_controls.h"

namespace torvex::game {

class RaceController;

struct HUDLessons {
    void SetupLessons() { m_shownBoostTutorial = m_shownDriftingTutorial = false; }
    void ShowBoostLesson(const RaceController& race);
    void ShowDriftLesson(const RaceController& race, const Ref<SteeringButton>& steering);

private:
    bool m_shownBoostTutorial = false, m_shownDriftingTutorial = false;
};

}  // namespace torvex::game
