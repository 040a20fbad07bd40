// Flickering flames from one exhaust, with a puff whenever they start or stop. Its node points out of the pipe.
#pragma once

#include "engine/render/camera.h"
#include "engine/render/particles.h"

namespace torvex::game {

class ExhaustFlameController : public Component {
    REGISTERED(ExhaustFlameController)
public:
    bool Emit = false;
    bool UseBoost = false;  // the larger flames of a super boost

    void CreateFlames();  // once; only cars that race have any
    void OnCreate() override;
    void OnLateUpdate() override;

private:
    bool IsBurning() const;
    void PlayBurst() const;
    void Turn();

    // Templates; those of a super boost have "Boost" behind their names.
    std::string m_exhaustFlame = "ExhaustFlameMedium", m_exhaustBurst = "ExhaustFlameBurst";
    bool m_continuous = false;
    float m_emitRatio = 0.75f, m_frequency = 5;  // of the flicker
    float m_size = 1.1f;
    bool m_alignToCamera = true;        // its upper side faces the camera
    bool m_fudgeTowardsCamera = false;  // else it swings by up to an angle, in degrees
    float m_fudgeAngle = 25;            // when the camera looks along the car
    bool m_fudgeAroundZ = false;        // instead of y
    Vector3 m_exhaustBurstLocalPosition{0, 0, 0.5f};

    Ref<Node> m_exhaustFlameInstance, m_exhaustFlameInstanceBoost;  // none before CreateFlames
    Ref<ParticleSystem> m_exhaustBurstEffect, m_exhaustBurstEffectBoost;
    bool m_firstEmit = true, m_emitPrev = false;
    Ref<Camera> m_mainCamera;
    Vector3 m_initialRotation{0};  // degrees
};

}  // namespace torvex::game
