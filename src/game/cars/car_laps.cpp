// Laps, checkpoints, the finish, and how a car rolls out behind it.
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/cars/ghost_recording.h"

namespace torvex::game {

// ---------------------------------------------------------------- what a lap must pass

// Four places in even distances. Only the next one counts, so they are passed in order.
void CarController::UpdateWaypoints() {
    constexpr float WaypointErrorMargin = 0.05f;  // of the distance between two
    if (!SplineTracker || m_waypointIndex >= WaypointAmount) return;
    const float spacing = SplineTracker->Length() / (WaypointAmount + 2);
    const float waypoint = spacing * static_cast<float>(m_waypointIndex + 1);
    if (std::abs(SplineTracker->CurrentSplineDistance() - waypoint) >= spacing * WaypointErrorMargin) return;
    m_waypointTracker[static_cast<size_t>(m_waypointIndex++)] = true;
}

void CarController::ResetLapTracker() {
    m_waypointTracker.fill(false);
    m_waypointIndex = 0;
    const Ref<CurrentRace>& race = CurrentRace::Get();
    m_checkpointTracker.assign(race ? race->TrackCheckpointVolumes.size() : 0, false);
}

bool CarController::IsValidLap() const {
    if (CurrentLap < 0 || PlayerType != ePlayerType::Local) return true;
    const auto isPassed = [](bool flag) { return flag; };
    return std::all_of(m_waypointTracker.begin(), m_waypointTracker.end(), isPassed) &&
           std::all_of(m_checkpointTracker.begin(), m_checkpointTracker.end(), isPassed);
}

int CarController::GetCheckpointIndex(const Ref<RaceCheckpointVolume>& volume) const {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (!race || !volume) return -1;
    const auto& volumes = race->TrackCheckpointVolumes;
    const auto found = std::find(volumes.begin(), volumes.end(), volume);
    const auto index = static_cast<size_t>(found - volumes.begin());
    return index < std::min(volumes.size(), m_checkpointTracker.size()) ? static_cast<int>(index) : -1;
}

// ---------------------------------------------------------------- volumes and touches

void CarController::OnTriggerEnter(Ref<Collider> other) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (RaceState != eRaceState::Racing || !race) return;
    const std::string& tag = other->GetNode()->Tag();
    if (tag == "Finish")
        ProcessLap(other);
    else if (tag == RaceResetVolume::kTag)
        RestartCarOnTrack(0);
    else if (tag == RaceBoostVolume::kTag)
        HasHitFirstBoostVolume = true;
    else if (PlayerType == ePlayerType::Local)
        race->OnPlayerCarEntersTrigger(this, other);
}

void CarController::OnTriggerStay(Ref<Collider> other) {
    if (PlayerType == ePlayerType::Local && RaceState == eRaceState::Racing)
        ProcessCheckpoint(other->Find<RaceCheckpointVolume>());
}

void CarController::OnTriggerExit(Ref<Collider> other) {
    if (PlayerType == ePlayerType::Local && RaceState == eRaceState::Racing && other)
        ReviewCheckpointState(other->Find<RaceCheckpointVolume>());
}

void CarController::ProcessCheckpoint(const Ref<RaceCheckpointVolume>& volume) {
    const int checkpoint = GetCheckpointIndex(volume);
    if (checkpoint >= 0 && volume->IsCarInsideCheckpoint(this))
        m_checkpointTracker[static_cast<size_t>(checkpoint)] = true;
}

// Whoever leaves a checkpoint without having passed it is put back, once.
void CarController::ReviewCheckpointState(const Ref<RaceCheckpointVolume>& volume) {
    const int checkpoint = GetCheckpointIndex(volume);
    if (checkpoint >= 0 && !m_checkpointTracker[static_cast<size_t>(checkpoint)])
        ProcessMissedCheckpoint(static_cast<size_t>(checkpoint));
}

void CarController::ProcessMissedCheckpoint(size_t checkpoint) {
    RestartCarOnTrack(GlobalParams->CheckpointResetSpeedMultiplier);
    EventRouter::Route(GameUIEventCode::HUD_ShowCheckpointMissed);
    m_checkpointTracker[checkpoint] = true;
}

void CarController::OnContactBegin(const Contact& contact) {
    if (PlayerType != ePlayerType::Frontend && CurrentRace::Exists())
        CurrentRace::Get()->OnCarEntersCollision(this, contact);
    StartTradingPaint(contact);
    if (SmashPointsTracking) SmashPointsTracking->CheckObstacleColision(contact);
}

// ---------------------------------------------------------------- laps

