// What the car lets hear: its engine, and the ground that it rolls on.
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"

namespace torvex::game {

void CarController::UpdateAudio() {
    using eState = CarAudio::eState;
    if (!Audio) return;
    const bool isDriving = RaceState == eRaceState::Racing || RaceState == eRaceState::Finishing;
    const eState standing = RaceState != eRaceState::Intro ? eState::Idle
                            : m_startlineWheelSpin         ? eState::Revving
                            : IsAnimated                   ? eState::None
                                                           : eState::Idle;
    Audio->SetState(isDriving ? eState::Driving : standing);

    const bool isRacing = RaceState == eRaceState::Racing;
    const bool isPushing = isRacing && BrakingZoneLastBrakeStrength == 0 && NumWheelsOnGround >= 2;
    Audio->Process(isPushing ? Throttle : 0, isDriving ? SpeedMPH : 0, SkidmarkPressure,
                   isRacing ? SurfaceToHear() : eFloorMaterial::Road);
}

// Water drowns mud, and mud the road.
eFloorMaterial CarController::SurfaceToHear() const {
    using Floor = eFloorMaterial;
    const auto isAnyOn = [&](std::initializer_list<Floor> floors) {
        return std::find_first_of(FloorMaterialTypesCurrent.begin(), FloorMaterialTypesCurrent.end(),
                                  floors.begin(), floors.end()) != FloorMaterialTypesCurrent.end();
    };
    if (isAnyOn({Floor::DeepWater, Floor::Water, Floor::WaterRunOff})) return Floor::Water;
    if (isAnyOn({Floor::Mud, Floor::DeepMud, Floor::Beach, Floor::BeachRunOff})) return Floor::Mud;
    return Floor::Road;
}

}  // namespace torvex::game
