// The club of the player who asks: what he earns for it, and what its seasons bring him.
#pragma once

#include "backend/call.h"
#include "game/data/wire/sync_response.h"

namespace torvex::backend {

ClubSeasonDates SeasonOfNow(Call& call);  // the last one that has begun

// Each refuses the request otherwise.
void RequireOpenToPlayer(Call& call);         // clubs are open, and he has their level
ClubNow OwnClub(Call& call, const Guid& id);  // he is in that club
void RequireOwner(Call& call, const ClubNow& club);

enum class ClubPrize : int32_t { None, Due, Claimed };  // None for who has left before the season's end

// What the player has scored for a club in one season.
struct ClubScore {
    ClubSeasonDates season;
    Guid club;
    int64_t points = 0;
    ClubPrize prize = ClubPrize::None;
};
std::vector<ClubScore> ClubScoresWithPrize(Call& call);  // of seasons in which he has done his share
void SetClubPrize(Call& call, const ClubScore& score, ClubPrize prize);

// How many of the points count: none without a club, or between two seasons.
int32_t EarnClubPoints(Call& call, int32_t points);
Shared<game::ClubPlayerDataObject> ClubPlayerDataOf(Call& call);  // none without a club

// A rival's club, on whatever record shows him.
template <class Rival>
void AddClubBeside(Call& call, Rival& rival) {
    const Shared<game::TXClub> club = call.clubs.ClubBeside(rival.vantorId);
    if (!club) return;
    if constexpr (requires { rival.clubId; }) rival.clubId = club->clubId;
    const auto make = []<class Badge>(const Shared<Badge>&) { return Make<Badge>(); };
    rival.clubBadge = make(rival.clubBadge);
    rival.clubBadge->backgroundName = club->backgroundName;
    rival.clubBadge->backgroundColor = club->backgroundColor;
    rival.clubBadge->iconName = club->iconName;
    rival.clubBadge->iconColor = club->iconColor;
}

void AddClub(Call& call, game::SyncResponse& response);
void AddClubSeason(Call& call, game::SyncEventsResponse& response);  // with the prizes still to claim

}  // namespace torvex::backend
