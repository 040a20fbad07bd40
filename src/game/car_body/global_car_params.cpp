/*
 * Registers the shared tuning and answers questions about it that need more than reading a field.
 * Floors are found through a table from layer to place in FloorMaterials, which the first question
 * with a collider builds and later ones reuse. Stats and difficulty are looked up by kind and by
 * tier, where tiers count from 1. A question without an entry of its own gets a default, so
 * callers needn't check; floors and thresholds come back as references into this asset.
 */
#include "game/car_body/global_car_params.h"

#include "engine/object/layers.h"
#include "engine/physics/collider.h"

namespace torvex::game {

DESCRIBE_VALUE(FloorMaterial) {
    FIELDS(Type, ForwardFriction, SidewaysFriction, DragMultiplier, WheelParticles, WheelParticlesStartline,
           ParticleAlphaMin, VisualWheelBobble, BlobShadowOffset);
}
DESCRIBE_VALUE(EventDifficultyThreshold) {
    FIELDS(EasyDifficultyThreshold, MediumDifficultyThreshold, HardDifficultyThreshold);
}
DESCRIBE(GlobalCarParams, DataAsset) {
    FIELDS(MinGroundClearance, CarStuckResetSpeed, CarStuckResetTime, WrongWayResetTime,
           CheckpointResetSpeedMultiplier, CarCollisionOffset, CarCollisionSize);
    FIELDS(AutoBrakeStraightLookAheadMinMPH, AutoBrakeStraightLookAheadMaxMPH,
           AutoBrakeStraightLookAheadMinDistance, AutoBrakeStraightLookAheadMaxDistance, AutoBrakeStrength);
    FIELDS(AutoLevelMinAirTime, StabilizeNoseDive, NoseDiveResistAngle, NoseDiveResistAngleMax,
           NoseDiveResistForceScale, NoseDiveResistForceMax, StabilizeSidewaysRoll, SidewaysRollResistAngle,
           SidewaysRollResistAngleMax, SidewaysRollResistForceScale, SidewaysRollResistForceMax,
           StuckOnRoofMinTime, StuckOnSideMinTime);
    FIELDS(SuperBoostDrainDurationMultiplier, TotalSuperBoostsAllowed, TriggerSuperBoostAtStart,
           StartLineSuperBoostUsesDurationMultiplier);
    FIELDS(FinishingCarSoftBreakingSpeedRatio, FinishingCarSoftBreakingDistanceRatio,
           FinishingCarDistanceInterval, FinishingCarSkidForce);
    FIELDS(LowFrictionWallPhysicMaterial, LowFrictionWallRenderMaterial,
           WallCollisionImpactForceThresholdKiloNewtons);
    FIELDS(FloorMaterials, DefaultFloorMaterial);
    FIELDS(TorqueStatMax, BoostStatMax, HandlingStatMax, OffRoadStatMax, TorqueStatTierModifiers,
           BoostStatTierModifiers, HandlingStatTierModifiers, OffRoadStatTierModifiers,
           DefaultDifficultyThreshold, TierDifficultyThresholds);
}

const FloorMaterial& GlobalCarParams::GetFloorMaterial(const Ref<Collider>& collider) const {
    if (!collider) return DefaultFloorMaterial;
    // The flag is set and tested in one go, so the table is built once. Floors added or reordered
    // in FloorMaterials after that aren't noticed.
    if (!std::exchange(m_knowsLayers, true)) {
        // 0 is a real place in FloorMaterials, so layers without a floor need -1 to reach the
        // default.
        LayerToFloorMaterial.fill(-1);
        for (size_t i = 0; i < FloorMaterials.size(); ++i) {
            // A floor belongs to the layer that bears the name of its type; without such a layer
            // it is passed over and can't be returned.
            const auto layer = Layers::Find(NameOf(FloorMaterials[i].Type));
            if (!layer) continue;
            int& material = LayerToFloorMaterial[static_cast<size_t>(*layer)];
            // If two floors share a type, the first in the list wins.
            if (material < 0) material = static_cast<int>(i);
        }
    }
    const int material = LayerToFloorMaterial[static_cast<size_t>(collider->GetNode()->Layer())];
    return material < 0 ? DefaultFloorMaterial : FloorMaterials[static_cast<size_t>(material)];
}

float GlobalCarParams::GetStatMax(CarStatType stat) const {
    switch (stat) {
        case CarStatType::OffRoad: return OffRoadStatMax;
        case CarStatType::Handling: return HandlingStatMax;
        case CarStatType::Boost: return BoostStatMax;
        // Torque comes here, and so would a stat added to the enum without a case.
        default: return TorqueStatMax;
    }
}

float GlobalCarParams::GetStatTierModifier(CarStatType stat, int tier) const {
    const std::vector<float>& modifiers = stat == CarStatType::OffRoad    ? OffRoadStatTierModifiers
                                          : stat == CarStatType::Handling ? HandlingStatTierModifiers
                                          : stat == CarStatType::Boost    ? BoostStatTierModifiers
                                                                          : TorqueStatTierModifiers;
    // Tier 1 reads place 0. Tier 0 becomes -1, which turns into a huge size_t, so the one
    // comparison below catches tiers that are too low as well as too high.
    const auto index = static_cast<size_t>(tier - 1);
    return index < modifiers.size() ? modifiers[index] : 1;
}

const EventDifficultyThreshold& GlobalCarParams::GetEventDifficultyThreshold(int tier) const {
    // Works as in GetStatTierModifier, but a tier outside the list gets
    // DefaultDifficultyThreshold.
    const auto index = static_cast<size_t>(tier - 1);
    return index < TierDifficultyThresholds.size() ? TierDifficultyThresholds[index]
                                                   : DefaultDifficultyThreshold;
}

}  // namespace torvex::game
