// Who drives a car. In each fixed step, before the car's own, the driver calls CarController::UpdateWheelForces.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class CarController;

class CarInputs : public EventSubscriber {
    REGISTERED(CarInputs)
public:
    // Tag of the trigger across the player's rear, by which computer drivers notice him.
    static constexpr const char* c_ai_collision_tag = "AICollisionDetectorPlayer";

    void OnCreate() override;  // takes the wheel of the car on its node

    // ---- called by the car
    virtual void Reset() {}                       // back to the start
    virtual void RestartCarOnTrack() {}           // after it was put back on the road
    virtual void UpdateCurrentSplineSegment() {}  // after it has found its new place on the course

    virtual bool GetIsDriving() const { return true; }  // a computer driver may still be waiting

    Ref<CarController> Controller;
};

// Of a car that replays a recorded drive: only its progress is followed.
class CarInputsGhost : public CarInputs {
    REGISTERED(CarInputsGhost)
public:
    void OnFixedUpdate() override;
};

}  // namespace torvex::game
