/*
 * Names the members of a computer driver's settings to the engine's data description, so that they
 * can be filled from an asset. There is no logic here: the numbers are the defaults in the header
 * unless data replaces them.
 */
#include "game/cars/ai_car_params.h"

namespace torvex::game {

// The braking settings are described as a value type of their own because the asset holds several
// sets of them by value.
DESCRIBE_VALUE(AICarParams::CarAvoidanceBrakingParams) {
    FIELDS(CarAvoidanceBrakingEnabled, CarAvoidanceBrakingDirection, CarAvoidanceBrakingDetectionDistance,
           CarAvoidanceBrakingDetectionFrequency, CarAvoidanceBrakingCarDistanceToDetectionPoint,
           CarAvoidanceBrakingForceMin, CarAvoidanceBrakingForceMax, CarAvoidanceBrakingMaxOverspeedMS,
           CarAvoidanceBrakingPredictiveCollisionLookaheadTime,
           CarAvoidanceBrakingPredictiveCollisionTriggerMinSpeedModifier,
           CarAvoidanceBrakingPredictiveCollisionTriggerMinSpeedValue);
}
DESCRIBE(AICarParams, DataAsset) {
    FIELDS(UseFastestRacingLine, CarRacingLineDriftPerSegmentPercentMin,
           CarRacingLineDriftPerSegmentPercentMax, CarSteeringPIDControllerKp, CarSteeringPIDControllerKi,
           CarSteeringPIDControllerKd, CarSteeringDefaultPIDLookaheadDistance,
           CarSteeringDriftingPIDLookaheadDistance, AlternativeDriftZoneSteering, SplineOffsetLookaheadMinMPH,
           SplineOffsetLookaheadMaxMPH, SplineOffsetLookaheadMinDistance, SplineOffsetLookaheadMaxDistance);
    FIELDS(CarAvoidanceSideOnCollisionEnabled, CarAvoidanceSideOnCollisionWithAIEnabled,
           CarAvoidanceSideOnCollisionSteerAwayDelayMin, CarAvoidanceSideOnCollisionSteerAwayDelayMax,
           CarAvoidanceSideOnCollisionSteerAwayDurationMin, CarAvoidanceSideOnCollisionSteerAwayDurationMax,
           CarAvoidanceSideOnCollisionSteerAwayAngleDegreesStraights,
           CarAvoidanceSideOnCollisionSteerAwayAngleDegreesDrifting,
           CarAvoidanceSideOnCollisionSteerAwayDriftingEnabled, CarAvoidanceSideOnCollisionZoneBeginDegrees,
           CarAvoidanceSideOnCollisionZoneEndDegrees, CarAvoidanceSideOnCollisionStayTimer,
           CarAvoidanceSideOnCollisionStayAIvsAIEnabled);
    // Four separate sets of one type, so braking for a computer driver can be tuned without
    // touching braking for the player. All four begin with the same defaults.
    FIELDS(AIvAIBrakingParams, AIvPlayerBrakingParams, AIvPlayerPredictiveCollisionBrakingParams,
           AIvPlayerSideOnCollisionBrakingParams2);
}

}  // namespace torvex::game
