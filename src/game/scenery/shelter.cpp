/*
 * Records what stands near a road in a grid of columns, each a 64-bit number with one bit per cube
 * of height, and sends rays through it. The constructor fixes the grid and the floor of each
 * column from the road's spots. Add then sets bits for the triangles of a mesh, and IsHidden and
 * Openness read them. Adding may run on several threads, but has to be finished before anything is
 * asked.
 */
#include "game/scenery/shelter.h"

#include <atomic>

namespace torvex::game {
namespace {

constexpr float kCube = 1.5f, kReach = 24;  // metres
constexpr float kEyeHeight = 2.2f;          // clear of the cubes that the road itself fills
constexpr int kMostSteps = 24;              // along one side of a triangle
constexpr float kNoRoad = 1e9f;

}  // namespace

Shelter::Shelter(const std::vector<Vector3>& road) {
    if (road.empty()) return;
    Vector3 high = m_low = road.front();
    for (const Vector3& spot : road) {
        m_low = glm::min(m_low, spot);
        high = glm::max(high, spot);
    }
    // The extra cube leaves a rim, so the loops below need no bounds checks. A single spot gives
    // (24 + 25.5) / 1.5 + 2 = 35 columns a side; it lies in column 17 and marks 1 to 33.
    m_low -= kReach + kCube;
    m_width = ToInt32((high.x + kReach - m_low.x) / kCube) + 2;
    m_depth = ToInt32((high.z + kReach - m_low.z) / kCube) + 2;
    m_columns.resize(static_cast<size_t>(m_width) * static_cast<size_t>(m_depth));
    m_floors.resize(m_columns.size(), kNoRoad);
    constexpr int kCubes = static_cast<int>(kReach / kCube);
    for (const Vector3& spot : road) {
        const int x = ToInt32((spot.x - m_low.x) / kCube), z = ToInt32((spot.z - m_low.z) / kCube);
        for (int row = z - kCubes; row <= z + kCubes; ++row)
            for (int column = row * m_width + x - kCubes, last = column + 2 * kCubes; column <= last;
                 ++column)
                m_floors[size_t(column)] = std::min(m_floors[size_t(column)], spot.y);
    }
}

std::optional<size_t> Shelter::ColumnOf(const Vector3& point) const {
    const float x = (point.x - m_low.x) / kCube, z = (point.z - m_low.z) / kCube;
    // Written as a negated test so that NaN is refused too, before the casts below.
    if (!(x >= 0 && z >= 0 && x < static_cast<float>(m_width) && z < static_cast<float>(m_depth)))
        return std::nullopt;
    const size_t column = static_cast<size_t>(z) * static_cast<size_t>(m_width) + static_cast<size_t>(x);
    return m_floors[column] < kNoRoad ? std::optional(column) : std::nullopt;
}

uint64_t Shelter::BitOf(size_t column, float height) const {
    // A point 4 m above the floor is in cube 2. Bits reach 64 cubes or 96 m up; anything higher
    // gives 0 and leaves no trace.
    const float cube = std::floor((height - m_floors[column]) / kCube);
    return cube >= 0 && cube < 64 ? uint64_t{1} << static_cast<int>(cube) : 0;
}

void Shelter::Fill(const Vector3& point) {
    // Threads may set bits in the same column at once. Relaxed order is enough, since bits are
    // only ever added here and their order doesn't matter.
    if (const auto column = ColumnOf(point))
        std::atomic_ref(m_columns[*column]).fetch_or(BitOf(*column, point.y), std::memory_order_relaxed);
}

void Shelter::Add(const MeshData& mesh, const Matrix4& place) {
    std::vector<Vector3> points;
    points.reserve(mesh.vertices.size());
    for (const MeshData::Vertex& vertex : mesh.vertices)
        points.emplace_back(place * Vector4(vertex.position, 1));
    for (const MeshData::Part& part : mesh.parts)
        for (size_t i = 0; i + 2 < part.indices.size(); i += 3) {
            const Vector3 &a = points[part.indices[i]], &b = points[part.indices[i + 1]],
                          &c = points[part.indices[i + 2]];
            const Vector3 middle = (a + b + c) / 3.0f;
            if (!ColumnOf(middle) && !ColumnOf(a) && !ColumnOf(b) && !ColumnOf(c)) continue;
            Fill(middle);
            const float longest = std::max({Length(b - a), Length(c - a), Length(c - b)});
            // A triangle smaller than a cube is represented by its middle alone.
            if (longest < kCube) continue;
            // Points lie closer than a cube: a side of 6 m gets 6 steps of 1 m. The cap limits a
            // triangle to 325 points, so very large ones are sampled more thinly.
            const int steps = std::min(static_cast<int>(longest / kCube * 1.4f) + 1, kMostSteps);
            const Vector3 across = (b - a) / static_cast<float>(steps),
                          along = (c - a) / static_cast<float>(steps);
            for (int u = 0; u <= steps; ++u)
                for (int v = 0; u + v <= steps; ++v)
                    Fill(a + across * static_cast<float>(u) + along * static_cast<float>(v));
        }
}

bool Shelter::IsHidden(const Vector3& spot, const Vector3& direction) const {
    // Half a cube per step, so that few cubes on the way are missed. The direction must have
    // length 1 for the reach to be in metres.
    for (float way = 1; way < kReach; way += kCube / 2) {
        const Vector3 point = spot + kUp * kEyeHeight + direction * way;
        if (const auto column = ColumnOf(point); column && m_columns[*column] & BitOf(*column, point.y))
            return true;
    }
    return false;
}

// Along a spiral from overhead down to a quarter of the way to the horizon.
float Shelter::Openness(const Vector3& spot) const {
    constexpr int kRays = 24;
    constexpr float kGoldenAngle = 137.508f;
    int seen = 0;
    for (int i = 0; i < kRays; ++i) {
        // Equal steps in the sine cut the sky into bands of equal area, so each ray counts the
        // same. They run from about 80 degrees down to 18.
        const float height = Degrees(std::asin(Lerp(1, 0.3f, (static_cast<float>(i) + 0.5f) / kRays)));
        seen += !IsHidden(spot, FromEuler({-height, kGoldenAngle * static_cast<float>(i), 0}) * kForward);
    }
    return static_cast<float>(seen) / kRays;
}

}  // namespace torvex::game
