// What makes one car's colours its own: paint, plate, rims, seats. All other surfaces are the same for all cars.
#pragma once

#include "generator/cars/catalogue.h"
#include "generator/description.h"
#include "generator/workshop.h"

namespace torvex::generator {

// "E8A33D", as a player sees it, to light.
Vector3 LightFromHex(const std::string& hex);

// One way in which a model is seen on the road: as it left the factory, or in the colours of a rival.
struct Look {
    std::string name;                              // "Halden_Coupe__Rival1"
    std::map<std::string, std::string> materials;  // names by slot
};

// The factory's look comes first.
std::vector<Look> WriteLooks(Output& output, const CatalogueCar& model, const Description& car);

}  // namespace torvex::generator
