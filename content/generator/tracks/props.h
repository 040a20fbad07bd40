// What cars run into: cones, fences and signs beside the road, and the obstacles of smash races on it. Their templates
// are in content/templates/props.
#pragma once

#include "generator/node_text.h"
#include "generator/tracks/scenery.h"
#include "generator/workshop.h"

namespace torvex::generator {

// A mesh for each thing of the kit, "PropCone".
void WritePropMeshes(Output& output, const Description& kit);

// Adds the nodes to the track. The room beside the road comes from ClearTheWay.
void PlaceProps(NodeText& track, const Place& place, const Layout& layout, const RoadLine& road,
                const Room& room);
// The spawner of a layout for smash races, with all places where obstacles can stand.
void PlaceObstacles(NodeText& track, const Layout& layout, const RoadLine& road);

}  // namespace torvex::generator
