// Events against the recorded drives of other players. Member names are the keys.
#pragma once

#include "game/data/events/live_event.h"

namespace torvex::game {

ENUM(PvGOpponentDifficulty, int32_t, Easy, Medium, Hard, Impossible)

struct PvGTrophyBand : Record {
    REGISTERED(PvGTrophyBand)
public:
    int32_t requiredTrophies = 0;
};

struct PvGConfig : Record {
    REGISTERED(PvGConfig)
public:
    int32_t easyOpponentWinTrophies = 0, mediumOpponentWinTrophies = 0, hardOpponentWinTrophies = 0;
    int32_t easyOpponentLoseTrophies = 0, mediumOpponentLoseTrophies = 0, hardOpponentLoseTrophies = 0;
    int32_t maxLoseTrophiesPerEvent = 0, minLeaderboardScore = 0;
    List<Shared<PvGTrophyBand>> bands;  // the lowest first; events reward them by their places

    Shared<PvGTrophyBand> GetTrophyBand(int32_t trophyBandIndex) const;  // none outside the list
};

struct PvGChallenge : LiveEventRace {
    REGISTERED(PvGChallenge)
public:
    std::optional<std::string> name;
};

struct PvGEventRewardTrophyGroup : Record {
    REGISTERED(PvGEventRewardTrophyGroup)
public:
    int32_t minTrophies = 0, maxTrophies = 0;
    List<Shared<LiveEventRewardTier>> tiers;  // from the first place on
    Shared<LiveEventRewardTier> defaultTier;  // for the places behind them
};

struct PvGEvent : EventBase {
    REGISTERED(PvGEvent)
public:
    int32_t bucketSize = 0;
    Shared<PvGChallenge> challenge;
    Shared<LiveEventRaceReward> reward;
    List<Shared<PvGEventRewardTrophyGroup>> rewardTrophyGroups;
    int32_t goldRetry = 0;
};

struct PvGEventPlayerData : EventPlayerDataBase {
    REGISTERED(PvGEventPlayerData)
public:
    int64_t eventTrophies = 0;
    int32_t position = 0;
    Guid bucketId;
    bool prizesReady = false;
    bool challengeInProgress = false;
    float challengeTime = 0;  // seconds
    Guid rematchToken;
    std::optional<std::string> historyKey;
};

struct PvGClubBadge : Record {
    REGISTERED(PvGClubBadge)
public:
    std::optional<std::string> backgroundName;
    Shared<ColorDto> backgroundColor;
    std::optional<std::string> iconName;
    Shared<ColorDto> iconColor;
};

}  // namespace torvex::game
