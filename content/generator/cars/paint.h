// What makes one car's colours its own: its variants, their decals, and the few materials that only this model has.
#pragma once

#include "game/data/cars/car_variant.h"
#include "generator/cars/car.h"
#include "generator/cars/catalogue.h"
#include "generator/workshop.h"

namespace torvex::generator {

// "E8A33D", as a player sees it, to light.
Vector3 LightFromHex(const std::string& hex);

// Paint, glass, wheels and brakes with which a model leaves the factory; no decal yet.
game::CarVariant FactoryColours(const Vector3& colour, const Description& paint);

struct Looks {
    std::vector<std::string> variants;             // "Halden_Coupe__Rival1"; the factory's comes first
    std::map<std::string, std::string> materials;  // names by slot
};
Looks WriteLooks(Output& output, const CatalogueCar& model, const Description& drawing, const CarSet& car);

// The decals that the shop sells. They lie in metres on whichever car wears them.
void WriteShopDecals(Output& output);

}  // namespace torvex::generator
