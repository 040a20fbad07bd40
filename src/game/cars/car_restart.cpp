// A car that left the road, lies on its roof, hangs at a wall or drives backwards is put back.
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/cars/ghost_recording.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {
namespace {

constexpr size_t MaxNumCarHitColliders = 16;
constexpr uint32_t CarBodyLayerId = 1u << CollisionLayers::kCarBody;

// Looking steeply up or down.
bool IsSteep(const Quaternion& rotation) { return std::abs((rotation * kForward).y) > std::sin(Radians(45)); }

}  // namespace

void CarController::UpdateStuckTimer() {
    const bool isStuck = RaceState == eRaceState::Racing && SpeedMPH < GlobalParams->CarStuckResetSpeed &&
                         (PlayerType == ePlayerType::Local || (Inputs && Inputs->GetIsDriving()));
    CarStuckTimer = isStuck ? CarStuckTimer + Clock::kFixedStep : 0;
    if (CarStuckTimer >= GlobalParams->CarStuckResetTime) FloorMaterialResetCount = CarWheel::Count;
}

void CarController::UpdateWrongWayTimer() {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const bool isWrong = RaceState == eRaceState::Racing && SplineTracker &&
                         !(race && race->IgnoreWrongWayCarReset) &&
                         SplineTracker->LastSplineDistance() > SplineTracker->CurrentSplineDistance();
    WrongWayTimer = isWrong ? WrongWayTimer + Clock::kFixedStep : 0;
    if (WrongWayTimer >= GlobalParams->WrongWayResetTime) FloorMaterialResetCount = CarWheel::Count;
}

void CarController::RestartCarOnTrack(float speedMultiplier) {
    if (SplineTracker) {
        CarRestartPos = SplineTracker->CurrentSplinePosition();
        CarRestartRot = SplineTracker->CurrentSplineRotation();
        if (CurrentRace::Exists() && CurrentRace::Get()->ResetCarOnSamePosition) {
            const Vector3 position = GetNode()->Position();
            if (const Vector3 toCourse = Normalised(CarRestartPos - position); toCourse != Vector3(0))
                CarRestartRot = LookRotation(toCourse);
            CarRestartPos = position;
        }
    }
    Start("Restart", StartRestartCarOnTrack(speedMultiplier));
}

Routine CarController::StartRestartCarOnTrack(float speedMultiplier) {
    constexpr double kSpotCheckInterval = 0.1;  // seconds
    RaceState = eRaceState::RestartingPosition;
    if (IsRecordingGhost) m_ghost_recorder->StopRecording();
    const float speed = Length(Rigidbody->Velocity()) * speedMultiplier;

    Pose pose = GetNode()->WorldPose();
    if (SplineTracker) {
        pose = {CarRestartPos, CarRestartRot};
        bool isValid = GetValidPosAndRotationForRestart(pose.position, pose.rotation);
        // Else somewhere further back.
        const float step = GlobalParams->CarCollisionSize.z / SplineTracker->Length();
        for (float tf = SplineTracker->TotalFragment(); !isValid && tf > 0;) {
            tf = std::max(tf - step, 0.0f);
            const torvex::Spline::Frame frame = SplineTracker->Spline()->InWorld().At(tf);
            pose = {frame.position, frame.Rotation()};
            isValid = GetValidPosAndRotationForRestart(pose.position, pose.rotation);
            if (!isValid) co_await EndOfFrame();
        }
        if (!isValid) pose = {SplineTracker->CurrentSplinePosition(), SplineTracker->CurrentSplineRotation()};
    }

    FlashTimer = 1;
    while (!IsSpotFree(pose.position, pose.rotation)) co_await Seconds(kSpotCheckInterval);
    PutOnTrack(pose, speed);
}

bool CarController::GetValidPosAndRotationForRestart(Vector3& position, Quaternion& rotation) const {
    constexpr float kTolerance = 0.2f;
    return !IsSteep(rotation) && Physics->GetCarFloorPosCarReset(position, rotation, kTolerance) &&
           !IsSteep(rotation);
}

// Cars that restart too don't count, but nobody lands in the player.
bool CarController::IsSpotFree(const Vector3& position, const Quaternion& rotation) const {
    std::array<Ref<Collider>, MaxNumCarHitColliders> CarHitColliders;
    const size_t found =
        torvex::Physics::OverlapBox({position + GlobalParams->CarCollisionOffset, rotation},
                                    GlobalParams->CarCollisionSize, CarBodyLayerId, CarHitColliders);
    return std::none_of(
        CarHitColliders.begin(), CarHitColliders.begin() + static_cast<std::ptrdiff_t>(found),
        [&](const Ref<Collider>& collider) {
            const Ref<CarController> other = collider->FindInParents<CarController>();
            if (!other || other.Get() == this) return false;
            return other->RaceState != eRaceState::RestartingPosition ||
                   (PlayerType != ePlayerType::Local && other->PlayerType == ePlayerType::Local);
        });
}

void CarController::PutOnTrack(const Pose& pose, float speed) {
    GetNode()->SetWorldPose(pose);
    Rigidbody->SetVelocity(pose.rotation * kForward * speed);
    Rigidbody->SetAngularVelocity({0, 0, 0});
    for (const Ref<WheelCollider>& wheel : Physics->WheelColliders) wheel->Stop();
    UpdateSpeed();
    TimeOnSide = TimeInAir = TimeOnRoof = 0;
    CarStuckTimer = WrongWayTimer = 0;
    FlashTimer = 1;
    FloorMaterialResetCount = 0;
    NumWheelsOnGround = CarWheel::Count;
    ResetBraking();
    // It doesn't drift again through the bend that threw it out.
    const int lastZone = DriftTriggeredZoneIndex >= 0 ? DriftTriggeredZoneIndex : LastDriftTriggeredZoneIndex;
    ResetDrifting();
    LastDriftTriggeredZoneIndex = lastZone;
    if (SplineTracker) SplineTracker->Reset(false);
    if (Inputs) Inputs->RestartCarOnTrack();
    UpdateBrakeLights(false);
    RaceState = eRaceState::Racing;
    if (PlayerType != ePlayerType::Local || !CurrentRace::Exists()) return;
    CurrentRace::Get()->OnPlayerCarReset();
}

}  // namespace torvex::game
