// The live events that a player takes part in. Each entry is one of the player's items, under the event's id.
#pragma once

#include "backend/call.h"
#include "game/data/wire/sync_response.h"

namespace torvex::backend {

List<Shared<game::LadderEvent>> LaddersOf(Call& call);  // all that run, each at the player's rung
void AddEvents(Call& call, game::SyncEventsResponse& answer);

}  // namespace torvex::backend
