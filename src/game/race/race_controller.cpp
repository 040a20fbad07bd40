#include "game/race/race_controller.h"

#include "game/cars/car_controller.h"

namespace torvex::game {

DESCRIBE(RaceController, EventSubscriber) {}

void RaceController::OnCreate() {
    EventSubscriber::OnCreate();
    g_instance = this;
}

void RaceController::OnDestroy() {
    EventSubscriber::OnDestroy();
    if (g_instance == Ref<RaceController>(this)) g_instance = nullptr;
}

void RaceController::SetTrack(const TrackData& track) {
    Spline = track.Spline();
    FinishLineCollider = track.FinishLineCollider();
    MaxFinishingDistance = track.MaxFinishingDistance();
    RaceStartData = track.RaceStartData();
    TrackDriftZones = track.TrackDriftZones();
    TrackBrakingZones = track.TrackBrakingZones();
    TrackThrottleZones = track.TrackThrottleZones();
    TrackSpeedLimitZones = track.TrackSpeedLimitZones();
    TrackBoostVolumes = track.TrackBoostVolumes();
    IgnoreWrongWayCarReset = track.IgnoreWrongWayCarReset();
    ResetCarOnSamePosition = track.ResetCarOnSamePosition();
    ApplyCarSpecificSpeedLimit = track.ApplyCarSpecificSpeedLimit();
    CarHeadlightsOn = track.CarHeadlightsOn();
    EnableFinishingSkidz = track.EnableFinishingSkidz();
}

// Race control answers these once it stands.
void RaceController::OnCarEntersCollision(const Ref<CarController>&, const Contact&) {}
void RaceController::OnPlayerCarEntersTrigger(const Ref<CarController>&, const Ref<Collider>&) {}
void RaceController::OnCarFinishedRace(const Ref<CarController>&) {}

}  // namespace torvex::game
