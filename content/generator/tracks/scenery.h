// Everything that stands on the land: plants, rocks, houses and what people put beside a race.
#pragma once

#include "generator/tracks/land.h"

namespace torvex::generator {

// One thing in several looks, from the finest. Behind the last one it isn't seen at all.
struct Model {
    struct Shape {
        Mesh mesh;
        float until;  // metres from the eye
    };
    std::string name;
    std::vector<Shape> shapes;

    const Mesh* At(float metres) const {
        for (const Shape& shape : shapes)
            if (metres < shape.until) return &shape.mesh;
        return nullptr;
    }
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
