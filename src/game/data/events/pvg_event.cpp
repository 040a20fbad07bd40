#include "game/data/events/pvg_event.h"

namespace torvex::game {

DESCRIBE(PvGTrophyBand, Record) { KEYS("requiredTrophies", requiredTrophies); }
DESCRIBE(PvGConfig, Record) {
    KEYS("easyOpponentWinTrophies", easyOpponentWinTrophies, "mediumOpponentWinTrophies",
         mediumOpponentWinTrophies, "hardOpponentWinTrophies", hardOpponentWinTrophies,
         "easyOpponentLoseTrophies", easyOpponentLoseTrophies, "mediumOpponentLoseTrophies",
         mediumOpponentLoseTrophies, "hardOpponentLoseTrophies", hardOpponentLoseTrophies,
         "maxLoseTrophiesPerEvent", maxLoseTrophiesPerEvent, "minLeaderboardScore", minLeaderboardScore,
         "bands", bands);
}
DESCRIBE(PvGChallenge, LiveEventRace) { KEYS("name", name); }
DESCRIBE(PvGEventRewardTrophyGroup, Record) {
    KEYS("minTrophies", minTrophies, "maxTrophies", maxTrophies, "tiers", tiers, "defaultTier", defaultTier);
}
DESCRIBE(PvGEvent, EventBase) {
    KEYS("bucketSize", bucketSize, "challenge", challenge, "reward", reward, "rewardTrophyGroups",
         rewardTrophyGroups, "goldRetry", goldRetry);
}
DESCRIBE(PvGEventPlayerData, EventPlayerDataBase) {
    KEYS("eventTrophies", eventTrophies, "position", position, "bucketId", bucketId, "prizesReady",
         prizesReady, "challengeInProgress", challengeInProgress, "challengeTime", challengeTime,
         "rematchToken", rematchToken, "historyKey", historyKey);
}
DESCRIBE(PvGClubBadge, Record) {
    KEYS("backgroundName", backgroundName, "backgroundColor", backgroundColor, "iconName", iconName,
         "iconColor", iconColor);
}

Shared<PvGTrophyBand> PvGConfig::GetTrophyBand(int32_t index) const {
    return index >= 0 && index < bands.Count() ? bands[index] : nullptr;
}

}  // namespace torvex::game
