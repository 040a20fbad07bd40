// What stands over and beside a road, in coarse cubes: enough to tell a lane, a bridge or a tunnel from open land.
#pragma once

#include "core/mesh_data.h"

namespace torvex::game {

class Shelter {
public:
    explicit Shelter(const std::vector<Vector3>& road);    // only what is near these spots counts
    void Add(const MeshData& mesh, const Matrix4& place);  // from any thread

    // From a little above a spot of the road.
    bool IsHidden(const Vector3& spot, const Vector3& direction) const;
    float Openness(const Vector3& spot) const;  // share of the sky that is seen

private:
    // The cubes above each other are the bits of a number, from the lowest road near them. None far from the road.
    std::optional<size_t> ColumnOf(const Vector3& point) const;
    uint64_t BitOf(size_t column, float height) const;  // 0 below the road
    void Fill(const Vector3& point);

    Vector3 m_low{0};
    int m_width = 0, m_depth = 0;
    std::vector<uint64_t> m_columns;
    std::vector<float> m_floors;  // by column: the height of that road
};

}  // namespace torvex::game
