// What a car is built from, loaded by name.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class CarResources : public Record {
public:
    // A template that is missing stays none, with a warning in the log.
    static Shared<CarResources> Load(const std::string& prefabName);

    Shared<Template> CarPrefab;
};

}  // namespace torvex::game
