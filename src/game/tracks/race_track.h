// The track of a race: all that its template tells, and what the race has found on it.
#pragma once

#include "game/tracks/track_data.h"

namespace torvex::game {

class PhysicalProp;
class PropController;

struct RaceTrack {
    static constexpr float kCloseFinishThreshold =
        10;  // metres before the line where a close finish is noticed

    // Takes over what the track brings.
    void SetTrack(const TrackData& track);

    Ref<SplinePath> Spline;
    Ref<Node> RacingLine;
    Ref<Node> FinishLine;
    Ref<Collider> FinishLineCollider;
    float RaceFinishDistance = 0;       // metres along the spline; set once the race starts
    Ref<Collider> CloseFinishCollider;  // a little before the line
    float MaxFinishingDistance = 30;    // metres that the road goes on for finished cars
    Ref<game::RaceStartData> RaceStartData;
    Ref<game::TrackDriftZones> TrackDriftZones;
    Ref<game::TrackBrakingZones> TrackBrakingZones;
    Ref<game::TrackThrottleZones> TrackThrottleZones;
    Ref<game::TrackSpeedLimitZones> TrackSpeedLimitZones;
    std::vector<Ref<RaceBoostVolume>> TrackBoostVolumes;
    std::vector<Ref<RaceCheckpointVolume>> TrackCheckpointVolumes;  // none in races: waypoints judge a lap

    // ---- its own films: nodes with a StartCam and a FinishCam, and first shots. Most tracks have none.
    Ref<Node> StartCam, FinishLineCam;
    Ref<Animator> EstablishingShot, EstablishingShotBoss, EstablishingShotFTUE, EstablishingShotSmash;

    // ---- its rules
    bool IgnoreWrongWayCarReset = false, ResetCarOnSamePosition = false;
    bool ApplyCarSpecificSpeedLimit = false, EnableFinishingSkidz = true;
    bool CarHeadlightsOn = false;  // also in a race by night

    // ---- when its scene is started on its own
    std::string DefaultRaceEventName, DefaultCarVariant;
    TrackData::DefaultUpgradeData DefaultCarUpgrade;
    int32_t DefaultLapCount = 0, DefaultSmashSeed = 0, DefaultSmashTimeout = 0;
    bool DefaultPlayerToAI = false, DefaultToSmashEvent = false;

    // ---- what stands beside the road. The race shows some of it, and collects the props.
    std::vector<Ref<Node>> RaceFurnitureArray, SmashFurnitureArray, DayFurnitureArray, NightFurnitureArray,
        StartLineFurnitureArray, FinishLineFurnitureArray;
    Ref<Node> HalloweenTrackDressing;
    Ref<RaceSmashObstacleSpawner> SmashObstacleSpawner;
    std::vector<Ref<PhysicalProp>> PhysicalProps;
    std::vector<Ref<PropController>> PropControllers;
};

}  // namespace torvex::game
