/*
 * Lays splashes, sand and wind lines over the camera's picture according to the floors under the
 * player's car, its speed and its boost. Each late update first fits the effects to the picture,
 * then sets the water and mud rates and the sand's strength, and finally moves the wind and
 * switches the wind lines. Without a car, or while inactive, the same path runs with a speed
 * factor of zero and clears the splashes. OnRestart empties the picture and makes the component
 * active again.
 */
#include "game/cameras/post_effects_camera_controller.h"

#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

using StopBehaviour = ParticleSystem::StopBehaviour;

DESCRIBE(PostEffectsCameraController, Component) {
    FIELDS(m_pane, m_halfHeight, m_splatterWater, m_splatterMud, m_splatterSand, m_wind, m_emissionScaleWater,
           m_emissionScaleMud, m_sandFadeInSpeed, m_sandFadeOutSpeed, m_emissionSpeedMin, m_emissionSpeedMax,
           m_boostWindLines, m_boostWindLinesFadeIn);
}

void PostEffectsCameraController::OnCreate() {
    m_camera = Find<Camera>();
    UpdateSand();
    // An empty name means that no wind lines are wanted, so it passes without the warning below.
    // In both cases the pointer stays unset, and its users check for that.
    if (m_boostWindLines.empty()) return;
    m_boostWindLinesParticleSystem = InstantiateAs<ParticleSystem>(m_boostWindLines, m_pane);
    if (!m_boostWindLinesParticleSystem) Debug::LogWarning("No Boost Wind Lines prefab found.");
}

void PostEffectsCameraController::OnRestart() {
    Active = true;
    SetEmissionRates(0, 0, true);
    m_sandAlphaBias = 0;
    // Reset along with the stopped system, so that a boost in the next frame counts as a new one
    // and plays the lines again.
    m_isBoosting = false;
    if (m_boostWindLinesParticleSystem)
        m_boostWindLinesParticleSystem->Stop(StopBehaviour::StopEmittingAndClear);
}

void PostEffectsCameraController::OnLateUpdate() {
    if (!m_camera) return;
    // Exists is asked before Get, as the component may run while there is no race.
    const Ref<CarController> car = Active && CurrentRace::Exists() ? CurrentRace::Get()->PlayerCar : nullptr;
    const float speedFactor = car ? Fraction(car->SpeedMPH, m_emissionSpeedMin, m_emissionSpeedMax) : 0;
    FillPicture();
    if (car) {
        UpdateSplatter(*car, speedFactor);
    } else {
        // Without a car the drops and the sand vanish at once. UpdateSplatter, by contrast, only
        // lowers the rates, so drops already on the picture live out their time, and the sand
        // fades.
        SetEmissionRates(0, 0, true);
        m_sandAlphaBias = 0;
    }
    UpdateSand();
    UpdateWind(speedFactor);
    UpdateWindLines(car);
}

void PostEffectsCameraController::FillPicture() {
    constexpr float kMargin = 1.02f;
    const float aspect = m_camera->Aspect();
    // At this distance a pane of the given half height exactly fills the picture from top to
    // bottom: at 90 degrees it equals the half height, and a narrower lens pushes it further away.
    // It is worked out each frame so that it follows changes of the lens.
    m_pane->SetLocalPosition(kForward * (m_halfHeight / std::tan(Radians(m_camera->m_fieldOfView / 2))));
    for (const Ref<ParticleSystem>& system : {m_splatterWater, m_splatterMud, m_boostWindLinesParticleSystem})
        if (system) system->m_shapeAspect = aspect;
    // The sand covers the full height and width with 2% to spare: a half height of 1 and an aspect
    // of 1.5 give 3.06 by 2.04.
    if (m_splatterSand)
        m_splatterSand->GetNode()->SetLocalScale(Vector3(aspect, 1, 1) * (2 * m_halfHeight * kMargin));
}

