// The players of a ghost event are ranked by their trophies, each in a bucket. Simulated players fill it up.
#pragma once

#include "backend/live_races.h"
#include "game/data/api/pvg.h"

namespace torvex::backend {

using GhostLeaderboard = List<Shared<game::PvGLeaderboardEntry>>;

Shared<game::PvGEvent> RunningGhostEvent(Call& call, const Guid& id);  // refused when it doesn't run now
// The player's state, with the trophies that others may have changed.
Shared<game::PvGEventPlayerData> GhostEntryOf(Call& call, const Guid& eventId);

Guid FindBucket(Call& call, const game::PvGEvent& event);  // the first one with a place left
GhostLeaderboard LeaderboardOf(Call& call, const game::PvGEvent& event, const Guid& bucket);  // best first
int32_t PositionIn(const GhostLeaderboard& entries, const Guid& player);                      // from 1

// Gives what was really won or lost: nobody falls below a floor.
int32_t ChangeScore(Call& call, const game::PvGEvent& event, game::PvGEventPlayerData& entry,
                    int32_t trophies);
// A rival of the same bucket wins or loses trophies, too.
int32_t ChangeScoreOfRival(Call& call, const game::PvGEvent& event, const Guid& bucket, const Guid& rival,
                           int32_t trophies);

// Books an open race as lost, as cheaply as it could have been.
void GiveUpGhostRace(Call& call);

}  // namespace torvex::backend
