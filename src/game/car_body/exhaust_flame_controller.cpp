/*
 * Shows and hides an exhaust's flames, plays its puffs and turns its node for the camera.
 * CreateFlames has to run before anything can be seen; after that the owner sets Emit and
 * UseBoost, and OnLateUpdate does the rest. It asks IsBurning whether the flicker is lit at this
 * moment, compares that with what the last step left in m_firstEmit and m_emitPrev, and then calls
 * PlayBurst and Turn.
 */
#include "game/car_body/exhaust_flame_controller.h"

#include "core/noise.h"

namespace torvex::game {

DESCRIBE(ExhaustFlameController, Component) {
    ORDER(60);  // after the cameras and the car's body
    FIELDS(m_exhaustFlame, m_exhaustBurst, UseBoost, m_continuous, m_emitRatio, m_frequency, m_size,
           m_alignToCamera, m_fudgeTowardsCamera, m_fudgeAngle, m_fudgeAroundZ, m_exhaustBurstLocalPosition);
}

void ExhaustFlameController::OnCreate() { m_initialRotation = ToEuler(GetNode()->LocalRotation()); }

void ExhaustFlameController::CreateFlames() {
    m_exhaustFlameInstance = Instantiate(m_exhaustFlame, GetNode());
    m_exhaustFlameInstanceBoost = Instantiate(m_exhaustFlame + "Boost", GetNode());
    m_exhaustBurstEffect = InstantiateAs<ParticleSystem>(m_exhaustBurst, GetNode());
    m_exhaustBurstEffectBoost = InstantiateAs<ParticleSystem>(m_exhaustBurst + "Boost", GetNode());
    for (const Ref<ParticleSystem>& burst : {m_exhaustBurstEffect, m_exhaustBurstEffectBoost})
        if (burst) burst->GetNode()->SetLocalPosition(m_exhaustBurstLocalPosition);
    m_frequency += Random::Effects().Range(-0.1f, 0.1f);  // no two pipes flicker in step
}

void ExhaustFlameController::OnLateUpdate() {
    // One more step runs after Emit goes off; without it the flame would stay active and the last
    // puff would be missed.
    if (!Emit && !m_emitPrev) return;
    const bool isBurning = IsBurning();
    if (isBurning ? m_firstEmit : m_emitPrev) PlayBurst();
    // Set again in any gap of the flicker, so the flame's return counts as a new start.
    m_firstEmit = !isBurning;
    m_emitPrev = Emit;
    if (m_exhaustFlameInstance) m_exhaustFlameInstance->SetActive(isBurning && !UseBoost);
    if (m_exhaustFlameInstanceBoost) m_exhaustFlameInstanceBoost->SetActive(isBurning && UseBoost);
    Turn();
}

bool ExhaustFlameController::IsBurning() const {
    const auto moment = static_cast<float>(Clock::Time() * m_frequency);
    // With the default ratio of 0.75, noise of 0.6 burns and 0.8 leaves a gap.
    return Emit && (m_continuous || PerlinNoise(moment, moment) < m_emitRatio);
}

void ExhaustFlameController::Turn() {
    if (!m_mainCamera) m_mainCamera = Camera::Main();
    Node& node = *GetNode();
    if (m_alignToCamera && m_mainCamera)
        return node.SetRotation(
            LookRotation(node.Forward(), m_mainCamera->GetNode()->Position() - node.Position()));

    // Starts from the rotation saved in OnCreate, so the swing doesn't build up.
    Vector3 angles = m_initialRotation;
    if (m_fudgeTowardsCamera && m_mainCamera && node.Parent())
        (m_fudgeAroundZ ? angles.z : angles.y) +=
            Dot(m_mainCamera->GetNode()->Forward(), node.Parent()->Forward()) * m_fudgeAngle;
    node.SetLocalRotation(FromEuler(angles));
}

void ExhaustFlameController::PlayBurst() const {
    constexpr float k_exhaustBurstFlameSize = 1, k_exhaustBurstFlameSpeed = 5;
    const Ref<ParticleSystem>& burst = UseBoost ? m_exhaustBurstEffectBoost : m_exhaustBurstEffect;
    if (!burst) return Debug::LogWarning("Missing {0} burst effect!", UseBoost ? "BOOST" : "DEFAULT");
    // The default size of 1.1 gives 1.22, so particles start at size 1.22 and speed 6.1.
    const float scale = 1 + 0.2f * m_size;
    burst->m_startSize = Vector2(k_exhaustBurstFlameSize * scale);
    burst->m_startSpeed = Vector2(k_exhaustBurstFlameSpeed * scale);
    burst->Play();
}

}  // namespace torvex::game
