// All particles of one car. They are made once, and rest until a floor, the countdown or a touch calls for them.
#pragma once

#include "engine/physics/physics.h"
#include "engine/render/particles.h"
#include "game/cars/car_wheel.h"
#include "game/data/cars/car_data.h"

namespace torvex::game {

class CarController;
class ExhaustFlameController;
class GlobalCarParams;

class CarParticles : public Component {
    REGISTERED(CarParticles)
public:
    static constexpr size_t kFloors = static_cast<size_t>(eFloorMaterial::Reset) + 1;

    // One effect of one wheel.
    struct WheelParticle {
        Ref<ParticleSystem> m_root;  // none where a floor has no effect
        std::vector<Ref<ParticleSystem>> m_allParticles;
        std::vector<Vector2> m_startLifetimes, m_startSpeeds, m_startSizes;  // of each system, as it was made
        bool m_isPlaying = false;
    };
    using WheelParticles = std::array<WheelParticle, kFloors>;

    // On the node of a car that has visuals. Opponents get the cheaper form of an effect, where there is one.
    void CreateParticleSystems(const GlobalCarParams& tuning, float wheelRadius,
                               eFloorMaterial startlineFloor, bool isPlayer, float wheelRadiusOffset);
    void InitTrails();

    // For each wheel, in each step. Only the floor's effect plays, and only above an alpha of 0.1.
    void UpdateParticleSystems(size_t wheel, eFloorMaterial floor, float alpha, bool isCountdown,
                               float sideSlip);
    void EnableExhaustFlames(bool enable, bool superBoost);
    // True when it rubs along another car and is the faster one there; sparks then fly.
    bool UpdateTradingPaintParticles(const Contact& contact, const Rigidbody& own, bool isFirstImpact);

    const WheelParticle& Effect(size_t wheel, eFloorMaterial floor) const {
        return m_wheelParticles[wheel].at(static_cast<size_t>(floor));
    }

private:
    WheelParticle CreateWheelParticle(const std::string& name, size_t wheel, float size, float lift) const;
    static void UpdateParticleSystems(WheelParticles& entries, eFloorMaterial floor, float alpha);
    static void SetPlaying(WheelParticle& entry, bool isPlaying);
    static void SetParticlesAlpha(const WheelParticle& entry, float alpha);
    static void SetFrontParticlesSideSlip(const WheelParticle& entry, float sideSlip);
    void SetWaterSplashParticles(size_t wheel, size_t otherWheel);

    Ref<CarController> m_car;
    Ref<Node> m_particleRoot;
    std::array<WheelParticles, CarWheel::Count> m_wheelParticles;
    std::array<WheelParticle, CarWheel::Count> m_wheelParticlesStartline;  // of the player's rear wheels
    Ref<ParticleSystem> m_tradingPaintParticles;
    std::vector<Ref<ExhaustFlameController>> ExhaustFlameControllers;
};

}  // namespace torvex::game
