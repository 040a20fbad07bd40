// A triangle mesh as the content programs make it and the game loads it: one vertex list, and one list of
// triangles for each material slot.
#pragma once

#include "core/math.h"

namespace torvex {

struct MeshData {
    struct Vertex {
        Vector3 position{0};
        Vector3 normal{0, 1, 0};
        Vector2 uv{0};
        Vector4 colour{
            1};  // red, green, blue: free masks of the material; alpha: light that reaches the spot
    };
    struct Part {
        std::string slot;               // "paint", "glass", "road": the user gives each its material
        std::vector<uint32_t> indices;  // three a triangle; (b - a) × (c - a) points outwards
    };
    std::vector<Vertex> vertices;
    std::vector<Part> parts;

    size_t Triangles() const;
    // Corners of the box that holds all vertices; zero without any.
    std::pair<Vector3, Vector3> Bounds() const;

    std::string ToBytes() const;
    // Throws ContentError, with what is wrong, for bytes that are cut short or no mesh.
    static MeshData FromBytes(std::string_view bytes);
};

}  // namespace torvex
