/*
 * Builds a template's tree once, collects the asset names in its fields and reads those files
 * before the tree is needed. Preload goes in stages, because each gives names to the next: meshes
 * name material slots, and materials and sprites name textures. ReadAll reads on workers and waits
 * for them; the upload routines then work on the main thread, spread over frames. What a holder is
 * given, UnloadUnused can't free.
 */
#include "engine/resource/preload.h"

#include <set>

#include "core/files.h"
#include "engine/engine.h"
#include "engine/object/template.h"
#include "engine/physics/collider.h"
#include "engine/render/gpu.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"
#include "engine/resource/loaded.h"
#include "engine/resource/mesh_file.h"
#include "engine/uikit/sprite.h"

namespace torvex {
namespace {

using Names = std::set<std::string>;
using NamesByKind = std::map<std::string_view, Names>;

void CollectFields(const Type& type, void* owner, NamesByKind& names);

// Calls CollectFields for a struct, which calls this for each field, so nested structs and lists
// are followed.
void Collect(const Shape& shape, void* value, NamesByKind& names) {
    // Takes the name from the Asset without calling Get, so collecting loads nothing.
    if (shape.kind == Shape::Kind::Asset) names[shape.assetKind].insert(*shape.assetName(value));
    if (shape.kind == Shape::Kind::Inline) CollectFields(shape.type(), value, names);
    for (size_t i = 0; shape.element && i < shape.count(value); ++i)
        Collect(*shape.element(), shape.item(value, i), names);
}

void CollectFields(const Type& type, void* owner, NamesByKind& names) {
    type.ForEachField(owner, [&](const Field& field, void* value) { Collect(*field.shape, value, names); });
}

// What a tree names that never wakes.
struct TreeResources {
    NamesByKind ofComponents, ofColliders;  // these read meshes in their own way

    // A cast to void* gives the address of the whole object, which the fields of its run-time type
    // start from.
    explicit TreeResources(const Template& source) {
        const Ref<Node> trial = source.Build();
        for (const Ref<Component>& component : trial->FindAllInChildren<Component>(Inactive::Too))
            CollectFields(component->GetType(), dynamic_cast<void*>(component.Get()),
                          component.As<Collider>() ? ofColliders : ofComponents);
        // The names were copied into the sets, so the tree isn't needed any longer.
        DestroyNow(trial);
        // An Asset field that isn't set gives an empty name, which names no file.
        for (NamesByKind* names : {&ofComponents, &ofColliders})
            for (auto& [kind, known] : *names) known.erase("");
    }
};

// Those that a material's file names.
std::vector<std::string> TexturesOf(const std::string& material) {
    std::vector<std::string> names;
    const std::string path = Resources::PathOf(Material::kFolder, material);
    // A material in memory isn't parsed again, so it adds no textures here.
    if (path.empty() || IsLoaded(Material::kFolder, material)) return names;
    // Reads the text without loading the material. A value counts when a texture has that name, so
    // 0.5 drops out unless a texture is called that.
    const Yaml file = ParseYaml(ReadFile(path).value_or(""), path);
    if (const Yaml* values = file.Find("values"))
        for (const auto& [parameter, value] : values->entries)
            if (!Resources::PathOf(Texture::kFolder, value.text).empty()) names.push_back(value.text);
    return names;
}

template <class T>
Routine ReadAll(Names names, HeldResources held) {
    // With a holder, loaded ones are asked for again, so that the callback puts them into it.
    if (!held) std::erase_if(names, [](const std::string& name) { return IsLoaded(T::kFolder, name); });
    if (names.empty()) co_return;
    // The callbacks share the count, which keeps it alive whatever becomes of the routine. A
    // missing file counts down, too.
    const auto missing = std::make_shared<size_t>(names.size());
    for (const std::string& name : names)
        Resources::LoadInBackground<T>(name, [missing, held](const Shared<Resource>& resource) {
            --*missing;
            if (held) held->push_back(resource);
        });
    co_await Until([missing] { return *missing == 0; });
}

// They name other resources, so this thread reads them, a few in each frame. Their textures may fill a frame, too.
Routine UploadMaterials(Names names, HeldResources held) {
    constexpr double kSecondsInFrame = 0.004;
    Stopwatch sinceFrame;
    for (const std::string& name : names) {
        const Shared<Material> material = Resources::Load<Material>(name);
        if (held) held->push_back(material);
        if (material) gpu::Upload(*material);
        // After 1 ms the next material follows in this frame if the GPU has room; after 5 ms it
        // waits.
        if (sinceFrame.Seconds() < kSecondsInFrame && gpu::HasRoomForUploads()) continue;
        // Waits one frame at least, even when there is room, since the time may have run out.
        do co_await NextFrame();
        while (!gpu::HasRoomForUploads());
        sinceFrame.Restart();
    }
}
// Atlases are large: together they would hold up a frame.
Routine UploadSprites(Names names) {
    for (const std::string& name : names) {
        const Shared<Sprite> sprite = Resources::Load<Sprite>(name);
        if (!sprite || !sprite->texture.Get()) continue;
        while (!gpu::HasRoomForUploads()) co_await NextFrame();
        gpu::Upload(*sprite->texture);
    }
}

}  // namespace

Routine Preload(std::string templateName, HeldResources held) {
    const Shared<Template> source = co_await LoadTemplate(templateName);
    if (held) held->push_back(source);
    // Without a running renderer only the template is read.
    if (!source || !Renderer::IsRunning()) co_return;

    auto [names, namesOfColliders] = TreeResources(*source);
    co_await ReadAll<MeshFile>(namesOfColliders[MeshFile::kFolder], held);
    const Names meshes = names[Mesh::kFolder];
    co_await ReadAll<Mesh>(meshes, held);
    co_await ReadAll<Sprite>(names[Sprite::kFolder], held);
    // References into a map stay valid when other kinds are added to it.
    Names &materials = names[Material::kFolder], &textures = names[Texture::kFolder];
    for (const std::string& name : meshes)
        if (const Shared<Mesh> mesh = Resources::Load<Mesh>(name))
            for (const MeshData::Part& part : mesh->Data().parts) materials.insert(part.slot);

    // A renderer may have another one for a slot than the mesh says.
    std::erase_if(materials,
                  [](const std::string& name) { return Resources::PathOf(Material::kFolder, name).empty(); });
    for (const std::string& material : materials)
        for (const std::string& name : TexturesOf(material)) textures.insert(name);
    // The sprites were read above, so Load finds them in memory, and Name doesn't load the
    // texture.
    for (const std::string& name : names[Sprite::kFolder])
        if (const Shared<Sprite> sprite = Resources::Load<Sprite>(name))
            textures.insert(sprite->texture.Name());
    textures.erase("");
    // Read before the uploads, so that these find the textures in memory instead of reading them
    // on this thread.
    co_await ReadAll<Texture>(textures, held);
    co_await UploadSprites(names[Sprite::kFolder]);
    co_await UploadMaterials(materials, held);
}

}  // namespace torvex
