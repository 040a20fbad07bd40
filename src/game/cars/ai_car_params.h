// How a computer driver drives, from content/data/AICarParams.yaml and its variants.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class AICarParams : public DataAsset {
    REGISTERED(AICarParams)
public:
    NESTED_ENUM(AvoidanceDirection, int32_t, TransformForward, DirectionOfMotion)

    // When and how hard he brakes for another car. Metres and seconds.
    struct CarAvoidanceBrakingParams {
        REGISTERED_VALUE(CarAvoidanceBrakingParams)
        bool CarAvoidanceBrakingEnabled = true;
        AvoidanceDirection CarAvoidanceBrakingDirection = AvoidanceDirection::DirectionOfMotion;
        float CarAvoidanceBrakingDetectionDistance = 5;
        float CarAvoidanceBrakingDetectionFrequency = 0.1f;        // between two decisions
        float CarAvoidanceBrakingCarDistanceToDetectionPoint = 2;  // around each point that is looked at
        float CarAvoidanceBrakingForceMin = 0.01f, CarAvoidanceBrakingForceMax = 0.01f;
        float CarAvoidanceBrakingMaxOverspeedMS = 10;  // brakes fully; 0 never brakes
        float CarAvoidanceBrakingPredictiveCollisionLookaheadTime = 0.1f;
        float CarAvoidanceBrakingPredictiveCollisionTriggerMinSpeedModifier = 0.95f;  // of the other's speed
        float CarAvoidanceBrakingPredictiveCollisionTriggerMinSpeedValue = 1;         // m/s
    };

    // ---- the line he follows
    bool UseFastestRacingLine = false;
    // How far it wanders from one control point to the next, as a share of the road.
    float CarRacingLineDriftPerSegmentPercentMin = 0, CarRacingLineDriftPerSegmentPercentMax = 0.2f;

    // ---- steering; distances are metres ahead on that line
    float CarSteeringPIDControllerKp = 3, CarSteeringPIDControllerKi = 1, CarSteeringPIDControllerKd = 1.5f;
    float CarSteeringDefaultPIDLookaheadDistance = 25, CarSteeringDriftingPIDLookaheadDistance = 14;
    bool AlternativeDriftZoneSteering = false;  // by the shape of the bend
    float SplineOffsetLookaheadMinMPH = 20, SplineOffsetLookaheadMaxMPH = 90;
    float SplineOffsetLookaheadMinDistance = 5, SplineOffsetLookaheadMaxDistance = 30;

    // ---- after a knock from the side he steers away; seconds, and degrees of the wheels
    bool CarAvoidanceSideOnCollisionEnabled = true;
    bool CarAvoidanceSideOnCollisionWithAIEnabled = false;
    float CarAvoidanceSideOnCollisionSteerAwayDelayMin = 0, CarAvoidanceSideOnCollisionSteerAwayDelayMax = 0;
    float CarAvoidanceSideOnCollisionSteerAwayDurationMin = 0.2f,
          CarAvoidanceSideOnCollisionSteerAwayDurationMax = 1;
    float CarAvoidanceSideOnCollisionSteerAwayAngleDegreesStraights = 4;
    float CarAvoidanceSideOnCollisionSteerAwayAngleDegreesDrifting = 4;
    bool CarAvoidanceSideOnCollisionSteerAwayDriftingEnabled = false;
    float CarAvoidanceSideOnCollisionZoneBeginDegrees = 0, CarAvoidanceSideOnCollisionZoneEndDegrees = 150;
    float CarAvoidanceSideOnCollisionStayTimer = 0.5f;  // of touching without a break
    bool CarAvoidanceSideOnCollisionStayAIvsAIEnabled = false;

    CarAvoidanceBrakingParams AIvAIBrakingParams, AIvPlayerBrakingParams,
        AIvPlayerPredictiveCollisionBrakingParams, AIvPlayerSideOnCollisionBrakingParams2;
};

}  // namespace torvex::game
