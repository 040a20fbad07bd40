// What hills hide from whoever drives on the road.
#pragma once

#include <set>

#include "generator/tracks/land.h"

namespace torvex::generator {

class Sightlines {
public:
    static constexpr float kRadius = 15,
                           kHeight = 5;  // metres round a view, and above it, for which it holds

    // Takes the bare land. What is built on it hides nothing, as bridges would hide what lies below them.
    Sightlines(const RoadLine& road, const Stretches& land);

    // What belongs to a piece, which is drawn or left out as a whole.
    void Add(int piece, const Mesh& mesh);
    void Add(int piece, const Vector3& low, const Vector3& high);

    struct View {
        Vector3 at;
        std::set<int> seen;  // pieces
    };
    std::vector<View> Views() const;

private:
    void Lay(const Vector3& a, const Vector3& b, const Vector3& c);
    float& LandAt(int x, int z) { return m_land[size_t(z * m_width + x)]; }
    float LandAt(const Vector2& p) const;
    void Raise(int piece, const Vector3& point);
    struct Square {
        Vector2 middle;
        float top;
    };
    using Pieces = std::vector<std::pair<int, std::vector<Square>>>;
    std::set<int> SeenFrom(const Vector3& eye, const Pieces& pieces, std::vector<size_t>& shown) const;

    const RoadLine& m_road;
    Vector2 m_corner;
    int m_width = 0, m_depth = 0;
    std::vector<float> m_land;                                   // lowest heights around each point of a grid
    std::map<int, std::map<std::pair<int, int>, float>> m_tops;  // of each piece, by square
};

}  // namespace torvex::generator
