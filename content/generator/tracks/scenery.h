// Everything that stands on the land: plants, rocks, houses and what people put beside a race.
#pragma once

#include "generator/tracks/land.h"

namespace torvex::generator {

struct Model {
    std::string name;
    Mesh near, far;                 // the far one from `reach` on; none when it is empty
    float reach = 60, gone = 1e9f;  // metres from the eye
};

struct Instance {
    int model, stretch;
    Matrix4 place;
    Vector3 tint{1};
};

struct Scenery {
    std::vector<Model> models;
    std::vector<Instance> things;
};

// Plants and rocks by the place's rules.
void Scatter(Scenery& scenery, const Place& place, const RoadLine& road, const Land& land);
// Rows of houses, lamps along the road, signs before bends, start and finish, spectators, and the layout's own pieces.
void Dress(Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
           const Land& land);

}  // namespace torvex::generator
