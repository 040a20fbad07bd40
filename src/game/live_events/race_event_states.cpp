// Which races of the world map are open to the player. Each class opens in three steps: first only its opening races,
// then, with the tutorial's ladder lesson, all regular ones, and last its live events.
#include "core/enum_utils.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_turns.h"
#include "game/data/wire/live_config.h"
#include "game/live_events/live_events_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"

namespace torvex::game {
namespace {

using State = RaceEventState;
using Kind = RaceEventType;
using Kinds = RaceEventTypeExtensions;

// One node of the map, with what its rules read.
struct MapNode {
    CarClass carClass;
    int32_t tier;
    Kind type;
    MapSlotIndex slot;
    Guid liveEventId;
    State notYetOpen;  // Pin, or Unlocked when the map shows everything
    const UserTierManager& tiers;
    // The class, tier and user tiers must stand above these two members, which are initialised
    // from them in the order of declaration. GetEventState gives only the first seven values and
    // leaves these to be looked up. Either may be missing.
    Shared<TierData> data = TierDatabase::Get(carClass, tier);
    Shared<UserTier> progress = tiers.GetUserTier(carClass, tier);

    // A tier the player has no record of counts as zero, so a check such as "more than 0 attempts"
    // fails for it instead of reading a null record.
    int32_t Count(int32_t UserTier::*counter) const { return progress ? *progress.*counter : 0; }
    // When the map shows everything, notYetOpen is Unlocked too, and both outcomes are the same.
    State OpenIf(bool isOpen) const { return isOpen ? State::Unlocked : notYetOpen; }
};

bool IsCompleted(FTUEStory story, FTUEStep step) {
    return Game::FTUEManager()->IsFTUEStepCompleted(story, step);
}

// ---------------------------------------------------------------- live events

// For a player who has not entered it.
State StateOfRunningEvent(const MapNode& node, const Shared<EventBase>& event) {
    const int32_t level = Game::UserProfileManager()->Level();
    // Both level limits are included: with 5 and 10, a player at level 10 passes and one at 11
    // does not. A missing event is treated like one out of reach.
    if (!event || level < event->minPlayerLevel || level > event->maxPlayerLevel) return node.notYetOpen;

    const DateTime now = Game::ServerUtcDateTime();
    // This comes before the time window, since an event may still run when its registration is
    // over. It gives Pin itself and not notYetOpen, so showing everything doesn't open an event
    // that can no longer be entered. Smash events take no registrations and go by their window
    // alone.
    if (node.type != Kind::Smash && now > event->registrationEndDateTime) return State::Pin;
    return event->startDate <= now && now <= event->endDate ? State::Unlocked : State::Locked;
}

State GetLiveLadderEventState(const MapNode& node, const Shared<TierEvent>& tierEvent) {
    // Once the player has entered, only the end time in their own entry counts. The event's
    // window, its level limits and its registration end are not looked at again.
    const auto event = Game::PVELadderManager()->LadderEventForTierEvent(tierEvent);
    if (const auto entry = Game::PVELadderManager()->PlayerDataForEvent(event))
        return Game::ServerUtcDateTime() <= entry->endDateTime ? State::Unlocked : State::Locked;
    return StateOfRunningEvent(node, event);
}

State GetLiveEventState(const MapNode& node) {
    const auto tierEvent =
        node.data ? node.data->GetTierEvent(node.type, node.slot, node.liveEventId) : nullptr;
    // Without a tier event there is nothing to ask a manager about. Ladder events then branch off,
    // because their entries are kept by the ladder manager.
    if (!tierEvent) return node.notYetOpen;
    if (Kinds::IsLiveLadderEvent(node.type)) return GetLiveLadderEventState(node, tierEvent);

    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(node.type);
    const Shared<EventBase> event = manager->GetEventBaseForTierEvent(tierEvent);
    // Registration alone opens the event here: neither level nor clock is checked for a player who
    // has entered.
    return manager->IsRegisteredForEvent(event) ? State::Unlocked : StateOfRunningEvent(node, event);
}

// Read only for the first Road tier while the player is still in it. Milestone events take the
// default.
int32_t BossWinsToUnlock(Kind type) {
    switch (type) {
        case Kind::Smash: return kSmashTierDBossWinsUnlockCount;
        case Kind::LiveLadder: return kPvETierDBossWinsUnlockCount;
        case Kind::PvG: return kPvGTierDBossWinsUnlockCount;
        default: return kMilestoneTierDBossWinsUnlockCount;
    }
}

bool AreLiveEventsOpen(const MapNode& node) {
    if (node.carClass != CarClass::Road) return true;
    // The attempts are those of the node's own tier. A higher Road tier without a try at its boss
    // keeps its live events closed, even when a lower one has them open.
    if (node.Count(&UserTier::bossRacesAttempted) == 0 ||
        !IsCompleted(FTUEStory::MainFTUE, FTUEStep::FirstBossRaceAvailable))
        return false;

    // The boss wins count only while the player's current Road tier is the first. Once that is 2,
    // the events of tier 1 need no more than the attempt and the tutorial step above.
    const bool isInFirstTier = node.tier == 1 && node.tiers.GetCurrentTierInCarClass(CarClass::Road) == 1;
    return !isInFirstTier || node.Count(&UserTier::bossRacesWon) >= BossWinsToUnlock(node.type);
}

// ---------------------------------------------------------------- the opening of a class

// By the ladder's lesson, or while the ladder is switched off by a try at the daily race.
bool IsSideClassOpen(const MapNode& node, FTUEStory story, FTUEStep ladderLesson) {
    // With the ladder on, a try at the daily race opens just the ladder, in StateDuringOpening,
    // and the lesson opens the rest. With it off the lesson can't be relied on, so one try at the
    // daily race is enough.
    return IsCompleted(story, ladderLesson) ||
           (!UserTierManager::IsRaceEventEnabled(node.carClass, node.tier, Kind::Ladder) &&
            node.tiers.GetDailyCarClassEventsAttempted(node.carClass) > 0);
}

bool IsOpeningComplete(const MapNode& node) {
    // The main tutorial's ladder lesson holds back every class, not only Road.
    if (!IsCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction)) return false;
    switch (node.carClass) {
        case CarClass::Road:
            // Both counters belong to the node's tier, so each Road tier goes through an opening
            // of its own.
            return node.Count(&UserTier::easyMoneyRacesAttempted) > 0 &&
                   node.Count(&UserTier::ladderRacesAttempted) > 0;
        case CarClass::OffRoad: return IsSideClassOpen(node, FTUEStory::OffRoad, FTUEStep::OffRoadLadder1);
        case CarClass::Italy: return IsSideClassOpen(node, FTUEStory::Italy, FTUEStep::ItalyLadder1);
        case CarClass::TracksAndLaps:
            return node.tiers.IsTracksAndLapsCampaignUnlocked() &&
                   IsCompleted(FTUEStory::TracksAndLaps, FTUEStep::TracksAndLapsShopIntroduction);
        default: return false;
    }
}

// One race is open from the start, and the ladder after a try at it.
State StateDuringOpening(const MapNode& node) {
    switch (node.carClass) {
        case CarClass::Road:
            // With no attempts only EasyMoney is open. One attempt adds the ladder, and one at the
            // ladder then completes the opening, provided the ladder introduction is done.
            return node.OpenIf(
                node.type == Kind::EasyMoney ||
                (node.type == Kind::Ladder && node.Count(&UserTier::easyMoneyRacesAttempted) > 0));
        case CarClass::OffRoad:
        case CarClass::Italy:
            return node.OpenIf(
                node.type == Kind::DailyClass ||
                (node.type == Kind::Ladder && node.tiers.GetDailyCarClassEventsAttempted(node.carClass) > 0));
        case CarClass::TracksAndLaps:
            // This class has no opening race: once it is unlocked, all its regular races are open,
            // and its live events go by their own state.
            if (!node.tiers.IsCarClassUnlocked(node.carClass)) return node.notYetOpen;
            return Kinds::IsLiveEvent(node.type) ? GetLiveEventState(node) : State::Unlocked;
        default: return node.notYetOpen;
    }
}

// ---------------------------------------------------------------- after the opening

// Such a race stands on the map only in the highest tier that has it open.
State StateOfBossLockedRace(const MapNode& node) {
    // For a node in tier 2 and a player in tier 4, tiers 3 and 4 are tried. If either has the race
    // open, the one in tier 2 is hidden. From the current tier upwards the loop has nothing to
    // try.
    for (int32_t tier = node.tier + 1; tier <= node.tiers.GetCurrentTierInCarClass(node.carClass); ++tier)
        if (TierDataUtils::IsBossLockedRaceUnlocked(node.type, TierDatabase::Get(node.carClass, tier),
                                                    node.tiers.GetUserTier(node.carClass, tier)))
            return State::Hidden;
    // Locked stands here in place of notYetOpen, so showing everything doesn't open these races.
    return TierDataUtils::IsBossLockedRaceUnlocked(node.type, node.data, node.progress) ? State::Unlocked
                                                                                        : State::Locked;
}

State StateAfterOpening(const MapNode& node) {
    switch (node.type) {
        case Kind::Daily:
        case Kind::DoublePayout: return StateOfBossLockedRace(node);
        case Kind::BossLadder:
        case Kind::DailyClass:
            // A tier above the player's current one stays closed, as does one without a record.
            return node.OpenIf(node.progress &&
                               node.tier <= node.tiers.GetCurrentTierInCarClass(node.carClass));
        case Kind::LiveLadder:
        case Kind::PvG:
        case Kind::Smash:
        case Kind::Milestone: return AreLiveEventsOpen(node) ? GetLiveEventState(node) : node.notYetOpen;
        // All other kinds, such as the regular ladder, are open whatever the tier and however many
        // of their races are won.
        default: return State::Unlocked;
    }
}

bool IsActiveIn(const UserTier& progress, const TierData& data, Kind type, MapSlotIndex slot) {
    // Wins are compared with the number of races in the tables: of 3 races, 2 wins leave one to
    // drive and 3 leave none.
    const bool hasBossLadderRaces = progress.bossLadderRacesWon < data.BossLadderEvents.Count();
    const bool hasBossRaces = progress.bossRacesWon < data.BossEvents.Count();
    if (type == Kind::BossLadder) return hasBossLadderRaces;
    if (type == Kind::DailyClass) return hasBossLadderRaces || hasBossRaces;
    // Outside Road these two go by the wins left, because their state stays Unlocked after the
    // last win. On Road they go by the state below.
    if (progress.carClass != CarClass::Road) {
        if (type == Kind::Boss) return hasBossRaces;
        if (type == Kind::Ladder) return progress.ladderRacesWon < data.LadderEvent->RaceEvents.Count();
    }

    const auto isUnlockedIn = [&](MapSlotIndex place) {
        return UserTierManager::GetEventState(progress.carClass, progress.tierIndex, type, place, {}) ==
               State::Unlocked;
    };
    // Without a given slot, one unlocked slot of the kind is enough.
    return slot == MapSlotIndex::None ? std::ranges::any_of(Kinds::GetMapSlotIndices(type), isUnlockedIn)
                                      : isUnlockedIn(slot);
}

}  // namespace

