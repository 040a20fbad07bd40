// The races: where each runs, who drives, how it is won and what it needs and pays.
#pragma once

#include "game/data/races/entry_criteria.h"
#include "game/data/races/race_event_reward.h"

namespace torvex {

enum class LocalisationKeys : int32_t;

}

namespace torvex::game {

ENUM(RaceEventWinConditionType, int32_t, Position, DriftingDistance, DraftingDistance, AirTime, SmashPoints)

// Position: at most that place. Distances in metres, air time in seconds, or smash points: at least that many.
struct RaceEventWinCondition : Record {
    REGISTERED(RaceEventWinCondition)
public:
    RaceEventWinCondition() = default;
    RaceEventWinCondition(RaceEventWinConditionType type, int32_t param) : Type(type), Param(param) {}
    RaceEventWinConditionType Type = RaceEventWinConditionType::Position;
    int32_t Param = 0;
};

// By how much the player's performance points must exceed his opponent's for a race to count as easy, and so on.
struct DifficultyThresholdOverride : Record {
    REGISTERED(DifficultyThresholdOverride)
public:
    float easyDifficultyThreshold = 0, mediumDifficultyThreshold = 0, hardDifficultyThreshold = 0;
};

// Whoever changes a race changes a Clone(). That shares lists and records with the stored race: replace them.
struct RaceEventData : Record {
    REGISTERED(RaceEventData)
public:
    std::string Name;
    Guid ID;
    std::string TrackScene, TrackPrefab;  // the scene, and the layout in it
    int32_t LapCount = 0;                 // 0: as the track says
    float RaceTimeout = 0;                // seconds; above 0 the race is against the clock
    int32_t SmashSeed = 0;
    Shared<DifficultyThresholdOverride> ThresholdDifficultyOverrideValues =
        Make<DifficultyThresholdOverride>();
    bool ThresholdDifficultyOverride = false;
    int32_t DifficultyOverride = -1;  // 0 to 3; -1 for none
    game::CarClass CarClass = game::CarClass::None;
    int32_t Tier = -1;
    int32_t BossIndex = 0;
    int32_t FuelCost = 1;
    int32_t MinPP = 0;  // of the player's car
    int32_t TimePeriodMaxRaces = 0, TimePeriodInMins = 0;
    int32_t MinBossesBeaten = 0;  // before the race opens

    // A car that the race lends; none when the player brings his own.
    std::string PlayerCarVariant;
    Guid PlayerCarVariantDataGuid;
    float PlayerUpgradePercent = 0;

    // In the order of the grid.
    int32_t OpponentSeed = 1000;
    List<std::string> OpponentCarModels, OpponentCarVariants, OpponentCarParams;
    int32_t NumOpponentCarVariantsInUse = 0;
    float OpponentGridWidth = 10, OpponentGridSpacing = 20;  // metres, where the track has no grid
    List<int32_t> OpponentGridSlotsInUse;                    // from 1
    float OpponentUpgradeMin = 0, OpponentUpgradeMax = 1;    // of the last and the first
    float OpponentForwardTorqueFrontBase = 0, OpponentForwardTorqueRearBase = 0,
          OpponentForwardTorqueFrontUpgraded = 0, OpponentForwardTorqueRearUpgraded = 0;

    Guid EntryCriteriaID, RewardID;
    Shared<RaceEventWinCondition> WinCondition;

