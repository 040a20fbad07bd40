/*
 * Pairs the members of the race and tier records with their keys, and picks a tier's event by its
 * kind. Kinds with one event are read straight from a member, while live kinds lie in maps by slot
 * or, in the hub, by id. The GetTierEvent overloads fall back from hub id to slot to kind, so an
 * error from the plainest one can come out of a call to the others. GetFirstTierRaceEventData
 * makes the choice itself for kinds with several events, to avoid those errors.
 */
#include "game/data/races/race_event_data.h"

#include "core/debug.h"
#include "game/data/races/race_event_type.h"

namespace torvex::game {

// The quoted text is the key and the name after it is the member. They are separate, so renaming a
// member must leave its key alone.
DESCRIBE(RaceEventWinCondition, Record) { KEYS("Type", Type, "Param", Param); }
DESCRIBE(DifficultyThresholdOverride, Record) {
    KEYS("easyDifficultyThreshold", easyDifficultyThreshold, "mediumDifficultyThreshold", mediumDifficultyThreshold,
         "hardDifficultyThreshold", hardDifficultyThreshold);
}
// The keys are spread over several KEYS calls; a new member needs its pair in one of them.
DESCRIBE(RaceEventData, Record) {
    KEYS("Name", Name, "ID", ID, "TrackScene", TrackScene, "TrackPrefab", TrackPrefab, "LapCount", LapCount,
         "RaceTimeout", RaceTimeout, "SmashSeed", SmashSeed, "ThresholdDifficultyOverrideValues",
         ThresholdDifficultyOverrideValues, "ThresholdDifficultyOverride", ThresholdDifficultyOverride,
         "DifficultyOverride", DifficultyOverride, "CarClass", CarClass, "Tier", Tier, "BossIndex", BossIndex,
         "FuelCost", FuelCost, "MinPP", MinPP);
    KEYS("TimePeriodMaxRaces", TimePeriodMaxRaces, "TimePeriodInMins", TimePeriodInMins, "MinBossesBeaten",
         MinBossesBeaten, "PlayerCarVariant", PlayerCarVariant, "PlayerCarVariantDataGuid",
         PlayerCarVariantDataGuid, "PlayerUpgradePercent", PlayerUpgradePercent, "OpponentSeed", OpponentSeed,
         "OpponentCarModels", OpponentCarModels, "OpponentCarVariants", OpponentCarVariants,
         "OpponentCarParams", OpponentCarParams, "NumOpponentCarVariantsInUse", NumOpponentCarVariantsInUse);
    KEYS("OpponentGridWidth", OpponentGridWidth, "OpponentGridSpacing", OpponentGridSpacing,
         "OpponentGridSlotsInUse", OpponentGridSlotsInUse, "OpponentUpgradeMin", OpponentUpgradeMin,
         "OpponentUpgradeMax", OpponentUpgradeMax, "OpponentForwardTorqueFrontBase",
         OpponentForwardTorqueFrontBase, "OpponentForwardTorqueRearBase", OpponentForwardTorqueRearBase,
         "OpponentForwardTorqueFrontUpgraded", OpponentForwardTorqueFrontUpgraded,
         "OpponentForwardTorqueRearUpgraded", OpponentForwardTorqueRearUpgraded, "EntryCriteriaID",
         EntryCriteriaID, "RewardID", RewardID, "WinCondition", WinCondition);
}
DESCRIBE(RaceEventsDatabaseAsset, Record) {
    KEYS("RaceEvents", RaceEvents, "RaceEventsRewards", RaceEventsRewards, "RaceEventsEntryCriteria",
         RaceEventsEntryCriteria);
}

DESCRIBE(TierRaceEventData, Record) {
    KEYS("RaceEventName", RaceEventName, "RaceEventGuid", RaceEventGuid, "IsBossSuperBoostEvent",
         IsBossSuperBoostEvent);
}
// Here the keys differ from the members: "m_raceEvents" belongs to RaceEvents, and so on.
DESCRIBE(TierEvent, Record) {
    KEYS("m_displayName", DisplayName, "m_raceEvents", RaceEvents, "m_raceEventsEasy", RaceEventsEasy,
         "m_raceEventsMedium", RaceEventsMedium, "m_raceEventsHard", RaceEventsHard);
}
// The slotted and hub maps of live events have no keys here, so they aren't part of what this
// describes.
DESCRIBE(TierData, Record) {
    KEYS("DisplayName", DisplayName, "Guid", Guid, "EnabledInGame", EnabledInGame, "CarClass", CarClass,
         "Tier", Tier, "BossEvents", BossEvents, "BossLadderEvents", BossLadderEvents, "LadderEvent",
         LadderEvent, "EasyMoneyEvent", EasyMoneyEvent, "DailyBattleEvent", DailyBattleEvent,
         "DailyClassBattleEvent", DailyClassBattleEvent, "DoublePayoutEvent", DoublePayoutEvent, "FTUEEvent",
         FTUEEvent);
}
DESCRIBE(TierDatabaseAsset, Record) { KEYS("Data", Data); }

void TierEvent::ClearRaceEvents() {
    // The loop copies the list handles, not their items, so Clear() empties this event's own
    // lists. Whoever holds one of these lists sees it emptied too.
    for (const Races& races : {RaceEvents, RaceEventsEasy, RaceEventsMedium, RaceEventsHard}) races.Clear();
}

Shared<TierEvent> TierData::GetTierEvent(RaceEventType kind) const {
    switch (kind) {
        case RaceEventType::Ladder: return LadderEvent;
        case RaceEventType::EasyMoney: return EasyMoneyEvent;
        case RaceEventType::Daily: return DailyBattleEvent;
        case RaceEventType::DoublePayout: return DoublePayoutEvent;
        case RaceEventType::FTUE: return FTUEEvent;
        case RaceEventType::DailyClass: return DailyClassBattleEvent;
        // These kinds have a list or a map of events, so the kind alone can't say which one is
        // meant.
        case RaceEventType::Boss:
        case RaceEventType::LiveLadder:
        case RaceEventType::PvG:
        case RaceEventType::BossLadder:
        case RaceEventType::Smash:
        case RaceEventType::Milestone:
            Debug::LogError("{0} event type contain a list of TierEvent instead of a single TierEvent",
                            NameOf(kind));
            return nullptr;
        default: Debug::LogError("Unknown race event type: {0}", NameOf(kind)); return nullptr;
    }
}

// The pointer leads into this tier and must not outlive it. Null means that the kind has no slots,
// which GetFirstTierRaceEventData uses as its test for live kinds.
const TierData::TierEvents<MapSlotIndex>* TierData::Slotted(RaceEventType kind) const {
    switch (kind) {
        case RaceEventType::LiveLadder: return &PvELadderEventSlotted;
        case RaceEventType::PvG: return &PvGEventSlotted;
        case RaceEventType::Smash: return &SmashEventSlotted;
        case RaceEventType::Milestone: return &MilestoneEventSlotted;
        default: return nullptr;
    }
}
// This must cover the same kinds as Slotted: GetFirstTierRaceEventData reads the result without a
// test once Slotted has given a map.
const TierData::TierEvents<Guid>* TierData::InHub(RaceEventType kind) const {
    switch (kind) {
        case RaceEventType::LiveLadder: return &PvELadderEventHubList;
        case RaceEventType::PvG: return &PvGEventHubList;
        case RaceEventType::Smash: return &SmashEventHubList;
        case RaceEventType::Milestone: return &MilestoneEventHubList;
        default: return nullptr;
    }
}

Shared<TierEvent> TierData::GetTierEvent(RaceEventType kind, MapSlotIndex slot) const {
    // For other kinds the slot has no meaning and is ignored.
    if (!RaceEventTypeExtensions::IsLiveEvent(kind)) return GetTierEvent(kind);
    // The hub can hold several events of a kind, so the slot doesn't pick one; the overload with
    // an id does.
    if (slot == MapSlotIndex::Hub) {
        Debug::LogError(
            "{0} event type in map slot Hub contains a TierEvents dictionary instead a single TierEvent.",
            NameOf(kind));
        return nullptr;
    }
    const auto* events = Slotted(kind);
    // An empty slot is ordinary and gives null without an error, unlike a wrong kind.
    const auto* event = events ? events->Find(slot) : nullptr;
    return event ? *event : nullptr;
}

// The id counts in the hub alone; with another slot this is the same as the overload without it.
// The type is written in full because TierData has a member called Guid, which would hide it here.
Shared<TierEvent> TierData::GetTierEvent(RaceEventType kind, MapSlotIndex slot,
                                         const torvex::Guid& hubTierEvent) const {
    const auto* events = slot == MapSlotIndex::Hub ? InHub(kind) : nullptr;
    const auto* event = events ? events->Find(hubTierEvent) : nullptr;
    // An unknown hub id falls through to the other overload. For Smash in the hub, that one logs
    // an error and gives null; for Daily, it ignores the slot and gives the daily event.
    return event ? *event : GetTierEvent(kind, slot);
}

// Picks an event for the kind first, then that event's first race. A missing event or an empty
// race list gives null.
Shared<TierRaceEventData> TierData::GetFirstTierRaceEventData(RaceEventType kind) const {
    const auto first = [](const auto& list) { return list.IsEmpty() ? nullptr : list.First(); };
    // Takes the event with the first key in the map's order, whichever slot or id that is.
    const auto firstOf = [](const auto& events) {
        return events.IsEmpty() ? nullptr : events.begin()->second;
    };
    Shared<TierEvent> event;
    // Boss and BossLadder are handled before GetTierEvent is reached, since it would log an error
    // for them.
    if (kind == RaceEventType::Boss) {
        event = first(BossEvents);
    } else if (kind == RaceEventType::BossLadder) {
        event = first(BossLadderEvents);
    } else if (const auto* slotted = Slotted(kind)) {
        // Events on the map go before those in the hub: the hub list is used just when no slot is
        // filled. With both maps empty there is no event.
        event = slotted->IsEmpty() ? firstOf(*InHub(kind)) : firstOf(*slotted);
    } else if (kind == RaceEventType::FTUE) {  // nobody chooses these
        Debug::LogError("Unknown race event type: {0}", NameOf(kind));
    } else {
        event = GetTierEvent(kind);
    }
    return event ? first(event->RaceEvents) : nullptr;
}

}  // namespace torvex::game
