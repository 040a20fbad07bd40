// The time that is left of a club season. Its plate takes another colour on the last day.
#pragma once

#include "engine/uikit/label.h"
#include "game/data/wire/clubs.h"

namespace torvex::game {

class ClubSeasonTimer : public Component {
    REGISTERED(ClubSeasonTimer)
public:
    // Hidden before the season. The callback runs once if the season ends while it is shown.
    void Show(const Shared<ClubSeason>& season, std::function<void()> onEnded = nullptr);
    void StopUpdating() { Stop(m_timerRoutine); }

private:
    Routine Update(Shared<ClubSeason> season, std::function<void()> onEnded);

    Ref<Label> m_seasonTimerText;
    Ref<Graphic> m_seasonTimerBacking;
    Colour m_seasonTimerBackingDefaultColour, m_seasonTimerBackingFinishingColour;
    RoutineHandle m_timerRoutine;
};

}  // namespace torvex::game
