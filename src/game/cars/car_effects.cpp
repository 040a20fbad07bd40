// What the car throws up and leaves behind, and what it scrapes along.
#include "engine/object/layers.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_audio.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"
#include "game/cars/skid_mark_renderer.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {

// Goes by the exact names of the scenery nodes, so renaming one there changes which effects
// appear.
bool IsDirt(const Collider& ground) {
    const std::string& name = ground.GetNode()->Name();
    return name == "RoadBeach" || name == "RoadRunOffBeach";
}

void CreateEffects(CarController& car) {
    constexpr float kAbove = 1, kRayLength = 5;  // metres
    // Starts 1 metre above the start position and so finds ground up to 4 metres below it. The
    // mask leaves out car bodies, which would otherwise be taken for the floor.
    const RayHit startline =
        torvex::Physics::RayCast(car.StartPos + kUp * kAbove, -kUp, kRayLength,
                                 ~Layers::Mask({"CarBody", "NoSurfaceCarBody", "AIGhost"}));
    // The name comes before the material, as in ThrownUpBy. Testing the hit first keeps the
    // collider from being read after a miss.
    const eFloorMaterial startlineFloor = startline && IsDirt(*startline.collider)
                                              ? eFloorMaterial::Beach
                                              : car.GlobalParams->GetFloorMaterial(startline.collider).Type;
    car.Visuals->InitTrails(car.CarData->Engine == EngineSound::Electric);
    car.Visuals->CreateParticleSystems(
        *car.GlobalParams,
        car.Physics->WheelColliders[CarWheel::RearLeft]->radius + car.Visuals->WheelRadiusOffset,
        startlineFloor, car.IsLocalPlayerOrTestRaceAIPlayer(), car.Visuals->WheelRadiusOffset);
    if (!DeviceQuality::SkidMarkRenderersActive() || !car.SkidmarkRendererPrefab) return;
    for (const size_t wheel : {CarWheel::RearLeft, CarWheel::RearRight}) {
        const Ref<SkidMarkRenderer> marks =
            Instantiate(*car.SkidmarkRendererPrefab, car.GetNode())->Find<SkidMarkRenderer>();
        // Both copies come from the same prefab, so if the first has no renderer, the second would
        // have none either.
        if (!marks) return;
        marks->GetNode()->SetName(wheel == CarWheel::RearLeft ? "SkidmarkRenderer_RL"
                                                              : "SkidmarkRenderer_RR");
        marks->Initialise(car.Physics->WheelColliders[wheel], &car);
    }
}

static float CalculateParticleAlpha(const CarController& car) {
    if (car.SideSlipAbs <= car.Visuals->WheelDriftEmissionStartSlip) return 0;
    const Ref<Camera> camera = Camera::Main();
    if (!camera ||
        glm::distance(camera->GetNode()->Position(), car.Visuals->VisualBodyTransform->Position()) >=
            car.Visuals->WheelDriftEmissionMaxDist)
        return 0;
    // Grows from the start slip to the end slip: between 0.2 and 0.6, a slip of 0.3 gives 0.25.
    // Far from the camera, or without one, sliding adds nothing.
    return Fraction(car.SideSlipAbs, car.Visuals->WheelDriftEmissionStartSlip,
                    car.Visuals->WheelDriftEmissionEndSlip);
}

struct ThrownUp {
    eFloorMaterial floor;  // whose effect it is
    float alpha;           // without a slide
};

// Wet roads and paved verges have their names, too.
static ThrownUp ThrownUpBy(const CarContact::WheelHitInfo& wheel) {
    if (!wheel.m_grounded) return {eFloorMaterial::None, 0};
    // Ground is read without a test because m_grounded says that there is some. UpdateWheelHitInfo
    // has to have run on the same wheel state before.
    const Collider& ground = *wheel.m_wheelCollider->Ground()->collider;
    if (IsDirt(ground)) return {eFloorMaterial::Beach, 0.6f};
    if (ground.GetNode()->Name() == "RoadWater") return {eFloorMaterial::Water, 0.3f};
    // With an alpha of 0, a paved verge shows something only when the car slides.
    if (ground.GetNode()->Name() == "RoadRunOffRoad") return {eFloorMaterial::Road, 0};
    return {wheel.m_floorMaterial->Type, wheel.m_floorMaterial->ParticleAlphaMin};
}

// Seen from a bonnet or grille, spray would only blind.
void UpdateWheelParticles(CarController& car) {
    if (!car.Visuals || !Renderer::isExpected) return;
    const Ref<CurrentRace>& race = CurrentRace::Get();
    const bool isHidden = (race && race->IsSeenFromCar()) || car.HideGhostVisualsActive();
    const float sliding = CalculateParticleAlpha(car);
    for (size_t wheel = 0; wheel < CarWheel::Count; ++wheel) {
        // Hidden wheels are still passed on, as floor None. Sliding can raise their alpha below,
        // so the floor is what marks them, as it does for wheels in the air.
        const auto [floor, alpha] =
            isHidden ? ThrownUp{eFloorMaterial::None, 0} : ThrownUpBy(car.m_wheelHitInfos[wheel]);
        // The stronger of the two wins and they are not added: 0.6 from sand and 0.25 from sliding
        // stay 0.6.
        car.Visuals->UpdateParticleSystems(wheel, car, floor, std::max(alpha, sliding),
                                           car.m_startlineWheelSpin);
    }
}

// ---------------------------------------------------------------- trading paint, with one car at a time

void StartTradingPaint(CarController& car, const Contact& contact) {
    // The remembered object serves as the lock. It is set once the particles have accepted the
    // contact, so a refused contact leaves the place free and makes no sound.
    if (car.LastTradingPaintCollisionObject || !car.Visuals ||
        !car.Visuals->UpdateTradingPaintParticles(contact, *car.Rigidbody, true))
        return;
    car.LastTradingPaintCollisionObject = contact.other;
    if (car.Audio) car.Audio->PlayTradingPaintSound();
}

void CarController::OnContactStay(const Contact& contact) {
    // A contact refused at its beginning can still start here, and so can a second car once the
    // first has gone.
    if (!LastTradingPaintCollisionObject) return StartTradingPaint(*this, contact);
    // Visuals needs no test, because an object is remembered only after StartTradingPaint has
    // found them. When the particles refuse to go on, the scrape ends although the cars still
    // touch.
    if (contact.other == LastTradingPaintCollisionObject &&
        !Visuals->UpdateTradingPaintParticles(contact, *Rigidbody, false))
        OnContactEnd(contact);
}

void CarController::OnContactEnd(const Contact& contact) {
    // Another car that leaves must not silence the scrape that is still going on.
    if (!LastTradingPaintCollisionObject || contact.other != LastTradingPaintCollisionObject) return;
    // Frees the place for the next contact.
    LastTradingPaintCollisionObject = nullptr;
    if (Audio) Audio->StopTradingPaintSound();
}

}  // namespace torvex::game
