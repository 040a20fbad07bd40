/*
 * Shows a race's lap counter, lap times and running clock, and triggers the banners for a finished
 * lap and a missed checkpoint. SetupClock hides the panels and decides whether laps are shown at
 * all; StartClock relies on that decision when it reveals them. The update methods then read the
 * race and the player's car afresh on each call. One flag remembers that the ticking sound has
 * begun, which lets a pause silence it and resume it later.
 */
#include "ui/race/hud_clock.h"

#include "engine/uikit/localisation/texts.h"
#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

constexpr char kDurationSeparator = ':';
constexpr const char* kLapTotalFormatString = "/{0}";

// One that is hidden would keep the trigger for the next race.
void ShowBanner(const Ref<VantorAnimatedUI>& banner, const char* trigger) {
    if (banner && banner->GetNode()->IsActive()) banner->SetTrigger(trigger);
}

}  // namespace

void HUDClock::SetupClock(const RaceController& race) {
    m_showLapIndicators = race.TotalLapCount() > 1;
    StopTicking();
    SetActive(m_timerPanel, false);
    ShowLapIndicators(false);
}

void HUDClock::StartClock(const RaceController& race) {
    SetText(m_lapTotal, Format(kLapTotalFormatString, race.TotalLapCount()));
    ShowLapIndicators(m_showLapIndicators);
    SetActive(m_timerPanel, true);
    // UpdateDuration picks its label and icon by the same test, so the pair shown here is the pair
    // it writes to.
    const bool isSmashRace = race.IsSmashRace();
    SetActive(m_defaultTimerLabel, !isSmashRace);
    SetActive(m_defaultTimerIcon, !isSmashRace);
    SetActive(m_timeoutTimerLabel, isSmashRace);
    SetActive(m_timeoutTimerIcon, isSmashRace);
}

// Each row of the lap times comes with its lap.
void HUDClock::ShowLapIndicators(bool areShown) {
    SetActive(m_lapPanel, areShown);
    SetActive(m_lapTimesContainer, areShown);
    for (const Ref<LapTimer>& timer : m_lapTimerArray) SetActive(timer, false);
    for (const Ref<Label>& text : {m_lapCompleteText, m_checkpointMissedText}) SetActive(text, areShown);
    for (const Ref<VantorAnimatedUI>& banner : {m_lapCompleteAnimator, m_checkPointMissedAnimator})
        SetActive(banner, areShown);
}

void HUDClock::UpdateLaps(const RaceController& race) {
    if (!m_lap || !m_showLapIndicators || !race.PlayerCar) return;
    const int lap = race.PlayerCar->CurrentLap;
    // The lap number starts at 0, so the empty text is what lets the first lap be written. After
    // that the label changes only with the lap.
    if (lap == m_lastLap && !m_lap->GetText().empty()) return;
    m_lastLap = lap;
    // CurrentLap counts from 0. In a race of 3 laps, -1 and 0 both show 1, and 3 still shows 3.
    // The early return above leaves only races of more than one lap, which keeps the clamp's upper
    // bound above its lower one.
    SetText(m_lap, std::to_string(std::clamp(lap + 1, 1, race.TotalLapCount())));
}

void HUDClock::UpdateLapTimes(const RaceController& race) {
    if (!m_lapTimesContainer || !m_lapTimesContainer->IsActive() || !race.PlayerCar) return;
    const CarController& car = *race.PlayerCar;
    const int driven = std::max(car.CurrentLap, 0);
    // Rows run up to and including the lap being driven, but not past the rows the template has.
    for (int i = 0; i < std::min<int>(driven + 1, static_cast<int>(m_lapTimerArray.size())); ++i) {
        const Ref<LapTimer>& timer = m_lapTimerArray[static_cast<size_t>(i)];
        if (!timer) continue;
        // Init runs once per race for a row, as ShowLapIndicators has hidden it before.
        if (!timer->GetNode()->IsActiveSelf()) {
            timer->GetNode()->SetActive(true);
            timer->Init(i + 1);
        }
        const bool isKnown = i < static_cast<int>(car.LapTime.size());
        // With two laps driven, rows 0 and 1 show their stored times and row 2 runs live. A
        // finished lap with no stored time yet shows 0.
        timer->Refresh(i == driven ? static_cast<float>(Clock::Time() - car.LapStartTime)
                       : isKnown   ? car.LapTime[static_cast<size_t>(i)]
                                   : 0);
    }
}

