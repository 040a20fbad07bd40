// What a car throws up: dust, spray, smoke, flames and sparks. All is made once, and rests until a floor, the countdown
// or a touch calls for it.
#include "core/noise.h"
#include "engine/render/particles.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/car_resources.h"
#include "game/car_body/car_visuals.h"
#include "game/car_body/exhaust_flame_controller.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

// Gives a car its particle effects and steers them from contact data. CreateParticleSystems builds
// one effect per wheel and floor, all stopped, and must run before the per-step calls have
// anything to show. UpdateParticleSystems then picks the effect of the floor under one wheel,
// stops the others and sets its strength from values recorded at creation. Sparks take another
// path: a collision hands its contact to UpdateTradingPaintParticles, which emits them in bursts.
// Flames belong to controllers gathered by InitTrails and are merely switched here.
constexpr const char* kPlayerTag = "Player";  // of every car

using ParticleSystems = CarParticles::ParticleSystems;
using WheelParticle = CarParticles::WheelParticle;
using WheelParticles = CarParticles::WheelParticles;

// An empty path means there is no such template, so callers can fall back or leave the effect out
// without trying to load it.
bool Exists(const std::string& effect) { return !Resources::PathOf(Template::kFolder, effect).empty(); }
// Relies on both front wheels being numbered before the rear ones.
bool IsFront(size_t wheel) { return wheel < CarWheel::RearLeft; }

// ---- once

void GetInitialProperties(WheelParticle& entry) {
    // The three lists run parallel to m_allParticles, so index i must mean the same system in all
    // four. Later steps scale from these values, which keeps a factor from piling up step after
    // step.
    for (const Ref<ParticleSystem>& system : entry.m_allParticles) {
        entry.m_startLifetimes.push_back(system->m_startLifetime);
        entry.m_startSpeeds.push_back(system->m_startSpeed);
        entry.m_startSizes.push_back(system->m_startSize);
    }
}

// The node's half turn for the left wheel does not change the start rotation held by the system
// itself, so that is mirrored separately.
void InvertLocalRotations(const ParticleSystems& systems) {
    for (const Ref<ParticleSystem>& system : systems) system->m_startRotation *= -1;
}

// Front effects are made for the right wheel, and turned round for the left one.
WheelParticle CreateWheelParticle(const CarVisuals& car, const std::string& name, size_t wheel, float size,
                                  float lift) {
    WheelParticle entry;
    // An effect without a template yields an entry with no root and empty lists, which the
    // per-step functions pass over.
    if (Exists(name)) entry.m_root = InstantiateAs<ParticleSystem>(name, car.m_particleRoot);
    if (!entry.m_root) return entry;

    Node& node = *entry.m_root->GetNode();
    const WheelCollider& collider = *car.CarPhysics->WheelColliders[wheel];
    // How far the wheel hangs below its collider at rest. With a suspension distance of 0.2 and a
    // target position of 0.5 it is 0.1, so a lift of 0.02 puts the effect 0.08 below the collider.
    const float rest = collider.suspensionDistance * (1 - collider.targetPosition);
    node.SetPosition(collider.GetNode()->Position() + collider.GetNode()->Up() * (lift - rest));
    node.SetLocalRotation(AngleAxis(wheel == CarWheel::FrontLeft ? 180 : 0, kUp));
    node.SetLocalScale(Vector3(size));
    entry.m_allParticles = node.FindAllInChildren<ParticleSystem>(Inactive::Too);
    // Rear entries keep these lists empty. Code that reads them must first make sure that the
    // wheel is a front one.
    if (IsFront(wheel)) GetInitialProperties(entry);
    if (wheel == CarWheel::FrontLeft) InvertLocalRotations(entry.m_allParticles);
    entry.m_root->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
    return entry;
}

void DestroyWheelParticle(WheelParticle& entry) {
    if (entry.m_root) Destroy(entry.m_root->GetNode());
    // Clearing the whole entry also resets m_isPlaying, so an effect created here later starts
    // from a stopped state that matches its flag.
    entry = {};
}

// ---- in each step

void SetPlaying(WheelParticle& entry, bool isPlaying) {
    // Acts on a change alone, so a running effect is not started again in each step. An entry
    // without a root keeps its flag false, and so gets no alpha either.
    if (entry.m_isPlaying == isPlaying || !entry.m_root) return;
    entry.m_isPlaying = isPlaying;
    if (isPlaying)
        entry.m_root->Play();
    else
        entry.m_root->Stop();
}

