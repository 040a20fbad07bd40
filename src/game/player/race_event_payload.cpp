/*
 * Works out which race a payload points at and answers questions about that race. The constructor
 * and Refresh take the same two steps: the tier event is found from class, tier and kind, then the
 * index in its race list from the player's progress. The order matters, because the index is
 * computed from that event's lists. RaceEvent turns the pair into race data, which the opponent's
 * name builds on. ForRace goes the other way, from a race's name to a payload.
 */
#include "game/player/race_event_payload.h"

#include "game/base/game.h"
#include "game/data/races/boss_database.h"
#include "game/player/ftue_manager.h"
#include "game/player/opponent_names.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

using Kind = RaceEventType;

// Null when no game is running. Callers treat that as no progress and point at the first race or
// boss.
Shared<UserTier> ProgressIn(CarClass carClass, int32_t tier) {
    return Game::Exists() ? Game::UserTierManager()->GetUserTier(carClass, tier) : nullptr;
}

// The one at that place, or the last.
template <class T>
T AtMost(const List<T>& list, int32_t index) {
    // Counts of wins run past the end once all are beaten: with four events, four wins give index
    // 3 again. An empty list gives a null event.
    return list.IsEmpty() ? T{} : list[std::min(index, list.Count() - 1)];
}

// Starts over after the last race: attempt 7 of three races gives index 1. The check for an empty
// list avoids a division by zero.
int32_t Cycle(int32_t attempts, const TierEvent::Races& races) {
    return races.IsEmpty() ? 0 : attempts % races.Count();
}

}  // namespace

DESCRIBE(RaceEventPayload, Record) {}
DESCRIBE(RaceEventOpenPayload, Record) {}

RaceEventPayload::RaceEventPayload(game::CarClass carClass, int32_t tier, Kind raceEventType,
                                   game::MapSlotIndex mapSlotIndex, Guid liveEventId,
                                   Shared<game::TierEvent> tierEvent, int32_t currentCarPP,
                                   RaceEventOpenContext openContext, bool overrideSuperBoostRaceAvailable)
    : OpenContext(openContext),
      m_carClass(carClass),
      m_tier(tier),
      m_tierEvent(std::move(tierEvent)),
      m_raceEventType(raceEventType),
      m_liveEventId(liveEventId),
      m_currentCarPP(currentCarPP),
      m_overrideSuperBoostRaceAvailable(overrideSuperBoostRaceAvailable),
      m_mapSlotIndex(mapSlotIndex) {
    // An event that was passed in is kept here, but a later Refresh replaces it with the looked-up
    // one.
    if (!m_tierEvent) m_tierEvent = GetNextTierEvent();
    RaceEventIndex = GetNextRaceEventIndex();
}

Shared<RaceEventPayload> RaceEventPayload::Copy(const Shared<RaceEventPayload>& payload) {
    if (!payload) {
        // The caller gets a default payload instead of null.
        Debug::LogError("RaceEventPayload:RaceEventPayload - payload is null!");
        return Make<RaceEventPayload>();
    }
    const auto copy = payload.Clone();
    // A token belongs to the one start that the backend allowed, so the copy needs its own.
    copy->NetworkRaceToken = {};
    return copy;
}

Shared<RaceEventPayload> RaceEventPayload::ForRace(const std::string& raceEventName) {
    Shared<RaceEventPayload> found;
    const auto search = [&](const TierData& tier, Kind kind, const Shared<game::TierEvent>& event) {
        // Once something is found, the remaining searches end at once, so the first match in order
        // of tiers and kinds wins.
        for (int i = 0; event && i < event->RaceEvents.Count() && !found; ++i) {
            if (event->RaceEvents[i]->RaceEventName != raceEventName) continue;
            // Passing the event keeps the constructor from looking up the player's next one. No
            // car is known here, hence 0 performance points.
            found = Make<RaceEventPayload>(tier.CarClass, tier.Tier, kind, game::MapSlotIndex::None, Guid(),
                                           event, 0, RaceEventOpenContext::WorldMap, false);
            // Overwrites the index that the constructor took from the player's progress.
            found->RaceEventIndex = i;
        }
    };
    for (const Shared<TierData>& tier : TierDatabase::All()) {
        for (const Kind kind :
             {Kind::Ladder, Kind::EasyMoney, Kind::Daily, Kind::DoublePayout, Kind::FTUE, Kind::DailyClass})
            search(*tier, kind, tier->GetTierEvent(kind));
        // A tier has several boss and boss ladder events, so these are searched one by one.
        for (const auto& event : tier->BossEvents) search(*tier, Kind::Boss, event);
        for (const auto& event : tier->BossLadderEvents) search(*tier, Kind::BossLadder, event);
    }
    return found;
}

