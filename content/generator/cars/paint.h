// What makes one car's colours its own: paint, plate, rims, seats. All other surfaces are the same for all cars.
#pragma once

#include "generator/description.h"
#include "generator/workshop.h"

namespace torvex::generator {

// Gives the names of the materials by slot.
std::map<std::string, std::string> WritePaint(Output& output, const std::string& name,
                                              const Description& car);

}  // namespace torvex::generator
