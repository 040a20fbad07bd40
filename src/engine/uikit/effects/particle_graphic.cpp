/*
 * Copies a particle system's quads into a canvas mesh. The late update asks for a redraw while
 * there are particles, and drawing then fetches the quads and converts them corner by corner into
 * the node's space.
 */
#include "engine/uikit/effects/particle_graphic.h"

#include "engine/render/particles.h"
#include "engine/uikit/glyph_atlas.h"

namespace torvex {

DESCRIBE(ParticleGraphic, Graphic) {
    ORDER(901);  // after the particles have moved
    FIELDS(m_sprite);
}

void ParticleGraphic::OnLateUpdate() {
    const Ref<ParticleSystem> system = Find<ParticleSystem>();
    const bool isEmpty = !system || system->Particles().empty();
    // One more redraw follows the frame in which the last particle went, or its picture would
    // stay.
    if (!isEmpty || !m_isEmpty) Redraw();
    m_isEmpty = isEmpty;
}

void ParticleGraphic::Draw(UiMesh& mesh, const Box&, const UiPixels&) {
    const Ref<ParticleSystem> system = Find<ParticleSystem>();
    if (!system) return;
    std::vector<EffectVertex> vertices;
    system->WriteQuads(vertices);
    if (m_sprite) mesh.picture = m_sprite->texture.Get();
    // Four corners make a quad of two triangles. The indices count from 0, so the mesh has to come
    // in empty.
    for (uint32_t first = 0; first < vertices.size(); first += 4) {
        for (uint32_t i = 0; i < 4; ++i) mesh.vertices.push_back(VertexOf(vertices[first + i]));
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first, first + 2, first + 3);
    }
}

// A particle that flies towards the player is seen from its end, so its stretch shows less.
UiVertex ParticleGraphic::VertexOf(const EffectVertex& from) const {
    const Pose place = GetNode()->WorldPose();
    const float scale = std::max(std::abs(GetNode()->Scale().x), 1e-4f);
    const Vector2 spot(place.ToLocal(from.spot));
    Vector2 up(0, 1), right(1, 0);
    if (from.axis != Vector3(0)) {
        // Dropping the depth shortens the axis: a local (0, 0.6, 0.8) leaves a height of 0.6. Only
        // the right vector is brought back to length 1, so the width stays.
        up = Vector2(glm::conjugate(place.rotation) * from.axis);
        right = Vector2(up.y, -up.x) / std::max(glm::length(up), 1e-4f);
    }

    UiVertex vertex;
    // A node scale of 2 halves the position; the lower limit above keeps a scale of 0 from
    // dividing by zero.
    vertex.position = (spot + right * from.spread.x + up * from.spread.y) / scale;
    vertex.colour = PackColour({from.colour.r * m_tint.r, from.colour.g * m_tint.g, from.colour.b * m_tint.b,
                                from.colour.a * m_tint.a});
    vertex.uv = GlyphAtlas::kSolid;
    vertex.isGlyph = m_sprite ? 0 : 1;
    if (m_sprite)
        vertex.uv = {Lerp(m_sprite->uv.x, m_sprite->uv.z, from.uv.x),
                     Lerp(m_sprite->uv.w, m_sprite->uv.y, from.uv.y)};
    return vertex;
}

}  // namespace torvex
