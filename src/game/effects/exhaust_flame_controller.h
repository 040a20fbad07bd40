// Flickering flames from one exhaust, with a puff whenever they start or stop. Its node points out of the pipe.
#pragma once

#include "engine/render/particles.h"

namespace torvex::game {

class ExhaustFlameController : public Component {
    REGISTERED(ExhaustFlameController)
public:
    bool m_emit = false;
    bool m_useBoost = false;  // the larger flames of a super boost

    void OnCreate() override;
    void OnLateUpdate() override;

private:
    void PlayBurst() const;

    // Templates; those of a super boost have "Boost" behind their names.
    std::string m_exhaustFlame = "ExhaustFlameMedium", m_exhaustBurst = "ExhaustFlameBurst";
    bool m_continuous = false;
    float m_emitRatio = 0.75f, m_frequency = 5;  // of the flicker
    float m_size = 1.1f;
    Vector3 m_exhaustBurstLocalPosition{0, 0, 0.5f};

    Ref<Node> m_exhaustFlameInstance, m_exhaustFlameInstanceBoost;  // only in a race
    Ref<ParticleSystem> m_exhaustBurstEffect, m_exhaustBurstEffectBoost;
    bool m_firstEmit = true, m_emitPrev = false;
};

}  // namespace torvex::game
