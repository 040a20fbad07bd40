/*
 * Decides from the player's progress, the clock and the selected car whether a race is locked,
 * completed or held back. DetermineState looks for a leading lesson first, whose verdict overrides
 * the ordinary rules; otherwise StateByRules picks the boss, live-event or plain rules, and the
 * focus lock is added on top. The lessons in turn consult StateByRules to see whether their race
 * can be driven. Nothing is kept between calls, so a state must be determined again after progress
 * changes.
 */
#include "game/entry/race_state.h"

#include "game/data/events/milestone_event.h"
#include "game/data/races/race_turns.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/world_map.h"
#include "game/player/ftue_manager.h"
#include "game/player/fuel_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Kinds = RaceEventTypeExtensions;

// The tier isn't compared, so a lesson covers its kind of race in every tier of the class.
bool IsAbout(const RaceLesson& lesson, const RaceEventPayload& race) {
    return race.CarClass() == lesson.carClass && race.RaceEventType() == lesson.race;
}

// A lesson without a preceding step is due once its own step has started. One with a preceding
// step is due from that step's completion until its own is completed.
bool IsDue(const RaceLesson& lesson) {
    const FTUEManager& tutorial = *Game::FTUEManager();
    return lesson.after == FTUEStep::None ? tutorial.IsFTUEStepStarted(lesson.story, lesson.step)
                                          : tutorial.IsFTUEStepCompleted(lesson.story, lesson.after) &&
                                                !tutorial.IsFTUEStepCompleted(lesson.story, lesson.step);
}

RaceState StateOf(const RaceTurn& turn) {
    return {.isLocked = turn.isLocked, .isCompleted = turn.isCompleted};
}

RaceState StateOfBoss(const RaceEventPayload& payload, const RaceEventData& race, const UserTier& progress) {
    // An owned super boost is looked at before the laps campaign, so that lock doesn't touch it.
    // The car just needs enough PP: with a MinPP of 500, a car of 499 is locked out and one of 500
    // gets in.
    if (OwnsAttemptedSuperBoost(payload)) return {.isLocked = payload.CurrentCarPP() < race.MinPP};
    if (IsLapsCampaignClosed(payload.CarClass())) return {.isLocked = true};
    const auto tiers = Game::UserTierManager()->GetClassUserTiers(payload.CarClass());
    return StateOf(
        TurnOfBoss(race, BossesBeaten(payload.RaceEventType(), progress, tiers), payload.CurrentCarPP()));
}

RaceState StateOfLiveRace(const RaceEventPayload& payload) {
    const auto [event, entry] = LiveRaceOf(payload);
    const DateTime now = Game::ServerUtcDateTime();
    if (!event) return {.isLocked = true};
    // Before the player has an entry, registration counts: the race stays open up to and including
    // the end of registration and locks after it.
    if (!entry) return {.isLocked = now > event->registrationEndDateTime};
    // A climber is judged by his rung alone: with 30 rungs, rung 29 leaves the race open and rung
    // 30 completes it.
    if (const auto climber = entry.As<LadderEventPlayerData>())
        return {.isCompleted = climber->rung >= event.As<LadderEvent>()->totalRungs};
    const auto milestones = entry.As<MilestoneEventPlayerData>();
    return {.isLocked = now > event->endDate, .isCompleted = milestones && milestones->hasFinished};
}

RaceState StateOfPlainRace(const RaceEventPayload& payload, const RaceEventData& race,
                           const UserTier& progress) {
    const bool isLocked = IsLapsCampaignClosed(payload.CarClass()) ||
                          progress.bossRacesWon < race.MinBossesBeaten ||
                          TimeUntilAvailable(payload) != Duration();
    if (payload.RaceEventType() != Kind::Ladder) return {.isLocked = isLocked};
    RaceState state = StateOf(TurnOfLadderRace(
        payload.RaceEventIndex, payload.TierEvent()->RaceEvents.Count(), progress.ladderRacesWon));
    // Either lock is enough: a ladder race whose turn has come still waits for the bosses and the
    // clock.
    state.isLocked |= isLocked;
    return state;
}

