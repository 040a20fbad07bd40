// The live events that a player meets: those that run, and those whose prizes he has still to claim. Each entry is one
// of his items, under the event's id.
#pragma once

#include "backend/call.h"
#include "game/data/wire/sync_response.h"

namespace torvex::backend {

// The version of an entry that the player has completed before the event's end. It stays, so that he can't enter again, and
// is sent no more.
constexpr int32_t kSettled = -1;

List<Shared<game::LadderEvent>> LaddersOf(Call& call);  // each at the player's rung
List<Shared<game::PvGEvent>> GhostEventsOf(Call& call);
List<Shared<game::MilestoneEvent>> MilestonesOf(Call& call);
List<Shared<game::SmashEvent>> SmashEventsOf(Call& call);
void AddEvents(Call& call, game::SyncEventsResponse& answer);

}  // namespace torvex::backend
