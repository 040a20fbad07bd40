#include "game/cars/ai_car_params.h"

namespace torvex::game {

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
    FIELDS(AIvAIBrakingParams, AIvPlayerBrakingParams, AIvPlayerPredictiveCollisionBrakingParams,
           AIvPlayerSideOnCollisionBrakingParams2);
}

Shared<AICarParams> AICarParams::Choose(const std::string& name, CarClass playerClass) {
    const std::string usual = playerClass == CarClass::TracksAndLaps ? "AICarParamsT&L" : "AICarParams";
    const bool isMissing = !name.empty() && Resources::PathOf(kFolder, name).empty();
    if (isMissing)
        Debug::LogWarning(Topic::Cars, "No computer driver is called {0}; {1} drives instead.", name, usual);
    const Shared<AICarParams> params = Resources::Load<AICarParams>(name.empty() || isMissing ? usual : name);
    return params ? params : Make<AICarParams>();
}

}  // namespace torvex::game
