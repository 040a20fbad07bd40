/*
 * Collects vertices and triangles by slot while shapes are built, then packs them. Vertices go in
 * first, with their normals, because AddTriangle reads these to choose the order of corners.
 * Append copies a finished mesh in and renumbers its corners. ToMeshData gathers slots into parts
 * and leaves out what has no area, and Weld works on such a result.
 */
#include "generator/forms/mesh.h"

#include "core/error.h"

namespace torvex::generator {

size_t Mesh::Triangles() const {
    size_t count = 0;
    for (const auto& [slot, indices] : slots) count += indices.size() / 3;
    return count;
}

// The vertex normals say which side is the outside, so no builder has to count corners.
void Mesh::AddTriangle(const std::string& slot, uint32_t a, uint32_t b, uint32_t c) {
    const Vertex &va = vertices[a], &vb = vertices[b], &vc = vertices[c];
    Vector3 face = glm::cross(vb.position - va.position, vc.position - va.position);
    if (glm::dot(face, va.normal + vb.normal + vc.normal) < 0.0f) std::swap(b, c);
    auto& list = slots[slot];
    list.insert(list.end(), {a, b, c});
}

void Mesh::AddQuad(const std::string& slot, uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    AddTriangle(slot, a, b, c);
    AddTriangle(slot, a, c, d);
}

void Mesh::Append(const Mesh& other, const Matrix4& place) {
    uint32_t base = uint32_t(vertices.size());
    // Normals need the inverse transpose to stay square to a surface that is scaled unevenly: with
    // x doubled, a normal along (1, 1, 0) turns to (0.5, 1, 0). The matrix must be invertible.
    glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
    bool mirrored = glm::determinant(glm::mat3(place)) < 0.0f;
    for (Vertex v : other.vertices) {
        v.position = Vector3(place * Vector4(v.position, 1.0f));
        v.normal = glm::normalize(turn * v.normal);
        vertices.push_back(v);
    }
    for (const auto& [slot, indices] : other.slots) {
        auto& list = slots[slot];
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            list.push_back(base + indices[i]);
            list.push_back(base + indices[i + (mirrored ? 2 : 1)]);
            list.push_back(base + indices[i + (mirrored ? 1 : 2)]);
        }
    }
}

void Mesh::AppendMirrored(const Mesh& other) {
    Matrix4 mirror(1.0f);
    mirror[0][0] = -1.0f;
    Append(other, mirror);
}

void Mesh::Bounds(Vector3& low, Vector3& high) const {
    // Without vertices low stays above high.
    low = Vector3(1e9f);
    high = Vector3(-1e9f);
    for (const Vertex& v : vertices) {
        low = glm::min(low, v.position);
        high = glm::max(high, v.position);
    }
}

MeshData Mesh::ToMeshData() const {
    MeshData data;
    std::vector<uint32_t> moved(vertices.size(), UINT32_MAX);
    for (const auto& [slot, indices] : slots) {
        const std::string name = slot.substr(0, slot.find('/'));
        // Slots come in order of name, so "paint/doors" and "paint/hood" follow each other and a
        // look at the last part is enough to join them.
        if (data.parts.empty() || data.parts.back().slot != name) data.parts.push_back({name, {}});
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            const Vector3 &a = vertices[indices[i]].position, &b = vertices[indices[i + 1]].position;
            const Vector3& c = vertices[indices[i + 2]].position;
            const float twiceArea = Length(Cross(b - a, c - a));
            // Tested before the size, since a NaN would pass the comparison below as if the
            // triangle were large enough.
            if (!std::isfinite(twiceArea)) throw ContentError("a part of " + slot + " lies nowhere");
            if (twiceArea < 1e-9f) continue;
            for (size_t k = i; k < i + 3; ++k) {
                uint32_t& corner = moved[indices[k]];
                // A vertex is copied at its first use, so those without a triangle stay behind and
                // shared ones are copied once.
                if (corner == UINT32_MAX) {
                    corner = uint32_t(data.vertices.size());
                    data.vertices.push_back(vertices[indices[k]]);
                }
                data.parts.back().indices.push_back(corner);
            }
        }
    }
    // A part is opened before any of its triangles is known to have an area, so it can end up
    // empty.
    std::erase_if(data.parts, [](const MeshData::Part& part) { return part.indices.empty(); });
    return data;
}

void Weld(MeshData& mesh) {
    std::map<std::array<float, 12>, uint32_t> known;
    std::vector<Vertex> kept;
    std::vector<uint32_t> moved;
    for (const Vertex& v : mesh.vertices) {
        // No finer than files keep them.
        const Vector3 normal = glm::round(v.normal * 32767.0f);
        const Vector4 colour = glm::round(v.colour * 255.0f);
        // Positions and texture coordinates must match exactly. Reds of 0.501 and 0.503 both round
        // to 128 and can merge, while 0.506 gives 129. The first vertex met is kept, unrounded.
        const auto [found, isNew] = known.try_emplace(
            {v.position.x, v.position.y, v.position.z, normal.x, normal.y, normal.z, v.uv.x, v.uv.y, colour.x,
             colour.y, colour.z, colour.w},
            uint32_t(kept.size()));
        if (isNew) kept.push_back(v);
        moved.push_back(found->second);
    }
    mesh.vertices = std::move(kept);
    for (MeshData::Part& part : mesh.parts)
        for (uint32_t& index : part.indices) index = moved[index];
}

}  // namespace torvex::generator