// ---------------------------------------------------------------- which race comes next

void RaceEventPayload::Refresh() {
    m_tierEvent = GetNextTierEvent();
    RaceEventIndex = GetNextRaceEventIndex();
}

Shared<game::TierEvent> RaceEventPayload::GetNextTierEvent() const {
    const Shared<TierData> tier = TierDatabase::Get(m_carClass, m_tier);
    if (!tier) return nullptr;
    // Live events are told apart by map slot and event id as well as by kind. Kinds marked as
    // unused go on to the plain lookup at the end.
    if (RaceEventTypeExtensions::IsLiveEvent(m_raceEventType) &&
        !RaceEventTypeExtensions::IsUnusedEventType(m_raceEventType))
        return tier->GetTierEvent(m_raceEventType, m_mapSlotIndex, m_liveEventId);
    if (m_raceEventType == Kind::Boss) {
        const Shared<UserTier> progress = ProgressIn(m_carClass, m_tier);
        return AtMost(tier->BossEvents, progress ? progress->bossRacesWon : 0);
    }
    if (m_raceEventType == Kind::BossLadder) {
        // Boss ladder progress is counted for the whole car class. The tier only has to exist; it
        // does not choose the event.
        const auto all = TierDatabase::GetCarClassBossLadderEvents(m_carClass, false);
        return AtMost(
            all, Game::Exists() ? Game::UserTierManager()->GetCarClassBossesLadderDefeated(m_carClass) : 0);
    }
    return tier->GetTierEvent(m_raceEventType);
}

int32_t RaceEventPayload::GetNextRaceEventIndex() const {
    const Shared<UserTier> progress = ProgressIn(m_carClass, m_tier);
    // Live events always point at their first race.
    if (!progress || !m_tierEvent || RaceEventTypeExtensions::IsLiveEvent(m_raceEventType)) return 0;
    const TierEvent::Races& races = m_tierEvent->RaceEvents;
    switch (m_raceEventType) {
        case Kind::Boss:
            // Index 0 stays until the super boost race is available. Then it is 1, or 2 when the
            // boost is purchased and the event has three races; a purchase with only two races
            // still gives 1.
            if (!SuperBoostBossRaceAvailable()) return 0;
            if (progress->purchasedSuperBoost && races.Count() >= 3) return 2;
            return races.Count() >= 2 ? 1 : 0;
        // After the last win it stays on the last race: five races and five wins give 4. The outer
        // max turns the -1 of an empty list into 0.
        case Kind::Ladder: return std::max(std::min(progress->ladderRacesWon, races.Count() - 1), 0);
        case Kind::Daily: return Cycle(progress->dailyRacesAttempted, races);
        case Kind::DailyClass: return Cycle(progress->dailyClassRacesAttempted, races);
        // If the event has only one race, RaceEvent falls back to the first.
        case Kind::BossLadder: return 1;
        case Kind::EasyMoney: {
            // Before the drifting tutorial is done, easy money stays on its first race.
            // FTUEManager needs no check of its own, as progress is only found while a game
            // exists.
            const bool hasDrifted =
                Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial);
            return hasDrifted ? PickByDifficulty(progress->easyMoneyRacesAttempted) : 0;
        }
        case Kind::DoublePayout: return PickByDifficulty(progress->doublePayoutRacesAttempted);
        default: return 0;
    }
}

// Attempt by attempt through the hardest races that the car is good enough for.
int32_t RaceEventPayload::PickByDifficulty(int32_t attempts) const {
    // Only the first race of a group is looked at, so it stands for the whole group. An empty
    // group or an unknown race counts as too hard.
    const auto isGoodEnough = [&](const TierEvent::Races& races) {
        if (races.IsEmpty()) return false;
        const auto first = RaceEventsDatabase::GetRaceEventByGUID(races.First()->RaceEventGuid);
        return first && first->MinPP <= m_currentCarPP;
    };
    const TierEvent::Races &easy = m_tierEvent->RaceEventsEasy, &medium = m_tierEvent->RaceEventsMedium,
                           &hard = m_tierEvent->RaceEventsHard;
    // The result indexes RaceEvents, which must therefore list easy, medium and hard races in that
    // order. With 4 easy, 3 medium and 5 hard races, attempt 7 gives 4 + 1 = 5 for a medium car
    // and 4 + 3 + 2 = 9 for a hard one. Hard races are out of reach while medium ones fail the
    // test.
    if (!isGoodEnough(medium)) return Cycle(attempts, easy);
    if (!isGoodEnough(hard)) return easy.Count() + Cycle(attempts, medium);
    return easy.Count() + medium.Count() + Cycle(attempts, hard);
}

