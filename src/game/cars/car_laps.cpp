// Laps, checkpoints, the finish, and how a car rolls out behind it.
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/cars/ghost_recording.h"

namespace torvex::game {

using eRaceState = CarController::eRaceState;

// ---------------------------------------------------------------- what a lap must pass

// Four places in even distances. Only the next one counts, so they are passed in order.
void UpdateWaypoints(CarController& car) {
    constexpr float WaypointErrorMargin = 0.05f;  // of the distance between two
    if (!car.SplineTracker || car.m_waypointIndex >= CarLaps::WaypointAmount) return;
    // Two extra parts leave a stretch before the line without a place: 1200 metres give a spacing
    // of 200 and places at 200, 400, 600 and 800.
    const float spacing = car.SplineTracker->Length() / (CarLaps::WaypointAmount + 2);
    const float waypoint = spacing * static_cast<float>(car.m_waypointIndex + 1);
    // The window is 10 metres to either side at that spacing. Until the car is found inside it the
    // index stays, and later places don't count.
    if (std::abs(car.SplineTracker->CurrentSplineDistance() - waypoint) >= spacing * WaypointErrorMargin)
        return;
    car.m_waypointTracker[static_cast<size_t>(car.m_waypointIndex++)] = true;
}

void CarLaps::ResetLapTracker() {
    m_waypointTracker.fill(false);
    m_waypointIndex = 0;
    const Ref<CurrentRace>& race = CurrentRace::Get();
    // One mark for each of the race's volumes, in the same order. Without a race the list is
    // empty, and an empty list counts as passed.
    m_checkpointTracker.assign(race ? race->TrackCheckpointVolumes.size() : 0, false);
}

static bool IsValidLap(const CarController& car) {
    // Before the first crossing the lap is negative and nothing had to be passed yet. Cars other
    // than the local player's are not checked.
    if (car.CurrentLap < 0 || car.PlayerType != ePlayerType::Local) return true;
    const auto isPassed = [](bool flag) { return flag; };
    return std::all_of(car.m_waypointTracker.begin(), car.m_waypointTracker.end(), isPassed) &&
           std::all_of(car.m_checkpointTracker.begin(), car.m_checkpointTracker.end(), isPassed);
}

static int GetCheckpointIndex(const CarController& car, const Ref<RaceCheckpointVolume>& volume) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (!race || !volume) return -1;
    const auto& volumes = race->TrackCheckpointVolumes;
    const auto found = std::find(volumes.begin(), volumes.end(), volume);
    const auto index = static_cast<size_t>(found - volumes.begin());
    // A volume that isn't found gives an index equal to the size and so -1. The smaller of both
    // sizes keeps the index valid for the tracker too.
    return index < std::min(volumes.size(), car.m_checkpointTracker.size()) ? static_cast<int>(index) : -1;
}

// ---------------------------------------------------------------- volumes and touches

static void ProcessLap(CarController& car, const Ref<Collider>& finishCollider) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const int laps = race->TotalLapCount();
    // A crossing that doesn't count changes nothing here: the lap goes on, with its clock and its
    // marks.
    if (IsValidLap(car)) {
        // The old value is tested: from -1 to 0 the first lap begins without a time, from 0 to 1
        // its time is stored. With no start time set, the lap is measured from the start of the
        // race.
        if (car.CurrentLap++ >= 0) {
            if (car.LapStartTime == 0) car.LapStartTime = race->RaceStartTime;
            car.LapTime.push_back(static_cast<float>(Clock::Time() - car.LapStartTime));
            car.LapStartTime = Clock::Time();
        }
        car.ResetLapTracker();
        car.LastDriftTriggeredZoneIndex = -1;  // a lap may have only one
        if (car.CurrentLap > 0 && car.IsRecordingGhost)
            car.m_ghost_recorder->ProcessLap(car.CurrentLap >= laps);
        // With three laps the boost is refilled on reaching 1 and 2; reaching 3 ends the race for
        // this car below.
        if (car.CurrentLap > 0 && car.CurrentLap < laps) {
            car.TryRefillBoost();
            if (car.PlayerType == ePlayerType::Local)
                EventRouter::Route(GameUIEventCode::HUD_ShowLapComplete, car.CurrentLap);
        }
    }
    if (car.CurrentLap >= laps) car.ProcessFinishingCar(finishCollider);
}