void CarController::ProcessLap(const Ref<Collider>& finishCollider) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const int laps = race->TotalLapCount();
    if (IsValidLap()) {
        if (CurrentLap++ >= 0) {
            if (LapStartTime == 0) LapStartTime = race->RaceStartTime;
            LapTime.push_back(static_cast<float>(Clock::Time() - LapStartTime));
            LapStartTime = Clock::Time();
        }
        ResetLapTracker();
        if (CurrentLap > 0 && IsRecordingGhost) m_ghost_recorder->ProcessLap(CurrentLap >= laps);
        if (CurrentLap > 0 && CurrentLap < laps) {
            TryRefillBoost();
            if (PlayerType == ePlayerType::Local)
                EventRouter::Route(GameUIEventCode::HUD_ShowLapComplete, CurrentLap);
        }
    }
    if (CurrentLap >= laps) ProcessFinishingCar(finishCollider);
}

void CarController::ProcessFinishingCar(const Ref<Collider>& finishCollider) {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    FinishTime = RaceTime();
    const bool isCompared =
        race && (PlayerType == ePlayerType::Local || race->RivalAICar == Ref<CarController>(this));
    if (finishCollider && isCompared)
        FinishPenetration = torvex::Physics::Penetration(*Physics->BodyCollider, *finishCollider);

    if (IsReplayingRealGhost) {
        const Ghost& drive = *m_ghost_config->Ghost;
        if (drive.RaceDuration > 0) FinishTime = drive.RaceDuration;
        FinishPenetration = drive.FinishPenetration;
    } else {
        PlanRollOut();
    }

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

// Who finishes later stops sooner, so that all find room.
void CarController::PlanRollOut() {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const GlobalCarParams& params = *GlobalParams;
    const float room = race ? race->MaxFinishingDistance : 30;
    const float opponents = Event ? static_cast<float>(Event->NumOpponentCarVariantsInUse) : 0;
    const float gap = std::min(room / (opponents + 1), params.FinishingCarDistanceInterval);
    FinishingDist = std::max(room - gap * static_cast<float>(FinishedCount++), 1.0f);
    FinishingBreakingDist = FinishingDist * params.FinishingCarSoftBreakingDistanceRatio;
    const float ratio = params.FinishingCarSoftBreakingSpeedRatio, speed = Length(Rigidbody->Velocity());
    FinishingBreakingAcceleration =
        (ratio * ratio - 1) * speed * speed / (2 * std::max(FinishingBreakingDist, 0.1f));
    if (PlayerType == ePlayerType::AI && !HasBoosted() && !Boosting)
        Debug::LogWarning(this, "{0} did not boost during this race.", GetNode()->Name());
}

// First a soft brake, then a harder one with a skid, until the room behind the line is used up.
void CarController::RollOut() {
    constexpr float kStep = Clock::kFixedStep;
    constexpr float kMostSkid = 70;        // degrees
    constexpr float kSkidDuration = 0.5f;  // seconds
    const Vector3 velocity = Rigidbody->Velocity(), direction = Normalised(velocity);
    const float moved = SpeedMS * kStep;
    // A brake stops a car, it never turns it back.
    const auto brake = [&](float acceleration) {
        Rigidbody->SetVelocity(velocity + direction * std::max(acceleration * kStep, -Length(velocity)));
    };

    if (RaceState == eRaceState::Finishing) {
        FinishingDist -= moved;
        FinishingBreakingDist -= moved;
        if (FinishingBreakingDist > 0) return brake(FinishingBreakingAcceleration);
        RaceState = eRaceState::Finished;
        FinishedAfterTime = 0;
        SetWheelTorques(0, 0);
        if (Audio) Audio->StopBoostingSound();
        FinishedBreakingAcceleration = -SpeedMS * SpeedMS / (2 * std::max(FinishingDist, 0.1f));
        if (m_enableFinishingSkidz) {
            const float side = SplineTracker ? SplineTracker->GetPositionSplineAngle(0) : 0;
            FinishedSteering = GlobalParams->FinishingCarSkidForce * (side < 0 ? -1.0f : 1.0f);
            FinishedSteeringStartRotation = GetNode()->Rotation();
        }
        return;
    }

    if (FinishingDist > 0)
        brake(FinishedBreakingAcceleration);
    else
        Rigidbody->SetVelocity(velocity * 0.9f);
    FinishingDist -= moved;
    FinishedAfterTime += kStep;
    const float alike = std::abs(glm::dot(GetNode()->Rotation(), FinishedSteeringStartRotation));
    const float turned = 2 * Degrees(std::acos(std::min(alike, 1.0f)));
    if (turned >= kMostSkid)
        Rigidbody->SetAngularVelocity(Rigidbody->AngularVelocity() * 0.9f);
    else if (FinishedAfterTime < kSkidDuration)
        Rigidbody->AddTorque(GetNode()->Up() * (FinishedSteering * SpeedMS * SpeedMS * SpeedMS));
}

}  // namespace torvex::game
