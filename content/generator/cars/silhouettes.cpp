/*
 * Measures how alike cars look from the side. Each car's body and wheel meshes are read from the
 * built content and flattened into a grid of filled cells. Every pair of grids is then compared at
 * a range of lengthwise shifts, and the best match becomes the pair's overlap. The content must be
 * built beforehand, since a missing file or node throws ContentError.
 */
#include "generator/cars/silhouettes.h"

#include <bitset>

#include "core/error.h"
#include "core/files.h"
#include "core/mesh_data.h"
#include "core/yaml.h"
#include "generator/forms/parallel.h"

namespace torvex::generator {
namespace {

constexpr float kCell = 0.02f;  // metres
// In cells: the grid spans 7.2 m by 2.5 m. Fill leaves kFarthest columns (0.5 m) empty at both
// ends, so a shape can be shifted that far without its bits running into the next row.
constexpr int kLong = 360, kTall = 125, kFarthest = 25;
using Silhouette = std::bitset<size_t(kLong) * kTall>;  // rows from the ground up, rear first

std::string ReadBuilt(const std::string& file) {
    if (auto text = ReadFile(file)) return *text;
    throw ContentError(file + " is missing; the content has to be built first");
}

// Adds to what the shape already holds, so body and wheels merge into one outline. The sideways x
// is dropped; z = 0 falls on column 180 and z = -1 m on column 130.
void Fill(Silhouette& shape, const MeshData& mesh, const Vector3& place) {
    const auto flat = [&](uint32_t corner) {
        const Vector3 p = mesh.vertices[corner].position + place;
        return Vector2(p.z / kCell + kLong / 2.0f, p.y / kCell);
    };
    for (const MeshData::Part& part : mesh.parts)
        for (size_t i = 0; i < part.indices.size(); i += 3) {
            const Vector2 a = flat(part.indices[i]), b = flat(part.indices[i + 1]),
                          c = flat(part.indices[i + 2]);
            const Vector2 low = glm::min(a, glm::min(b, c)), high = glm::max(a, glm::max(b, c));
            const auto side = [](Vector2 from, Vector2 to, Vector2 p) {
                return (to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x);
            };
            for (int y = std::max(int(low.y), 0); y < std::min(int(high.y) + 1, kTall); ++y)
                for (int x = std::max(int(low.x), kFarthest);
                     x < std::min(int(high.x) + 1, kLong - kFarthest); ++x) {
                    const Vector2 p(float(x) + 0.5f, float(y) + 0.5f);
                    const float ab = side(a, b, p), bc = side(b, c, p), ca = side(c, a, p);
                    // A cell counts when its centre is inside or on an edge. Both signs are
                    // accepted because triangles on the car's far side appear with the opposite
                    // winding.
                    if (std::min({ab, bc, ca}) >= 0 || std::max({ab, bc, ca}) <= 0)
                        shape.set(size_t(y * kLong + x));
                }
        }
}

Vector3 PositionOf(const Yaml& node) {
    const Yaml* position = node.Find("position");
    if (!position) return Vector3(0);
    return {std::stof(position->items[0].text), std::stof(position->items[1].text),
            std::stof(position->items[2].text)};
}

const Yaml& Child(const Yaml& node, const std::string& name) {
    if (const Yaml* children = node.Find("children"))
        for (const Yaml& child : children->items)
            if (child.Find("node")->text == name) return child;
    throw ContentError("a car has no node called " + name);
}

// With its wheels, as it stands in the showroom.
Silhouette Draw(const std::string& built, const std::string& car) {
    const auto mesh = [&](const std::string& part) {
        return MeshData::FromBytes(ReadBuilt(built + "/meshes/" + car + "_" + part + ".mesh"));
    };
    const std::string file = built + "/templates/" + car + "_LOD0.yaml";
    const Yaml top = ParseYaml(ReadBuilt(file), file);
    Silhouette shape;
    Fill(shape, mesh("ProxyBody"), Vector3(0));
    for (const std::string wheel : {"Front", "Rear"})
        Fill(shape, mesh(wheel + "Wheel_LOD1"),
             PositionOf(Child(Child(top, "VisualWheels"), wheel + "Right")));
    return shape;
}

// Shared cells divided by cells covered by either: 3000 of 4000 gives 0.75. Two empty shapes give
// 0, not a division by zero.
float Overlap(const Silhouette& one, const Silhouette& other) {
    const auto share = [](const Silhouette& a, const Silhouette& b) {
        return float((a & b).count()) / float(std::max<size_t>((a | b).count(), 1));
    };
    float best = 0;
    // Shifting each shape in turn towards the front tries both directions, so cars whose origins
    // sit differently along their length still line up.
    for (size_t shift = 0; shift <= kFarthest; ++shift)
        best = std::max({best, share(one << shift, other), share(one, other << shift)});
    return best;
}

}  // namespace

std::vector<Likeness> CompareSilhouettes(const std::string& built, const std::vector<std::string>& cars) {
    std::vector<Silhouette> shapes(cars.size());
    // Each car writes only its own slot of a vector sized beforehand, so the ranges need no lock.
    InParallel(int(cars.size()), [&](int first, int last) {
        for (int i = first; i < last; ++i) shapes[size_t(i)] = Draw(built, cars[size_t(i)]);
    });
    std::vector<Likeness> pairs;
    for (size_t i = 0; i < cars.size(); ++i)
        for (size_t k = i + 1; k < cars.size(); ++k)
            pairs.push_back({cars[i], cars[k], Overlap(shapes[i], shapes[k])});
    // Most alike first.
    std::ranges::sort(pairs, std::greater(), &Likeness::overlap);
    return pairs;
}

}  // namespace torvex::generator