static void ProcessCheckpoint(CarController& car, const Ref<RaceCheckpointVolume>& volume) {
    const int checkpoint = GetCheckpointIndex(car, volume);
    // Touching the volume isn't enough, it must itself confirm the car. A null volume gave -1 and
    // is never asked.
    if (checkpoint >= 0 && volume->IsCarInsideCheckpoint(&car))
        car.m_checkpointTracker[static_cast<size_t>(checkpoint)] = true;
}

static void ProcessMissedCheckpoint(CarController& car, size_t checkpoint) {
    car.RestartCarOnTrack(car.GlobalParams->CheckpointResetSpeedMultiplier);
    EventRouter::Route(GameUIEventCode::HUD_ShowCheckpointMissed);
    // Marked as passed although missed, so the lap can still count and leaving this volume again
    // doesn't put the car back a second time.
    car.m_checkpointTracker[checkpoint] = true;
}

// Whoever leaves a checkpoint without having passed it is put back, once.
static void ReviewCheckpointState(CarController& car, const Ref<RaceCheckpointVolume>& volume) {
    const int checkpoint = GetCheckpointIndex(car, volume);
    if (checkpoint >= 0 && !car.m_checkpointTracker[static_cast<size_t>(checkpoint)])
        ProcessMissedCheckpoint(car, static_cast<size_t>(checkpoint));
}

void CarController::OnTriggerEnter(Ref<Collider> other) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (RaceState != eRaceState::Racing || !race) return;
    const std::string& tag = other->GetNode()->Tag();
    if (tag == "Finish")
        ProcessLap(*this, other);
    else if (tag == RaceResetVolume::kTag)
        RestartCarOnTrack(0);
    else if (tag == RaceBoostVolume::kTag)
        HasHitFirstBoostVolume = true;
    else if (PlayerType == ePlayerType::Local)
        race->OnPlayerCarEntersTrigger(this, other);
}

void CarController::OnTriggerStay(Ref<Collider> other) {
    if (PlayerType == ePlayerType::Local && RaceState == eRaceState::Racing)
        ProcessCheckpoint(*this, other->Find<RaceCheckpointVolume>());
}

void CarController::OnTriggerExit(Ref<Collider> other) {
    if (PlayerType == ePlayerType::Local && RaceState == eRaceState::Racing && other)
        ReviewCheckpointState(*this, other->Find<RaceCheckpointVolume>());
}

void CarController::OnContactBegin(const Contact& contact) {
    if (PlayerType != ePlayerType::Frontend && CurrentRace::Exists())
        CurrentRace::Get()->OnCarEntersCollision(this, contact);
    StartTradingPaint(*this, contact);
    if (SmashPointsTracking) SmashPointsTracking->CheckObstacleColision(contact);
}

// ---------------------------------------------------------------- the finish

// Who finishes later stops sooner, so that all find room.
static void PlanRollOut(CarController& car) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const GlobalCarParams& params = *car.GlobalParams;
    const float room = race ? race->MaxFinishingDistance : 30;
    const float opponents = car.Event ? static_cast<float>(car.Event->NumOpponentCarVariantsInUse) : 0;
    // With 60 metres, five opponents and an interval of at least 10, the gap is 10: the first car
    // gets 60, the next 50, the sixth 10. The count is taken before it is raised.
    const float gap = std::min(room / (opponents + 1), params.FinishingCarDistanceInterval);
    car.FinishingDist = std::max(room - gap * static_cast<float>(car.FinishedCount++), 1.0f);
    car.FinishingBreakingDist = car.FinishingDist * params.FinishingCarSoftBreakingDistanceRatio;
    const float ratio = params.FinishingCarSoftBreakingSpeedRatio, speed = Length(car.Rigidbody->Velocity());
    // From v² = u² + 2as: going from 40 m/s to half that speed within 30 metres needs (0.25 - 1) *
    // 1600 / 60, which is -20 m/s².
    car.FinishingBreakingAcceleration =
        (ratio * ratio - 1) * speed * speed / (2 * std::max(car.FinishingBreakingDist, 0.1f));
    if (car.PlayerType == ePlayerType::AI && !car.HasBoosted() && !car.Boosting)
        Debug::LogWarning(&car, "{0} did not boost during this race.", car.GetNode()->Name());
}

