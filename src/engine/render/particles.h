// Dust, smoke, spray, sparks and flames. An effect is a template: one system on its top node, more below it.
#pragma once

#include "core/curve.h"
#include "engine/render/effect.h"
#include "engine/render/mesh.h"

namespace torvex {

// Blows the particles of the systems that name it away from its node.
class WindZone : public Component {
    REGISTERED(WindZone)
public:
    float m_windMain = 0;  // m/s²
};

// Throws particles along its node's forward axis. The node's scale counts for sizes, speeds and the emitter's radius.
// Pairs are "from, to": each particle draws its own value between them.
class ParticleSystem : public EffectRenderer {
    REGISTERED(ParticleSystem)
public:
    NESTED_ENUM(Space, uint8_t, World, Local)  // particles stay behind, or move with the node
    // Where they start: in a ball round the node, or across its forward axis on a ring or a square.
    NESTED_ENUM(Shape, uint8_t, Ball, Ring, Square)
    enum class StopBehaviour : uint8_t { StopEmitting, StopEmittingAndClear };

    // ---- when it emits
    bool m_playOnAwake = true;  // each time that it is switched on
    bool m_isLooping = true;
    float m_duration = 1;  // seconds; a burst comes at the start of each round
    bool m_emissionEnabled = true;
    float m_rate = 0, m_ratePerMetre = 0;  // particles a second, and for each metre that the node moves
    int32_t m_burst = 0;
    int32_t m_maxParticles = 200;
    float m_simulationSpeed = 1;

    // ---- how a particle starts
    Space m_space = Space::World;
    Shape m_shape = Shape::Ball;
    float m_shapeRadius = 0;  // metres round the node
    float m_shapeAspect = 1;  // the shape is so many times as wide as it is high
    float m_shapeAngle = 0;   // degrees off the forward axis, at most
    Vector2 m_startLifetime{1, 1}, m_startSpeed{1, 1}, m_startSize{1, 1};
    float m_startRotation = 0, m_rotationSpread = 180;  // degrees on the screen, and to either side of that
    Colour m_startColour;
    float m_inheritVelocity = 0;  // share of the node's own
    int32_t m_tiles = 1;          // pictures side by side in the material's; it takes any of them
    Asset<Mesh> m_mesh;           // its shape, turned as the node is; none for squares that face the camera

    // ---- how it lives; curves run from birth (0) to death (1), and one without keys counts as 1
    float m_gravity = 0;  // m/s², downwards
    float m_drag = 0;     // share of its speed that it loses in a second
    Ref<WindZone> m_wind;
    float m_spin = 0;  // degrees a second, at most, either way
    Curve m_sizeOverLife, m_alphaOverLife;
    Colour m_endTint;     // what its colour is multiplied by at the end
    float m_stretch = 0;  // seconds of its flight that it is drawn longer by
    bool m_isAboveGround =
        false;  // it thins out towards the height of its birth instead of cutting into the ground

    // These three reach the systems below this one too.
    void Play();  // one that is still emitting goes on
    void Stop(StopBehaviour behaviour = StopBehaviour::StopEmitting);
    void Clear();

    void Emit(int count);  // at once, also while stopped
    bool IsEmitting() const { return m_isEmitting; }
    bool IsPlaying() const { return m_isEmitting || !m_particles.empty(); }
    float Time() const { return m_time; }  // seconds into the round

    struct Particle {
        Vector3 position, velocity;  // in its space
        float age, lifetime;
        float size, rotation, spin;
        float ground;  // height of its birth
        Colour colour;
        int tile;
    };
    const std::vector<Particle>& Particles() const { return m_particles; }
    static int CountAll();  // never more than the quality level allows

    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void WriteQuads(std::vector<EffectVertex>& vertices) const override;
    Height GetHeight() const override { return Height::InTheAir; }

private:
    void WriteMesh(const Mesh& mesh, const Particle& particle, const EffectVertex& middle, float size,
                   std::vector<EffectVertex>& vertices) const;
    bool IsSparse() const;  // half as many particles, each denser
    void Begin();
    void Fly(float seconds);
    void EmitForFrame(float seconds);
    void Blow(float seconds);
    Vector3 PlaceInShape() const;  // for a radius of 1
    void Spawn(const Vector3& origin, const Vector3& nodeVelocity, float age);
    void RemoveAll();

    std::vector<Particle> m_particles;  // the oldest first
    bool m_isEmitting = false, m_isBurstDue = false;
    float m_time = 0;
    float m_owed = 0;                    // the fraction of a particle that earlier frames left over
    std::optional<Vector3> m_lastPlace;  // of the node, while it emits
};

struct ParticleSystemUtils {
    // Each is none when it is missing.
    static void Create(const std::string& name, const Ref<Node>& parent, Ref<Node>& node,
                       Ref<ParticleSystem>& system);
    // Starts it anew at a place below its parent, unless it plays.
    static void Play(const Ref<ParticleSystem>& system, const Vector3& localPosition = Vector3(0),
                     const Quaternion& localRotation = Quaternion(1, 0, 0, 0));
    static void Stop(const Ref<ParticleSystem>& system);
};

}  // namespace torvex
