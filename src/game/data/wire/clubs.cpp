#include "game/data/wire/clubs.h"

namespace torvex::game {

DESCRIBE(Club, Record) {
    KEYS("clubId", clubId, "ownerId", ownerId, "name", name, "description", description, "locale", locale,
         "numMembers", numMembers, "joinType", joinType);
}
DESCRIBE(TXClub, Club) {
    KEYS("backgroundName", backgroundName, "backgroundColor", backgroundColor, "iconName", iconName,
         "iconColor", iconColor, "clubPointsTotal", clubPointsTotal, "hidden", hidden, "nameAndDescLocked",
         nameAndDescLocked);
}
DESCRIBE(ClubPlayerDataObject, Record) {
    KEYS("vantorId", vantorId, "clubId", clubId, "clubPoints", clubPoints);
}
DESCRIBE(ClubsConfigObject, Record) {
    KEYS("clubCreationCost", clubCreationCost, "maxClubMembers", maxClubMembers,
         "seasonEndKickPreventionSeconds", seasonEndKickPreventionSeconds);
}
DESCRIBE(ClubSeasonRewardGroup, Record) { KEYS("tiers", tiers, "defaultTier", defaultTier); }
DESCRIBE(ClubSeason, OnlineEventBase) {
    KEYS("rewardTrophyGroups", rewardTrophyGroups, "seasonNumber", seasonNumber, "state", state);
}
DESCRIBE(ClubSeasonReward, Record) {
    KEYS("eventId", eventId, "clubId", clubId, "score", score, "position", position, "rewards", rewards);
}
DESCRIBE(ClubChatPlayerDataObject, Record) {
    KEYS("vantorId", vantorId, "appId", appId, "rulesAccepted", rulesAccepted, "blocked", blocked,
         "numChatBans", numChatBans, "gameWideMessageIds", gameWideMessageIds, "mutedPlayers", mutedPlayers,
         "lastMessageSeen", lastMessageSeen);
}

}  // namespace torvex::game
