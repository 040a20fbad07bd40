// Triangle meshes while they grow.
#pragma once

#include "core/mesh_data.h"
#include "generator/forms/numbers.h"

namespace torvex::generator {

using Vertex = MeshData::Vertex;

struct Mesh {
    std::vector<Vertex> vertices;
    std::map<std::string, std::vector<uint32_t>> slots;  // corners of triangles, as in MeshData

    size_t Triangles() const;
    uint32_t Add(const Vertex& v) {
        vertices.push_back(v);
        return uint32_t(vertices.size() - 1);
    }
    void AddTriangle(const std::string& slot, uint32_t a, uint32_t b, uint32_t c);
    void AddQuad(const std::string& slot, uint32_t a, uint32_t b, uint32_t c, uint32_t d);
    // Adds another mesh, moved by a matrix; a mirroring matrix turns the triangles round.
    void Append(const Mesh& other, const Matrix4& place = Matrix4(1.0f));
    void AppendMirrored(const Mesh& other);
    void Bounds(Vector3& low, Vector3& high) const;
    // Without triangles that have no area. Panels of one material share a part: "paint/doors" goes into "paint".
    MeshData ToMeshData() const;
};

// Vertices that look the same become one.
void Weld(MeshData& mesh);

}  // namespace torvex::generator
