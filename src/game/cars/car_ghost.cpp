// A car as a ghost: it starts beside the player, turns see-through near him, and hides when he doesn't want it.
#include "game/cars/car_controller.h"
#include "game/cars/car_racing_spline_generator.h"
#include "game/cars/car_visuals.h"
#include "game/physics/collision_layers.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {
namespace {

constexpr float GhostStartOffsetSpacing = 0.75f;       // metres between it and the player's car
constexpr float GhostStartOffsetDuration = 3;          // seconds until it is on its recorded line
constexpr float GhostBlendMin = 4, GhostBlendMax = 6;  // metres from the player
constexpr float MarkerBlendMin = 5, MarkerBlendMax = 7;

// None while nobody races, or his car isn't drawn.
Ref<CarController> VisiblePlayerCar() {
    const Ref<RaceController>& race = RaceController::Get();
    return race && race->PlayerCar && race->PlayerCar->Visuals ? race->PlayerCar : nullptr;
}

}  // namespace

void CarController::InitGhost(const GhostConfig& config) {
    constexpr const char* kShowGhostKey = "HUD.ShowOpponentGhost";
    HideGhost = VantorPlayerPrefs::HasKey(kShowGhostKey) && !VantorPlayerPrefs::GetBool(kShowGhostKey);
    if (HideGhost) m_hideGhostTransition = HideGhostTransition::Hide;

    IsReplayingRealGhost = config.Mode == GhostConfig::GhostMode::ReplayGhostData;
    IsReplayingFakeAIGhost = config.Mode == GhostConfig::GhostMode::AIAsGhost;
    if (IsReplayingFakeAIGhost) Physics->SetBodyCollisionLayer(CollisionLayers::kAIGhost);
    if (!IsReplayingRealGhost) return;
    Rigidbody->SetKinematic(true);
    Physics->DisableAllColliders();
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

// ---------------------------------------------------------------- recorded drives

GhostSample CarController::TakeGhostSample() const {
    const auto extension = [&](size_t left) {
        return (Visuals->WheelMeshes[left]->LocalPosition().y +
                Visuals->WheelMeshes[left + 1]->LocalPosition().y) /
               2;
    };
    return {GetNode()->WorldPose(), VisualSteerAngle, extension(CarWheel::FrontLeft),
            extension(CarWheel::RearLeft), Boosting};
}

// Its speed comes from its own movement.
void CarController::ProcessGhostSample(const GhostSample& sample, bool isLastSample) {
    constexpr float kStanding = 1;  // m/s
    m_currentGhostPlaySample = sample;
    const Vector3 right = sample.pose.Direction(kRight);
    if (!std::exchange(m_set_ghost_start_offset, true)) {
        m_ghost_start_offset = CalculateGhostStartOffset();
        m_last_update_position = sample.pose.position + right * m_ghost_start_offset;
    }
    const float aside =
        isLastSample ? 0 : 1 - std::sin(kPi / 2 * Clamp01(RaceTime() / GhostStartOffsetDuration));
    const Vector3 position = sample.pose.position + right * (aside * m_ghost_start_offset);
    GetNode()->SetWorldPose({position, sample.pose.rotation});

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
    if (HideGhost) {
        MarkerOpacity = 0;
        return Visuals->SetGhostOpacity(0);
    }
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
