// What is drawn along the road: surface, verges, kerbs, and the rails, walls, cliffs and tunnels at its sides.
#pragma once

#include "generator/tracks/land.h"

namespace torvex::generator {

// Slots: "ground", "kerb", and "road_" with the name of each of the place's roads.
void DrawRoad(Stretches& stretches, const Place& place, const Layout& layout, const RoadLine& road);

// Whether people or hoardings stand beside the road there.
bool IsWatched(const Layout& layout, const Section& section);
// What stands at the edge of the road there; none where the land is open. Bridges always have a parapet, and crowds
// a barrier.
const Edge* EdgeAt(const Place& place, const Layout& layout, const Section& section, int side);
void DrawEdges(Stretches& stretches, const Place& place, const Layout& layout, const RoadLine& road,
               const Land& land);
// What keeps the sun out of the tunnels in one stretch, and is never seen; empty where there are none.
Mesh DrawRoof(const Place& place, const Layout& layout, const RoadLine& road, int stretch);

}  // namespace torvex::generator
