// Something that stands on the land, in several looks from the finest. Behind the last one it isn't seen at all.
#pragma once

#include "generator/forms/mesh.h"

namespace torvex::generator {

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

}  // namespace torvex::generator
