// What the car lets see: its wheels, its lamps, the light of the place, and whether it is there at all.
#include "engine/render/renderer.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/car_visuals.h"
#include "game/car_body/driver_controller.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

using eRaceState = CarController::eRaceState;

// PlayerType and the setup must be final by now, since the visuals take their kind, detail level
// and variant from them here.
void InitVisuals(CarController& car, const CarSetup& setup, const Shared<CarResources>& resources) {
    car.Visuals->PlayerType = car.PlayerType;
    car.Visuals->MayBeGhost = car.PlayerType == ePlayerType::Local || car.IsReplayingGhost();
    car.Visuals->SetResources(resources);
    car.Visuals->SetPhysics(car.Physics);
    car.Visuals->SetLod(setup.Lod);
    car.Visuals->ApplyVariant(CarController::VariantOf(setup));
    // The flag has to be set before this call. UpdateLights gets it anew later, but the glows on
    // the ground are decided on here.
    if (car.m_carHeadlightsOnInRace) car.Visuals->CreateLightGroundGlows();
}

// On a stage all lamps are lit, and nobody sits in the car.
void InitLights(CarController& car) {
    if (car.Visuals->Driver) car.Visuals->Driver->Enable(car.PlayerType != ePlayerType::Frontend);
    // A stage car leaves here, so the shadow, the ground quads and the grill camera below are set
    // up for racing cars only.
    if (car.PlayerType == ePlayerType::Frontend) return car.Visuals->UpdateLights(true, true, true);
    // The first and third flags are opposites, as in UpdateBrakeLights: this is the state of a car
    // that isn't braking.
    car.Visuals->UpdateLights(false, car.m_carHeadlightsOnInRace, true);
    car.Visuals->EnableShadow(true);
    for (const Ref<CarGroundQuad>& quad : car.GetNode()->FindAllInChildren<CarGroundQuad>())
        quad->IsPlayer = car.PlayerType == ePlayerType::Local;
    car.Visuals->SetGrillCameraPosition();
}

// ---------------------------------------------------------------- a frame

static void UpdateWheelExhaustVisuals(CarController& car) {
    constexpr float StartlineWheelSpeedAcceleration = 2;  // per second
    float& spin = car.m_startlineWheelSpeedNormalised;
    // Each frame closes a share of the gap that is left: at a step of 0.02 s the share is 0.04, so
    // 0 goes to 0.04, then 0.0784. The clamp keeps a frame longer than half a second from
    // overshooting.
    spin = Lerp(spin, car.m_startlineWheelSpin ? 1.0f : 0.0f,
                Clamp01(StartlineWheelSpeedAcceleration * Clock::Step()));
    // The easing alone would only creep towards zero, so the rest is cut off below a thousandth.
    if (spin < 1e-3f && !car.m_startlineWheelSpin) spin = 0;

    // A ghost without a sample at this moment is drawn from a default one.
    const GhostSample sample = car.m_currentGhostPlaySample.value_or(GhostSample());
    car.Visuals->EnableExhaustFlames(car.IsReplayingRealGhost ? sample.boosting : car.Boosting,
                                     !car.IsReplayingRealGhost && car.Boosting && car.SuperBoostModeActive());
    const auto& wheels = car.Physics->WheelColliders;
    if (car.IsReplayingRealGhost) {
        const auto [left, right] = car.CalculateAckermanSteerAngles(sample.visualSteerAngle);
        // Wheel turns per second from the car's speed: 20 m/s on a radius of 0.35 m is 20 / 2.2,
        // about 9.1. A ghost's wheels thus roll without slip, and both axles get the car's own
        // speed.
        const auto turns = [&](size_t wheel) { return car.SpeedMS / (2 * kPi * wheels[wheel]->radius); };
        car.Visuals->UpdateVisualWheels(sample.frontAxleExtension, sample.rearAxleExtension, left, right,
                                        car.SpeedMPH, car.SpeedMPH, turns(CarWheel::FrontLeft),
                                        turns(CarWheel::RearLeft), spin);
        return;
    }
    // Takes the index of an axle's left wheel and relies on the right one following it in
    // WheelColliders. A mean of 600 rpm on 0.35 m gives 22 m/s, about 49 mph, whatever the car's
    // real speed, so spinning or locked wheels show.
    const auto treadSpeedMPH = [&](size_t left) {
        const float rpm = (wheels[left]->Rpm() + wheels[left + 1]->Rpm()) / 2;
        return rpm * 2 * kPi * (wheels[left]->radius + car.Visuals->WheelRadiusOffset) / 60 *
               MathUtils::MS2MPH;
    };
    car.Visuals->UpdateVisualWheels(car, wheels, car.VisualSteerAngleL, car.VisualSteerAngleR,
                                    treadSpeedMPH(CarWheel::FrontLeft), treadSpeedMPH(CarWheel::RearLeft),
                                    spin);
}

