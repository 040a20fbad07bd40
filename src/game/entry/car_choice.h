// Which of his other cars the player may take into a race that doesn't accept the selected one.
#pragma once

#include "game/entry/race_entry_data.h"

namespace torvex::game {

// Easy money beside the road follows the car to its tier.
bool AcceptsAnyTier(const RaceEventPayload& race);

// In the garage's order, without the selected car. By the criteria when there are any, else by the race.
List<Shared<UserCar>> CarsOnOffer(const CarSelectPopupData& request);

// The same race, for the car that is selected now.
Shared<RaceEventPayload> RaceForSelectedCar(const RaceEventPayload& race);

}  // namespace torvex::game
