// Houses from a place's building rules: walls, roof, windows with frames and shutters, doors, balconies, awnings.
#pragma once

#include "generator/tracks/scenery.h"

namespace torvex::generator {

// Lays uv in metres along walls and slopes, so that stones and tiles keep their size.
void MapMetres(Mesh& mesh, size_t firstVertex);

// A house that looks along -z, standing on the origin with its front wall at z = 0.
// Gives its width, so that a street can be filled without gaps.
Model BuildHouse(const Place::Houses& style, uint32_t seed, float& width);

}  // namespace torvex::generator
