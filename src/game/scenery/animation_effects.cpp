/*
 * Lets animation events drive particles and a shake, and varies when animations begin.
 * DoScreenShake only notes the time; OnUpdate works out the node's scale from it in each frame.
 */
#include "game/scenery/animation_effects.h"

#include "engine/animation/animator.h"
#include "engine/engine.h"

namespace torvex::game {
namespace {

Routine BeginAfter(Ref<Animator> animator, float seconds) {
    co_await Seconds(seconds);
    // The animator may have gone during the wait.
    if (animator) animator->SetEnabled(true);
}

}  // namespace

DESCRIBE(AnimationEventParticles, Component) {
    OPERATIONS(PlayParticles, StopParticles, StopAndClearAllParticles);
}
DESCRIBE(AnimationEventScreenShake, Component) {
    FIELDS(Count, m_screenShakeX, m_screenShakeY, m_screenShakeFade, m_shakeDuration);
    OPERATIONS(DoScreenShake);
}
DESCRIBE(AnimationRandomStart, Component) {
    FIELDS(m_randomEnableThreshold, m_minimumStartTime, m_maximumStartTime);
}

void AnimationEventParticles::PlayParticles(const std::string& name) {
    for (const Ref<ParticleSystem>& system : m_allParticles)
        if (system && system->GetNode()->Name() == name) system->Play();
}
void AnimationEventParticles::StopParticles(const std::string& name) {
    for (const Ref<ParticleSystem>& system : m_allParticles)
        if (system && system->GetNode()->Name() == name) system->Stop();
}
void AnimationEventParticles::StopAndClearAllParticles() {
    for (const Ref<ParticleSystem>& system : m_allParticles)
        if (system) system->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
}

void AnimationEventScreenShake::DoScreenShake(int32_t count) {
    // With a Count of 5, shake 5 is felt and 6 is not. A further shake restarts the running one.
    if (Count >= count) m_startTime = Clock::Time();
}

void AnimationEventScreenShake::OnUpdate() {
    // Before the first shake the start is infinite, so this is negative and the scale stays 1.
    const auto since = static_cast<float>(Clock::Time() - m_startTime);
    Vector3 scale(1);
    // X and Y are read in seconds, the fade by the share that has passed: at 0.05 of 0.1 seconds,
    // it is read at 0.5.
    if (since > 0 && since < m_shakeDuration)
        scale += Clamp01(m_screenShakeFade.At(since / m_shakeDuration)) *
                 Vector3(m_screenShakeX.At(since) - 1, m_screenShakeY.At(since) - 1, 0);
    // Rest means a scale of 1, so the node can't keep another size.
    if (GetNode()->LocalScale() != scale) GetNode()->SetLocalScale(scale);
}

void AnimationRandomStart::OnCreate() {
    // A threshold of 0 keeps none.
    if (Random::Effects().Range(0, 1) >= m_randomEnableThreshold) return GetNode()->SetActive(false);
    const Ref<Animator> animator = Find<Animator>();
    if (!animator) return;
    animator->SetEnabled(false);
    Start(BeginAfter(animator, Random::Effects().Range(m_minimumStartTime, m_maximumStartTime)));
}

}  // namespace torvex::game