void SetParticlesAlpha(const ParticleSystems& systems, float alpha) {
    for (const Ref<ParticleSystem>& system : systems) system->m_startColour.a = alpha;
}

void PlayEffectOf(WheelParticles& entries, eFloorMaterial floor, float alpha) {
    constexpr float kLeastAlpha = 0.1f;
    for (size_t i = 0; i < entries.size(); ++i) {
        // A floor number beyond the array matches no entry, and then all effects of the wheel
        // stop. The limit is strict: an alpha of exactly 0.1 stops the effect too.
        SetPlaying(entries[i], i == static_cast<size_t>(floor) && alpha > kLeastAlpha);
        if (entries[i].m_isPlaying) SetParticlesAlpha(entries[i].m_allParticles, alpha);
    }
}

// The wheel that a slide leans on throws its spray faster and less long.
void SetFrontParticlesSideSlip(const WheelParticles& entries, float sideSlip) {
    // A slip of 0.3 gives 0.7 of the lifetime and 1.3 times the speed; at 0.8 the lifetime is held
    // at half while the speed reaches 1.8. A slip of 0 restores both as made.
    const float shorter = std::clamp(1 - sideSlip, 0.5f, 1.0f), faster = std::clamp(1 + sideSlip, 1.0f, 2.0f);
    // Covers the effects of all floors, not just the playing one, so a change of floor starts with
    // the right values.
    for (const WheelParticle& entry : entries)
        for (size_t i = 0; i < entry.m_allParticles.size(); ++i) {
            ParticleSystem& system = *entry.m_allParticles[i];
            system.m_startLifetime = entry.m_startLifetimes[i] * shorter;
            system.m_startSpeed = entry.m_startSpeeds[i] * faster;
        }
}

// An axle that dives in as one makes a splash; a single wheel's spray grows over a second.
void SetWaterSplashParticles(const CarContact& contact, const WheelParticles& entries, size_t wheel,
                             size_t otherWheel) {
    const auto& timers = contact.FloorMaterialTimers;
    // The timers count fixed steps.
    const float seconds = static_cast<float>(timers[wheel]) * Clock::kFixedStep;
    const bool isOtherInWater = contact.FloorMaterialTypesCurrent[otherWheel] == eFloorMaterial::Water;
    // Wheels of an axle whose timers differ by less than two steps count as having arrived
    // together.
    const bool isTogether = std::abs(timers[wheel] - timers[otherWheel]) < 2;
    // Alone, a wheel goes from 0.3 up to 0.7 in a second, or up to 1 when its neighbour is in
    // water too: after half a second alone it has 0.5 * 0.4 + 0.3 = 0.5. Together, front wheels
    // start at 1.3 and are down to 1 after half a second, while rear ones stay at 1.
    const float scale = !isTogether      ? Clamp01(seconds) * (isOtherInWater ? 0.7f : 0.4f) + 0.3f
                        : IsFront(wheel) ? 1 + 0.3f * Clamp01(1 - 2 * seconds)
                                         : 1;
    const WheelParticle& entry = entries[static_cast<size_t>(eFloorMaterial::Water)];
    for (size_t i = 0; i < entry.m_allParticles.size(); ++i) {
        ParticleSystem& system = *entry.m_allParticles[i];
        if (IsFront(wheel)) {
            // Size is taken from the recorded value, but speed is multiplied in place, so the
            // speed must have been set afresh earlier in the same step.
            system.m_startSize = entry.m_startSizes[i] * scale;
            system.m_startSpeed *= scale;
        } else {
            system.m_startColour.a *= scale;
        }
    }
}

}  // namespace

// The order of the array must follow the numbering of CarWheel. A number out of range throws.
CarParticles::WheelParticles& CarParticles::ParticlesOfWheel(size_t wheel) {
    return *std::array{&m_wheelParticlesLeftFront, &m_wheelParticlesRightFront, &m_wheelParticlesLeft,
                       &m_wheelParticlesRight}
                .at(wheel);
}

// ---------------------------------------------------------------- once

