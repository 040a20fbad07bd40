// A complete car at one detail level, ready for the game: body, wheels and where they go.
#pragma once

#include "generator/description.h"
#include "generator/forms/mesh.h"

namespace torvex::generator {

struct CarModel {
    Mesh body, frontWheel, rearWheel, frontCaliper, rearCaliper;  // wheels look along +x
    size_t Triangles() const;
};

// Most triangles of a whole car: the player's, an opponent's, one far away.
constexpr size_t kTriangles[3] = {30000, 9000, 3600};

struct CarSet {
    struct Axle {
        Vector3 hub{0.0f};  // right-hand side
        float radius = 0.34f, width = 0.25f;
        bool isOpen = false;  // the wheels stand beside the body
    };
    CarModel levels[3];
    Mesh distantBody;  // for where the car is a few dozen pixels wide
    // What others bump into. Lap times hang on it and on the hubs, so both needn't follow the looks.
    struct Hull {
        float half = 0.0f, rear = 0.0f, front = 0.0f, top = 0.0f;
    } hull;
    Axle axles[2];  // front, rear
    Mesh fender;    // turns with a front wheel, around whose middle it lies; empty for most cars
    Vector3 low{0.0f}, high{0.0f};  // bounds of the body
    struct Plates {
        bool front = false, rear = false;
    } plates;
    std::vector<std::pair<std::string, Vector3>>
        places;  // where the game hangs lights, flames, plates and the driver's view
    double milliseconds = 0.0;
};

CarSet BuildCar(const Description& car, const std::string& maker = "");

}  // namespace torvex::generator
