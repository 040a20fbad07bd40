// What a car is built from, loaded by name.
#pragma once

#include "engine/engine.h"
#include "engine/render/texture.h"

namespace torvex::game {

class CarResources : public Record {
public:
    // A template that is missing stays none, with a warning in the log.
    static Shared<CarResources> Load(const std::string& prefabName, const std::string& decalTexture = "");
    static Shared<Texture> LoadDecalTexture(const std::string& prefabName, const std::string& decalTexture);
    bool HasDecalLoaded(const std::string& name) const { return DecalTexture && name == m_decal_texture; }

    Shared<Template> CarPrefab;
    Shared<Texture> DecalTexture;

private:
    std::string m_decal_texture;
};

}  // namespace torvex::game
