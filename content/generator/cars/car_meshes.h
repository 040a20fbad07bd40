// A built car, cut up the way the game draws it: panels that take their own paint, wheels whose spokes can blur, and
// vertex colours that tell the shaders which tint or lamp a spot is.
#pragma once

#include <set>

#include "generator/cars/car.h"

namespace torvex::generator {

// By the list of the car's visuals that they belong to: "Bases", "Doors". Far levels have only the panels that may
// differ in colour.
std::map<std::string, Mesh> Panels(const Mesh& body, int level);
// A whole car for the distance, wheels and all, in as few materials as its colours allow. The model's own are kept.
Mesh DistantCar(const CarSet& car, const std::set<std::string>& ownMaterials);
Mesh Driver(const Mesh& body);  // no panel has him

// Each has the same slots at every level, empty ones too.
struct WheelMeshes {
    MeshData wheel, spokes, blurredSpokes, caliper;
};
WheelMeshes CutWheel(const Mesh& wheel, const Mesh& caliper);

// Along z, from the body to a hub that lies so many metres away.
Mesh DriveShaft(float length);
Mesh Damper(float length);

MeshData Square();     // of 1 m, seen from behind
MeshData WheelBack();  // a disc of 1 m, seen from the left

}  // namespace torvex::generator
