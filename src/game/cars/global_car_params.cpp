/*
 * Lists for the engine, by name, the fields of the car tuning asset and of two small value types.
 * There is no logic here, only the three lists. Code elsewhere reads the members themselves, so a
 * name in a list has to match a member of its type.
 */
#include "game/cars/global_car_params.h"

namespace torvex::game {

// SkidMarkRenderer asks the global params for the floor material under a wheel and hands its Type
// on to the strip, which picks its colour by it.
DESCRIBE_VALUE(FloorMaterial) {
    FIELDS(Type, ForwardFriction, SidewaysFriction, DragMultiplier, WheelParticles, WheelParticlesStartline,
           ParticleAlphaMin, VisualWheelBobble, BlobShadowOffset);
}
DESCRIBE_VALUE(EventDifficultyThreshold) {
    FIELDS(EasyDifficultyThreshold, MediumDifficultyThreshold, HardDifficultyThreshold);
}
// The lists go by subject: resets and collisions, automatic braking, levelling in the air, super
// boosts, the finish, floors, and last the stats with their tiers.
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
           FinishingCarDistanceInterval, FinishingCarSkidForce, WallCollisionImpactForceThresholdKiloNewtons);
    FIELDS(FloorMaterials, DefaultFloorMaterial);
    FIELDS(TorqueStatMax, BoostStatMax, HandlingStatMax, OffRoadStatMax, TorqueStatTierModifiers,
           BoostStatTierModifiers, HandlingStatTierModifiers, OffRoadStatTierModifiers,
           DefaultDifficultyThreshold, TierDifficultyThresholds);
}

}  // namespace torvex::game
