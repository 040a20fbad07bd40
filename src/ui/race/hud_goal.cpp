/*
 * Shows the player's place and the goal of the race, and keeps both up to date. SetupGoal clears
 * the panels, decides whether the objective may be shown and writes its text. StartGoal then
 * brings out the plates whose labels hold text, so the progress text has to be written before it
 * for that plate to appear. The update methods compare with the last shown place, progress or
 * objective state, so labels and animators are touched only on a change.
 */
#include "ui/race/hud_goal.h"

#include "engine/uikit/localisation/texts.h"
#include "game/cars/car_controller.h"
#include "game/player/opponent_names.h"
#include "game/race/race_controller.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

constexpr const char* kPosTotalFormatString = "/{0}";
constexpr const char* kWinConditionFormat = "{0} ({1}/{2})";
constexpr const char *kObjectiveAnimatorIncompleteTrigger = "Incomplete",
                     *kObjectiveAnimatorCompleteTrigger = "Complete";

}  // namespace

void HUDGoal::SetupGoal(const RaceController& race, bool isExplained) {
    // Has to be set first: SetObjectiveText below reads it and writes an empty text when it is
    // false.
    m_showObjectiveIndicators = isExplained && !race.IsSmashRace();
    // An empty value equals no progress, so the next update writes the text even if the figure is
    // the same as in the last race.
    m_lastProgress.reset();
    SetActive(m_objectivePanel, false);
    SetActive(m_winConditionPanel, false);
    SetActive(m_posPanel, m_showObjectiveIndicators);
    ShowPosition(false);
    SetObjectiveText(race);
}

// A plate with nothing on it stays away.
void HUDGoal::StartGoal(const RaceController& race) {
    ShowPosition(true);
    // The player counts too: five opponents give "/6".
    SetText(m_posTotal, Format(kPosTotalFormatString, race.RaceNumOpponents() + 1));
    const auto hasText = [](const Ref<Label>& label) { return label && !label->GetText().empty(); };
    SetActive(m_objectivePanel, hasText(m_objectiveLabel));
    SetActive(m_winConditionPanel, hasText(m_winConditionProgressText));
    // Called directly and not through UpdateObjectiveIcons, so the trigger is set even if the
    // objective already counts as not met.
    ShowObjectiveMet(false);
}

// Only the objective is written here. The progress text follows at the next
// UpdateWinConditionProgress, which the reset forces to write.
void HUDGoal::TranslateGoal(const RaceController& race) {
    SetObjectiveText(race);
    m_lastProgress.reset();
}

// ---------------------------------------------------------------- the place

void HUDGoal::ShowPosition(bool isShown) {
    for (const Ref<Label>& label : {m_pos, m_posTotal, m_posLabel}) SetActive(label, isShown);
    SetActive(m_posBackground, isShown);
}

void HUDGoal::UpdatePosition(const RaceController& race, bool isRacing) {
    const int position = race.GetPlayerRacePosition();
    if (!m_pos || position == m_lastPos) return;
    // A smaller number is a better place: from 4 to 3 is a gain. The first place after the initial
    // 0 never counts as one, since 0 is greater than no place.
    const bool isWon = std::exchange(m_lastPos, position) > position;
    if (isWon && m_posAnimator && isRacing) m_posAnimator->SetTrigger("Gained");
    SetText(m_pos, std::to_string(position));
}

// ---------------------------------------------------------------- somebody to beat

bool HUDGoal::HasRival(const RaceController& race) const {
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    // Param is the place to reach, and places start at 1, so a lower value names nobody to beat.
    return m_showObjectiveIndicators && goal && goal->Type == RaceEventWinConditionType::Position &&
           goal->Param >= 1;
}

