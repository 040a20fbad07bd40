#include "game/data/races/race_event_data.h"

#include "core/debug.h"

namespace torvex::game {

DESCRIBE(RaceEventWinCondition, Record) { KEYS("Type", Type, "Param", Param); }
DESCRIBE(DifficultyThresholdOverride, Record) { KEYS("easy", easy, "medium", medium, "hard", hard); }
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
DESCRIBE(RaceEventReward, Record) {
    KEYS("m_id", m_id, "m_name", m_name, "m_goldForWin", m_goldForWin, "m_cashForWin", m_cashForWin,
         "m_xpForWin", m_xpForWin, "m_clubPointsForWin", m_clubPointsForWin, "m_goldForFail", m_goldForFail,
         "m_cashForFail", m_cashForFail, "m_xpForFail", m_xpForFail, "m_clubPointsForFail",
         m_clubPointsForFail, "m_unlockCarClass", m_unlockCarClass, "m_unlockTier", m_unlockTier);
    KEYS("m_overtakesPointsCashValue", m_overtakesPointsCashValue, "m_overtakesPointsXPValue",
         m_overtakesPointsXPValue, "m_driftingPointsCashValue", m_driftingPointsCashValue,
         "m_driftingPointsXPValue", m_driftingPointsXPValue, "m_draftingPointsCashValue",
         m_draftingPointsCashValue, "m_draftingPointsXPValue", m_draftingPointsXPValue,
         "m_airTimePointsCashValue", m_airTimePointsCashValue, "m_airTimePointsXPValue",
         m_airTimePointsXPValue, "m_maxPointsCashReward", m_maxPointsCashReward, "m_maxPointsXPReward",
         m_maxPointsXPReward);
}
DESCRIBE(RaceEventsDatabaseAsset, Record) {
    KEYS("RaceEvents", RaceEvents, "RaceEventsRewards", RaceEventsRewards);
}

DESCRIBE(TierRaceEventData, Record) {
    KEYS("RaceEventName", RaceEventName, "RaceEventGuid", RaceEventGuid, "IsBossSuperBoostEvent",
         IsBossSuperBoostEvent);
}
DESCRIBE(TierEvent, Record) {
    KEYS("m_displayName", DisplayName, "m_raceEvents", RaceEvents, "m_raceEventsEasy", RaceEventsEasy,
         "m_raceEventsMedium", RaceEventsMedium, "m_raceEventsHard", RaceEventsHard);
}
DESCRIBE(TierData, Record) {
    KEYS("DisplayName", DisplayName, "Guid", Guid, "EnabledInGame", EnabledInGame, "CarClass", CarClass,
         "Tier", Tier, "BossEvents", BossEvents, "BossLadderEvents", BossLadderEvents, "LadderEvent",
         LadderEvent, "EasyMoneyEvent", EasyMoneyEvent, "DailyBattleEvent", DailyBattleEvent,
         "DailyClassBattleEvent", DailyClassBattleEvent, "DoublePayoutEvent", DoublePayoutEvent, "FTUEEvent",
         FTUEEvent);
}
DESCRIBE(TierDatabaseAsset, Record) { KEYS("Data", Data); }

void TierEvent::ClearRaceEvents() {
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

Shared<TierRaceEventData> TierData::GetFirstTierRaceEventData(RaceEventType kind) const {
    Shared<TierEvent> event;
    if (kind == RaceEventType::Boss)
        event = BossEvents.IsEmpty() ? nullptr : BossEvents.First();
    else if (kind == RaceEventType::BossLadder)
        event = BossLadderEvents.IsEmpty() ? nullptr : BossLadderEvents.First();
    else
        event = GetTierEvent(kind);
    return !event || event->RaceEvents.IsEmpty() ? nullptr : event->RaceEvents.First();
}

}  // namespace torvex::game
