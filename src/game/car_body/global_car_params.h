// Tuning that all cars share, from content/data/GlobalCarParams.yaml.
#pragma once

#include "engine/engine.h"
#include "engine/render/material.h"
#include "engine/uikit/screens/serializable_enum.h"
#include "game/data/cars/car_data.h"

namespace torvex {
class Collider;
}

namespace torvex::game {

// What the garage shows of a car.
ENUM(CarStatType, int32_t, Torque, Boost, Handling, OffRoad)
using CarStatTypeNamesClass = SerializableEnum<CarStatType>;  // as templates hold it: by name

struct FloorMaterial {
    REGISTERED_VALUE(FloorMaterial)
    eFloorMaterial Type = eFloorMaterial::Road;
    float ForwardFriction = 1, SidewaysFriction = 1;  // scale the tyres' grip
    float DragMultiplier = 1;                         // scales the car's drag
    std::string WheelParticles, WheelParticlesStartline;
    float ParticleAlphaMin = 0;
    float VisualWheelBobble = 0;
    float BlobShadowOffset = 0;
};

// A race is as hard as the player's performance points are small beside the opponent's: these multiples part the
// grades.
struct EventDifficultyThreshold {
    REGISTERED_VALUE(EventDifficultyThreshold)
    float EasyDifficultyThreshold = 0, MediumDifficultyThreshold = 0, HardDifficultyThreshold = 0;
};

class GlobalCarParams : public DataAsset {
    REGISTERED(GlobalCarParams)
public:
    float MinGroundClearance = 0.3f;  // metres

    // ---- when a car is put back on the road
    float CarStuckResetSpeed = 1;  // mph
    float CarStuckResetTime = 1, WrongWayResetTime = 1;
    float CheckpointResetSpeedMultiplier = 0.5f;
    Vector3 CarCollisionOffset{0, 1, -2}, CarCollisionSize{5, 2, 12};  // the room it needs there

    // ---- braking before bends
    float AutoBrakeStraightLookAheadMinMPH = 20, AutoBrakeStraightLookAheadMaxMPH = 80;
    float AutoBrakeStraightLookAheadMinDistance = 30, AutoBrakeStraightLookAheadMaxDistance = 30;
    float AutoBrakeStrength = 1;

    // ---- in the air: angles in degrees, torque for each degree, and its limit
    float AutoLevelMinAirTime = 0.1f;
    bool StabilizeNoseDive = true;
    float NoseDiveResistAngle = 120, NoseDiveResistAngleMax = 150;
    float NoseDiveResistForceScale = 100, NoseDiveResistForceMax = 3000;
    bool StabilizeSidewaysRoll = true;
    float SidewaysRollResistAngle = 30, SidewaysRollResistAngleMax = 60;
    float SidewaysRollResistForceScale = 100, SidewaysRollResistForceMax = 3000;
    float StuckOnRoofMinTime = 1.5f, StuckOnSideMinTime = 1.5f;

    // ---- super boost
    float SuperBoostDrainDurationMultiplier = 2;
    int32_t TotalSuperBoostsAllowed = 2;
    bool TriggerSuperBoostAtStart = true, StartLineSuperBoostUsesDurationMultiplier = true;

    // ---- after the finish
    float FinishingCarSoftBreakingSpeedRatio = 0.5f, FinishingCarSoftBreakingDistanceRatio = 0.5f;
    float FinishingCarDistanceInterval = 5;
    float FinishingCarSkidForce = 1.25f;

    // ---- walls. Those that cars glance off have this friction, and developers see them in this material.
    float LowFrictionWallPhysicMaterial = 0.5f;
    Asset<Material> LowFrictionWallRenderMaterial;
    float WallCollisionImpactForceThresholdKiloNewtons = 150;

    std::vector<FloorMaterial> FloorMaterials;
    FloorMaterial DefaultFloorMaterial;

    // ---- what the garage shows: full-scale values, and factors for each tier from the first
    float TorqueStatMax = 1000, BoostStatMax = 1000, HandlingStatMax = 1000, OffRoadStatMax = 1000;
    std::vector<float> TorqueStatTierModifiers, BoostStatTierModifiers, HandlingStatTierModifiers,
        OffRoadStatTierModifiers;
    EventDifficultyThreshold DefaultDifficultyThreshold;
    std::vector<EventDifficultyThreshold> TierDifficultyThresholds;

    // The floor that a collider is, by its layer; the default one without a collider.
    const FloorMaterial& GetFloorMaterial(const Ref<Collider>& collider) const;
    float GetStatMax(CarStatType stat) const;
    float GetStatTierModifier(CarStatType stat, int tier) const;  // 1 for tiers without one
    const EventDifficultyThreshold& GetEventDifficultyThreshold(int tier) const;

private:
    mutable std::array<int, 32>
        LayerToFloorMaterial{};  // place in FloorMaterials; filled at the first question
    mutable bool m_knowsLayers = false;
};

}  // namespace torvex::game
