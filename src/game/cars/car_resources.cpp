/*
 * Gathers a car's template, decal and meshes by name, either in one direct call or in a routine
 * that waits for background reads. The direct way fills in the template and decal and leaves the
 * mesh list empty. The routine starts the mesh reads, waits for the decal, then for the meshes,
 * then for the template, and gives its answer only at the end. Either way the resources are handed
 * over even if something failed to load, so callers must check the parts.
 */
#include "game/cars/car_resources.h"

namespace torvex::game {
namespace {

using AsyncResourceLoader = Answer<Shared<Resource>>;

template <class T>
AsyncResourceLoader LoadResourceAsync(const std::string& name) {
    const AsyncResourceLoader loader;
    Resources::LoadInBackground<T>(name,
                                   [loader](const Shared<Resource>& resource) { loader.Give(resource); });
    return loader;
}

}  // namespace

Shared<CarResources> CarResources::Load(const std::string& prefabName, const std::string& decalTexture) {
    const auto resources = Make<CarResources>();
    resources->CarPrefab = Resources::Load<Template>(prefabName);
    if (!resources->CarPrefab) LogLoadResourceWarning(prefabName);
    // The name is kept even if the texture fails to load, which is why HasDecalLoaded tests the
    // texture as well.
    resources->m_decal_texture = decalTexture;
    resources->DecalTexture = LoadDecalTexture(prefabName, decalTexture);
    return resources;
}

Shared<Texture> CarResources::LoadDecalTexture(const std::string&, const std::string& decalTexture) {
    return decalTexture.empty() ? nullptr : Resources::Load<Texture>(decalTexture);
}

AsyncLoader<Shared<CarResources>> CarResources::LoadAsync(Component& owner, const std::string& prefabName,
                                                          const std::string& decalTexture, int lod) {
    return {owner, [&](Answer<Shared<CarResources>> result) {
                return LoadAsyncInternal(result, prefabName, decalTexture, lod);
            }};
}

// The strings come by value because a coroutine lives on after its caller's references may have
// ended.
Routine CarResources::LoadAsyncInternal(Answer<Shared<CarResources>> result, std::string prefabName,
                                        std::string decalTexture, int lod) {
    const std::string level = Format("_LOD{0}", lod);
    std::vector<AsyncResourceLoader> meshes;
    // Exactly one part may stand between the prefab's name and the level: for "Car" and level 1,
    // "Car_Body_LOD1" fits, but "Car_Sport_Body_LOD1" and "Car_LOD1" don't.
    for (const std::string& name : Resources::Names(Mesh::kFolder))
        if (name.starts_with(prefabName + "_") && name.ends_with(level) &&
            name.find('_', prefabName.size() + 1) == name.size() - level.size())
            meshes.push_back(LoadResourceAsync<Mesh>(name));
    const auto resources = Make<CarResources>();
    resources->m_decal_texture = decalTexture;
    if (!decalTexture.empty()) {
        const Shared<Resource> decal = co_await LoadResourceAsync<Texture>(decalTexture);
        resources->DecalTexture = decal.As<Texture>();
        if (!resources->DecalTexture) LogLoadResourceWarning(decalTexture);
    }
    for (const AsyncResourceLoader& mesh : meshes) {
        const Shared<Resource> loaded = co_await mesh;
        resources->LodMeshes.push_back(loaded.As<Mesh>());
    }
    // The template comes last because it finds the meshes by name, so they must be there already.
    resources->CarPrefab = co_await LoadTemplate(prefabName);
    if (!resources->CarPrefab) LogLoadResourceWarning(prefabName);
    result.Give(resources);
}

void CarResources::LogLoadResourceWarning(const std::string& name) {
    Debug::LogWarning(Topic::Cars, "Failed to load resource \"{0}\"", name);
}

}  // namespace torvex::game
