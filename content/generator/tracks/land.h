// The land round a road. Each stretch of road says what lies to its left and right (a cliff, a beach, a slope);
// every point of the land takes its height from the stretches near it, so the land always fits the road.
#pragma once

#include "generator/forms/mesh.h"
#include "generator/tracks/place.h"
#include "generator/tracks/road_line.h"

namespace torvex::generator {

constexpr int kFar = -1;                // land beyond the last stretch
constexpr float kStretch = 60;          // metres of road that are drawn or left out together
using Stretches = std::map<int, Mesh>;  // by number of the stretch
constexpr char kSlope[] = "/slope";
inline int StretchOf(float distance) { return int(distance / kStretch); }

class Land {
public:
    struct Spot {
        float height, away;  // metres above the sea; metres from the edge of the road, negative on it
        int section;         // the nearest one
        float aside;         // metres right of the road's middle there
        float water;         // height of the sea or of a lake around it; far below where there is none
    };

    Land(const Place& place, const Layout& layout, const RoadLine& road);

    Spot At(const Vector2& p) const;
    float Height(const Vector2& p) const { return At(p).height; }
    float WaterOver(
        const Vector2& p) const;  // height of the highest that is drawn there; far below where none is
    Vector3 Normal(const Vector2& p, float reach = 1.5f) const;

    // Ground in slots "ground" and "water": fine beside the road, coarse far away, without gaps. What lies further
    // from the road has slots of its own, which end in kSlope.
    Stretches Draw() const;

private:
    static constexpr int kLevels =
        52;  // side heights are kept at the squares of half steps: 0, 0.25, 1, 2.25 … 650 m
    struct Sample {
        Vector3 at;
        Vector2 right;
        std::array<float, kLevels> side[2];  // left, right
    };
    static float SideHeight(const Sample& sample, float aside);

    struct Lake {
        const Layout::Lake* drawn;
        Vector2 middle, along, across;  // both as long as half the lake
        float level;
    };
    float Mountains(const Vector2& p, float distance, float height) const;
    void DigLake(const Lake& lake, const Vector2& p, Spot& spot) const;
    void AddLake(Mesh& mesh, const Lake& lake) const;

    struct Square {
        int x, z, size;  // in units of the smallest square
    };
    std::vector<Square> Divide(Vector2& corner) const;
    float Width() const;  // of all land, in metres
    void AddOpenSea(Mesh& mesh, const Vector2& corner) const;
    // Takes away what nobody misses from the road, on a mesh that knows its heights.
    void Thin(Mesh& land, std::vector<uint32_t>& faces, std::vector<Spot>& spots) const;
    // How much a spot belongs to bare earth, shore and rock; the rest is overgrown.
    Vector3 Cover(const Vector2& p, const Spot& spot, const Vector3& normal) const;

    const Place& m_place;
    const Layout& m_layout;
    const RoadLine& m_road;
    std::vector<Sample> m_samples;
    // Where each sample lies, close together for speed. z is added to the square of its distance: the ground
    // belongs to the road that lies on it, not to one that crosses above.
    std::vector<Vector3> m_places;
    // Of so many places that follow each other, the circle around them: most lie too far away to matter to a spot.
    static constexpr size_t kGroup = 16;
    struct Group {
        Vector2 middle;
        float radius;
        float SquareTo(const Vector2& p) const {  // at most that of the nearest place
            const float gap = std::max(glm::distance(p, middle) - radius, 0.0f);
            return gap * gap;
        }
    };
    std::vector<Group> m_groups;
    std::vector<Lake> m_lakes;
};

}  // namespace torvex::generator