RaceState StateByRules(const RaceEventPayload& payload, const RaceEventData& race, const UserTier& progress) {
    const Kind kind = payload.RaceEventType();
    if (IsBossRace(kind)) return StateOfBoss(payload, race, progress);
    // Smash is a live event that follows the plain rules, so no event or entry is looked up for
    // it.
    return Kinds::IsLiveEvent(kind) && kind != Kind::Smash ? StateOfLiveRace(payload)
                                                           : StateOfPlainRace(payload, race, progress);
}

bool HasCarAtHand(const RaceEventPayload& payload, const RaceEventData& race) {
    const bool lendsCar = !race.PlayerCarVariant.empty();
    if (lendsCar && payload.RaceEventType() != Kind::DailyClass) return true;
    const auto isAtHand = [now = Game::ServerUtcDateTime()](const Shared<UserCar>& car) {
        return car && !car->isWaitingForFusionTimer(now);
    };
    // The way to the map is closed to a selected car in fusion. A class lends its daily car only to its owners.
    const UserCarManager& garage = *Game::UserCarManager();
    // The selected car must be ready, but the car that fits the race may be another one in the
    // garage.
    return isAtHand(garage.SelectedUserCar()) &&
           std::ranges::any_of(garage.UserCars(), [&](const Shared<UserCar>& car) {
               const Shared<CarData> model = CarDatabase::GetByGUID(car->carId);
               return model && isAtHand(car) &&
                      (lendsCar ? model->ContainsCarClass(payload.CarClass())
                                : payload.IsValidCarTier(*model));
           });
}

bool IsFocusedEvent(const RaceEventPayload& payload) {
    const Shared<EventBase> focused = FocusedEventHere(), own = LiveRaceOf(payload).event;
    return focused && own && own->id == focused->id;
}

// One tier of the lesson's class is enough. StateByRules is used instead of DetermineState, which
// asks for the leading lesson and would come back here without end.
bool CanBeFollowed(const RaceLesson& lesson) {
    const int32_t carPP = Game::UserCarManager()->CalculateSelectedUserCarPP();
    return std::ranges::any_of(
        Game::UserTierManager()->GetClassUserTiers(lesson.carClass), [&](const Shared<UserTier>& tier) {
            const auto payload =
                MapRace(lesson.carClass, tier->tierIndex, lesson.race, MapSlotIndex::None, {}, carPP);
            const Shared<RaceEventData> race = payload->RaceEvent();
            return race && StateByRules(*payload, *race, *tier).IsOpen() && HasCarAtHand(*payload, *race) &&
                   Game::FuelManager()->CanSpendFuel(race->FuelCost) &&
                   UserTierManager::GetEventState(lesson.carClass, tier->tierIndex, lesson.race) ==
                       RaceEventState::Unlocked;
        });
}

}  // namespace

// The first lesson in the table that is due and can be followed wins, so the table's order is its
// priority. One that can't be followed is passed over; otherwise it would keep the other races
// locked while its own couldn't be driven. The result points into the table.
const RaceLesson* LeadingLesson() {
    const auto lesson = std::ranges::find_if(
        kRaceLessons, [](const RaceLesson& one) { return IsDue(one) && CanBeFollowed(one); });
    return lesson == std::end(kRaceLessons) ? nullptr : lesson;
}

bool IsLedBy(FTUEStep step) {
    const RaceLesson* lesson = LeadingLesson();
    return lesson && lesson->step == step;
}