void HUDGoal::SetObjectiveText(const RaceController& race) {
    using Key = LocalisationKeys;
    const Shared<RaceEventWinCondition> goal = race.RaceWinCondition();
    if (!m_showObjectiveIndicators || !goal || goal->Type != RaceEventWinConditionType::Position)
        return SetText(m_objectiveLabel, "");
    // Without a payload the kind is None, which gives the "beat" wording, and the name is the
    // general one.
    const Shared<RaceEventPayload>& payload = RaceController::RaceEventPayload();
    const RaceEventType kind = payload ? payload->RaceEventType() : RaceEventType::None;
    const bool isBoss = kind == RaceEventType::Boss || kind == RaceEventType::BossLadder;
    SetText(m_objectiveLabel, LocaliseFormat(isBoss ? Key::RACE_OBJECTIVE_DEFEAT : Key::RACE_OBJECTIVE_BEAT,
                                             payload ? InSentence(payload->GetOpponentName())
                                                     : Localise(Key::HUD_TORVEX_RACER)));
}

void HUDGoal::UpdateObjectiveIcons(const RaceController& race) {
    if (!m_objectiveAnimator || !race.RivalAICar || !m_showObjectiveIndicators) return;
    // Strictly ahead of the rival, whatever the other places are. It can be lost again, and then
    // the icon goes back to incomplete.
    const bool isMet = race.GetPlayerRacePosition() < race.GetCarRacePosition(race.RivalAICar);
    if (isMet != m_objectiveAccomplished) ShowObjectiveMet(isMet);
}

void HUDGoal::ShowObjectiveMet(bool isMet) {
    // Kept even when there is no animator to show it, because UpdateObjectiveIcons compares
    // against it.
    m_objectiveAccomplished = isMet;
    if (m_objectiveAnimator && m_showObjectiveIndicators)
        m_objectiveAnimator->SetTrigger(isMet ? kObjectiveAnimatorCompleteTrigger
                                              : kObjectiveAnimatorIncompleteTrigger);
}

// ---------------------------------------------------------------- something to do

float HUDGoal::ReadableProgress(RaceEventWinConditionType goal, float done) {
    const float perUnit = goal == RaceEventWinConditionType::AirTime ? 10 : 1;
    // Rounds down, so that a goal never looks reached too early: 99.9 metres read 99, and 3.27
    // seconds in the air become 32.7, then 32, then 3.2.
    return std::floor(done * perUnit) / perUnit;
}

// The bar of a place is empty until the place is reached.
void HUDGoal::UpdateWinConditionProgress(const RaceController& race) {
    using Type = RaceEventWinConditionType;
    using Action = CarSkillActionTracking::TrackedAction;
    using Key = LocalisationKeys;
    // Because of the nullptr branch this is a temporary pointer and not the member itself. The
    // reference keeps it alive to the end of the method.
    const Shared<RaceEventWinCondition>& goal = race.RaceEvent ? race.RaceEvent->WinCondition : nullptr;
    const auto* dared = race.PlayerCar && race.PlayerCar->SkillActionTracking
                            ? &*race.PlayerCar->SkillActionTracking
                            : nullptr;
    Key name = Key::None;
    float done = 0, wanted = goal ? static_cast<float>(goal->Param) : 0;
    // No goal is treated like smash points: both take the default branch, the name stays None and
    // the text is emptied.
    switch (goal ? goal->Type : Type::SmashPoints) {
        case Type::Position:
            name = Key::RACERESULTS_RACEPOINTS_OVERTAKES;
            // Counted in cars to leave behind. With 6 cars and place 3 wanted that is 3, and a
            // player in fifth place has done 6 - 5 = 1. A place beyond the field gives 0 and not a
            // negative number.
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
    // Capped at what is wanted: the winner of that race has 5 cars behind him but reads 3/3. Past
    // the goal the value stands still, so nothing more is written.
    if (goal) done = std::min(ReadableProgress(goal->Type, done), wanted);
    if (std::exchange(m_lastProgress, done) == done) return;
    SetText(m_winConditionProgressText,
            name == Key::None ? "" : Format(kWinConditionFormat, Localise(name), done, wanted));
    if (!m_winConditionProgressBar || name == Key::None) return;
    // Nothing wanted counts as done, which also avoids dividing by zero.
    const float share = wanted > 0 ? Clamp01(done / wanted) : 1;
    // A name other than None is set only by a goal's type, so the goal can't be null here. For a
    // place, 2 of 3 gives 0.67 and is floored to 0.
    m_winConditionProgressBar->SetFill(goal->Type == Type::Position ? std::floor(share) : share);
}

}  // namespace torvex::game
