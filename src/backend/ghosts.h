// Drives that players recorded in races against ghosts. Others meet them, with the car and the look of that day.
#pragma once

#include "backend/call.h"
#include "backend/server.h"
#include "game/data/api/races.h"
#include "game/data/events/pvg_event.h"

namespace torvex::backend {

// Keeps it as the newest of the player's on that track. A drive that isn't that of the result is shown to nobody.
void StoreGhost(Call& call, const game::GhostRaceResult& result, const std::string& track);
float PowerOf(const Shared<game::UserCar>& car);  // performance points, without augments
// The other players' drives nearest to that power on the track, without those that are much slower or faster than what
// was recorded for the tier.
std::vector<Shared<game::PvGMatchmakeOpponent>> FindGhosts(Call& call, const std::string& track, int32_t tier,
                                                           float pp, size_t most);
// A recording takes the same time again. Only a computer that drives in its place has one of its own.
template <class Rival>
bool IsSlowerThan(const Rival& rival, const game::GhostRaceResult& result) {
    constexpr float kSlack = 0.1f;  // seconds
    return !rival.ghostURL.value_or("").empty() && !result.failedToDownloadGhost &&
           result.finishTime > rival.finishTime + kSlack;
}
std::string GhostUrl(Call& call, const Guid& ghostId);  // where the game finds the recording
HttpReply ServeGhost(Store& store, const Tables& tables, const std::string& id);  // refuses an unknown one

}  // namespace torvex::backend