void CarVisuals::CreateParticleSystems(const GlobalCarParams& tuning, float wheelRadius,
                                       eFloorMaterial startlineFloor, bool isPlayer,
                                       float wheelRadiusOffset) {
    // Makes a second call replace the effects rather than add to them.
    DestroyParticleSystems();
    m_particleRoot = Node::Make("Particles", GetNode());
    const auto create = [&](const std::string& name, size_t wheel) {
        return CreateWheelParticle(*this, name, wheel, 2 * wheelRadius, wheelRadiusOffset);
    };
    for (const FloorMaterial& floor : tuning.FloorMaterials) {
        const auto type = static_cast<size_t>(floor.Type);
        // The number serves as an index into the per-wheel arrays, so floors past their end are
        // left out, startline effect included.
        if (type >= kFloorsWithParticles) continue;
        for (size_t wheel = 0; wheel < CarWheel::Count && !floor.WheelParticles.empty(); ++wheel) {
            // For a floor that names "Dust", an opponent's front wheel asks for
            // "DustFront_Opponent" and falls back to "DustFront" when there is none.
            const std::string name = floor.WheelParticles + (IsFront(wheel) ? "Front" : "");
            ParticlesOfWheel(wheel)[type] =
                create(!isPlayer && Exists(name + "_Opponent") ? name + "_Opponent" : name, wheel);
        }
        // The startline effect needs the player's car and the floor it starts on. It has separate
        // left and right templates, for the rear wheels.
        if (!isPlayer || floor.Type != startlineFloor || floor.WheelParticlesStartline.empty()) continue;
        m_wheelParticlesStartlineLeft = create(floor.WheelParticlesStartline + "Left", CarWheel::RearLeft);
        m_wheelParticlesStartlineRight = create(floor.WheelParticlesStartline + "Right", CarWheel::RearRight);
    }
    if (Exists("TradingPaintSparks"))
        m_tradingPaintParticles = InstantiateAs<ParticleSystem>("TradingPaintSparks", m_particleRoot);
    ParticleSystemUtils::Stop(m_tradingPaintParticles);
}

void CarParticles::DestroyParticleSystems() {
    for (size_t wheel = 0; wheel < CarWheel::Count; ++wheel)
        for (WheelParticle& entry : ParticlesOfWheel(wheel)) DestroyWheelParticle(entry);
    DestroyWheelParticle(m_wheelParticlesStartlineLeft);
    DestroyWheelParticle(m_wheelParticlesStartlineRight);
    // The sparks hang under this node and go with it.
    if (m_particleRoot) Destroy(m_particleRoot);
}

void CarVisuals::InitTrails(bool isElectric) {
    const std::string& car = GetNode()->Name();
    if (DeviceQuality::CarTrailsActive()) {
        m_brakeLightTrailPrefab =
            CarResources ? CarResources->BrakeLightTrailPrefab : game::CarResources::LoadBrakeTrailPrefab();
        m_exhaustTrailPrefab =
            CarResources ? CarResources->ExhaustTrailPrefab : game::CarResources::LoadExhaustTrailPrefab();
    }

    // Keeps a second call from listing the same controllers twice.
    ExhaustFlameControllers.clear();
    if (ExhaustPoints.empty() && !isElectric)
        Debug::LogError("ExhaustPoints are null on {0}, which means no exhaust flames!", car);
    // A faulty point is logged and passed over while the others still get flames, so positions in
    // ExhaustFlameControllers need not match those in ExhaustPoints.
    for (size_t i = 0; i < ExhaustPoints.size(); ++i) {
        if (!ExhaustPoints[i])
            Debug::LogError("ExhaustPoints index {0} is null on {1}, which means no exhaust flames!", i, car);
        else if (const Ref<ExhaustFlameController> flames = ExhaustPoints[i]->Find<ExhaustFlameController>())
            ExhaustFlameControllers.emplace_back(flames)->CreateFlames();
        else
            Debug::LogError(
                "No ExhaustFlameController found at ExhaustPoints index {0} on {1}, which means no exhaust "
                "flames!",
                i, car);
    }
}

// ---------------------------------------------------------------- wheels

