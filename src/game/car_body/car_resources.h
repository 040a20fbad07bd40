// What a car is built from, loaded by name. What is missing stays none, with a warning in the log.
#pragma once

#include "engine/engine.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"
#include "game/car_body/async_loader.h"
#include "game/car_body/car_player_type.h"

namespace torvex::game {

class CarResources : public Record {
public:
    static constexpr const char *m_skidmark_renderer_resources_path = "SkidMarkRenderer",
                                *m_brake_trails_resource_path = "BrakeLightTrail",
                                *m_exhaust_trails_resource_path = "ExhaustTrail";

    CarResources(std::string prefabName, std::string decalTexture, ePlayerType playerType)
        : m_prefab_name(std::move(prefabName)),
          m_decal_texture(std::move(decalTexture)),
          m_player_type(playerType) {}

    static Shared<CarResources> Load(const std::string& prefabName, const std::string& decalTexture,
                                     ePlayerType playerType, int lod);
    // The files are read side by side; meshes and the decal off the main thread.
    static AsyncLoader<Shared<CarResources>> LoadAsync(Component& owner, const std::string& prefabName,
                                                       const std::string& decalTexture,
                                                       ePlayerType playerType, int lod);
    // What is still being read is dropped when it comes; what has been taken stays.
    void StopLoadingAndDestroyResources() { m_loaders.clear(); }
    void Dispose();  // lets go of everything

    // ---- for a car without a set of its own
    static Shared<Texture> LoadDecalTexture(const std::string& prefabName, const std::string& decalTexture);
    static Shared<Template> LoadBrakeTrailPrefab();
    static Shared<Template> LoadExhaustTrailPrefab();

    static std::string CarLodPrefabPath(const std::string& prefabName, int lod);  // "Halden_Coupe_LOD1"
    bool HasDecalLoaded(const std::string& name) const { return DecalTexture && name == m_decal_texture; }

    Shared<Template> CarPrefab;
    Shared<Texture> DecalTexture;
    Shared<Template> LodMeshesObject;     // the car at the detail level that was asked for
    std::vector<Shared<Mesh>> LodMeshes;  // what it shows there
    Shared<Template> SkidmarkRendererPrefab, BrakeLightTrailPrefab, ExhaustTrailPrefab;  // none in the menus

private:
    using AcquireResource = std::function<void(const Shared<Resource>&)>;
    // One file on its way, and where it goes.
    struct AsyncResourceLoader {
        std::string name;
        Answer<Shared<Resource>> m_loader;
        AcquireResource m_acquire_resource;
    };

    // Calls the function with the name of each file and its place in this set.
    template <class Take>
    void ForEachResource(int lod, Take take);
    void LoadInternal(int lod);
    static Routine LoadAsyncInternal(Shared<CarResources> self, int lod, Answer<Shared<CarResources>> result);
    void AcquireResources();

    std::string m_prefab_name, m_decal_texture;
    ePlayerType m_player_type;
    std::vector<AsyncResourceLoader> m_loaders;
    std::vector<Shared<Resource>> m_forTemplate;  // what making the car would otherwise wait for
};

}  // namespace torvex::game