// What the live configuration can switch counts as off until that has arrived.
bool UserTierManager::IsRaceEventEnabled(CarClass carClass, int32_t, Kind type) {
    const Shared<LiveConfigVars> config = Game::LiveConfigVars();
    // Only three pairs of class and kind can be switched, and the tier plays no part. Every other
    // pair is on, even before the configuration is there.
    if (carClass == CarClass::Italy && type == Kind::Ladder)
        return config && config->ItalyLadderEnabledBool();
    if (carClass == CarClass::Italy && type == Kind::EasyMoney)
        return config && config->ItalyEasyMoneyEnabledBool();
    if (carClass == CarClass::OffRoad && type == Kind::Ladder)
        return config && config->OffroadLadderEnabledBool();
    return true;
}

State UserTierManager::GetEventState(CarClass carClass, int32_t tier, Kind type, MapSlotIndex slot,
                                     const Guid& liveEventId, bool forceAllUnlocked) {
    // A race that is switched off is hidden before anything else is asked, even when the map shows
    // everything.
    if (!IsRaceEventEnabled(carClass, tier, type)) return State::Hidden;

    // Showing everything replaces only this state. Rules that give Pin, Locked or Hidden
    // themselves keep their answer.
    const State notYetOpen = forceAllUnlocked ? State::Unlocked : State::Pin;
    const MapNode node{carClass, tier, type, slot, liveEventId, notYetOpen, *Game::UserTierManager()};
    return IsOpeningComplete(node) ? StateAfterOpening(node) : StateDuringOpening(node);
}

