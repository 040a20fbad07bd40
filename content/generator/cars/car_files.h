// The files of one model: meshes of three detail levels, its hull, its template, and one more for each of its looks.
#pragma once

#include "generator/cars/car.h"
#include "generator/cars/catalogue.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WriteCar(Output& output, const CatalogueCar& model, const Description& drawing);
// Squares for shadows and glows, and the decals of the shop.
void WriteSharedCarParts(Output& output);

}  // namespace torvex::generator
