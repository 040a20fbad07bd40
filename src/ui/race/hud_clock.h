// The clock of a race, its laps and their times, and the banner between two laps.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/screens/animated_ui.h"
#include "ui/race/lap_timer.h"

namespace torvex::game {

class RaceController;

struct HUDClock {
    static constexpr float kCloseToTimeoutDuration = 10;  // seconds left when the clock changes its colour

    // "01:24:318": minutes, seconds and milliseconds; hours are left out.
    static std::string& BuildDurationString(std::string& text, Duration time);

    void SetupClock(const RaceController& race);
    void StartClock(const RaceController& race);
    void UpdateLaps(const RaceController& race);
    void UpdateLapTimes(const RaceController& race);
    void UpdateDuration(const RaceController& race, bool hasStarted);

    // The last seconds tick. A pause silences them until it ends.
    void SilenceTicking() const;
    void ResumeTicking() const;
    void StopTicking();

    void ShowLapComplete(int32_t lapsDriven);
    void OnShowCheckpointMissed() const;

    // ---- set in the template
    Ref<Node> m_lapPanel, m_lapTimesContainer;
    Ref<Label> m_lap, m_lapTotal;
    std::vector<Ref<LapTimer>> m_lapTimerArray;
    Ref<Node> m_timerPanel;
    Ref<Label> m_defaultTimerLabel, m_timeoutTimerLabel;  // the second ones are a smash race's
    Ref<Image> m_defaultTimerIcon, m_timeoutTimerIcon;
    Colour m_defaultTimerColor = Colour::kWhite, m_timeoutTimerColor = Colour::kWhite;
    Ref<Label> m_lapCompleteText, m_checkpointMissedText;
    Ref<VantorAnimatedUI> m_lapCompleteAnimator, m_checkPointMissedAnimator;

private:
    void ShowLapIndicators(bool areShown);

    bool m_showLapIndicators = false;
    int m_lastLap = 0;  // as it is shown, also over a restart
    bool m_startedClockTickingLoop = false;
    std::string m_durationStringBuilder;
};

}  // namespace torvex::game