// The first case that fits decides: a rival under the hidden-ghosts rule, then a real ghost, then
// flashing, then the local player.
static void UpdateVisibility(CarController& car, bool isFlashing) {
    constexpr float kBlinks = 4, kSolidShare = 0.4f;  // a second
    const auto show = [&](bool isShown) {
        if (car.Visuals->VisualMeshesEnabled != isShown) car.Visuals->EnableVisualMeshes(isShown);
    };
    if (car.PlayerType == ePlayerType::AI && car.HideGhostVisualsActive()) {
        show(car.ShouldShowGhost());
        return car.Visuals->EnableShadow(car.ShouldShowGhost());
    }
    // UpdateGhostLook has run before this in the same frame, so the shadow goes by the ghost's
    // present look.
    const bool isGone =
        car.IsReplayingGhost() && !car.Visuals->VisualMeshesEnabled && !car.Visuals->GhostEnabled;
    car.Visuals->EnableShadow(!isGone);
    if (car.IsReplayingRealGhost) return;

    const Ref<CurrentRace>& race = CurrentRace::Get();
    car.GrillCameraActive = car.PlayerType == ePlayerType::Local && car.RaceState == eRaceState::Racing &&
                            race && race->IsFilmedFromGrill();
    if (isFlashing) {
        // Each quarter of a second starts with 0.1 s solid and goes on with 0.15 s as a ghost: a
        // FlashTimer of 0.30 gives 0.2, solid, and 0.375 gives 0.5, ghost. Seen from the grill,
        // neither is drawn.
        const bool isSolid = std::fmod(car.FlashTimer * kBlinks, 1.0f) < kSolidShare;
        car.Visuals->EnableGhost(!isSolid && !car.GrillCameraActive);
        show(isSolid && !car.GrillCameraActive);
    } else if (car.PlayerType == ePlayerType::Local) {
        // Other cars are left as they are when they don't flash.
        show(!car.GrillCameraActive);
    }
}

void UpdateVisuals(CarController& car, bool isFlashing) {
    if (!Renderer::isExpected) return;
    if (car.ShouldShowGhost()) UpdateWheelExhaustVisuals(car);
    if (car.IsReplayingGhost()) UpdateGhostLook(car);
    car.Visuals->UpdateLighting(GetNearestLightingNode(car.LightingNodes, car.GetNode()->Position()));
    UpdateVisibility(car, isFlashing);
}

// ---------------------------------------------------------------- a step

void UpdateBrakeLights(CarController& car, bool isBraking) {
    // RestartCarOnTrack comes through here too, by way of PutOnTrack, to put the brake lamps out.
    if (car.Visuals && car.ShouldShowGhost())
        car.Visuals->UpdateLights(isBraking, car.m_carHeadlightsOnInRace, !isBraking);
}

void UpdateBodyRoll(CarController& car) {
    if (car.Visuals) car.Visuals->UpdateBodyRoll(Normalised(car.m_velocity), car.SpeedMS, car.CarWorldAngle);
}

}  // namespace torvex::game
