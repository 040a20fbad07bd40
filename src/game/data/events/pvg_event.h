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

// Whether one of a ghost's customisation keys is neither missing nor empty.
bool HasAnyKey(std::initializer_list<std::optional<std::string>> keys);

// A ghost that matchmaking offers, and the player who drove it.
struct PvGMatchmakeOpponent : Record {
    REGISTERED(PvGMatchmakeOpponent)
public:
    std::optional<std::string> ghostURL;  // without one a computer driver races
    Guid ghostId, vantorId, carId;
    std::optional<std::string> socialId, socialName;
    float pp = 0;
    int32_t position = 0;  // on the leaderboard; below 1: not placed
    int32_t trophies = 0, trophiesAtStart = 0;
    int32_t playerTrophiesForWin = 0, playerTrophiesForLose = 0;
    int32_t opponentTrophiesForWin = 0, opponentTrophiesForLose = 0;
    PvGOpponentDifficulty difficulty = PvGOpponentDifficulty::Easy;
    std::optional<std::string> bodyPaintKey, wheelColourKey, caliperColourKey, decalKey;
    bool noDecal = false;
    float finishTime = 0;  // seconds
    std::optional<std::string> variant;
    Guid clubId;
    Shared<PvGClubBadge> clubBadge;

    bool HasCustomisation() const;
};

struct PvGLeaderboardEntry : Record {
    REGISTERED(PvGLeaderboardEntry)
public:
    Guid vantorId;
    std::optional<std::string> socialId, socialName;
    int64_t eventScore = 0;
    int32_t numWins = 0, numLosses = 0;
    Guid clubId;
    Shared<PvGClubBadge> clubBadge;

    // False before his first race, unless somebody has raced him.
    bool HasScore() const { return numWins + numLosses > 0 || eventScore != 0; }
};

// The top of a leaderboard, and the rows around the player.
struct ContextLeaderboard : Record {
    REGISTERED(ContextLeaderboard)
public:
    List<Shared<PvGLeaderboardEntry>> top, playerZone;
    int32_t playerZoneStart = 0;  // position of the zone's first row, from 1
};

struct PvGRaceHistoryEntry : Record {
    REGISTERED(PvGRaceHistoryEntry)
public:
    Guid bucketId;
    int32_t dataVersion = 0, numberId = 0;
    double playerFinishTime = 0, opponentFinishTime = 0;  // seconds; 0 or less: none
    std::optional<std::string> opponentName, opponentSocialId;
    Guid opponentId;
    std::optional<std::string> raceTrack;  // the text key of the track's name
    DateTime timestamp;
    int32_t trophiesEarned = 0;  // negative when lost
    bool wasAway = false;        // somebody raced the player's ghost
    bool win = false;

    LocalisationKeys raceTrackKey() const;  // None for an unknown key; defined with the ghost events' manager
};

}  // namespace torvex::game