State UserTierManager::GetEventState(CarClass carClass, int32_t tier, Kind type, bool forceAllUnlocked) {
    return GetEventState(carClass, tier, type, MapSlotIndex::None, {}, forceAllUnlocked);
}

int32_t UserTierManager::GetFirstActiveTier(CarClass carClass, Kind type, MapSlotIndex slot) const {
    // The first match in the order of the player's tiers wins, and tiers missing from the tables
    // are passed over. When none matches, the caller still gets the current tier, though nothing
    // of this kind need be active there.
    for (const Shared<UserTier>& progress : GetClassUserTiers(carClass)) {
        const Shared<TierData> data = TierDatabase::Get(carClass, progress->tierIndex);
        if (data && IsActiveIn(*progress, *data, type, slot)) return progress->tierIndex;
    }
    return GetCurrentTierInCarClass(carClass);
}

std::optional<UserTierManager::TierInClass> UserTierManager::GetFirstActiveGlobalEventTierAndCarClass(
    Kind type, MapSlotIndex slot) {
    // Classes are tried in the order of their enum and tiers from 1 up, the last included. This
    // goes by state alone, so a ladder won to the end still counts, unlike in GetFirstActiveTier
    // outside Road.
    for (const CarClass carClass : EnumUtils::GetValues<CarClass>())
        for (int32_t tier = 1; tier <= TierDatabase::InClassTierCount(carClass); ++tier)
            if (GetEventState(carClass, tier, type, slot, {}) == State::Unlocked)
                return TierInClass{carClass, tier};
    return std::nullopt;
}

}  // namespace torvex::game
