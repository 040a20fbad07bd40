// A car that left the road, lies on its roof, hangs at a wall or drives backwards is put back.
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/cars/ghost_recording.h"
#include "game/tracks/collision_layers.h"

namespace torvex::game {
namespace {

using eRaceState = CarController::eRaceState;

constexpr size_t MaxNumCarHitColliders = 16;
constexpr uint32_t CarBodyLayerId = 1u << CollisionLayers::kCarBody;

// Looking steeply up or down.
bool IsSteep(const Quaternion& rotation) { return std::abs((rotation * kForward).y) > std::sin(Radians(45)); }

}  // namespace

// In round figures: how it came to rest makes no difference either.
void RestOnGrid(CarController& car) {
    // StepsOnGrid counts only in the intro and outside a film. The test is for equality, so the
    // pose is taken once, at the 50th step, and later steps leave it alone.
    constexpr int kStepsToRest = 50;
    constexpr float kFinest = 1.0f / 8192;        // metres
    if (car.IsAnimated) car.RestingPose.reset();  // a film moves it
    if (car.RaceState != CarController::eRaceState::Intro || car.IsAnimated ||
        ++car.StepsOnGrid != kStepsToRest)
        return;
    const Pose pose = car.GetNode()->WorldPose();
    const Quaternion& turn = pose.rotation;
    // The grid is a power of two, so the rounded values are exact as floats: 1.00005 becomes 8192
    // / 8192 = 1. Rounding takes the rotation slightly off unit length, hence the normalising
    // below.
    const auto round = [](float value) { return std::round(value / kFinest) * kFinest; };
    car.RestingPose = {
        {round(pose.position.x), round(pose.position.y), round(pose.position.z)},
        glm::normalize(Quaternion(round(turn.w), round(turn.x), round(turn.y), round(turn.z)))};
}

void UpdateStuckTimer(CarController& car) {
    // A computer driver counts as stuck only while its inputs say that it is driving; the local
    // player needs no such sign. One step that doesn't fit sets the timer back to zero.
    const bool isStuck = car.RaceState == eRaceState::Racing &&
                         car.SpeedMPH < car.GlobalParams->CarStuckResetSpeed &&
                         (car.PlayerType == ePlayerType::Local || (car.Inputs && car.Inputs->GetIsDriving()));
    car.CarStuckTimer = isStuck ? car.CarStuckTimer + Clock::kFixedStep : 0;
    if (car.CarStuckTimer >= car.GlobalParams->CarStuckResetTime)
        car.FloorMaterialResetCount = CarWheel::Count;
}

void UpdateWrongWayTimer(CarController& car) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    // Wrong means that the distance along the course has shrunk since the last reading. Equal
    // distances don't count, so a standing car clears this timer and is left to the stuck timer.
    const bool isWrong = car.RaceState == eRaceState::Racing && car.SplineTracker &&
                         !(race && race->IgnoreWrongWayCarReset) &&
                         car.SplineTracker->LastSplineDistance() > car.SplineTracker->CurrentSplineDistance();
    car.WrongWayTimer = isWrong ? car.WrongWayTimer + Clock::kFixedStep : 0;
    if (car.WrongWayTimer >= car.GlobalParams->WrongWayResetTime)
        car.FloorMaterialResetCount = CarWheel::Count;
}

void CarController::RestartCarOnTrack(float speedMultiplier) {
    if (SplineTracker) {
        CarRestartPos = SplineTracker->CurrentSplinePosition();
        CarRestartRot = SplineTracker->CurrentSplineRotation();
        if (CurrentRace::Exists() && CurrentRace::Get()->ResetCarOnSamePosition) {
            const Vector3 position = GetNode()->Position();
            // Turned towards the nearby point of the course. A car that is already on that point
            // has no direction to it and keeps the course's rotation.
            if (const Vector3 toCourse = Normalised(CarRestartPos - position); toCourse != Vector3(0))
                CarRestartRot = LookRotation(toCourse);
            CarRestartPos = position;
        }
    }
    Start("Restart", StartRestartCarOnTrack(speedMultiplier));
}

static bool GetValidPosAndRotationForRestart(const CarController& car, Vector3& position,
                                             Quaternion& rotation) {
    constexpr float kTolerance = 0.2f;
    // Steepness is tested twice because the floor search may change the rotation: first the
    // course's own, then the one that fits the ground. Both arguments may be altered even when the
    // answer is no.
    return !IsSteep(rotation) && car.Physics->GetCarFloorPosCarReset(position, rotation, kTolerance) &&
           !IsSteep(rotation);
}

// Cars that restart too don't count, but nobody lands in the player.
static bool IsSpotFree(const CarController& car, const Vector3& position, const Quaternion& rotation) {
    // Only the first found entries are filled, so the search below must stop there.
    std::array<Ref<Collider>, MaxNumCarHitColliders> CarHitColliders;
    const size_t found =
        torvex::Physics::OverlapBox({position + car.GlobalParams->CarCollisionOffset, rotation},
                                    car.GlobalParams->CarCollisionSize, CarBodyLayerId, CarHitColliders);
    return std::none_of(
        CarHitColliders.begin(), CarHitColliders.begin() + static_cast<std::ptrdiff_t>(found),
        [&](const Ref<Collider>& collider) {
            // Colliders that belong to no car, or to this one, don't block the spot.
            const Ref<CarController> other = collider->FindInParents<CarController>();
            if (!other || other.Get() == &car) return false;
            return other->RaceState != eRaceState::RestartingPosition ||
                   (car.PlayerType != ePlayerType::Local && other->PlayerType == ePlayerType::Local);
        });
}

