// The numbers of the race display. Each writes its text only when it changes.
#include "core/letter_case.h"
#include "engine/uikit/localisation/texts.h"
#include "game/player/opponent_names.h"
#include "game/race/race_controller.h"
#include "ui/kit/widgets.h"
#include "ui/race/hud.h"

namespace torvex::game {
namespace {

constexpr char kDurationSeparator = ':';
constexpr const char* kWinConditionFormat = "{0} ({1}/{2})";
constexpr const char *kObjectiveAnimatorIncompleteTrigger = "Incomplete",
                     *kObjectiveAnimatorCompleteTrigger = "Complete";

}  // namespace

std::string HUD::GetOpponentName(const Shared<RaceEventData>& event) { return OpponentNameOf(event); }

// Fills the caller's text and returns it, so one string can serve every frame. 83.456 seconds are
// 83456 milliseconds and give "01:23:456". Minutes wrap at 60, so whole hours aren't shown. The
// time mustn't be negative, since the digits are made by adding to '0'.
std::string& HUD::BuildDurationString(std::string& text, Duration time) {
    const int64_t milliseconds = time.Ticks() / (Duration::kTicksPerSecond / 1000);
    const auto append = [&](int64_t number, int digits) {
        // Starts at the highest digit, so leading zeros are kept: 7 with two digits is 0 from the
        // tens, then 7.
        for (int64_t unit = digits == 3 ? 100 : 10; unit > 0; unit /= 10)
            text += static_cast<char>('0' + number / unit % 10);
    };
    text.clear();
    append(milliseconds / 60'000 % 60, 2);
    text += kDurationSeparator;
    append(milliseconds / 1000 % 60, 2);
    text += kDurationSeparator;
    append(milliseconds % 1000, 3);
    return text;
}

void HUD::UpdateReadouts(const RaceController& race) {
    UpdatePosition(race);
    UpdateSmashPoints(race);
    UpdateLaps(race);
    UpdateDuration(race);
    UpdateLapTimes(race);
    UpdateWinConditionProgress(race);
}

void HUD::UpdatePosition(const RaceController& race) {
    const int position = race.GetPlayerRacePosition();
    if (!m_pos || position == m_lastPos) return;
    // The new place is stored whether or not it is a gain, so each is compared with the one shown
    // before it. Going from 5 to 4 is a gain.
    const bool isWon = std::exchange(m_lastPos, position) > position;
    // Places also change outside the race itself, for instance when the cars are set up anew, and
    // that mustn't be celebrated.
    if (isWon && m_posAnimator && m_raceState == CarController::eRaceState::Racing)
        m_posAnimator->SetTrigger("Gained");
    SetText(m_pos, std::to_string(position));
}

void HUD::UpdateLaps(const RaceController& race) {
    if (!m_lap || !m_showLapIndicators || !race.PlayerCar) return;
    const int lap = race.PlayerCar->CurrentLap;
    // An empty label is written even if the lap is the same, so clearing the text is enough to
    // have it filled again.
    if (lap == m_lastLap && !m_lap->GetText().empty()) return;
    m_lastLap = lap;
    // Laps count from 0 in the car and from 1 on the display. A car at -1 reads 1, and one past
    // the end of three laps would give 4 but reads 3. The total has to be at least 1, because
    // std::clamp needs its lower bound not to exceed the upper.
    SetText(m_lap, std::to_string(std::clamp(lap + 1, 1, race.TotalLapCount())));
}

void HUD::UpdateLapTimes(const RaceController& race) {
    if (!m_lapTimesContainer || !m_lapTimesContainer->IsActive() || !race.PlayerCar) return;
    const CarController& car = *race.PlayerCar;
    // A negative lap, before the line is first crossed, counts as the first.
    const int driven = std::max(car.CurrentLap, 0);
    // One row for each finished lap and one for the running lap, as far as there are rows: on
    // CurrentLap 2 with five timers, rows 0 to 2 are refreshed.
    for (int i = 0; i < std::min<int>(driven + 1, static_cast<int>(m_lapTimerArray.size())); ++i) {
        const Ref<LapTimer>& timer = m_lapTimerArray[static_cast<size_t>(i)];
        if (!timer) continue;
        // A row is switched on and numbered when its lap is first reached. Later frames only
        // refresh its time.
        if (!timer->GetNode()->IsActiveSelf()) {
            timer->GetNode()->SetActive(true);
            timer->Init(i + 1);
        }
        const bool isKnown = i < static_cast<int>(car.LapTime.size());
        // The running lap is measured from its start, subtracted before the cast to float so that
        // a long session doesn't cost precision. A finished lap takes its stored time, or 0 if
        // none was stored.
        timer->Refresh(i == driven ? static_cast<float>(Clock::Time() - car.LapStartTime)
                       : isKnown   ? car.LapTime[static_cast<size_t>(i)]
                                   : 0);
    }
}

void HUD::UpdateDuration(const RaceController& race) {
    if (!m_defaultTimerLabel && !m_timeoutTimerLabel) return;
    const double driven = Clock::Time() - race.RaceStartTime;
    // A timed race reads zero until its countdown begins below. Any other race counts up from the
    // start.
    double shown = race.InTimedRace() ? 0 : driven;
    Colour colour = m_defaultTimerColor;
    // At a restart the last race's start time still stands.
    if (race.InTimedRace() && race.RaceStartTime > 0 && m_raceState != CarController::eRaceState::Intro) {
        // With a timeout of 60 seconds and 45 driven, 15 are left.
        shown = race.RaceTimeout() - driven;
        if (shown < kCloseToTimeoutDuration) {
            colour = m_timeoutTimerColor;
            // The exchange starts the loop once. While the flag stays set, later frames under the
            // limit only keep the colour.
            if (!std::exchange(m_startedClockTickingLoop, true)) PlaySound(SoundClipNames::ClockTickingLoop);
        }
    }
    // Only the label and icon of the current kind of race are touched; the other pair keeps what
    // it had.
    const Ref<Label>& label = m_isSmashRace ? m_timeoutTimerLabel : m_defaultTimerLabel;
    if (const Ref<Image>& icon = m_isSmashRace ? m_timeoutTimerIcon : m_defaultTimerIcon)
        icon->SetTint(colour);
    if (!label) return;
    label->SetTint(colour);
    // A countdown that has run out stays at zero, which also keeps negative times away from
    // BuildDurationString.
    label->SetText(BuildDurationString(m_durationStringBuilder, Duration::FromSeconds(std::max(shown, 0.0))));
}

float HUD::ReadableProgress(RaceEventWinConditionType goal, float done) {
    const float perUnit = goal == RaceEventWinConditionType::AirTime ? 10 : 1;
    // Down and never up, so 2.79 seconds in the air read 2.7 and not 2.8.
    return std::floor(done * perUnit) / perUnit;
}

// The bar of a place is empty until the place is reached.
void HUD::UpdateWinConditionProgress(const RaceController& race) {
    using Type = RaceEventWinConditionType;
    using Action = CarSkillActionTracking::TrackedAction;
    using Key = LocalisationKeys;
    // The nullptr branch makes this a temporary pointer, kept alive by the reference.
    const Shared<RaceEventWinCondition>& goal = race.RaceEvent ? race.RaceEvent->WinCondition : nullptr;
    const auto* dared = race.PlayerCar && race.PlayerCar->SkillActionTracking
                            ? &*race.PlayerCar->SkillActionTracking
                            : nullptr;
    Key name = Key::None;
    float done = 0, wanted = goal ? static_cast<float>(goal->Param) : 0;
    // Without a goal the default branch is taken, which leaves the name at None and so empties the
    // text.
    switch (goal ? goal->Type : Type::SmashPoints) {
        case Type::Position:
            name = Key::RACERESULTS_RACEPOINTS_OVERTAKES;
            // Cars to leave behind: of 8 cars with place 2 wanted, 6. In fourth place the player
            // has done 8 - 4 = 4.
            wanted = std::max(static_cast<float>(race.RaceNumOpponents() + 1) - wanted, 0.0f);
            done = static_cast<float>(race.RaceNumOpponents() + 1 - race.GetPlayerRacePosition());
            break;
        case Type::DriftingDistance:
            name = Key::RACERESULTS_RACEPOINTS_DRIFTING;
            if (dared) done = dared->TrackerTotalActionDistance(Action::Drifting);
            break;
        case Type::DraftingDistance:
            name = Key::RACERESULTS_RACEPOINTS_DRAFTING;
            if (dared) done = dared->TrackerTotalActionDistance(Action::Drafting);
            break;
        case Type::AirTime:
            name = Key::RACERESULTS_RACEPOINTS_AIRTIME;
            if (dared) done = dared->TrackerTotalActionTime(Action::Jumping);
            break;
        default: break;
    }
    // Not capped at what is wanted, so the text can read 7/6 while Clamp01 keeps the bar at full.
    if (goal) done = ReadableProgress(goal->Type, done);
    // Compared after rounding down, so metres that don't fill a whole one cause no new text.
    if (std::exchange(m_lastProgress, done) == done) return;
    SetText(m_winConditionProgressText,
            name == Key::None ? "" : Format(kWinConditionFormat, Localise(name), done, wanted));
    if (!m_winConditionProgressBar || name == Key::None) return;
    // If nothing is wanted, the bar is full and there is no division by zero.
    const float share = wanted > 0 ? Clamp01(done / wanted) : 1;
    m_winConditionProgressBar->SetFill(goal->Type == Type::Position ? std::floor(share) : share);
}

void HUD::SetObjectiveText(const RaceController& race) {
    using Key = LocalisationKeys;
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    if (!m_showObjectiveIndicators || !goal || goal->Type != RaceEventWinConditionType::Position)
        return SetText(m_objectiveLabel, "");
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const RaceEventType kind = payload ? payload->RaceEventType() : RaceEventType::None;
    const bool isBoss = kind == RaceEventType::Boss || kind == RaceEventType::BossLadder;
    // A payload's name goes in as it comes; only the general name used without a payload is put
    // into capitals.
    SetText(m_objectiveLabel,
            LocaliseFormat(isBoss ? Key::RACE_OBJECTIVE_DEFEAT : Key::RACE_OBJECTIVE_BEAT,
                           payload ? payload->GetOpponentName() : ToUpper(Localise(Key::HUD_TORVEX_RACER))));
}

void HUD::UpdateObjectiveIcons(const RaceController& race) {
    if (!m_objectiveAnimator || !race.RivalAICar || !m_showObjectiveIndicators) return;
    // Being ahead of this one car decides, not the place itself: fourth is enough if the rival is
    // fifth.
    const bool isMet = race.GetPlayerRacePosition() < race.GetCarRacePosition(race.RivalAICar);
    if (isMet != m_objectiveAccomplished) ShowObjectiveMet(isMet);
}

void HUD::ShowObjectiveMet(bool isMet) {
    // Stored before the checks, so UpdateObjectiveIcons has the right state to compare with even
    // when no trigger is set.
    m_objectiveAccomplished = isMet;
    if (m_objectiveAnimator && m_showObjectiveIndicators)
        m_objectiveAnimator->SetTrigger(isMet ? kObjectiveAnimatorCompleteTrigger
                                              : kObjectiveAnimatorIncompleteTrigger);
}

}  // namespace torvex::game
