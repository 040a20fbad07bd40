// A car hands in its drive to be recorded, or is a ghost itself: it starts beside the player, turns see-through near
// him, and hides when he doesn't want it.
#include "engine/object/node_operations.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/cars/car_racing_spline_generator.h"
#include "game/cars/current_race.h"
#include "game/cars/ghost_recording.h"
#include "game/tracks/collision_layers.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr float GhostStartOffsetSpacing = 0.75f;       // metres between it and the player's car
constexpr float GhostStartOffsetDuration = 3;          // seconds until it is on its recorded line
constexpr float GhostBlendMin = 4, GhostBlendMax = 6;  // metres from the player
constexpr float MarkerBlendMin = 5, MarkerBlendMax = 7;

// None while nobody races, or his car isn't drawn.
Ref<CarController> VisiblePlayerCar() {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    return race && race->PlayerCar && race->PlayerCar->Visuals ? race->PlayerCar : nullptr;
}

}  // namespace

void CarController::InitGhost(const game::GhostConfig& config) {
    constexpr const char* kShowGhostKey = "HUD.ShowOpponentGhost";
    HideGhost = VantorPlayerPrefs::HasKey(kShowGhostKey) && !VantorPlayerPrefs::GetBool(kShowGhostKey);
    if (HideGhost) m_hideGhostTransition = HideGhostTransition::Hide;

    m_ghost_config = config;
    IsRecordingGhost = config.ReplayOrRecordRealGhost() && config.RecordGhostData();
    IsReplayingRealGhost = config.ReplayOrRecordRealGhost() && config.ReplayGhostData();
    IsReplayingFakeAIGhost = config.ReplayAsAI();
    if (IsRecordingGhost) {
        m_ghost_recorder = GetOrAddComponent<GhostRecorder>(*GetNode());
        m_ghost_recorder->Setup(CurrentRace::Exists() ? std::max(CurrentRace::Get()->TotalLapCount(), 1) : 1);
    } else if (IsReplayingRealGhost) {
        m_ghost_player = GetOrAddComponent<GhostPlayer>(*GetNode());
        m_ghost_player->SetGhost(config.Ghost);
        Rigidbody->SetKinematic(true);
        Physics->DisableAllColliders();
    } else if (IsReplayingFakeAIGhost) {
        Physics->SetBodyCollisionLayer(CollisionLayers::kAIGhost);
    } else if (config.ReplayGhostData()) {
        Debug::LogError(this, "GhostConfig specifies a null Ghost object!");
    }
}

void CarController::SetGhostConfig(const game::GhostConfig& config) {
    m_ghost_config = config;
    if (m_ghost_player) m_ghost_player->SetGhost(config.Ghost);
}

void CarController::StartGhost() {
    if (IsRecordingGhost) m_ghost_recorder->StartRecording(GhostSampleOfNow());
    if (IsReplayingRealGhost) m_ghost_player->StartPlaying();
}

void CarController::StopGhost() {
    if (IsRecordingGhost) m_ghost_recorder->StopRecording();
    if (IsReplayingRealGhost) m_ghost_player->Reset();
}

void CarController::UpdateGhostSamples() {
    const Ref<CurrentRace>& race = CurrentRace::Get();
    if (IsRecordingGhost) {
        RecordGhostSample();
    } else if (IsReplayingRealGhost) {
        GetNextGhostSample();
        if (m_currentGhostPlaySample) ProcessGhostSample();
    } else if (IsReplayingFakeAIGhost && !m_set_ghost_start_offset && race && !race->IsTestRace) {
        OffsetAIGhostStart();
    }
}

// ---------------------------------------------------------------- the start

float CarController::CalculateGhostStartOffset() const {
    const Ref<CarController> player = VisiblePlayerCar();
    if (!player || !player->SplineTracker || !Visuals) return 0;
    const CarSplineTracker& tracker = *player->SplineTracker;
    const Vector3 room =
        tracker.Spline()->InWorld().Value(CarRacingSplineGenerator::kBoundsValue, tracker.TotalFragment());
    const float half = Visuals->LocalBodyBounds.extents.x;
    const float offset = player->Visuals->LocalBodyBounds.extents.x + half + GhostStartOffsetSpacing;
    if (half + offset < std::abs(room.x)) return -offset;
    if (half + offset < std::abs(room.y)) return offset;
    Debug::LogError(
        "Unable to offset the ghost car, as there is not enough space either side of the player car!");
    return 0;
}

void CarController::OffsetAIGhostStart() {
    m_set_ghost_start_offset = true;
    m_ghost_start_offset = CalculateGhostStartOffset();
    StartPos += StartRot * kRight * m_ghost_start_offset;
    Physics->GetCarFloorPos(StartPos, StartRot, 0);
    Reset(false);
}

// ---------------------------------------------------------------- recording

GhostSample CarController::GhostSampleOfNow() const {
    const auto heightOf = [&](size_t wheel) {
        return Visuals && Visuals->WheelMeshes[wheel] ? Visuals->WheelMeshes[wheel]->LocalPosition().y : 0;
    };
    return {GetNode()->WorldPose(), VisualSteerAngle,
            (heightOf(CarWheel::FrontLeft) + heightOf(CarWheel::FrontRight)) / 2,
            (heightOf(CarWheel::RearLeft) + heightOf(CarWheel::RearRight)) / 2, Boosting};
}

void CarController::RecordGhostSample() {
    GhostRecorder::WheelTorques torques;
    for (size_t i = 0; i < CarWheel::Count; ++i) torques[i] = Physics->WheelColliders[i]->motorTorque;
    m_ghost_recorder->TakeSample(GhostSampleOfNow(), torques);
}