    const std::string& TrackSceneName() const;  // the scene to load; lies with the tracks
    LocalisationKeys TrackPrefabKey() const;  // what the layout is called; lies with the texts
};

struct RaceEventsDatabaseAsset : Record {
    REGISTERED(RaceEventsDatabaseAsset)
public:
    static constexpr const char* ResourceName = "RaceEventsDatabase";
    List<Shared<RaceEventData>> RaceEvents = List<Shared<RaceEventData>>::New();
    List<Shared<RaceEventReward>> RaceEventsRewards = List<Shared<RaceEventReward>>::New();
    List<Shared<RaceEventEntryCriteria>> RaceEventsEntryCriteria =
        List<Shared<RaceEventEntryCriteria>>::New();
};

// ---------------------------------------------------------------- tiers

// A race of a tier, by its id.
struct TierRaceEventData : Record {
    REGISTERED(TierRaceEventData)
public:
    TierRaceEventData() = default;
    TierRaceEventData(std::string name, const Guid& id, bool isBossSuperBoostEvent)
        : RaceEventName(std::move(name)), RaceEventGuid(id), IsBossSuperBoostEvent(isBossSuperBoostEvent) {}

    std::string RaceEventName;
    Guid RaceEventGuid;
    bool IsBossSuperBoostEvent = false;
};

// A named group of races, such as a ladder.
struct TierEvent : Record {
    REGISTERED(TierEvent)
public:
    using Races = List<Shared<TierRaceEventData>>;
    TierEvent() = default;
    explicit TierEvent(std::string displayName) : DisplayName(std::move(displayName)) {}

    std::string DisplayName;
    Races RaceEvents = Races::New();  // all, the easy ones first
    Races RaceEventsEasy = Races::New(), RaceEventsMedium = Races::New(), RaceEventsHard = Races::New();

    void AddRaceEvent(const Shared<TierRaceEventData>& race) { RaceEvents.Add(race); }
    void AddRaceEventEasy(const Shared<TierRaceEventData>& race) { RaceEventsEasy.Add(race); }
    void AddRaceEventMedium(const Shared<TierRaceEventData>& race) { RaceEventsMedium.Add(race); }
    void AddRaceEventHard(const Shared<TierRaceEventData>& race) { RaceEventsHard.Add(race); }
    void ClearRaceEvents();
};

struct TierData : Record {
    REGISTERED(TierData)
public:
    std::string DisplayName;
    torvex::Guid Guid;
    bool EnabledInGame = false;
    game::CarClass CarClass = game::CarClass::None;
    int32_t Tier = 0;  // 1 is "D"
    List<Shared<TierEvent>> BossEvents = List<Shared<TierEvent>>::New(),
                            BossLadderEvents = List<Shared<TierEvent>>::New();
    Shared<TierEvent> LadderEvent = Make<TierEvent>(), EasyMoneyEvent = Make<TierEvent>(),
                      DailyBattleEvent = Make<TierEvent>(), DailyClassBattleEvent = Make<TierEvent>(),
                      DoublePayoutEvent = Make<TierEvent>(), FTUEEvent = Make<TierEvent>();

    // Live events, by their place on the map or, in the hub, by their ids. Their managers put them here.
    template <class Key>
    using TierEvents = OrderedMap<Key, Shared<TierEvent>>;
    TierEvents<MapSlotIndex> PvELadderEventSlotted, PvGEventSlotted, SmashEventSlotted, MilestoneEventSlotted;
    TierEvents<torvex::Guid> PvELadderEventHubList, PvGEventHubList, SmashEventHubList, MilestoneEventHubList;

    // None, with an error, for kinds that have several events or none. Live events need their place, and in the hub
    // their id.
    Shared<TierEvent> GetTierEvent(RaceEventType kind) const;
    Shared<TierEvent> GetTierEvent(RaceEventType kind, MapSlotIndex slot) const;
    Shared<TierEvent> GetTierEvent(RaceEventType kind, MapSlotIndex slot,
                                   const torvex::Guid& hubTierEvent) const;
    Shared<TierRaceEventData> GetFirstTierRaceEventData(RaceEventType kind) const;

private:
    const TierEvents<MapSlotIndex>* Slotted(RaceEventType kind) const;
    const TierEvents<torvex::Guid>* InHub(RaceEventType kind) const;
};

struct TierDatabaseAsset : Record {
    REGISTERED(TierDatabaseAsset)
public:
    List<Shared<TierData>> Data = List<Shared<TierData>>::New();
};

}  // namespace torvex::game