void CarController::ProcessFinishingCar(const Ref<Collider>& finishCollider) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    FinishTime = RaceTime();
    const bool isCompared =
        race && (PlayerType == ePlayerType::Local || race->RivalAICar == Ref<CarController>(this));
    if (finishCollider && isCompared)
        FinishPenetration = torvex::Physics::Penetration(*Physics->BodyCollider, *finishCollider);

    // A replayed drive takes its result from the recording; without a duration there the time
    // measured above stays. It gets no plan for rolling out.
    if (IsReplayingRealGhost) {
        const Ghost& drive = *m_ghost_config->Ghost;
        if (drive.RaceDuration > 0) FinishTime = drive.RaceDuration;
        FinishPenetration = drive.FinishPenetration;
    } else {
        PlanRollOut(*this);
    }

    // A boost still running at the line is closed and counted here; the flag keeps it from being
    // closed a second time.
    if (Boosting && !FinishedBoostStats) {
        ++CompletedBoostCount;
        BoostDuration.push_back(CurrentBoostDuration);
        CurrentBoostDuration = 0;
        FinishedBoostStats = true;
    }
    Finished = true;
    RaceState = eRaceState::Finishing;
    if (race) race->OnCarFinishedRace(this);
}

void CarController::RaceFinished() {
    if (SkillActionTracking) SkillActionTracking->RaceFinished();
}

// First a soft brake, then a harder one with a skid, until the room behind the line is used up.
void RollOut(CarController& car) {
    constexpr float kStep = Clock::kFixedStep;
    constexpr float kMostSkid = 70;        // degrees
    constexpr float kSkidDuration = 0.5f;  // seconds
    const Vector3 velocity = car.Rigidbody->Velocity(), direction = Normalised(velocity);
    const float moved = car.SpeedMS * kStep;
    // A brake stops a car, it never turns it back.
    const auto brake = [&](float acceleration) {
        car.Rigidbody->SetVelocity(velocity + direction * std::max(acceleration * kStep, -Length(velocity)));
    };

    if (car.RaceState == eRaceState::Finishing) {
        car.FinishingDist -= moved;
        car.FinishingBreakingDist -= moved;
        if (car.FinishingBreakingDist > 0) return brake(car.FinishingBreakingAcceleration);
        // Reached once, when the soft part is used up. The harder brake is worked out here from
        // what remains and acts from the next call.
        car.RaceState = eRaceState::Finished;
        car.FinishedAfterTime = 0;
        SetWheelTorques(car, 0, 0);
        if (car.Audio) car.Audio->StopBoostingSound();
        // Stopping from 20 m/s within 8 metres takes -400 / 16, which is -25 m/s²; the least
        // distance of 0.1 avoids a division by 0.
        car.FinishedBreakingAcceleration =
            -car.SpeedMS * car.SpeedMS / (2 * std::max(car.FinishingDist, 0.1f));
        if (car.m_enableFinishingSkidz) {
            const float side = car.SplineTracker ? car.SplineTracker->GetPositionSplineAngle(0) : 0;
            car.FinishedSteering = car.GlobalParams->FinishingCarSkidForce * (side < 0 ? -1.0f : 1.0f);
            car.FinishedSteeringStartRotation = car.GetNode()->Rotation();
        }
        return;
    }

    // Past the planned room the speed shrinks by a tenth in each call, from 10 to 9 to 8.1,
    // whatever is left of it.
    if (car.FinishingDist > 0)
        brake(car.FinishedBreakingAcceleration);
    else
        car.Rigidbody->SetVelocity(velocity * 0.9f);
    car.FinishingDist -= moved;
    car.FinishedAfterTime += kStep;
    // The dot product of two rotations is the cosine of half the angle between them, and opposite
    // signs mean the same rotation, hence the absolute value. Rounding above 1 would make acos
    // give NaN. A value of 0.819 means 35 degrees, so 70 turned.
    const float alike = std::abs(glm::dot(car.GetNode()->Rotation(), car.FinishedSteeringStartRotation));
    const float turned = 2 * Degrees(std::acos(std::min(alike, 1.0f)));
    // Beyond this the spin is damped by a tenth in each call. Before it the torque pushes for half
    // a second, at half the speed with an eighth of the strength.
    if (turned >= kMostSkid)
        car.Rigidbody->SetAngularVelocity(car.Rigidbody->AngularVelocity() * 0.9f);
    else if (car.FinishedAfterTime < kSkidDuration)
        car.Rigidbody->AddTorque(car.GetNode()->Up() *
                                 (car.FinishedSteering * car.SpeedMS * car.SpeedMS * car.SpeedMS));
}

}  // namespace torvex::game
