/*
 * Gathers what a car is built from, either at once or in a routine that spreads the work over
 * frames. One method pairs each resource name with the field that it fills, and both ways run
 * through it, so a resource added there is loaded by both. The routine first loads the templates
 * one after another, then starts the remaining loads together and waits for them. Fields are
 * filled only after the last has finished, and only then is the result given.
 */
#include "game/car_body/car_resources.h"

#include "engine/app/main_thread.h"
#include "game/car_body/load_resource.h"

namespace torvex::game {
namespace {

template <class T>
Answer<Shared<Resource>> LoadResourceAsync(const std::string& name) {
    // Copies share one answer: the loader gives through the captured copy while the caller waits
    // on the returned one.
    const Answer<Shared<Resource>> answer;
    // Templates name other resources, which only the main thread may look up.
    if constexpr (std::is_same_v<T, Template>)
        MainThread::Post([answer, name] { answer.Give(Resources::Load<Template>(name)); });
    else
        Resources::LoadInBackground<T>(name, [answer](const Shared<Resource>& one) { answer.Give(one); });
    return answer;
}

// "Halden_Coupe_Doors_LOD0" is one of the Halden_Coupe's; "Halden_Coupe_S_Doors_LOD0" would be another model's.
std::vector<std::string> MeshNamesOf(const std::string& prefabName, int lod) {
    const std::string model = prefabName + "_", level = Format("_LOD{0}", lod);
    std::vector<std::string> names = Resources::Names(Mesh::kFolder, model);
    // The first underscore after the model's name must be the one that begins the level. For
    // Halden_Coupe_ (13 characters) the Doors name has it at 18, which is 23 - 5, and stays; the
    // S_Doors name has it at 14 instead of 20 and goes. A panel's own name therefore can't contain
    // an underscore.
    std::erase_if(names, [&](const std::string& name) {
        return !name.ends_with(level) || name.find('_', model.size()) != name.size() - level.size();
    });
    return names;
}

// Every car is made from the template of its closest level, which also has parts without levels and the far body.
std::vector<std::string> MeshNamesOfTemplate(const std::string& prefabName) {
    std::vector<std::string> names = MeshNamesOf(prefabName, 0);
    for (const char* part : {"_Bases_LOD2", "_Driver"})
        if (!Resources::PathOf(Mesh::kFolder, prefabName + part).empty()) names.push_back(prefabName + part);
    return names;
}

}  // namespace

std::string CarResources::CarLodPrefabPath(const std::string& prefabName, int lod) {
    return Format("{0}_LOD{1}", prefabName, lod);
}

template <class Take>
void CarResources::ForEachResource(int lod, Take take) {
    take(m_prefab_name, CarPrefab);
    take(m_decal_texture, DecalTexture);
    // Without this check an empty name would become "_LOD0", which the routine's test for empty
    // names wouldn't catch.
    if (!m_prefab_name.empty()) take(CarLodPrefabPath(m_prefab_name, lod), LodMeshesObject);
    if (m_player_type != ePlayerType::Frontend) {
        take(m_skidmark_renderer_resources_path, SkidmarkRendererPrefab);
        take(m_brake_trails_resource_path, BrakeLightTrailPrefab);
        take(m_exhaust_trails_resource_path, ExhaustTrailPrefab);
    }

    const std::vector<std::string> meshes = MeshNamesOf(m_prefab_name, lod);
    // The list must have its final size before a place in it is handed out: the background loads
    // keep references to these elements, and growing the list later could move them.
    LodMeshes.resize(meshes.size());
    for (size_t i = 0; i < meshes.size(); ++i) take(meshes[i], LodMeshes[i]);
}

void CarResources::Dispose() {
    StopLoadingAndDestroyResources();
    CarPrefab = LodMeshesObject = SkidmarkRendererPrefab = BrakeLightTrailPrefab = ExhaustTrailPrefab =
        nullptr;
    DecalTexture = nullptr;
    LodMeshes.clear();
    m_forTemplate.clear();
}

// ---------------------------------------------------------------- at once

Shared<CarResources> CarResources::Load(const std::string& prefabName, const std::string& decalTexture,
                                        ePlayerType playerType, int lod) {
    const auto resources = Make<CarResources>(prefabName, decalTexture, playerType);
    resources->LoadInternal(lod);
    return resources;
}

void CarResources::LoadInternal(int lod) {
    // The type of each field decides what kind of resource is loaded for it.
    ForEachResource(
        lod, []<class T>(const std::string& name, Shared<T>& place) { place = LoadResource<T>(name); });
}

Shared<Texture> CarResources::LoadDecalTexture(const std::string&, const std::string& decalTexture) {
    return LoadResource<Texture>(decalTexture);
}
Shared<Template> CarResources::LoadBrakeTrailPrefab() {
    return LoadResource<Template>(m_brake_trails_resource_path);
}
Shared<Template> CarResources::LoadExhaustTrailPrefab() {
    return LoadResource<Template>(m_exhaust_trails_resource_path);
}

// ---------------------------------------------------------------- in the background

AsyncLoader<Shared<CarResources>> CarResources::LoadAsync(Component& owner, const std::string& prefabName,
                                                          const std::string& decalTexture,
                                                          ePlayerType playerType, int lod) {
    // The captured references are used only while the loader is being built. The routine gets its
    // own copies, so the caller's strings may go away while it runs.
    return {owner, [&](Answer<Shared<CarResources>> result) {
                return LoadAsyncInternal(Make<CarResources>(prefabName, decalTexture, playerType), lod,
                                         result);
            }};
}

// Holding the object by value keeps it alive while the routine waits, since the pending loads
// refer to its fields.
Routine CarResources::LoadAsyncInternal(Shared<CarResources> self, int lod,
                                        Answer<Shared<CarResources>> result) {
    // One a frame. The car's own template contains the other.
    for (const std::string& name : {CarLodPrefabPath(self->m_prefab_name, 0), self->m_prefab_name}) {
        if (Resources::PathOf(Template::kFolder, name).empty()) continue;
        const Answer<Shared<Template>> loader = LoadTemplate(name);
        self->m_forTemplate.push_back(co_await loader);
    }
    // These are held beside the fields so that they stay loaded for the templates. At level 0 the
    // same panel names are asked for again below, to fill LodMeshes.
    for (const std::string& name : MeshNamesOfTemplate(self->m_prefab_name))
        self->m_loaders.push_back(
            {name, LoadResourceAsync<Mesh>(name),
             [&kept = self->m_forTemplate](const Shared<Resource>& resource) { kept.push_back(resource); }});
    self->ForEachResource(lod, [&]<class T>(const std::string& name, Shared<T>& place) {
        if (name.empty()) return;
        self->m_loaders.push_back({name, LoadResourceAsync<T>(name),
                                   [&place](const Shared<Resource>& resource) { place = resource.As<T>(); }});
    });
    for (size_t i = 0; i < self->m_loaders.size(); ++i) {
        // The index and the copied answer keep no reference into the list across the wait, during
        // which the list may change.
        const Answer<Shared<Resource>> loader = self->m_loaders[i].m_loader;
        co_await loader;
    }
    // This comes before the answer is given, so whoever waits for it finds the fields filled.
    self->AcquireResources();
    result.Give(self);
}

void CarResources::AcquireResources() {
    for (const AsyncResourceLoader& loader : std::exchange(m_loaders, {})) {
        // A failed load is only reported; the loop goes on with the others.
        if (!loader.m_loader.Get()) LogLoadResourceWarning(loader.name);
        loader.m_acquire_resource(loader.m_loader.Get());
    }
}

}  // namespace torvex::game
