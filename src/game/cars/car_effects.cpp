// What the car throws up and leaves behind, and what it scrapes along.
#include "engine/object/layers.h"
#include "engine/render/camera.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/cars/skid_mark_renderer.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {

void CarController::CreateEffects() {
    constexpr float kAbove = 1, kRayLength = 5;  // metres
    const RayHit startline = torvex::Physics::RayCast(
        StartPos + kUp * kAbove, -kUp, kRayLength, ~Layers::Mask({"CarBody", "NoSurfaceCarBody", "AIGhost"}));
    Visuals->InitTrails(CarData->Engine == EngineSound::Electric);
    Visuals->CreateParticleSystems(
        *GlobalParams, Physics->WheelColliders[CarWheel::RearLeft]->radius + Visuals->WheelRadiusOffset,
        GlobalParams->GetFloorMaterial(startline.collider).Type, IsLocalPlayerOrTestRaceAIPlayer(),
        Visuals->WheelRadiusOffset);
    if (!DeviceQuality::SkidMarkRenderersActive() || !SkidmarkRendererPrefab) return;
    for (const size_t wheel : {CarWheel::RearLeft, CarWheel::RearRight}) {
        const Ref<SkidMarkRenderer> marks =
            Instantiate(*SkidmarkRendererPrefab, GetNode())->Find<SkidMarkRenderer>();
        if (!marks) return;
        marks->GetNode()->SetName(wheel == CarWheel::RearLeft ? "SkidmarkRenderer_RL"
                                                              : "SkidmarkRenderer_RR");
        marks->Initialise(Physics->WheelColliders[wheel], this);
    }
}

// Seen from a bonnet or grille, spray would only blind.
void CarController::UpdateWheelParticles() {
    if (!Visuals) return;
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const bool isHidden = (race && race->IsSeenFromCar()) || HideGhostVisualsActive();
    const float sliding = CalculateParticleAlpha();
    for (size_t wheel = 0; wheel < CarWheel::Count; ++wheel) {
        const WheelHitInfo& hit = m_wheelHitInfos[wheel];
        const bool throws = hit.m_grounded && !isHidden;
        Visuals->UpdateParticleSystems(
            wheel, *this, throws ? hit.m_floorMaterial->Type : eFloorMaterial::None,
            throws ? std::max(hit.m_floorMaterial->ParticleAlphaMin, sliding) : 0, m_startlineWheelSpin);
    }
}

float CarController::CalculateParticleAlpha() const {
    if (SideSlipAbs <= Visuals->WheelDriftEmissionStartSlip) return 0;
    const Ref<Camera> camera = Camera::Main();
    if (!camera || glm::distance(camera->GetNode()->Position(), Visuals->VisualBodyTransform->Position()) >=
                       Visuals->WheelDriftEmissionMaxDist)
        return 0;
    return Fraction(SideSlipAbs, Visuals->WheelDriftEmissionStartSlip, Visuals->WheelDriftEmissionEndSlip);
}

// ---------------------------------------------------------------- trading paint, with one car at a time

void CarController::StartTradingPaint(const Contact& contact) {
    if (LastTradingPaintCollisionObject || !Visuals ||
        !Visuals->UpdateTradingPaintParticles(contact, *Rigidbody, true))
        return;
    LastTradingPaintCollisionObject = contact.other;
    if (Audio) Audio->PlayTradingPaintSound();
}

void CarController::OnContactStay(const Contact& contact) {
    if (!LastTradingPaintCollisionObject) return StartTradingPaint(contact);
    if (contact.other == LastTradingPaintCollisionObject &&
        !Visuals->UpdateTradingPaintParticles(contact, *Rigidbody, false))
        OnContactEnd(contact);
}

void CarController::OnContactEnd(const Contact& contact) {
    if (!LastTradingPaintCollisionObject || contact.other != LastTradingPaintCollisionObject) return;
    LastTradingPaintCollisionObject = nullptr;
    if (Audio) Audio->StopTradingPaintSound();
}

}  // namespace torvex::game
