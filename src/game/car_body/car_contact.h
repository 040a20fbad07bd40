// How a car touches the ground. Its controller writes this in each fixed step; whoever shows the car reads it.
#pragma once

#include "engine/physics/physics.h"
#include "game/car_body/car_wheel.h"
#include "game/car_body/global_car_params.h"

namespace torvex::game {

struct CarContact {
    struct WheelHitInfo {
        const FloorMaterial* m_floorMaterial = nullptr;  // the last one that the wheel touched; never none
        bool m_grounded = false;
        Ref<WheelCollider> m_wheelCollider;
    };
    std::array<WheelHitInfo, CarWheel::Count> m_wheelHitInfos;
    const std::array<WheelHitInfo, CarWheel::Count>& WheelHitInfos() const { return m_wheelHitInfos; }
    size_t NumWheelsOnGround = 0;
    std::array<const FloorMaterial*, CarWheel::Count> FloorMaterialsCurrent{};  // none in the air
    std::array<eFloorMaterial, CarWheel::Count> FloorMaterialTypesCurrent{};    // None in the air
    std::array<int, CarWheel::Count> FloorMaterialTimers{};  // steps since the floor changed
    // Wheels on ground where no car may stay; with all of them it is put back.
    size_t FloorMaterialResetCount = 0;

    Vector3 m_velocity{0};
    const Vector3& Velocity() const { return m_velocity; }  // of the last step
    float SideSlip = 0, SideSlipAbs = 0;  // of the rear tyres, radians; positive when they slide to the right
    float SkidmarkPressure = 0;           // 0 to 1
    float TimeInAir = 0, TimeOnRoof = 0, TimeOnSide = 0;  // seconds
};

}  // namespace torvex::game
