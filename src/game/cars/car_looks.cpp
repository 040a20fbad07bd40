// What the car lets see: its wheels, its lamps, the light of the place, and whether it is there at all.
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_visuals.h"
#include "game/car_body/driver_controller.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

void CarController::InitVisuals(const Setup& setup, const Shared<CarResources>& resources) {
    Visuals->PlayerType = PlayerType;
    Visuals->MayBeGhost = PlayerType == ePlayerType::Local || IsReplayingGhost();
    Visuals->SetResources(resources);
    Visuals->SetPhysics(Physics);
    Visuals->SetLod(setup.Lod);
    Visuals->ApplyVariant(VariantOf(setup));
    if (m_carHeadlightsOnInRace) Visuals->CreateLightGroundGlows();
}

// On a stage all lamps are lit, and nobody sits in the car.
void CarController::InitLights() {
    if (Visuals->Driver) Visuals->Driver->Enable(PlayerType != ePlayerType::Frontend);
    if (PlayerType == ePlayerType::Frontend) return Visuals->UpdateLights(true, true, true);
    Visuals->UpdateLights(false, m_carHeadlightsOnInRace, true);
    Visuals->EnableShadow(true);
    for (const Ref<CarGroundQuad>& quad : GetNode()->FindAllInChildren<CarGroundQuad>())
        quad->IsPlayer = PlayerType == ePlayerType::Local;
    Visuals->SetGrillCameraPosition();
}

// ---------------------------------------------------------------- a frame

void CarController::UpdateVisuals(bool isFlashing) {
    if (ShouldShowGhost()) UpdateWheelExhaustVisuals();
    if (IsReplayingGhost()) UpdateGhostLook();
    Visuals->UpdateLighting(GetNearestLightingNode());
    UpdateVisibility(isFlashing);
}

void CarController::UpdateWheelExhaustVisuals() {
    constexpr float StartlineWheelSpeedAcceleration = 2;  // per second
    float& spin = m_startlineWheelSpeedNormalised;
    spin = Lerp(spin, m_startlineWheelSpin ? 1.0f : 0.0f,
                Clamp01(StartlineWheelSpeedAcceleration * Clock::Step()));
    if (spin < 1e-3f && !m_startlineWheelSpin) spin = 0;

    const GhostSample sample = m_currentGhostPlaySample.value_or(GhostSample());
    Visuals->EnableExhaustFlames(IsReplayingRealGhost ? sample.boosting : Boosting,
                                 !IsReplayingRealGhost && Boosting && SuperBoostModeActive());
    const auto& wheels = Physics->WheelColliders;
    if (IsReplayingRealGhost) {
        const auto [left, right] = CalculateAckermanSteerAngles(sample.visualSteerAngle);
        const auto turns = [&](size_t wheel) { return SpeedMS / (2 * kPi * wheels[wheel]->radius); };
        Visuals->UpdateVisualWheels(sample.frontAxleExtension, sample.rearAxleExtension, left, right,
                                    SpeedMPH, SpeedMPH, turns(CarWheel::FrontLeft), turns(CarWheel::RearLeft),
                                    spin);
        return;
    }
    const auto treadSpeedMPH = [&](size_t left) {
        const float rpm = (wheels[left]->Rpm() + wheels[left + 1]->Rpm()) / 2;
        return rpm * 2 * kPi * (wheels[left]->radius + Visuals->WheelRadiusOffset) / 60 * MathUtils::MS2MPH;
    };
    Visuals->UpdateVisualWheels(*this, wheels, VisualSteerAngleL, VisualSteerAngleR,
                                treadSpeedMPH(CarWheel::FrontLeft), treadSpeedMPH(CarWheel::RearLeft), spin);
}

Ref<SplineLightingNode> CarController::GetNearestLightingNode() const {
    return SplineLightingNode::Nearest(LightingNodes, GetNode()->Position());
}

void CarController::UpdateVisibility(bool isFlashing) {
    constexpr float kGrillViewFrom = 1.4f;  // seconds of the race; until then the camera is on its way there
    constexpr float kBlinks = 4, kSolidShare = 0.4f;  // a second
    const auto show = [&](bool isShown) {
        if (Visuals->VisualMeshesEnabled != isShown) Visuals->EnableVisualMeshes(isShown);
    };
    if (PlayerType == ePlayerType::AI && HideGhostVisualsActive()) {
        show(ShouldShowGhost());
        return Visuals->EnableShadow(ShouldShowGhost());
    }
    Visuals->EnableShadow(true);
    if (IsReplayingRealGhost) return;

    const Ref<CurrentRace>& race = CurrentRace::Get();
    GrillCameraActive = PlayerType == ePlayerType::Local && RaceState == eRaceState::Racing && race &&
                        RaceTime() > kGrillViewFrom - Clock::Step() && race->IsFilmedFromGrill();
    if (isFlashing) {
        const bool isSolid = std::fmod(FlashTimer * kBlinks, 1.0f) < kSolidShare;
        Visuals->EnableGhost(!isSolid && !GrillCameraActive);
        show(isSolid && !GrillCameraActive);
    } else if (PlayerType == ePlayerType::Local) {
        show(!GrillCameraActive);
    }
}

// ---------------------------------------------------------------- a step

void CarController::UpdateBrakeLights(bool isBraking) {
    if (Visuals && ShouldShowGhost()) Visuals->UpdateLights(isBraking, m_carHeadlightsOnInRace, !isBraking);
}

void CarController::UpdateBodyRoll() {
    if (Visuals) Visuals->UpdateBodyRoll(Normalised(m_velocity), SpeedMS, CarWorldAngle);
}

}  // namespace torvex::game
