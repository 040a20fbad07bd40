/*
 * Moves particles on the processor and writes them as squares for the effect renderer. Begin opens
 * a round; each late update then blows, moves and ages the living, drops the dead and only then
 * spawns, since Spawn itself moves a newborn by its age. Whatever adds or removes particles must
 * keep g_particles in step, because the quality level limits all systems together. WriteQuads
 * turns the result into vertices and changes nothing in the system.
 */
#include "engine/render/particles.h"

#include "core/random.h"
#include "engine/app/clock.h"
#include "engine/object/template_instance.h"
#include "engine/render/quality.h"

namespace torvex {
namespace {

constexpr float kFastestNode =
    200;  // m/s; what is faster was put somewhere else, and leaves no trail on the way

int g_particles = 0;  // in all systems

float Draw(const Vector2& range) { return Lerp(range.x, range.y, Random::Effects().Range(0, 1)); }
float Either(float most) { return Draw({-most, most}); }
float AtOrOne(const Curve& curve, float life) { return curve.IsEmpty() ? 1 : curve.At(life); }

// Any direction within a cone round the forward axis; all are equally likely.
Vector3 WithinCone(float degrees) {
    // Slices of equal height cut equal areas from a sphere, so the cosine is drawn evenly, not the
    // angle. 180 degrees gives -1 to 1, the whole sphere; 0 gives straight ahead only.
    const float ahead = Draw({std::cos(Radians(degrees)), 1});
    const float aside = std::sqrt(std::max(1 - ahead * ahead, 0.0f)), turn = Either(kPi);
    return {aside * std::cos(turn), aside * std::sin(turn), ahead};
}

}  // namespace

DESCRIBE(WindZone, Component) { FIELDS(m_windMain); }
DESCRIBE(ParticleSystem, EffectRenderer) {
    ORDER(900);  // after whatever moves its node
    FIELDS(m_playOnAwake, m_isLooping, m_duration, m_emissionEnabled, m_rate, m_ratePerMetre, m_burst,
           m_maxParticles, m_simulationSpeed, m_space, m_shapeRadius, m_shapeAngle, m_startLifetime,
           m_startSpeed, m_startSize, m_startRotation, m_rotationSpread, m_startColour, m_inheritVelocity,
           m_tiles, m_gravity, m_drag, m_spin, m_sizeOverLife, m_alphaOverLife, m_endTint, m_stretch,
           m_isAboveGround, m_mesh, m_shape, m_shapeAspect, m_wind);
    OPERATIONS(Play, Clear, Emit);
}

int ParticleSystem::CountAll() { return g_particles; }

void ParticleSystem::OnEnable() {
    EffectRenderer::OnEnable();
    // Begin, not Play: the systems below keep to their own m_playOnAwake.
    if (m_playOnAwake) Begin();
}
void ParticleSystem::OnDisable() {
    EffectRenderer::OnDisable();
    m_isEmitting = false;
    // Gives its particles back to the shared count, or they would go on using up the limit of the
    // others.
    RemoveAll();
}

void ParticleSystem::Play() {
    for (const Ref<ParticleSystem>& system : GetNode()->FindAllInChildren<ParticleSystem>()) system->Begin();
}
void ParticleSystem::Stop(StopBehaviour behaviour) {
    for (const Ref<ParticleSystem>& system : GetNode()->FindAllInChildren<ParticleSystem>()) {
        // Living particles fly on, so IsPlaying stays true until the last has died.
        system->m_isEmitting = false;
        system->m_time = 0;
    }
    if (behaviour == StopBehaviour::StopEmittingAndClear) Clear();
}
void ParticleSystem::Clear() {
    for (const Ref<ParticleSystem>& system : GetNode()->FindAllInChildren<ParticleSystem>())
        system->RemoveAll();
}

void ParticleSystem::Begin() {
    if (m_isEmitting || !IsEnabled()) return;
    m_isEmitting = m_isBurstDue = true;
    m_time = m_owed = 0;
    // The first frame then counts as no movement, and a node that was moved while stopped leaves
    // no trail from its old place.
    m_lastPlace.reset();
}

void ParticleSystem::RemoveAll() {
    g_particles -= static_cast<int>(m_particles.size());
    m_particles.clear();
    m_hasChanged = true;
}

void ParticleSystem::OnLateUpdate() {
    if (!IsPlaying()) return;
    const float seconds = Clock::Step() * m_simulationSpeed;
    m_hasChanged = true;
    // Also keeps Clock::Step() from being zero where EmitForFrame divides by it.
    if (seconds <= 0) return;
    if (m_wind) Blow(seconds);
    Fly(seconds);
    if (m_isEmitting) EmitForFrame(seconds);
}

void ParticleSystem::Blow(float seconds) {
    const Vector3 place = m_wind->GetNode()->Position();
    // The source must be in the same space as the particles' positions.
    const Vector3 source = m_space == Space::World ? place : GetNode()->WorldPose().ToLocal(place);
    for (Particle& particle : m_particles)
        particle.velocity += Normalised(particle.position - source) * (m_wind->m_windMain * seconds);
}

void ParticleSystem::Fly(float seconds) {
    // Exponential, so two half steps slow as much as a whole one: a drag of 0.2 keeps about 0.82
    // of the speed after a second, at any frame rate.
    const float kept = std::exp(-m_drag * seconds);
    // In local space the world's down is turned back by the node's rotation, so gravity still
    // pulls downwards when the node tilts.
    const Vector3 down = m_space == Space::World ? -kUp : glm::conjugate(GetNode()->Rotation()) * -kUp;
    for (Particle& particle : m_particles) {
        particle.age += seconds;
        particle.velocity = particle.velocity * kept + down * (m_gravity * seconds);
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.spin * seconds;
    }
    g_particles -= static_cast<int>(std::erase_if(
        m_particles, [](const Particle& particle) { return particle.age >= particle.lifetime; }));
}

// Births are spread over the way that the node went, or a fast car would leave clumps.
void ParticleSystem::EmitForFrame(float seconds) {
    const Vector3 place = GetNode()->Position();
    Vector3 moved = place - m_lastPlace.value_or(place);
    // In a frame of 0.02 s more than 4 m counts as a jump. It then gives neither births by the
    // metre nor velocity to inherit.
    if (Length(moved) > kFastestNode * Clock::Step()) moved = Vector3(0);
    m_lastPlace = place;

    if (m_emissionEnabled) {
        // Divided by the clock's step, not by the scaled seconds: m_simulationSpeed must not
        // change how fast the node itself went.
        const Vector3 velocity = moved / Clock::Step();
        // While emission is off the flag stays set, so the burst waits for it within the round.
        if (std::exchange(m_isBurstDue, false))
            for (int i = 0; i < m_burst; ++i) Spawn(place, velocity, 0);
        const float share = IsSparse() ? 0.5f : 1;
        const float due = share * (m_rate * seconds + m_ratePerMetre * Length(moved));
        for (m_owed += due; m_owed >= 1; --m_owed) {
            // With 4 due and nothing left over, the shares are 0.75, 0.5, 0.25 and 0: the oldest
            // is born first and furthest back, the last at the node's present place.
            const float ago = Clamp01((m_owed - 1) / due);  // share of the frame
            Spawn(place - moved * ago, velocity, ago * seconds);
        }
    }

    m_time += seconds;
    if (m_time < m_duration) return;
    m_time = 0;
    // A looping system gets its next burst; any other stops emitting. m_owed is kept, so a steady
    // rate runs on across rounds.
    m_isEmitting = m_isBurstDue = m_isLooping;
}

void ParticleSystem::Emit(int count) {
    if (!IsActiveAndEnabled()) return;
    for (int i = 0; i < count; ++i) Spawn(GetNode()->Position(), Vector3(0), 0);
    m_hasChanged = true;
}

Vector3 ParticleSystem::PlaceInShape() const {
    if (m_shape == Shape::Square) return {Either(1), Either(1), 0};
    // The distance is drawn evenly, so a ball is denser in the middle: half of its particles start
    // within half the radius.
    if (m_shape == Shape::Ball) return WithinCone(180) * Draw({0, 1});
    const float turn = Either(kPi);
    return {std::cos(turn), std::sin(turn), 0};
}

void ParticleSystem::Spawn(const Vector3& origin, const Vector3& nodeVelocity, float age) {
    // A particle over either limit is dropped, not put off: EmitForFrame has counted it as paid.
    if (std::ssize(m_particles) >= m_maxParticles || g_particles >= Quality::Current().particles) return;

    // Only the x scale counts, and a mirrored node must not give negative sizes.
    const float scale = std::abs(GetNode()->Scale().x);
    Particle particle{};
    particle.position = PlaceInShape() * Vector3(m_shapeAspect, 1, 1) * (m_shapeRadius * scale);
    particle.velocity = WithinCone(m_shapeAngle) * (Draw(m_startSpeed) * scale);
    // Local particles stay relative to the node and ignore origin and nodeVelocity here;
    // WriteQuads applies the node's pose when it draws them.
    if (m_space == Space::World) {
        const Quaternion& turn = GetNode()->Rotation();
        particle.position = origin + turn * particle.position;
        particle.velocity = turn * particle.velocity + nodeVelocity * m_inheritVelocity;
    }
    // Catches up on the flight since birth, without wind, drag or gravity for that part of a
    // frame.
    particle.position += particle.velocity * age;
    particle.age = age;
    // WriteQuads divides by the lifetime, so it must not be zero.
    particle.lifetime = std::max(Draw(m_startLifetime), 0.001f);
    particle.size = Draw(m_startSize) * scale;
    particle.rotation = m_startRotation + Either(m_rotationSpread);
    particle.spin = Either(m_spin);
    particle.ground = origin.y;
    particle.colour = m_startColour;
    particle.tile = Random::Effects().Index(std::max(m_tiles, 1));
    m_particles.push_back(particle);
    ++g_particles;
}

// Where no graphics card fills them, the many layers of a cloud cost more than all else in the picture.
bool ParticleSystem::IsSparse() const { return m_isAboveGround && Quality::Current().isPlain; }

void ParticleSystem::WriteQuads(std::vector<EffectVertex>& vertices) const {
    const Pose space = m_space == Space::World ? Pose() : GetNode()->WorldPose();
    const auto tiles = static_cast<float>(std::max(m_tiles, 1));
    const Shared<Mesh> mesh = m_particles.empty() ? nullptr : m_mesh.Get();
    for (const Particle& particle : m_particles) {
        const float life = particle.age / particle.lifetime;
        const Colour tint = Lerp(Colour::kWhite, m_endTint, life), &own = particle.colour;
        EffectVertex vertex;
        vertex.spot = space.Point(particle.position);
        // Where the system is sparse, the opacity a becomes a * (2 - a) below, as much as two
        // layers hide together: 0.5 becomes 0.75.
        vertex.colour = {own.r * tint.r, own.g * tint.g, own.b * tint.b,
                         own.a * tint.a * AtOrOne(m_alphaOverLife, life)};
        // One puff hides as much as two.
        if (float& opacity = vertex.colour.a; IsSparse()) opacity *= 2 - opacity;
        if (m_isAboveGround) vertex.clearance = vertex.spot.y - particle.ground;

        const float half = particle.size * AtOrOne(m_sizeOverLife, life) / 2;
        if (mesh) {
            WriteMesh(*mesh, particle, vertex, 2 * half, vertices);
            continue;
        }
        Vector2 right =
            half * Vector2(std::cos(Radians(particle.rotation)), std::sin(Radians(particle.rotation)));
        Vector2 up(-right.y, right.x);
        // Replaces the turned square by one along the flight, so the rotation no longer counts.
        // Size 0.2 at 10 m/s with a stretch of 0.05 gives a half length of 0.1 + 0.25, so 0.7 in
        // all.
        if (m_stretch > 0) {
            vertex.axis = space.Direction(Normalised(particle.velocity));
            right = {half, 0};
            up = {0, half + Length(particle.velocity) * m_stretch / 2};
        }
        for (const Vector2 side : {Vector2(0, 0), Vector2(1, 0), Vector2(1, 1), Vector2(0, 1)}) {
            vertex.spread = right * (2 * side.x - 1) + up * (2 * side.y - 1);
            // Tile 2 of 4 reaches from 0.5 to 0.75 across the picture.
            vertex.uv = {(static_cast<float>(particle.tile) + side.x) / tiles, side.y};
            vertices.push_back(vertex);
        }
    }
}

// Each triangle is a square with two corners in one place.
void ParticleSystem::WriteMesh(const Mesh& mesh, const Particle& particle, const EffectVertex& middle,
                               float size, std::vector<EffectVertex>& vertices) const {
    const MeshData& data = mesh.Data();
    const auto tiles = static_cast<float>(std::max(m_tiles, 1));
    for (const MeshData::Part& part : data.parts)
        for (size_t i = 0; i + 2 < part.indices.size(); i += 3)
            for (const size_t corner : {i, i + 1, i + 2, i + 2}) {
                const MeshData::Vertex& from = data.vertices[part.indices[corner]];
                EffectVertex& vertex = vertices.emplace_back(middle);
                // The corner moves the spot itself instead of the spread, so a mesh turns with its
                // node and the particle's own rotation has no effect.
                vertex.spot += GetNode()->Rotation() * (from.position * size);
                vertex.uv = {(static_cast<float>(particle.tile) + from.uv.x) / tiles, from.uv.y};
            }
}

void ParticleSystemUtils::Create(const std::string& name, const Ref<Node>& parent, Ref<Node>& node,
                                 Ref<ParticleSystem>& system) {
    node = TemplateUtils::InstantiateTemplate(name, parent);
    system = node ? node->Find<ParticleSystem>() : nullptr;
}

void ParticleSystemUtils::Play(const Ref<ParticleSystem>& system, const Vector3& localPosition,
                               const Quaternion& localRotation) {
    if (!system || system->IsPlaying()) return;
    Node& node = *system->GetNode();
    // Moved while switched off, so the new place isn't taken for a movement. Switching on begins
    // the systems with m_playOnAwake; Play then starts the rest and leaves those as they are.
    node.SetActive(false);
    node.SetLocalPose({localPosition, localRotation});
    node.SetActive(true);
    system->Play();
}

void ParticleSystemUtils::Stop(const Ref<ParticleSystem>& system) {
    // Clearing makes IsPlaying false at once, so that a Play right after it isn't turned away.
    if (system && system->IsPlaying()) system->Stop(ParticleSystem::StopBehaviour::StopEmittingAndClear);
}

}  // namespace torvex
