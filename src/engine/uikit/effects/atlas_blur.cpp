#include "engine/uikit/effects/atlas_blur.h"

#include <numeric>

#include "engine/render/material.h"

namespace torvex {
namespace {

constexpr size_t kQuad = 6;  // vertices of two triangles

// Two numbers from 0 to 1 in one, with 12 bits each. The shader takes them apart again.
float ToFloat(const Vector2& pair) {
    const Vector2 steps = glm::floor(glm::clamp(pair, 0.0f, 1.0f) * 4095.0f);
    return 4096 * steps.y + steps.x;
}

struct Bounds {
    Box place, uv;

    explicit Bounds(std::span<const UiVertex> vertices)
        : place{vertices[0].position, vertices[0].position}, uv{vertices[0].uv, vertices[0].uv} {
        for (const UiVertex& vertex : vertices) {
            place = {glm::min(place.low, vertex.position), glm::max(place.high, vertex.position)};
            uv = {glm::min(uv.low, vertex.uv), glm::max(uv.high, vertex.uv)};
        }
    }
};

// Moves the edges of a quad that lie on the edge of the whole outwards, so that the blur has room there.
void Widen(std::span<UiVertex> quad, const Bounds& whole) {
    constexpr float kRoom = UIAtlasBlur::KernelSize - 1, kTolerance = 0.001f;
    const Bounds own(quad);
    for (int axis = 0; axis < 2; ++axis) {
        const float length = own.place.Size()[axis];
        if (length <= 0) continue;
        const float scale = 1 + kRoom / length;
        const auto widen = [&](float& value, const Box& box) {
            value = std::lerp(box.Centre()[axis], value, scale);
        };
        for (UiVertex& vertex : quad) {
            const bool isInside = vertex.position[axis] > whole.place.low[axis] + kTolerance &&
                                  vertex.position[axis] < whole.place.high[axis] - kTolerance;
            if (isInside) continue;
            widen(vertex.position[axis], own.place);
            widen(vertex.uv[axis], own.uv);
        }
    }
}

}  // namespace

DESCRIBE(UIAtlasBlur, MeshEffect) { FIELDS(m_Blur); }

void UIAtlasBlur::SetBlur(float blur) {
    if (std::exchange(m_Blur, Clamp01(blur)) != m_Blur) Redraw();
}

// The vertices tell the shader where the sprite ends: its bounds in the atlas stand in the second coordinates.
void UIAtlasBlur::Change(UiMesh& mesh, const Box&) {
    if (!m_material)
        if (const Shared<Shader> shader = Resources::Load<Shader>(shaderName))
            m_material = Make<Material>(shader);
    if (!m_material || mesh.indices.size() < kQuad) return;

    std::vector<UiVertex> vertices;
    for (const uint32_t index : mesh.indices) vertices.push_back(mesh.vertices[index]);
    vertices.resize(vertices.size() / kQuad * kQuad);
    const bool isText = vertices[0].isGlyph > 0.5f;  // each letter has its own place in the atlas

    const size_t bundle = isText ? kQuad : vertices.size();
    for (size_t first = 0; first < vertices.size(); first += bundle) {
        const std::span<UiVertex> part = std::span(vertices).subspan(first, bundle);
        const Bounds whole(part);
        for (size_t quad = 0; quad < bundle; quad += kQuad) Widen(part.subspan(quad, kQuad), whole);
        for (UiVertex& vertex : part) {
            vertex.uv = {ToFloat((vertex.uv + 0.5f) * 0.5f), m_Blur};
            vertex.uv1 = {ToFloat(whole.uv.low), ToFloat(whole.uv.high)};
        }
    }
    mesh.vertices = std::move(vertices);
    mesh.indices.resize(mesh.vertices.size());
    std::iota(mesh.indices.begin(), mesh.indices.end(), 0u);
    mesh.material = m_material;
}

}  // namespace torvex