// Water scales what the step before it has just set anew: the speed of a front wheel's spray, the alpha of a rear one's.
void CarParticles::UpdateParticleSystems(size_t wheel, const CarContact& contact, eFloorMaterial floor,
                                         float alpha, bool isCountdown) {
    WheelParticles& entries = ParticlesOfWheel(wheel);
    const bool isInWater = floor == eFloorMaterial::Water;
    // Flipping the lowest bit gives the neighbour on the same axle: 0 and 1 swap, as do 2 and 3.
    const size_t otherWheel = wheel ^ 1;
    // Zero lies below the least alpha, so the floor effects stop during the countdown and the
    // startline effect has the rear wheels to itself.
    if (isCountdown) alpha = 0;
    if (IsFront(wheel)) {
        // The sign of the slip tells the side. A slip of -0.4 gives the left wheel 0.4 and the
        // right one 0, which leaves the right one's spray as made.
        SetFrontParticlesSideSlip(
            entries, std::max(wheel == CarWheel::FrontLeft ? -contact.SideSlip : contact.SideSlip, 0.0f));
        if (isInWater) SetWaterSplashParticles(contact, entries, wheel, otherWheel);
        PlayEffectOf(entries, floor, alpha);
    } else {
        SetPlaying(
            wheel == CarWheel::RearLeft ? m_wheelParticlesStartlineLeft : m_wheelParticlesStartlineRight,
            isCountdown);
        PlayEffectOf(entries, floor, alpha);
        if (isInWater) SetWaterSplashParticles(contact, entries, wheel, otherWheel);
    }
}

// ---------------------------------------------------------------- flames and sparks

void CarParticles::EnableExhaustFlames(bool enable, bool superBoost) {
    for (const Ref<ExhaustFlameController>& flames : ExhaustFlameControllers) {
        flames->UseBoost = superBoost;
        flames->Emit = enable;
    }
}

bool CarParticles::UpdateTradingPaintParticles(const Contact& contact, const Rigidbody& own,
                                               bool isFirstImpact) {
    constexpr float k_tradingPaintParticleSpeedScaleMin = 0.3f, k_tradingPaintParticleSpeedScaleMax = 0.5f;
    constexpr float k_tradingPaintLowImpactMaxEmission = 2, k_tradingPaintHighImpactMaxEmission = 14;
    constexpr float k_tradingPaintHighImpactVelocity = 80;  // squared
    constexpr float k_noiseFrequency = 15, kShapeRadiusRange = 0.4f;
    if (!m_tradingPaintParticles || contact.points.empty() || !contact.otherBody ||
        contact.otherBody->GetNode()->Tag() != kPlayerTag)
        return false;

    ParticleSystem& sparks = *m_tradingPaintParticles;
    const Vector3 point = contact.points.front().position, velocity = own.VelocityAt(point);
    const float speed = Length(velocity);
    // Of two touching cars the faster one at that point throws the sparks, and at equal speed
    // neither does. Past this line the velocity cannot be zero, so it gives a usable direction
    // below.
    if (speed <= Length(contact.otherBody->VelocityAt(point))) return false;

    const auto moment = static_cast<float>(k_noiseFrequency * Clock::Time());
    // The first touch gets the full burst; rubbing on flickers with the noise. The clamp also
    // keeps the radius below from turning negative at its default of 0.2.
    const float noise = isFirstImpact ? 1 : Clamp01(PerlinNoise(moment, moment));
    // Compares squares and so needs no root: the impact is full from a relative speed of about
    // 8.9.
    const float impact =
        Clamp01(Dot(contact.relativeVelocity, contact.relativeVelocity) / k_tradingPaintHighImpactVelocity);
    // A relative speed of 4 gives 16 / 80 = 0.2, thus 2 + 0.2 * 12 = 4.4, rounded to 4. With a
    // noise of 0.5, two sparks fly.
    const double most =
        RoundToEven(Lerp(k_tradingPaintLowImpactMaxEmission, k_tradingPaintHighImpactMaxEmission, impact));
    sparks.GetNode()->SetWorldPose({point, LookRotation(velocity)});
    sparks.m_startSpeed =
        speed * Vector2(k_tradingPaintParticleSpeedScaleMin, k_tradingPaintParticleSpeedScaleMax);
    sparks.m_shapeRadius = m_shapeRadius + (noise - 0.5f) * kShapeRadiusRange;
    sparks.Emit(ToInt32(RoundToEven(noise * most)));
    // Tells that the cars rub, even where the noise has rounded the number of sparks down to none.
    return true;
}

}  // namespace torvex::game
