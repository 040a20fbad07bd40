#include "game/entry/race_state.h"

#include "game/data/events/milestone_event.h"
#include "game/data/races/race_turns.h"
#include "game/entry/race_facts.h"
#include "game/hub/world_map.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;
using Kinds = RaceEventTypeExtensions;

bool IsDone(FTUEStep step) { return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, step); }

// A step of a class's story that sends the player to one race.
struct Lesson {
    FTUEStory story;
    FTUEStep step;
    CarClass carClass;
    Kind kind;

    bool IsRunning() const { return Game::FTUEManager()->IsCurrentlyInFTUEStep(story, step); }
    bool IsAbout(const RaceEventPayload& race) const {
        return race.CarClass() == carClass && race.RaceEventType() == kind;
    }
};
constexpr Lesson kLessons[] = {
    {FTUEStory::OffRoad, FTUEStep::OffRoadIntroduction, CarClass::OffRoad, Kind::DailyClass},
    {FTUEStory::OffRoad, FTUEStep::OffRoadLadder1, CarClass::OffRoad, Kind::Ladder},
    {FTUEStory::Italy, FTUEStep::ItalyIntroduction, CarClass::Italy, Kind::DailyClass},
    {FTUEStory::Italy, FTUEStep::ItalyLadder1, CarClass::Italy, Kind::Ladder},
    {FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsIntroduction, CarClass::TracksAndLaps, Kind::Boss},
};

// None while the tutorial wants no race in particular.
std::optional<bool> IsTheTutorialsRace(const RaceEventPayload& payload) {
    if (IsDone(FTUEStep::EasyMoneyIntroduction) && !IsDone(FTUEStep::LadderIntroduction))
        return payload.RaceEventType() == Kind::Ladder;
    if (IsDone(FTUEStep::LadderIntroduction) && !IsDone(FTUEStep::FirstBossRaceAvailable))
        return payload.RaceEventType() == Kind::Boss;
    for (const Lesson& lesson : kLessons)
        if (lesson.IsRunning()) return lesson.IsAbout(payload);
    return std::nullopt;
}

RaceState StateOf(const RaceTurn& turn) {
    return {.isLocked = turn.isLocked, .isCompleted = turn.isCompleted};
}

RaceState StateOfBoss(const RaceEventPayload& payload, const RaceEventData& race, const UserTier& progress) {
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
    if (!entry) return {.isLocked = now > event->registrationEndDateTime};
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
    state.isLocked |= isLocked;
    return state;
}

bool IsFocusedEvent(const RaceEventPayload& payload) {
    const Shared<EventBase> focused = FocusedEventHere(), own = LiveRaceOf(payload).event;
    return focused && own && own->id == focused->id;
}

}  // namespace

RaceState DetermineState(const RaceEventPayload& payload) {
    const Kind kind = payload.RaceEventType();
    const Shared<UserTier> progress = ProgressOf(payload);
    const Shared<RaceEventData> race = payload.RaceEvent();
    if (!progress || !race) return {.isLocked = kind != Kind::Smash};
    if (const std::optional<bool> isWanted = IsTheTutorialsRace(payload))
        return {.isLocked = !*isWanted, .inFTUELock = !*isWanted};

    RaceState state = IsBossRace(kind) ? StateOfBoss(payload, *race, *progress)
                      : Kinds::IsLiveEvent(kind) && kind != Kind::Smash
                          ? StateOfLiveRace(payload)
                          : StateOfPlainRace(payload, *race, *progress);
    state.inFocusLock = FocusedEventHere() && !IsFocusedEvent(payload);
    return state;
}

bool IsClassLessonRunning() { return std::ranges::any_of(kLessons, &Lesson::IsRunning); }

bool IsUnavailable(const RaceEventPayload& payload, const RaceState& state) {
    if (IsBossRace(payload.RaceEventType()))
        return state.isCompleted || IsLapsCampaignClosed(payload.CarClass());
    if (payload.RaceEventType() == Kind::Ladder && payload.CarClass() != CarClass::Road)
        return state.isLocked;
    return !state.IsOpen();
}

bool IsRecommended(const RaceEventPayload& payload, const RaceState& state) {
    const Kind kind = payload.RaceEventType();
    if (Kinds::IsLiveEvent(kind)) return !state.inFTUELock && IsFocusedEvent(payload);
    constexpr std::pair<Kind, FTUEStep> kFirstRaces[] = {{Kind::EasyMoney, FTUEStep::EasyMoneyIntroduction},
                                                         {Kind::Ladder, FTUEStep::LadderIntroduction},
                                                         {Kind::Boss, FTUEStep::FirstBossRaceAvailable}};
    for (const auto& [first, step] : kFirstRaces)
        if (kind == first && !IsDone(step)) return true;
    return std::ranges::any_of(
        kLessons, [&](const Lesson& lesson) { return lesson.IsAbout(payload) && lesson.IsRunning(); });
}

bool IsLapsCampaignClosed(CarClass carClass) {
    return carClass == CarClass::TracksAndLaps && !Game::UserTierManager()->IsTracksAndLapsCampaignUnlocked();
}

bool OwnsAttemptedSuperBoost(const RaceEventPayload& payload) {
    return payload.RaceEventType() == Kind::Boss && payload.SuperBoostBossRaceAvailable() &&
           payload.IsAttemptingSuperBoostBossRace() &&
           Game::UserTierManager()->OwnsSuperBoostForTier(payload.CarClass(), payload.Tier());
}

LapsIntroductionStage LapsIntroduction() {
    constexpr CarClass kLaps = CarClass::TracksAndLaps;
    if (!Game::FTUEManager()->IsCurrentlyInFTUEStep(FTUEStory::TracksAndLaps,
                                                    FTUEStep::TracksAndLapsIntroduction))
        return LapsIntroductionStage::NotRunning;
    const Shared<UserTier> first =
        Game::UserTierManager()->GetUserTier(kLaps, TierDatabase::MinTierInClass(kLaps));
    if (!first) return LapsIntroductionStage::NotRunning;
    return first->bossRacesAttempted == 0 ? LapsIntroductionStage::BeforeFirstRace
                                          : LapsIntroductionStage::AfterFirstRace;
}

Shared<EventBase> FocusedEventHere() {
    const Shared<EventBase>& event = Game::UserTierManager()->GetEventToFocus();
    return event && WorldMap::EventBelongsInCurrentLocation(*event) ? event : nullptr;
}

}  // namespace torvex::game
