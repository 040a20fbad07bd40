#include "game/cars/car_resources.h"

namespace torvex::game {

Shared<CarResources> CarResources::Load(const std::string& prefabName) {
    const auto resources = Make<CarResources>();
    resources->CarPrefab = Resources::Load<Template>(prefabName);
    if (!resources->CarPrefab) Debug::LogWarning(Topic::Cars, "Failed to load resource \"{0}\"", prefabName);
    return resources;
}

}  // namespace torvex::game