// ---------------------------------------------------------------- questions

Shared<RaceEventData> RaceEventPayload::RaceEvent() const {
    if (!m_tierEvent || m_tierEvent->RaceEvents.IsEmpty()) return nullptr;
    const TierEvent::Races& races = m_tierEvent->RaceEvents;
    // RaceEventIndex is public and can lie beyond a shorter list; then the first race is used.
    const int index = RaceEventIndex < races.Count() ? RaceEventIndex : 0;
    return RaceEventsDatabase::GetRaceEventByGUID(races[index]->RaceEventGuid);
}

bool RaceEventPayload::SuperBoostBossRaceAvailable() const {
    // The override wins without asking the game, so it also works when none exists.
    return m_overrideSuperBoostRaceAvailable ||
           (Game::Exists() && Game::UserTierManager()->IsSuperBoostAvailableForTier(m_carClass, m_tier));
}

bool RaceEventPayload::IsAttemptingSuperBoostBossRace() const {
    if (m_raceEventType != Kind::Boss || !m_tierEvent) return false;
    const TierEvent::Races& races = m_tierEvent->RaceEvents;
    return races.Count() >= 2 && RaceEventIndex < races.Count() &&
           races[RaceEventIndex]->IsBossSuperBoostEvent;
}

bool RaceEventPayload::CouldRestartSuperBoostRace() const {
    // Asks for ownership, not availability, and ignores the override.
    return Game::Exists() && Game::UserTierManager()->OwnsSuperBoostForTier(m_carClass, m_tier);
}

bool RaceEventPayload::IsValidCarTier(const CarData& car) const {
    // The FTUE race takes any car; otherwise both class and tier must fit.
    return m_raceEventType == Kind::FTUE || (car.ContainsCarClass(m_carClass) && car.Tier == m_tier);
}

Shared<GhostOpponent> RaceEventPayload::Ghost() const {
    // May be null while no milestone opponent has been set.
    if (m_raceEventType == Kind::Milestone) return MilestoneEventRaceOpponentData;
    if (!RaceEventTypeExtensions::IsPvGEvent(m_raceEventType) || PVGRaceOpponents.empty()) return nullptr;
    return PVGRaceOpponents.front();
}

std::string RaceEventPayload::GetSocialId() const { return Ghost() ? Ghost()->SocialId() : ""; }

std::string RaceEventPayload::GetOpponentName() const {
    const Shared<RaceEventData> race = RaceEvent();
    const int32_t index = race ? race->BossIndex : 0;
    Shared<BossData> boss;
    // An index of 0 means the race has no boss, and is also what a missing race gives.
    if (index > 0 && m_raceEventType == Kind::Boss) boss = BossDatabase::Get(m_carClass, m_tier, index);
    if (index > 0 && m_raceEventType == Kind::BossLadder)
        boss = BossDatabase::GetBossLadder(m_carClass, index);

    std::string name = boss ? BossName(*boss) : OpponentNameOf(race);
    // Here the ghost's name replaces whatever was found above, even when it is empty.
    if (RaceEventTypeExtensions::IsSingleOpponentRace(m_raceEventType))
        name = Ghost() ? Ghost()->SocialName() : "";
    return NameOrUnknown(name);
}

ScreenNames RaceEventPayload::GetSourceScreen() const {
    // The event hub takes precedence over the class's map.
    return OpenContext == RaceEventOpenContext::EventHub ? ScreenNames::EventHubScreenNew
                                                         : GetSourceScreenForCarClass(m_carClass);
}
ScreenNames RaceEventPayload::GetSourceScreenForCarClass(game::CarClass carClass) {
    return carClass == game::CarClass::Italy ? ScreenNames::ItalyMapScreen : ScreenNames::WorldMapScreen;
}

}  // namespace torvex::game
