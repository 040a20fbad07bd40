// What a car is built from, loaded by name.
#pragma once

#include "engine/engine.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"
#include "game/cars/async_loader.h"

namespace torvex::game {

class CarResources : public Record {
public:
    // A template that is missing stays none, with a warning in the log.
    static Shared<CarResources> Load(const std::string& prefabName, const std::string& decalTexture = "");
    // The decal and the meshes of that detail level are read side by side, off the main thread. Stopping the loader
    // drops what has come.
    static AsyncLoader<Shared<CarResources>> LoadAsync(Component& owner, const std::string& prefabName,
                                                       const std::string& decalTexture, int lod);
    static Shared<Texture> LoadDecalTexture(const std::string& prefabName, const std::string& decalTexture);
    bool HasDecalLoaded(const std::string& name) const { return DecalTexture && name == m_decal_texture; }

    Shared<Template> CarPrefab;
    Shared<Texture> DecalTexture;
    std::vector<Shared<Mesh>> LodMeshes;  // read ahead; the template finds them by their names

private:
    static Routine LoadAsyncInternal(Answer<Shared<CarResources>> result, std::string prefabName,
                                     std::string decalTexture, int lod);
    static void LogLoadResourceWarning(const std::string& name);

    std::string m_decal_texture;
};

}  // namespace torvex::game
