// The files of one car: meshes of three detail levels, its hull and its template.
#pragma once

#include "generator/cars/car.h"
#include "generator/workshop.h"

namespace torvex::generator {

void WriteCar(Output& output, const std::string& name, const Description& description);

}  // namespace torvex::generator
