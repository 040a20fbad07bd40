// The ground of a world map: regions that melt into each other, level along the roads. Below 0 lies the sea.
#pragma once

#include "generator/description.h"
#include "generator/forms/mesh.h"

namespace torvex::generator {

Vector2 SpotOf(const Description& pair);            // [right, ahead]
Vector3 MapColour(const Description& hexadecimal);  // linear

class Terrain {
public:
    struct Region {
        Vector2 at, half;
        Vector3 low, high, rock;  // colours: two that make patches, and that of slopes
        float hills = 0;          // metres
        float fields = 0;         // share of the level land that is farmed
        bool hasMesas = false;
    };
    // Held back by a dam on its near side.
    struct Reservoir {
        Vector2 at;
        float radius, level;
    };
    struct Peak {
        Vector2 at;
        float radius, height;
    };
    struct Plan {
        std::vector<Region> regions;
        std::vector<Reservoir> reservoirs;
        std::vector<Peak> peaks;
        std::vector<Vector2> level;  // spots that hills keep away from
    };
    static constexpr float kPlain = 2.4f;  // height of level land

    explicit Terrain(Plan plan);

    float Height(const Vector2& p) const;
    Vector3 On(const Vector2& p) const { return {p.x, Height(p), p.y}; }
    Vector3 Normal(const Vector2& p) const;
    float ToLevelSpot(const Vector2& p) const;
    // Of something that stands there. The camera is too far away for the sun's own shadows.
    void AddShadow(const Vector2& p, float radius, float height);
    void AddMeshes(Mesh& land, Mesh& sea) const;

private:
    static constexpr float kCell = 1.6f, kMargin = 45;  // metres
    static constexpr int kTile = 16;                    // cells, on a side of the largest triangles

    Vector2 Corner(int x, int z) const { return m_low + Vector2(x, z) * kCell; }
    Region RegionAt(const Vector2& p) const;
    float Shape(const Vector2& p) const;
    Vector3 ColourAt(const Vector3& at, float steepness) const;
    // The crop that grows there; none on open land, or so near to a road.
    std::optional<Vector3> CropAt(const Vector2& p, const Region& region) const;

    Plan m_plan;
    Vector2 m_low{1e9f};
    int m_columns = 0, m_rows = 0;
    std::vector<float> m_heights, m_light;  // of each corner
};

}  // namespace torvex::generator
