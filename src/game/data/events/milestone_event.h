// Events with stages of several levels each, every one against the recorded drive of another player. Member names are
// the keys.
#pragma once

#include "game/data/events/pvg_event.h"

namespace torvex::game {

struct MilestoneClubBadge : PvGClubBadge {
    REGISTERED(MilestoneClubBadge)
};

struct MilestoneEventGhostInfo : Record {
    REGISTERED(MilestoneEventGhostInfo)
public:
    Guid ghostId;  // not valid without a recording
    Guid vantorId, carId;
    std::optional<std::string> socialId, sceneTrack, socialName;
    float finishTime = 0, pp = 0;
    int32_t position = 0;
    std::optional<std::string> bodyPaintKey, wheelColourKey, caliperColourKey, decalKey;
    bool noDecal = false;
    std::optional<std::string> variant, region;
    DateTime creationDate, visibilityTime;
    bool isBot = false;
    std::optional<std::string> ghostURL;  // without one a computer driver races
    Shared<MilestoneClubBadge> clubBadge;

    bool HasCustomisation() const;
};

struct MilestoneLevel : LiveEventRace {
    REGISTERED(MilestoneLevel)
public:
    int32_t id = 0;
    double ghostPercentile = 0, opponentUpgrades = 0, carPP = 0;
    Shared<MilestoneEventGhostInfo> opponentGhost;
    RewardType rewardType = RewardType::Cash;
    std::optional<std::string> rewardId;
    int32_t rewardAmount = 0;
    Guid lootCrateId;
    int32_t lootCrateWinProbability = 0;
    Guid raceEventRewardId;

    static Shared<LiveEventRaceReward> ToLiveEventRaceReward(const Shared<MilestoneLevel>& level);
};

struct MilestoneStage : Record {
    REGISTERED(MilestoneStage)
public:
    List<Shared<LiveEventReward>> rewards;
    List<Shared<MilestoneLevel>> levels;
    Shared<LiveEventEntryCriteria> entryCriteria;
    double opponentMinUpgradeProgression = 0, opponentMaxUpgradeProgression = 0;
    Guid opponentCar;

    bool HasLevels() const { return !levels.IsEmpty(); }
};

struct MilestoneEvent : EventBase {
    REGISTERED(MilestoneEvent)
public:
    List<Shared<MilestoneStage>> stages;
    int32_t goldRetry = 0;

    bool HasStages() const { return !stages.IsEmpty(); }
};

struct MilestoneEventPlayerData : EventPlayerDataBase {
    REGISTERED(MilestoneEventPlayerData)
public:
    int32_t currentLevel = 0, currentStage = 0;  // to race next, from 0
    bool hasFinished = false;
};

// What a finished event has brought; it comes with the claim of its prizes.
struct MilestoneEventCompletedPlayerData : Record {
    REGISTERED(MilestoneEventCompletedPlayerData)
public:
    Guid vantorId, eventId;
    DateTime entryDateTime, timePrizeClaimed;
    std::optional<std::string> region;
    int32_t eventVersion = 0;
    int32_t highestStageIndex = 0,
            highestLevelIndex = 0;  // the stage reached and its last level done, from 0; -1 when none is done
    List<Shared<LiveEventReward>> rewards;
};

}  // namespace torvex::game
