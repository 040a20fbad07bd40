// Entering smash events, for the free run and for the store.
#pragma once

#include "backend/call.h"
#include "game/data/events/smash_event.h"

namespace torvex::backend {

constexpr const char* kRunWaits = "Drive the run that you have bought first";

// With the free run. Who is in it already has the entry of that time.
Shared<game::SmashEventPlayerData> EnterSmashEvent(Call& call, const game::SmashEvent& event);
Shared<game::SmashEventPlayerData> GivePaidRun(Call& call, const game::SmashEvent& event);
Shared<game::SmashEvent> FindSmashEvent(Call& call,
                                        int32_t tier);  // the one that runs; refused when there is none
// The one in which a run was bought that is credited now.
Shared<game::SmashEvent> SmashEventOfPurchase(Call& call, int32_t tier);
Guid OpenSmashRace(Call& call, const Guid& eventId);                 // its token
std::optional<Guid> FindSmashRace(Call& call, const Guid& eventId);  // one that is under way in that event

}  // namespace torvex::backend
