#include "game/cars/car_resources.h"

namespace torvex::game {

Shared<CarResources> CarResources::Load(const std::string& prefabName) {
    const auto resources = Make<CarResources>();
    const bool isDrawn = !Resources::PathOf("templates", prefabName).empty();
    resources->CarPrefab = Resources::Load<Template>(isDrawn ? prefabName : "StandInCar");
    if (!resources->CarPrefab) Debug::LogWarning(Topic::Cars, "Failed to load resource \"{0}\"", prefabName);
    return resources;
}

}  // namespace torvex::game
