#include "game/race/race_controller.h"

#include "game/cars/car_controller.h"
#include "game/popups/splash_screen_data.h"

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

// Finished cars first, by their time; the others by how far they are.
int RaceController::GetCarRacePosition(const Ref<CarController>& car) const {
    if (!car) return -1;
    const auto isAhead = [&](const Ref<CarController>& other) {
        if (!other || other == car) return false;
        if (other->FinishTime > 0 || car->FinishTime > 0)
            return other->FinishTime > 0 && (car->FinishTime == 0 || other->FinishTime < car->FinishTime);
        if (!other->SplineTracker || !car->SplineTracker) return false;
        return other->SplineTracker->CurrentLapSplineDistance() >
               car->SplineTracker->CurrentLapSplineDistance();
    };
    return 1 + static_cast<int>(std::count_if(OpponentCars.begin(), OpponentCars.end(), isAhead)) +
           isAhead(PlayerCar);
}

void RaceController::PerformRaceExitSceneChange() {
    using Data = SplashScreenData;
    EventRouter::Route(VantorUIEventCode::GoToScreen,
                       List<Value>{ScreenNames::SplashScreen,
                                   Make<Data>(Data::RevealType::FadeIn, Data::RevealImageType::NightTime,
                                              Data::SceneToSwitchTo::Frontend)});
}

// Race control answers these once it stands.
void RaceController::Restart() {}
void RaceController::Quit() {}
void RaceController::OnCarEntersCollision(const Ref<CarController>&, const Contact&) {}
void RaceController::OnPlayerCarEntersTrigger(const Ref<CarController>&, const Ref<Collider>&) {}
void RaceController::OnCarFinishedRace(const Ref<CarController>&) {}

}  // namespace torvex::game
