/*
 * Keeps the members of the player's club and the club's total points in step with what the backend
 * sends. UpdateClubMembers has to come first, since it creates the dictionary; before that, member
 * and leaderboard updates find nobody to change. Whole lists replace or recount, while deltas,
 * joins and leaves adjust what is there. TotalClubPoints is kept apart from the members' points,
 * so a method that changes one must think of the other.
 */
#include "game/clubs/user_club.h"

#include "game/base/game.h"
#include "game/player/user_profile_manager.h"

namespace torvex::game {

DESCRIBE(TXUserClub, Record) {}
DESCRIBE(ClubIcon, Record) {}
DESCRIBE(ClubSettings, DataAsset) {
    FIELDS(m_availableIconBackground, m_availableIconForegrounds, m_availableIconBackgroundColorPalete,
           m_availableIconForegroundColorPalete);
}

// Until both the club and the player's profile are loaded, the answer is Member.
ClubMemberRole TXUserClub::Role() const {
    const auto& profile = Game::UserProfileManager()->UserProfile();
    return Club && profile && Club->ownerId == profile->vantorId ? ClubMemberRole::Owner
                                                                 : ClubMemberRole::Member;
}

List<Shared<ClubMember>> TXUserClub::ClubMembersList() const {
    // No list means that the members aren't known yet, unlike an empty list.
    if (!ClubMembers.Exists()) return nullptr;
    const auto list = List<Shared<ClubMember>>::New();
    for (const auto& [id, member] : ClubMembers) list.Add(member);
    return list;
}

Shared<ClubMember> TXUserClub::FindMember(const Guid& id) const {
    const Shared<ClubMember>* const member = ClubMembers.Exists() ? ClubMembers.Find(id) : nullptr;
    return member ? *member : nullptr;
}

void TXUserClub::UpdateClubMembers(const List<Shared<ClubMember>>& members) {
    if (!members.Exists()) return;
    // Starting from an empty dictionary drops those who have left. It also means that points and
    // online state come from the new list and aren't carried over from the old members.
    ClubMembers = Members::New();
    for (const auto& member : members) AddClubMember(member);
}

void TXUserClub::UpdateClubMembersStatus(const List<Shared<ClubMemberStatusObject>>& statuses) {
    for (const auto& status : statuses)
        if (const auto member = status ? FindMember(status->vantorId) : nullptr) member->UpdateData(status);
}

// Points of those who have left still count for the club.
void TXUserClub::UpdateClubMembersLeaderboard(const List<Shared<ClubLeaderboardEntryObject>>& entries) {
    if (!ClubMembers.Exists() || !entries.Exists()) return;
    TotalClubPoints = 0;
    for (const auto& entry : entries) {
        if (!entry) continue;
        // Counted before the member is looked up: entries of 30 and 20 plus 10 from someone who
        // has left make 60.
        TotalClubPoints += entry->clubPoints;
        if (const auto member = FindMember(entry->vantorId)) member->UpdateData(entry);
    }
}

void TXUserClub::UpdateClubMembersLeaderboardDeltas(const ClubLeaderboardDeltasMessage& deltas) {
    if (deltas.isFullLeaderboard) TotalClubPoints = 0;
    // The two lists belong together by index, so they can't be matched if their lengths differ.
    if (!ClubMembers.Exists() || deltas.vantorIds.Count() != deltas.scores.Count()) return;

    for (int i = 0; i < deltas.vantorIds.Count(); ++i) {
        const auto member = FindMember(deltas.vantorIds[i]);
        // The old points are read before the update, because the total moves by the difference:
        // from 40 to 55 adds 15.
        const int64_t before = member ? member->clubPoints : 0;
        if (member) member->UpdateClubPoints(deltas.scores[i]);
        // A full leaderboard builds the total anew from 0, so the score of someone unknown counts
        // as well. In a plain delta he is skipped, as there are no earlier points to compare with.
        if (deltas.isFullLeaderboard)
            TotalClubPoints += member ? member->clubPoints : deltas.scores[i];
        else if (member)
            TotalClubPoints += member->clubPoints - before;
    }
}

// One who is known comes again when he has another name; the message lacks his points and whether he is online.
void TXUserClub::AddClubMember(const Shared<ClubMember>& member) {
    if (!ClubMembers.Exists() || !member) return;
    // The values must be copied before Set, which puts the new object in place of the known one.
    if (const auto known = FindMember(member->vantorId)) {
        member->UpdateClubPoints(known->clubPoints);
        member->onlineState = known->onlineState;
    }
    ClubMembers.Set(member->vantorId, member);
}

void TXUserClub::RemoveClubMember(const Guid& id) {
    // The points have to be taken off while the member can still be found. An unknown id leaves
    // the total as it is, but the event is sent all the same.
    if (const auto member = FindMember(id)) TotalClubPoints -= member->clubPoints;
    EventRouter::Route(ClubEventCode::Club_UserClubPointsUpdated, Shared<TXUserClub>(this));
    if (ClubMembers.Exists()) ClubMembers.Remove(id);
}

}  // namespace torvex::game
