// The race that the samples of the entry popups show.
#pragma once

#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"

namespace torvex::game {

// Of the selected car's tier.
inline Shared<RaceEventPayload> SampleRace(RaceEventType kind) {
    const Ref<UserCarManager> garage = Game::UserCarManager();
    const Shared<CarData> car = garage->SelectedUserCarData();
    return MapRace(CarClass::Road, car ? car->Tier : 1, kind, MapSlotIndex::None, {},
                   garage->CalculateSelectedUserCarPP());
}

}  // namespace torvex::game
