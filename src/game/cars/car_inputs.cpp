/*
 * Ties a driver to the car on its node at creation, and follows a replaying car's progress along
 * the course only while it races.
 */
#include "game/cars/car_inputs.h"

#include "game/cars/car_controller.h"

namespace torvex::game {

DESCRIBE(CarInputs, EventSubscriber) { ORDER(-1); }
DESCRIBE(CarInputsGhost, CarInputs) {}

void CarInputs::OnCreate() {
    Controller = Find<CarController>();
    if (Controller) Controller->Inputs = this;
    EventSubscriber::OnCreate();
}

void CarInputsGhost::OnFixedUpdate() {
    if (Controller->RaceState == CarController::eRaceState::Racing) Controller->UpdateCurrentSplineSegment();
}

}  // namespace torvex::game