void HUDClock::UpdateDuration(const RaceController& race, bool hasStarted) {
    if (!m_defaultTimerLabel && !m_timeoutTimerLabel) return;
    const double driven = Clock::Time() - race.RaceStartTime;
    // A timed race counts down and stands at 0 until it has started; others count up.
    double shown = race.InTimedRace() ? 0 : driven;
    Colour colour = m_defaultTimerColor;
    // At a restart the last race's start time still stands.
    if (race.InTimedRace() && race.RaceStartTime > 0 && hasStarted) {
        // With a timeout of 60 seconds and 52.5 driven, 7.5 are left: below 10, so the colour
        // changes and the ticking begins.
        shown = race.RaceTimeout() - driven;
        if (shown < kCloseToTimeoutDuration) {
            colour = m_timeoutTimerColor;
            // The exchange hands back the old flag, so the loop is started once and not again on
            // every frame.
            if (!std::exchange(m_startedClockTickingLoop, true)) PlaySound(SoundClipNames::ClockTickingLoop);
        }
    }
    const bool isSmashRace = race.IsSmashRace();
    const Ref<Label>& label = isSmashRace ? m_timeoutTimerLabel : m_defaultTimerLabel;
    if (const Ref<Image>& icon = isSmashRace ? m_timeoutTimerIcon : m_defaultTimerIcon) icon->SetTint(colour);
    if (!label) return;
    label->SetTint(colour);
    // Past the timeout the rest is negative, and BuildDurationString would turn negative digits
    // into characters below '0'.
    label->SetText(BuildDurationString(m_durationStringBuilder, Duration::FromSeconds(std::max(shown, 0.0))));
}

std::string& HUDClock::BuildDurationString(std::string& text, Duration time) {
    const int64_t milliseconds = time.Ticks() / (Duration::kTicksPerSecond / 1000);
    const auto append = [&](int64_t number, int digits) {
        for (int64_t unit = digits == 3 ? 100 : 10; unit > 0; unit /= 10)
            text += static_cast<char>('0' + number / unit % 10);
    };
    text.clear();
    // 84318 milliseconds give 1 minute, 24 seconds and 318, so "01:24:318". The remainder by 60
    // makes a full hour start again at "00".
    append(milliseconds / 60'000 % 60, 2);
    text += kDurationSeparator;
    append(milliseconds / 1000 % 60, 2);
    text += kDurationSeparator;
    append(milliseconds % 1000, 3);
    return text;
}

// ---------------------------------------------------------------- the last seconds

void HUDClock::SilenceTicking() const {
    // The flag stays set, as ResumeTicking needs it to know that there is a sound to bring back.
    if (m_startedClockTickingLoop)
        EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::ClockTickingLoop);
}

void HUDClock::ResumeTicking() const {
    if (m_startedClockTickingLoop) PlaySound(SoundClipNames::ClockTickingLoop);
}

void HUDClock::StopTicking() {
    // Silencing comes first, since it does nothing once the flag is cleared.
    SilenceTicking();
    m_startedClockTickingLoop = false;
}

// ---------------------------------------------------------------- banners

void HUDClock::ShowLapComplete(int32_t lapsDriven) {
    SetText(m_lapCompleteText, LocaliseFormat(LocalisationKeys::LAP_COMPLETE, lapsDriven + 1));
    ShowBanner(m_lapCompleteAnimator, "LapComplete");
}

void HUDClock::OnShowCheckpointMissed() const { ShowBanner(m_checkPointMissedAnimator, "CheckpointMissed"); }

}  // namespace torvex::game
