// What a car throws up: dust, spray, smoke, flames and sparks. Only racing cars have any.
#pragma once

#include "engine/engine.h"
#include "game/car_body/car_contact.h"

namespace torvex {
class ParticleSystem;
class Rigidbody;
struct Contact;
}  // namespace torvex

namespace torvex::game {

class ExhaustFlameController;

struct CarParticles {
    static constexpr size_t kFloorsWithParticles = static_cast<size_t>(eFloorMaterial::Reset) + 1;

    using ParticleSystems = std::vector<Ref<ParticleSystem>>;
    // One effect of one wheel.
    struct WheelParticle {
        Ref<ParticleSystem> m_root;  // none where a floor has no effect
        ParticleSystems m_allParticles;
        std::vector<Vector2> m_startLifetimes, m_startSpeeds, m_startSizes;  // as a front wheel's were made
        bool m_isPlaying = false;
    };
    using WheelParticles = std::array<WheelParticle, kFloorsWithParticles>;  // by floor

    // ---- the template: slips in radians, and metres from the camera
    float WheelDriftEmissionStartSlip = 0.1f, WheelDriftEmissionEndSlip = 0.3f,
          WheelDriftEmissionMaxDist = 80;

    // ---- what there is
    Ref<Node> m_particleRoot;
    WheelParticles m_wheelParticlesLeft, m_wheelParticlesRight;  // of the rear wheels
    WheelParticles m_wheelParticlesLeftFront, m_wheelParticlesRightFront;
    WheelParticle m_wheelParticlesStartlineLeft, m_wheelParticlesStartlineRight;  // only the player's car
    Ref<ParticleSystem> m_tradingPaintParticles;
    float m_shapeRadius = 0.2f;  // metres round a touch from which sparks fly, on average
    std::vector<Ref<ExhaustFlameController>> ExhaustFlameControllers;
    Shared<Template> m_brakeLightTrailPrefab, m_exhaustTrailPrefab;  // at hand, but no car draws trails

    WheelParticles& ParticlesOfWheel(size_t wheel);
    // For each wheel, in each step. Only the floor's effect plays, and only above an alpha of 0.1.
    void UpdateParticleSystems(size_t wheel, const CarContact& contact, eFloorMaterial floor, float alpha,
                               bool isCountdown);
    void EnableExhaustFlames(bool enable, bool superBoost);
    // True when it rubs along another car and is the faster one there; sparks then fly.
    bool UpdateTradingPaintParticles(const Contact& contact, const Rigidbody& own, bool isFirstImpact);
    void DestroyParticleSystems();
};

}  // namespace torvex::game
