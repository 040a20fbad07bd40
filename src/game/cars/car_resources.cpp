#include "game/cars/car_resources.h"

namespace torvex::game {

Shared<CarResources> CarResources::Load(const std::string& prefabName, const std::string& decalTexture) {
    const auto resources = Make<CarResources>();
    resources->CarPrefab = Resources::Load<Template>(prefabName);
    if (!resources->CarPrefab) Debug::LogWarning(Topic::Cars, "Failed to load resource \"{0}\"", prefabName);
    resources->m_decal_texture = decalTexture;
    resources->DecalTexture = LoadDecalTexture(prefabName, decalTexture);
    return resources;
}

Shared<Texture> CarResources::LoadDecalTexture(const std::string&, const std::string& decalTexture) {
    return decalTexture.empty() ? nullptr : Resources::Load<Texture>(decalTexture);
}

}  // namespace torvex::game
