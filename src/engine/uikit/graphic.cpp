/*
 * Keeps track of when graphics need drawing again, and makes the shadow effect. Setters only mark
 * the graphic as changed; an effect passes its own changes on to the graphic beside it.
 */
#include "engine/uikit/graphic.h"

#include "engine/uikit/canvas.h"

namespace torvex {

DESCRIBE(Graphic, UiComponent) { FIELDS(m_tint, m_raycastTarget); }
DESCRIBE(MeshEffect, UiComponent) {}
DESCRIBE(Shadow, MeshEffect) { FIELDS(m_colour, m_offset); }

void Graphic::SetTint(const Colour& tint) {
    if (m_tint == tint) return;
    m_tint = tint;
    Redraw();
}

void Graphic::SetMaterial(const Shared<Material>& material) {
    m_material = material;
    Redraw();
}

bool Graphic::IsHit(const Vector2& point) const { return Find<Rectangle>()->Area().Holds(point); }
Ref<Canvas> Graphic::GetCanvas() const { return FindInParents<Canvas>(Inactive::Too); }

void MeshEffect::Redraw() {
    if (const Ref<Graphic> graphic = Find<Graphic>()) graphic->Redraw();
}

// The existing vertices become the shadow and the originals are appended, so that they are drawn
// later and lie on top. With 4 vertices, the triangle 0 1 2 is repeated as 4 5 6. Alphas multiply:
// 128 and 128 give 64.
void Shadow::Change(UiMesh& mesh, const Box&) {
    const std::vector<UiVertex> vertices = mesh.vertices;
    const std::vector<uint32_t> indices = mesh.indices;
    const uint32_t colour = PackColour(m_colour);
    for (UiVertex& vertex : mesh.vertices) {
        vertex.position += m_offset;
        const uint32_t alpha = (vertex.colour >> 24) * (colour >> 24) / 255;
        vertex.colour = (colour & 0xffffff) | alpha << 24;
    }
    const auto offset = static_cast<uint32_t>(vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), vertices.begin(), vertices.end());
    for (const uint32_t index : indices) mesh.indices.push_back(offset + index);
}

}  // namespace torvex
