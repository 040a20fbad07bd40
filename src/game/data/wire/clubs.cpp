/*
 * Binds the key text of each club record to its field and names the record it extends: TXClub
 * builds on Club, ClubSeason on OnlineEventBase, the rest on Record. The functions at the end work
 * on a club's members: one derives a role by comparing ids, the two overloads merge a leaderboard
 * entry or a status into a member that already exists. The merges do not compare vantorId, so the
 * caller must pair each entry or status with the right member.
 */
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
DESCRIBE(ClubMemberStatusObject, Record) { KEYS("vantorId", vantorId, "onlineState", onlineState); }
DESCRIBE(ClubLeaderboardEntryObject, Record) { KEYS("vantorId", vantorId, "clubPoints", clubPoints); }
DESCRIBE(ClubMember, Record) {
    KEYS("vantorId", vantorId, "displayName", displayName, "socialId", socialId, "role", role, "clubPoints",
         clubPoints, "onlineState", onlineState);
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
DESCRIBE(TXGlobalLeaderboardClubEntry, Record) {
    KEYS("seasonId", seasonId, "clubId", clubId, "score", score, "lastDelta", lastDelta, "clubName", clubName,
         "backgroundName", backgroundName, "backgroundColor", backgroundColor, "iconName", iconName,
         "iconColor", iconColor, "hidden", hidden);
}
DESCRIBE(SeasonContextLeaderboard, Record) {
    KEYS("top", top, "playerZone", playerZone, "playerZoneStart", playerZoneStart);
}
DESCRIBE(ClubReport, Record) {
    KEYS("reporter", reporter, "ReasonReported", ReasonReported, "details", details);
}
DESCRIBE(PlayerReport, Record) {
    KEYS("reporter", reporter, "ReasonReported", ReasonReported, "details", details);
}
DESCRIBE(ClubChatPlayerDataObject, Record) {
    KEYS("vantorId", vantorId, "appId", appId, "rulesAccepted", rulesAccepted, "blocked", blocked,
         "numChatBans", numChatBans, "gameWideMessageIds", gameWideMessageIds, "mutedPlayers", mutedPlayers,
         "lastMessageSeen", lastMessageSeen);
}

// The club's ownerId decides, not the member's own role field. A member of some other club still
// comes out as Member, because nothing but the owner's id is compared.
ClubMemberRole Club::GetMemberRole(const Shared<ClubMember>& member) const {
    if (!member) return ClubMemberRole::None;
    return member->vantorId == ownerId ? ClubMemberRole::Owner : ClubMemberRole::Member;
}

// The points go through UpdateClubPoints, so a member at 120 stays there when an entry says 90 and
// rises when it says 150. A null entry changes nothing.
void ClubMember::UpdateData(const Shared<ClubLeaderboardEntryObject>& entry) {
    if (entry) UpdateClubPoints(entry->clubPoints);
}

// Unlike the points, the online state is overwritten, so the last status wins and a member can
// return to Offline.
void ClubMember::UpdateData(const Shared<ClubMemberStatusObject>& status) {
    if (status) onlineState = status->onlineState;
}

}  // namespace torvex::game