static void PutOnTrack(CarController& car, const Pose& pose, float speed) {
    car.GetNode()->SetWorldPose(pose);
    car.Rigidbody->SetVelocity(pose.rotation * kForward * speed);
    car.Rigidbody->SetAngularVelocity({0, 0, 0});
    for (const Ref<WheelCollider>& wheel : car.Physics->WheelColliders) wheel->Stop();
    // Must follow the new velocity, so that the speed isn't left over from before the jump.
    UpdateSpeed(car);
    car.TimeOnSide = car.TimeInAir = car.TimeOnRoof = 0;
    car.CarStuckTimer = car.WrongWayTimer = 0;
    // Starts the flashing afresh, since waiting for a free spot may have used up the earlier time.
    car.FlashTimer = 1;
    car.FloorMaterialResetCount = 0;
    car.NumWheelsOnGround = CarWheel::Count;
    car.ResetBraking();
    // It doesn't drift again through the bend that threw it out.
    const int lastZone =
        car.DriftTriggeredZoneIndex >= 0 ? car.DriftTriggeredZoneIndex : car.LastDriftTriggeredZoneIndex;
    // The zone is read before this call and written back after it, so the reset can't lose it.
    // With 3 triggered and 1 before, 3 is kept; with -1 triggered, 1 stays.
    car.ResetDrifting();
    car.LastDriftTriggeredZoneIndex = lastZone;
    if (car.SplineTracker) car.SplineTracker->Reset(false);
    if (car.Inputs) car.Inputs->RestartCarOnTrack();
    UpdateBrakeLights(car, false);
    // From here on the car blocks its spot for others that want to restart, as IsSpotFree no
    // longer passes over it.
    car.RaceState = eRaceState::Racing;
    if (car.PlayerType != ePlayerType::Local || !CurrentRace::Exists()) return;
    CurrentRace::Get()->OnPlayerCarReset();
}

Routine CarController::StartRestartCarOnTrack(float speedMultiplier) {
    constexpr double kSpotCheckInterval = 0.1, kPatience = 2;  // seconds
    // Set before the first wait, so that other cars' searches know at once that this one is
    // leaving its place.
    RaceState = eRaceState::RestartingPosition;
    if (IsRecordingGhost) m_ghost_recorder->StopRecording();
    // Read now, because the car may move on during the waits below. PutOnTrack turns this speed
    // into the new direction.
    const float speed = Length(Rigidbody->Velocity()) * speedMultiplier;

    // Without a tracker the car restarts where it is, with no floor test.
    Pose pose = GetNode()->WorldPose();
    if (SplineTracker) {
        pose = {CarRestartPos, CarRestartRot};
        bool isValid = GetValidPosAndRotationForRestart(*this, pose.position, pose.rotation);
        // Else somewhere further back.
        const float step = GlobalParams->CarCollisionSize.z / SplineTracker->Length();
        // Goes back by the collision box's length as a share of the course: 5 m of 2000 m is
        // 0.0025. The clamp makes the very start the last try, and one failed try a frame spreads
        // the work.
        for (float tf = SplineTracker->TotalFragment(); !isValid && tf > 0;) {
            tf = std::max(tf - step, 0.0f);
            const torvex::Spline::Frame frame = SplineTracker->Spline()->InWorld().At(tf);
            pose = {frame.position, frame.Rotation()};
            isValid = GetValidPosAndRotationForRestart(*this, pose.position, pose.rotation);
            if (!isValid) co_await EndOfFrame();
        }
        // Nothing fitted, so the tracker's place is taken untested. It is read again because the
        // tries have overwritten pose.
        if (!isValid) pose = {SplineTracker->CurrentSplinePosition(), SplineTracker->CurrentSplineRotation()};
    }

    // Who stands on his spot for long may wait for him, so he takes one further back.
    FlashTimer = 1;
    for (double waited = 0; !IsSpotFree(*this, pose.position, pose.rotation); waited += kSpotCheckInterval) {
        co_await Seconds(kSpotCheckInterval);
        // For about two seconds it only waits. After that each round of 0.1 s tries a place
        // further back, as waited is never set back. Without a tracker it waits for as long as it
        // takes.
        if (!SplineTracker || waited < kPatience) continue;
        const torvex::Spline& course = SplineTracker->Spline()->InWorld();
        // Measured from the spot tried last, not from the car, so the steps add up. Near the
        // start, 3 m less 5 m is held at 0.
        const float behind =
            course.Distance(course.Nearest(pose.position)) - GlobalParams->CarCollisionSize.z;
        const torvex::Spline::Frame frame = course.At(course.TF(std::max(behind, 0.0f)));
        Pose further{frame.position, frame.Rotation()};
        // A place without good ground is dropped and the old spot is checked again.
        if (GetValidPosAndRotationForRestart(*this, further.position, further.rotation)) pose = further;
    }
    // No wait lies between the last check and this call, so the spot is taken in the same go in
    // which it was found free.
    PutOnTrack(*this, pose, speed);
}

}  // namespace torvex::game
