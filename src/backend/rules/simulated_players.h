// Players who don't exist: who they are, what they drive and how they fare follow from a few dice and the time.
#pragma once

#include <set>

#include "core/random.h"
#include "game/data/cars/car_data.h"
#include "game/data/events/pvg_event.h"

namespace torvex::backend {

torvex::Random DiceOf(const Guid& id);  // the same for the same id
struct SimulatedPerson {
    std::string name;
    std::string socialId;  // finds the portrait
};
SimulatedPerson SimulatePerson(torvex::Random& dice);
// Somebody whose name isn't taken yet. There are 780.
SimulatedPerson SimulatePerson(torvex::Random& dice, std::set<std::string>& takenNames);
// One that upgrades can bring to that power; the weakest of its tier when all start above it.
Shared<game::CarData> SimulatedCar(game::CarClass carClass, int32_t tier, float pp, torvex::Random& dice);

// The simulated players of a bucket, as they stand now. Their scores only grow. None has a name that is taken.
std::vector<Shared<game::PvGLeaderboardEntry>> SimulatedEntrants(const game::PvGEvent& event,
                                                                 const Guid& bucket, int32_t count,
                                                                 DateTime now,
                                                                 std::set<std::string> takenNames);

}  // namespace torvex::backend
