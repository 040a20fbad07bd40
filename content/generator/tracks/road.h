// What is drawn along the road: surface, verges, kerbs, and the rails, walls and fences at its sides.
#pragma once

#include "generator/tracks/land.h"

namespace torvex::generator {

// A band swept along the road: (metres from the road's edge outwards, metres above the road), drawn left to right.
using Profile = std::vector<Vector2>;
struct Band {
    int from, to;  // sections
    int side;      // 0 left, 1 right
    Vector4 colour{1};
    bool isUpright = true;  // else it leans with the camber
};
void Sweep(Mesh& mesh, const std::string& slot, const RoadLine& road, const Band& band,
           const Profile& profile);

void DrawRoad(Stretches& stretches, const Place& place, const RoadLine& road);

// What stands at the edge of the road there: parapet, rail, fence, blocks or nothing. Bridges always have a parapet.
std::string EdgeAt(const Place& place, const Layout& layout, const Section& section, int side);
// Metres from the road's edge to the face that a car meets.
float EdgeDistance(const std::string& edge);
void DrawEdges(Stretches& stretches, const Place& place, const Layout& layout, const RoadLine& road);

}  // namespace torvex::generator