void CarController::CreateGhost() {
    const Shared<Ghost> ghost = IsRecordingGhost ? m_ghost_recorder->CreateGhost() : nullptr;
    if (!ghost) return;
    ghost->CarID = CarData->Guid;
    ghost->RaceDuration = FinishTime;
    ghost->FinishPenetration = FinishPenetration;
    ghost->MotorTorque = MotorTorque;
    ghost->AugmentBoost = m_upgrades.BoostDurationAugmentsBonus;
    ghost->AugmentTorque = m_upgrades.TorqueAugmentsBonus;
    ghost->BoostForce = BoostForce;
    ghost->BoostDrainDuration = BoostDrainDuration;
    m_ghost_config->Ghost = ghost;
}

Shared<Ghost> CarController::RecordedGhost() const {
    return IsRecordingGhost ? m_ghost_config->Ghost : nullptr;
}

// ---------------------------------------------------------------- replaying

// It waits at its first sample for the start, and stays at its last one. After a restart of the race it waits again.
void CarController::GetNextGhostSample() {
    std::optional<GhostSample>& sample = m_currentGhostPlaySample = std::nullopt;
    if (m_ghost_player->IsPlaying()) {
        sample = m_ghost_player->Play();
        const Ref<CurrentRace>& race = CurrentRace::Get();
        const Shared<Ghost>& ghost = m_ghost_config->Ghost;
        if (sample && ghost && !ghost->LapTimes.empty() && race && race->TotalLapCount() > 0)
            CurrentLap = ghost->LapsDoneBy(RaceTime());
        const bool isOver =
            !sample || (ghost && ghost->RaceDuration > 0 && RaceTime() >= ghost->RaceDuration);
        if (isOver && !Finished) ProcessFinishingCar(nullptr);
    } else if (!m_ghost_player->HasBegun()) {
        sample = m_ghost_player->PeekFirstSample();
        if (sample && !std::exchange(m_set_ghost_start_offset, true)) {
            m_ghost_start_offset = CalculateGhostStartOffset();
            m_last_update_position = sample->pose.Point(kRight * m_ghost_start_offset);
        }
    }
    m_isLastGhostSample = !sample;
    if (m_isLastGhostSample) sample = m_ghost_player->PeekLastSample();
}

// Its speed comes from its own movement.
void CarController::ProcessGhostSample() {
    constexpr float kStanding = 1;  // m/s
    const Pose& pose = m_currentGhostPlaySample->pose;
    const float aside =
        m_isLastGhostSample ? 0 : 1 - std::sin(kPi / 2 * Clamp01(RaceTime() / GhostStartOffsetDuration));
    const Vector3 position = pose.Point(kRight * (aside * m_ghost_start_offset));
    GetNode()->SetWorldPose({position, pose.rotation});

    const bool hasMoved = glm::distance(position, m_last_update_position) >= 1e-5f && Clock::Step() > 0;
    m_velocity =
        hasMoved ? (position - std::exchange(m_last_update_position, position)) / Clock::Step() : Vector3(0);
    SpeedMS = std::min(Length(m_velocity), MaxSpeedMS);
    SpeedMPH = SpeedMS * MathUtils::MS2MPH;
    CarWorldAngle = Heading(GetNode()->Forward());
    UpdateBodyRoll();
    if (RaceState == eRaceState::Finishing && SpeedMS < kStanding) RaceState = eRaceState::Finished;
}

// ---------------------------------------------------------------- how much of it is seen

bool CarController::ShouldForceShowGhost() const {
    return InCloseFinish || (RaceState != eRaceState::Racing && RaceState != eRaceState::RestartingPosition);
}

// It is in the player's way sooner before him than beside him. Look and marker come in with the race's first second.
void CarController::UpdateGhostLook() {
    UpdateGhostLights();
    if (HideGhost) return Visuals->SetGhostOpacity(0);
    const Ref<CarController> player = VisiblePlayerCar();
    if (!player) return;
    const Pose other = player->Visuals->VisualBodyTransform->WorldPose();
    const Vector3 way = Visuals->VisualBodyTransform->Position() - other.position,
                  right = other.Direction(kRight);
    const float away = Length(way + right * (0.5f * Dot(way, right)));
    Visuals->SetGhostOpacity(std::min(RaceTime(), 1 - Fraction(away, GhostBlendMin, GhostBlendMax)));
    MarkerOpacity = 1 - std::min(RaceTime(), 1 - Fraction(away, MarkerBlendMin, MarkerBlendMax));
}

void CarController::ChangeGhostLight(bool lightsEnabled) {
    m_hideGhostTransition = lightsEnabled ? HideGhostTransition::Show : HideGhostTransition::Hide;
}

void CarController::UpdateGhostLights() {
    using Transition = HideGhostTransition;
    const bool wasForced = std::exchange(m_isForceShowingGhost, ShouldForceShowGhost());
    const auto settle = [&](Transition done) {
        if (m_hideGhostTransition == done) m_hideGhostTransition = Transition::None;
    };
    if (m_isForceShowingGhost) {
        if (!wasForced) Visuals->UpdateLights(false, m_carHeadlightsOnInRace, true);
        settle(Transition::Show);
    } else if (wasForced && HideGhost) {
        Visuals->UpdateLights(false, false, true);
        settle(Transition::Hide);
    } else if (m_hideGhostTransition != Transition::None) {
        Visuals->UpdateLights(false, m_hideGhostTransition == Transition::Show && m_carHeadlightsOnInRace,
                              true);
        settle(m_hideGhostTransition);
    }
}

}  // namespace torvex::game
