// What cars meet on a track: the surfaces under their wheels, by layer, and the walls that hold them.
#pragma once

#include "generator/tracks/road.h"
#include "generator/tracks/scenery.h"

namespace torvex::generator {

constexpr float kMostRunOff = 15;  // metres of open land that can be driven on
constexpr float kReset = 20;       // metres beyond, where a car is brought back to the road

// Metres beside the road that are nearer to this part of it than to any other, at most kMostRunOff.
float OwnLand(const Land& land, const Section& s, int side);

// Roads in the layer "Road" that throw up sand or water, and verges in "RoadRunOff" that throw up sand or only smoke.
// Cars know them by these names.
constexpr const char *kSandyRoad = "RoadBeach", *kWetRoad = "RoadWater";
constexpr const char *kSandyVerge = "RoadRunOffBeach", *kPavedVerge = "RoadRunOffRoad";

// By layer: the floors of roads and run-offs, Water and DeepWater in fords, Reset, WallCollision; and those above.
std::map<std::string, Mesh> LayGround(const Place& place, const Layout& layout, const RoadLine& road,
                                      const Land& land, const Room& room);

}  // namespace torvex::generator
