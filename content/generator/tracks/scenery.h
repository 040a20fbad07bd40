// Everything that stands on the land: plants, rocks, houses and what people put beside a race.
#pragma once

#include "generator/tracks/land.h"

namespace torvex::generator {

struct Instance {
    int model, stretch;
    Matrix4 place;
    Vector3 tint{1};
    std::string furniture =
        "";  // the set that a race shows or hides it with: "Night", "Start"; empty: always there
    const Layout::Piece* piece = nullptr;  // that asked for it
    bool isScattered = false;              // by the place's rules for plants
};

struct Scenery {
    std::vector<Model> models;
    std::vector<Instance> things;
    struct Effect {
        std::string name;
        Vector3 at;
        float yaw;
    };
    std::vector<Effect> effects;
    std::vector<Vector3> streetLamps, tunnelLamps, garlands;  // from where cars are lit
};

// Metres from the road's edge to the nearest thing that a car could hit.
struct Clearance {
    float built = 1e9f;  // set pieces and houses: a wall holds cars back there
    float grown = 1e9f;  // trunks and rocks: open land ends there
};
using Room = std::vector<std::array<Clearance, 2>>;  // left and right of each section

// Plants and rocks by the place's rules.
void Scatter(Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
             const Land& land);
// Rows of houses, lamps along the road, signs before bends, start and finish, spectators, and the layout's own pieces.
void Dress(Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
           const Land& land);
// Takes away what reaches into the space that cars need, and plants that would grow through buildings. A set piece
// that stands in the way is a fault of the layout.
Room ClearTheWay(Scenery& scenery, const Layout& layout, const RoadLine& road, const Land& land);

}  // namespace torvex::generator
