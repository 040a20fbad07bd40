// What animations set off at chosen moments, by name.
#pragma once

#include "core/curve.h"
#include "engine/render/particles.h"

namespace torvex::game {

// Plays and stops the particle systems below it.
class AnimationEventParticles : public Component {
    REGISTERED(AnimationEventParticles)
public:
    void OnCreate() override { m_allParticles = GetNode()->FindAllInChildren<ParticleSystem>(Inactive::Too); }

    // ---- animation events; a name is that of a node
    void PlayParticles(const std::string& name);
    void StopParticles(const std::string& name);  // what flies goes on
    void StopAndClearAllParticles();

private:
    std::vector<Ref<ParticleSystem>> m_allParticles;
};

// A short jolt of its node's size.
class AnimationEventScreenShake : public Component {
    REGISTERED(AnimationEventScreenShake)
public:
    int32_t Count = 5;  // of an animation's numbered shakes, only the first ones are felt

    void DoScreenShake(int32_t count);  // an animation event

    void OnUpdate() override;

private:
    Curve m_screenShakeX{{{0, 1}, {0.1f, 1.2f}, {1, 1}}};  // over seconds
    Curve m_screenShakeY{{{0, 1}, {0.15f, 1.2f}, {1, 1}}};
    Curve m_screenShakeFade{{{0, 1}, {0.3f, 1}, {1, 0}}};  // over the whole shake, from 0 to 1
    float m_shakeDuration = 0.1f;                          // seconds
    double m_startTime = std::numeric_limits<double>::infinity();
};

// Of many animated things alike, some stay away, and the others begin at different times.
class AnimationRandomStart : public Component {
    REGISTERED(AnimationRandomStart)
public:
    void OnCreate() override;

private:
    float m_randomEnableThreshold = 0.5f;                   // the chance that it stays
    float m_minimumStartTime = 0, m_maximumStartTime = 10;  // seconds
};

}  // namespace torvex::game
