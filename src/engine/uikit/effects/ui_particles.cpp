/*
 * Draws a particle system as one graphic of the canvas. Creation finds the system and marks it as
 * part of the UI, the late update turns its change flag into a redraw, and drawing fetches the
 * quads.
 */
#include "engine/uikit/effects/ui_particles.h"

#include "engine/uikit/glyph_atlas.h"

namespace torvex {

DESCRIBE(UIParticles, Graphic) {
    ORDER(901);  // after the particles have moved
}

void UIParticles::OnCreate() {
    m_system = Find<ParticleSystem>();
    if (m_system) m_system->m_isInUi = true;
}

void UIParticles::OnLateUpdate() {
    // Reading the flag also clears it, so one change gives one redraw.
    if (m_system && std::exchange(m_system->m_hasChanged, false)) Redraw();
}

// The world of a screen canvas is made of pixels. Particles without a material are plain squares.
void UIParticles::Draw(UiMesh& mesh, const Box&, const UiPixels&) {
    if (!m_system) return;
    // Kept between calls to save allocations, and shared by all instances, so two draws must not
    // run at the same time.
    static std::vector<EffectVertex> corners;
    corners.clear();
    m_system->WriteQuads(corners);
    if (m_system->m_material) mesh.picture = m_system->m_material->GetTexture("picture");

    for (const EffectVertex& corner : corners) {
        const Vector2 up = corner.axis == Vector3(0) ? Vector2(0, 1) : Vector2(corner.axis);
        // Right is up turned clockwise. The spread is added in the world, before the step into the
        // node's space.
        const Vector2 spread = Vector2(up.y, -up.x) * corner.spread.x + up * corner.spread.y;
        UiVertex vertex;
        vertex.position = Vector2(GetNode()->ToLocal(corner.spot + Vector3(spread, 0)));
        vertex.uv = mesh.picture ? Vector2(corner.uv.x, 1 - corner.uv.y) : GlyphAtlas::kSolid;
        vertex.isGlyph = mesh.picture ? 0.0f : 1.0f;
        vertex.colour = PackColour({corner.colour.r * m_tint.r, corner.colour.g * m_tint.g,
                                    corner.colour.b * m_tint.b, corner.colour.a * m_tint.a});
        mesh.vertices.push_back(vertex);
    }
    for (uint32_t first = 0; first + 3 < mesh.vertices.size(); first += 4) {
        mesh.AddTriangle(first, first + 1, first + 2);
        mesh.AddTriangle(first, first + 2, first + 3);
    }
}

}  // namespace torvex
