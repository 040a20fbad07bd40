// What the car lets hear: its engine, and the ground that it rolls on.
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"

namespace torvex::game {

using eRaceState = CarController::eRaceState;

// Water drowns mud, and mud the road. Dirt sounds like mud.
static eFloorMaterial SurfaceToHear(const CarController& car) {
    using Floor = eFloorMaterial;
    // One matching material among the car's current ones is enough, so a single wheel in water can
    // decide the sound.
    const auto isAnyOn = [&](std::initializer_list<Floor> floors) {
        return std::find_first_of(car.FloorMaterialTypesCurrent.begin(), car.FloorMaterialTypesCurrent.end(),
                                  floors.begin(), floors.end()) != car.FloorMaterialTypesCurrent.end();
    };
    // The order of these tests is the order of precedence: with water and mud both present, water
    // is heard.
    if (isAnyOn({Floor::DeepWater, Floor::Water, Floor::WaterRunOff})) return Floor::Water;
    if (isAnyOn({Floor::Mud, Floor::DeepMud, Floor::Beach, Floor::BeachRunOff})) return Floor::Mud;
    const bool isOnDirt = std::ranges::any_of(car.Physics->WheelColliders, [](const auto& wheel) {
        // A wheel in the air has no ground and is passed over.
        const GroundHit* ground = wheel->Ground();
        return ground && IsDirt(*ground->collider);
    });
    return isOnDirt ? Floor::Mud : Floor::Road;
}

void UpdateAudio(CarController& car) {
    using eState = CarAudio::eState;
    if (!car.Audio) return;
    const bool isDriving = car.RaceState == eRaceState::Racing || car.RaceState == eRaceState::Finishing;
    // Matters only while the car is not driving. During the intro, spinning wheels come before the
    // animation, so an animated car still revs if it spins them.
    const eState standing = car.RaceState != eRaceState::Intro ? eState::Idle
                            : car.m_startlineWheelSpin         ? eState::Revving
                            : car.IsAnimated                   ? eState::None
                                                               : eState::Idle;
    car.Audio->SetState(isDriving ? eState::Driving : standing);

    const bool isRacing = car.RaceState == eRaceState::Racing;
    // The throttle is heard only without braking and with at least two wheels down. While
    // finishing, the speed still counts, but the throttle is 0 and the ground is road.
    const bool isPushing = isRacing && car.BrakingZoneLastBrakeStrength == 0 && car.NumWheelsOnGround >= 2;
    car.Audio->Process(isPushing ? car.Throttle : 0, isDriving ? car.SpeedMPH : 0, car.SkidmarkPressure,
                       isRacing ? SurfaceToHear(car) : eFloorMaterial::Road);
}

}  // namespace torvex::game
