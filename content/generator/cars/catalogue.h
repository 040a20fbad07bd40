// What the design's sheets say about a model that shows on its body.
#pragma once

#include "core/math.h"

namespace torvex::generator {

struct CatalogueCar {
    std::string name;  // "Halden_Coupe": of its template
    std::string maker, model, year;
    std::string carClass;  // "Road": each class drives in its own way
    Vector3 colour{0.5f};  // as it leaves the factory; light
};

// One for each model, in the order of the sheet.
std::vector<CatalogueCar> ReadCatalogue(const std::string& tables);

}  // namespace torvex::generator
