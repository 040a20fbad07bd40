// The live events that a player takes part in. Each entry is one of his items, under the event's id.
#pragma once

#include "backend/call.h"
#include "game/data/wire/sync_response.h"

namespace torvex::backend {

constexpr const char *kLadderEntry = "entry", *kPvGEntry = "ghost entry",
                     *kMilestoneEntry = "milestone entry";

List<Shared<game::LadderEvent>> LaddersOf(Call& call);  // all that run, each at his rung
void AddEvents(Call& call, game::SyncResponse& answer);

}  // namespace torvex::backend
