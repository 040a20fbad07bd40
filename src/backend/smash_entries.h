// Entering smash events, for the free run and for the store.
#pragma once

#include "backend/call.h"
#include "game/data/events/smash_event.h"

namespace torvex::backend {

Shared<game::SmashEventPlayerData> EnterSmashEvent(Call& call, const game::SmashEvent& event);
Shared<game::SmashEvent> FindSmashEvent(Call& call,
                                        int32_t tier);  // the one that runs; refused when there is none
Guid OpenSmashRace(Call& call, const game::SmashEvent& event, bool isPaid);  // its token

}  // namespace torvex::backend
