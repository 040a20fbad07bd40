// How much a player's camera sees of a track, so that it stays within what phones can draw.
#pragma once

#include "generator/tracks/road_line.h"

namespace torvex::generator {

// Something that is drawn or left out as a whole.
struct Piece {
    Vector3 low{0}, high{0};                   // of the box that holds it
    Vector3 middle{0};                         // where its distance from the eye is measured
    float radius = 0, from = 0, until = 1e9f;  // metres: shown between them, at full detail
    size_t triangles = 0;
};

struct Sight {
    size_t triangles = 0;
    float at = 0;  // metres along the road
};
// The fullest view of a camera that follows a car. Low detail makes the distances shorter.
Sight FullestView(const RoadLine& road, const std::vector<Piece>& pieces, float detail);

}  // namespace torvex::generator
