// Entering smash events, for the free run and for the store.
#pragma once

#include "backend/call.h"
#include "game/data/events/smash_event.h"

namespace torvex::backend {

Shared<game::SmashEventPlayerData> EnterSmashEvent(Call& call, const game::SmashEvent& event);
Shared<game::SmashEvent> FindSmashEvent(Call& call,
                                        int32_t tier);  // the one that runs; refused when there is none
// The one in which a run was bought that is credited now.
Shared<game::SmashEvent> SmashEventOfPurchase(Call& call, int32_t tier);
Guid OpenSmashRace(Call& call, const game::SmashEvent& event, bool isPaid);  // its token
bool HasPaidRun(Call& call);  // one that was bought and still waits
// Its token, when it waits in that event. The entry is told, too.
std::optional<Guid> FindPaidRun(Call& call, game::SmashEventPlayerData& entry);

}  // namespace torvex::backend
