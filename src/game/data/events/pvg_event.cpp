/*
 * Pairs the members of the ghost event records with their string keys, and holds the small tests
 * that go with them. An event holds its rewards as trophy groups with tiers, while the bands that
 * trophies are sorted into stand in PvGConfig and are reached by index. HasAnyKey serves the
 * opponents here and the milestone ghosts alike, so a change to it affects both.
 */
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
// defaultTier has a key of its own outside tiers, so code that walks tiers alone doesn't come
// across it.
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
DESCRIBE(PvGMatchmakeOpponent, Record) {
    KEYS("ghostURL", ghostURL, "ghostId", ghostId, "vantorId", vantorId, "carId", carId, "socialId", socialId,
         "socialName", socialName, "pp", pp, "position", position, "trophies", trophies,
         "playerTrophiesForWin", playerTrophiesForWin, "playerTrophiesForLose", playerTrophiesForLose,
         "opponentTrophiesForWin", opponentTrophiesForWin, "opponentTrophiesForLose", opponentTrophiesForLose,
         "trophiesAtStart", trophiesAtStart, "difficulty", difficulty, "bodyPaintKey", bodyPaintKey,
         "wheelColourKey", wheelColourKey, "caliperColourKey", caliperColourKey, "decalKey", decalKey,
         "noDecal", noDecal, "finishTime", finishTime, "variant", variant, "clubId", clubId, "clubBadge",
         clubBadge);
}
DESCRIBE(PvGLeaderboardEntry, Record) {
    KEYS("vantorId", vantorId, "socialId", socialId, "socialName", socialName, "eventScore", eventScore,
         "numWins", numWins, "numLosses", numLosses, "clubId", clubId, "clubBadge", clubBadge);
}
DESCRIBE(ContextLeaderboard, Record) {
    KEYS("top", top, "playerZone", playerZone, "playerZoneStart", playerZoneStart);
}
DESCRIBE(PvGRaceHistoryEntry, Record) {
    KEYS("bucketId", bucketId, "dataVersion", dataVersion, "numberId", numberId, "opponentFinishTime",
         opponentFinishTime, "opponentName", opponentName, "opponentSocialId", opponentSocialId, "opponentId",
         opponentId, "playerFinishTime", playerFinishTime, "raceTrack", raceTrack, "timestamp", timestamp,
         "trophiesEarned", trophiesEarned, "wasAway", wasAway, "win", win);
}

// noDecal is tested first: a ghost that merely lacks its decal counts as customised, though none
// of its four keys is set.
bool PvGMatchmakeOpponent::HasCustomisation() const {
    return noDecal || HasAnyKey({bodyPaintKey, wheelColourKey, caliperColourKey, decalKey});
}

// An empty string counts as missing: a list of none, "" and "red" gives true, one of none and ""
// gives false, and so does an empty list. Each key is checked for a value before it is read, as
// reading an empty optional is undefined.
bool HasAnyKey(std::initializer_list<std::optional<std::string>> keys) {
    return std::ranges::any_of(keys, [](const auto& key) { return key && !key->empty(); });
}

// With three bands, 0 to 2 give a band, while -1 and 3 give null. Without bands even 0 gives null,
// and 0 is what TrophyBandIndex returns then, so its result still needs a null check here.
Shared<PvGTrophyBand> PvGConfig::GetTrophyBand(int32_t index) const {
    return index >= 0 && index < bands.Count() ? bands[index] : nullptr;
}

}  // namespace torvex::game
