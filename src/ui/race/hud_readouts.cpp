// The numbers of the race display. Each writes its text only when it changes.
#include "engine/uikit/localisation/texts.h"
#include "game/race/opponent_names.h"
#include "game/race/race_controller.h"
#include "ui/race/hud.h"
#include "ui/widgets.h"

namespace torvex::game {

std::string HUD::GetOpponentName(const Shared<RaceEventData>& event) {
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    return payload && payload->RaceEvent() == event ? payload->GetOpponentName() : OpponentNameOf(event);
}

std::string& HUD::BuildDurationString(std::string& text, Duration time) {
    const int64_t milliseconds = time.Ticks() / (Duration::kTicksPerSecond / 1000);
    const auto append = [&](int64_t number, int digits) {
        for (int64_t unit = digits == 3 ? 100 : 10; unit > 0; unit /= 10)
            text += static_cast<char>('0' + number / unit % 10);
    };
    text.clear();
    append(milliseconds / 60'000 % 60, 2);
    text += ':';
    append(milliseconds / 1000 % 60, 2);
    text += ':';
    append(milliseconds % 1000, 3);
    return text;
}

void HUD::UpdatePosition(const RaceController& race) {
    const int position = race.GetPlayerRacePosition();
    if (!m_pos || position == m_lastPos) return;
    m_lastPos = position;
    SetText(m_pos, std::to_string(position));
}

void HUD::UpdateLaps(const RaceController& race) {
    if (!m_lap || !m_showLapIndicators || !race.PlayerCar) return;
    const int lap = race.PlayerCar->CurrentLap;
    if (lap == m_lastLap && !m_lap->GetText().empty()) return;
    m_lastLap = lap;
    SetText(m_lap, std::to_string(std::clamp(lap + 1, 1, race.TotalLapCount())));
}

void HUD::UpdateLapTimes(const RaceController& race) {
    if (!m_lapTimesContainer || !m_lapTimesContainer->IsActive() || !race.PlayerCar) return;
    const CarController& car = *race.PlayerCar;
    const int driven = std::max(car.CurrentLap, 0);
    for (int i = 0; i < std::min<int>(driven + 1, static_cast<int>(m_lapTimerArray.size())); ++i) {
        const Ref<LapTimer>& timer = m_lapTimerArray[static_cast<size_t>(i)];
        if (!timer) continue;
        if (!timer->GetNode()->IsActiveSelf()) {
            timer->GetNode()->SetActive(true);
            timer->Init(i + 1);
        }
        const bool isKnown = i < static_cast<int>(car.LapTime.size());
        timer->Refresh(i == driven ? static_cast<float>(Clock::Time() - car.LapStartTime)
                       : isKnown   ? car.LapTime[static_cast<size_t>(i)]
                                   : 0);
    }
}

void HUD::UpdateDuration(const RaceController& race) {
    if (!m_defaultTimerLabel) return;
    const double driven = Clock::Time() - race.RaceStartTime;
    double shown = race.InTimedRace() ? 0 : driven;
    Colour colour = m_defaultTimerColor;
    if (race.InTimedRace() && race.RaceStartTime > 0) {
        shown = race.RaceTimeout() - driven;
        if (shown < kCloseToTimeoutDuration) {
            colour = m_timeoutTimerColor;
            if (!std::exchange(m_startedClockTickingLoop, true)) PlaySound(SoundClipNames::ClockTickingLoop);
        }
    }
    m_defaultTimerLabel->SetTint(colour);
    if (m_defaultTimerIcon) m_defaultTimerIcon->SetTint(colour);
    m_defaultTimerLabel->SetText(
        BuildDurationString(m_duration, Duration::FromSeconds(std::max(shown, 0.0))));
}

void HUD::SetObjectiveText(const RaceController& race) {
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    if (!m_showObjectiveIndicators || !goal || goal->Type != RaceEventWinConditionType::Position) return;
    SetText(m_objectiveLabel,
            LocaliseFormat(LocalisationKeys::RACE_OBJECTIVE_BEAT, GetOpponentName(race.RaceEvent)));
}

void HUD::UpdateObjectiveIcons(const RaceController& race) {
    if (!m_objectiveAnimator || !race.RivalAICar || !m_showObjectiveIndicators) return;
    const bool isMet = race.GetPlayerRacePosition() < race.GetCarRacePosition(race.RivalAICar);
    if (std::exchange(m_objectiveAccomplished, isMet) != isMet)
        m_objectiveAnimator->SetTrigger(isMet ? "Complete" : "Incomplete");
}

}  // namespace torvex::game