// One kind at a time: water before mud, mud before sand.
void PostEffectsCameraController::UpdateSplatter(const CarController& car, float speedFactor) {
    using Floor = eFloorMaterial;
    constexpr float kShallow = 0.2f;
    const auto wheelsOn = [&](Floor floor) {
        return static_cast<float>(std::ranges::count(car.FloorMaterialTypesCurrent, floor));
    };
    const float wet = wheelsOn(Floor::Water) + wheelsOn(Floor::DeepWater),
                damp = wheelsOn(Floor::WaterRunOff);
    const float muddy = wheelsOn(Floor::DeepMud),
                sandy = wheelsOn(Floor::Beach) + wheelsOn(Floor::BeachRunOff);
    // Sand fades out unless the last case below turns it into a rise.
    float water = 0, mud = 0, sand = -m_sandFadeOutSpeed;
    // A single wet wheel counts only while no other kind has more than one: with one wheel in
    // water and two in deep mud the mud wins. The other kinds need at least two wheels. Four
    // wheels on run-off give 0.8, less than one in real water.
    if (wet > 1 || (wet == 1 && std::max({damp, muddy, sandy}) <= 1))
        water = wet;
    else if (damp > 1)
        water = damp * kShallow;
    else if (muddy > 1)
        mud = muddy;
    else if (sandy > 1 && speedFactor > 0)
        sand = speedFactor * m_sandFadeInSpeed;
    SetEmissionRates(water * speedFactor * m_emissionScaleWater, mud * speedFactor * m_emissionScaleMud,
                     false);
    // The strength builds up over time: a fade-in speed of 0.5 at full speed factor reaches 0.5
    // after a second.
    m_sandAlphaBias = Clamp01(m_sandAlphaBias + sand * Clock::Step());
}

void PostEffectsCameraController::SetEmissionRates(float water, float mud, bool clear) {
    for (const auto& [system, rate] : {std::pair{m_splatterWater, water}, {m_splatterMud, mud}}) {
        if (!system) continue;
        if (clear && !system->Particles().empty()) system->Clear();
        system->m_rate = rate;
    }
}

void PostEffectsCameraController::UpdateSand() {
    constexpr float kUnseen = 0.001f;
    if (!m_splatterSand) return;
    // Below the threshold the sand is switched off altogether, and its material isn't touched.
    m_splatterSand->SetEnabled(m_sandAlphaBias > kUnseen);
    if (m_splatterSand->IsEnabled()) m_splatterSand->OwnMaterial(0)->Set("_AlphaBias", m_sandAlphaBias);
}

// It drives the splashes away from where the camera is heading.
void PostEffectsCameraController::UpdateWind(float speedFactor) {
    constexpr float k_windOffsetScaleRight = 0.5f, k_windOffsetScaleUp = 0.25f, k_cameraVelocityScale = 0.25f;
    constexpr float kStrength = 0.05f;
    // A paused step would divide by zero below. Returning before the position is stored keeps the
    // last one for the next running frame.
    if (!m_wind || Clock::Step() <= 0) return;
    const Node& eye = *m_camera->GetNode();
    // The first time there is no last position, so the camera's own is used and the velocity is
    // zero.
    const Vector3 velocity = (eye.Position() - m_lastCameraPosition.value_or(eye.Position())) / Clock::Step();
    m_lastCameraPosition = eye.Position();
    // Only sideways and upward motion moves the wind: 8 units per second to the right shift it by
    // 8 * 0.5 * 0.25 = 1, and the same speed upwards by 0.5. Its strength, below, uses the whole
    // velocity, forward motion included.
    m_wind->GetNode()->SetLocalPosition(k_cameraVelocityScale *
                                        Vector3(Dot(velocity, eye.Right()) * k_windOffsetScaleRight,
                                                Dot(velocity, eye.Up()) * k_windOffsetScaleUp, 0));
    m_wind->m_windMain = speedFactor * Length(velocity) * kStrength;
}

void PostEffectsCameraController::UpdateWindLines(const Ref<CarController>& car) {
    if (!m_boostWindLinesParticleSystem) return;
    ParticleSystem& lines = *m_boostWindLinesParticleSystem;
    const bool isBoosting = car && car->Boosting;
    if (isBoosting)
        lines.m_startColour.a = Clamp01((1 - car->Boost) / car->BoostDrainDuration / m_boostWindLinesFadeIn);
    // Stores the new state and compares it with the old, so Play and Stop are called only when the
    // boost begins or ends.
    if (std::exchange(m_isBoosting, isBoosting) == isBoosting) return;
    if (isBoosting)
        lines.Play();
    else
        lines.Stop();
}

}  // namespace torvex::game