RaceState DetermineState(const RaceEventPayload& payload) {
    const Shared<UserTier> progress = ProgressOf(payload);
    const Shared<RaceEventData> race = payload.RaceEvent();
    // Without progress or race data there is nothing to judge, and the race counts as locked.
    // Smash is left open.
    if (!progress || !race) return {.isLocked = payload.RaceEventType() != Kind::Smash};
    if (const RaceLesson* lesson = LeadingLesson())
        return {.isLocked = !IsAbout(*lesson, payload), .inFTUELock = !IsAbout(*lesson, payload)};

    RaceState state = StateByRules(payload, *race, *progress);
    // This flag doesn't change IsOpen; it shows in IsHeldBack.
    state.inFocusLock = FocusedEventHere() && !IsFocusedEvent(payload);
    return state;
}

bool IsClassLessonRunning() {
    const RaceLesson* lesson = LeadingLesson();
    return lesson && lesson->carClass != CarClass::Road;
}

bool IsOnTheWayToItaly() {
    const RaceLesson* lesson = LeadingLesson();
    return lesson && lesson->carClass == CarClass::Italy;
}

bool IsUnavailable(const RaceEventPayload& payload, const RaceState& state) {
    if (IsBossRace(payload.RaceEventType()))
        return state.isCompleted || IsLapsCampaignClosed(payload.CarClass());
    // A finished ladder of a class other than Road can still be tapped, as isCompleted isn't
    // looked at here.
    if (payload.RaceEventType() == Kind::Ladder && payload.CarClass() != CarClass::Road)
        return state.isLocked;
    return !state.IsOpen();
}

bool IsRecommended(const RaceEventPayload& payload, const RaceState& state) {
    const Kind kind = payload.RaceEventType();
    if (Kinds::IsLiveEvent(kind)) return !state.inFTUELock && IsFocusedEvent(payload);
    const RaceLesson* lesson = LeadingLesson();
    return lesson && IsAbout(*lesson, payload);
}

bool IsLapsCampaignClosed(CarClass carClass) {
    return carClass == CarClass::TracksAndLaps && !Game::UserTierManager()->IsTracksAndLapsCampaignUnlocked();
}

bool OwnsAttemptedSuperBoost(const RaceEventPayload& payload) {
    return payload.RaceEventType() == Kind::Boss && payload.SuperBoostBossRaceAvailable() &&
           payload.IsAttemptingSuperBoostBossRace() &&
           Game::UserTierManager()->OwnsSuperBoostForTier(payload.CarClass(), payload.Tier());
}

bool IsSuperBoostForSale(const RaceEventPayload& payload) {
    const Shared<UserTier> progress = ProgressOf(payload);
    if (payload.RaceEventType() != Kind::Boss || !progress || progress->purchasedSuperBoost) return false;
    const Shared<TierData> tier = TierDatabase::Get(payload.CarClass(), payload.Tier());
    // With three bosses in the tier, bossRacesWon must be exactly 3. A tier without a product id
    // has nothing to sell.
    return tier && progress->bossRacesWon == tier->BossEvents.Count() && !progress->wonSuperBoostBossEvent &&
           !Game::UserTierManager()
                ->GetSuperBoostProductIDForTier(payload.CarClass(), payload.Tier())
                .empty();
}

LapsIntroductionStage LapsIntroduction() {
    if (!IsLedBy(FTUEStep::TracksAndLapsIntroduction)) return LapsIntroductionStage::NotRunning;
    constexpr CarClass kLaps = CarClass::TracksAndLaps;
    const Shared<UserTier> first =
        Game::UserTierManager()->GetUserTier(kLaps, TierDatabase::MinTierInClass(kLaps));
    // Attempts count, not wins, so a lost first race also moves the story on.
    return first->bossRacesAttempted == 0 ? LapsIntroductionStage::BeforeFirstRace
                                          : LapsIntroductionStage::AfterFirstRace;
}

Shared<EventBase> FocusedEventHere() {
    const Shared<EventBase>& event = Game::UserTierManager()->GetEventToFocus();
    return event && WorldMap::EventBelongsInCurrentLocation(*event) ? event : nullptr;
}

}  // namespace torvex::game
