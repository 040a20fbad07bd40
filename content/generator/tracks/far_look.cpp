/*
 * Makes simpler copies of a mesh for showing it from afar. WithoutDetails lets FindBodies sort the
 * vertices into connected bodies, then keeps the triangles of those that are thick enough;
 * InOneColour merges slots and moves the brightness of their textures into the vertices' colours.
 * Both keep every vertex at its index, so corners stay valid even where triangles are gone.
 */
#include "generator/tracks/far_look.h"

#include <numeric>
#include <set>

namespace torvex::generator {
namespace {

constexpr float kDownwards = -0.9f;  // of a face's normal

// How much darker or lighter a surface's texture makes its colour on average.
const std::map<std::string, float> kTones{{"bark", 0.9f},     {"cloth", 0.97f},  {"concrete", 0.94f},
                                          {"masonry", 1.03f}, {"pavers", 0.98f}, {"plain", 1.02f},
                                          {"plaster", 1.06f}, {"steel", 1.03f},  {"stone", 0.96f},
                                          {"tiles", 0.77f},   {"window", 0.97f}, {"wood", 0.92f}};

struct Bounds {
    Vector3 low{1e9f}, high{-1e9f};
    void Add(const Vector3& point) { low = glm::min(low, point), high = glm::max(high, point); }
    Vector3 Size() const { return glm::max(high - low, 0.0f); }
    // Of its three sizes the middle one.
    float Width() const {
        // A panel of 0.1 x 5 x 3 counts as 3 wide, a pole of 0.1 x 0.1 x 6 as 0.1.
        const Vector3 size = Size();
        return std::max(std::min(size.x, size.y), std::min(std::max(size.x, size.y), size.z));
    }
};

// Triangles that meet at a corner belong to one body. Answers the body of each vertex.
std::vector<uint32_t> FindBodies(const Mesh& mesh) {
    std::vector<uint32_t> above(mesh.vertices.size());
    std::iota(above.begin(), above.end(), 0u);
    const auto body = [&](uint32_t vertex) {
        while (above[vertex] != vertex) vertex = above[vertex] = above[above[vertex]];
        return vertex;
    };
    std::map<std::array<int, 3>, uint32_t> known;
    for (uint32_t i = 0; i < mesh.vertices.size(); ++i) {
        // Rounded to a thousandth, so that separate vertices at the same spot still join their
        // triangles into one body.
        const glm::ivec3 spot = glm::round(mesh.vertices[i].position * 1000.0f);
        above[i] = body(known.try_emplace({spot.x, spot.y, spot.z}, i).first->second);
    }
    for (const auto& [slot, corners] : mesh.slots)
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            for (size_t k = 1; k < 3; ++k) above[body(corners[i + k])] = body(corners[i]);
    for (uint32_t i = 0; i < above.size(); ++i) above[i] = body(i);
    return above;
}

bool LooksDown(const Mesh& mesh, const uint32_t* corners) {
    const Vector3 &a = mesh.vertices[corners[0]].position, &b = mesh.vertices[corners[1]].position,
                  &c = mesh.vertices[corners[2]].position;
    const Vector3 face = glm::cross(b - a, c - a);
    // Both sides carry the length of the cross product, which saves a division; a face without
    // area answers false.
    return face.y < kDownwards * glm::length(face);
}

}  // namespace

Mesh WithoutDetails(const Mesh& mesh, float thin) {
    constexpr float kOutline = 0.85f;  // of its size
    const std::vector<uint32_t> bodyOf = FindBodies(mesh);
    std::map<uint32_t, Bounds> bodies;
    Bounds whole;
    for (size_t i = 0; i < mesh.vertices.size(); ++i) {
        bodies[bodyOf[i]].Add(mesh.vertices[i].position);
        whole.Add(mesh.vertices[i].position);
    }
    std::set<uint32_t> kept;
    // Halves thin until what is kept nearly fills the outline. For something 10 high and a thin of
    // 0.2 at least 8.3 must remain, or all is dropped and tried again with 0.1. As thin nears zero
    // every body passes, which ends the loop.
    for (; kept.empty() && !bodies.empty(); thin /= 2) {
        Bounds left;
        for (const auto& [body, bounds] : bodies) {
            if (bounds.Width() < thin) continue;
            kept.insert(body);
            left.Add(bounds.low), left.Add(bounds.high);
        }
        if (glm::any(glm::lessThan(left.Size(), whole.Size() * kOutline - thin))) kept.clear();
    }

    Mesh coarse;
    coarse.vertices = mesh.vertices;
    // One corner tells the body of all three. Leaves keep their undersides.
    for (const auto& [slot, corners] : mesh.slots)
        for (size_t i = 0; i + 2 < corners.size(); i += 3)
            if (kept.contains(bodyOf[corners[i]]) && (slot == "leaf" || !LooksDown(mesh, &corners[i])))
                coarse.slots[slot].insert(coarse.slots[slot].end(), &corners[i], &corners[i] + 3);
    return coarse;
}

Mesh InOneColour(const Mesh& mesh) {
    Mesh plain;
    plain.vertices = mesh.vertices;
    std::vector<bool> isToned(mesh.vertices.size());
    for (const auto& [slot, corners] : mesh.slots) {
        // Of a name like "tiles/red" only "tiles" is looked up; a slot without a tone keeps its
        // name and its colours.
        const auto tone = kTones.find(slot.substr(0, slot.find('/')));
        auto& list = plain.slots[tone == kTones.end() ? slot : "distant"];
        list.insert(list.end(), corners.begin(), corners.end());
        if (tone == kTones.end()) continue;
        // A corner shared by several triangles is toned once; where two slots share it, the tone
        // of the first one stays.
        for (const uint32_t corner : corners)
            if (!isToned[corner]) {
                isToned[corner] = true;
                plain.vertices[corner].colour *= Vector4(Vector3(tone->second), 1);
            }
    }
    return plain;
}

}  // namespace torvex::generator
