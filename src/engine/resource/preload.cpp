#include "engine/resource/preload.h"

#include <set>

#include "core/files.h"
#include "engine/engine.h"
#include "engine/object/template.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"
#include "engine/resource/loaded.h"
#include "engine/uikit/sprite.h"

namespace torvex {
namespace {

using Names = std::set<std::string>;
using NamesByKind = std::map<std::string_view, Names>;

void CollectFields(const Type& type, void* owner, NamesByKind& names);

void Collect(const Shape& shape, void* value, NamesByKind& names) {
    if (shape.kind == Shape::Kind::Asset) names[shape.assetKind].insert(*shape.assetName(value));
    if (shape.kind == Shape::Kind::Inline) CollectFields(shape.type(), value, names);
    for (size_t i = 0; shape.element && i < shape.count(value); ++i)
        Collect(*shape.element(), shape.item(value, i), names);
}

void CollectFields(const Type& type, void* owner, NamesByKind& names) {
    type.ForEachField(owner, [&](const Field& field, void* value) { Collect(*field.shape, value, names); });
}

// What a tree names that never wakes.
NamesByKind ResourcesOf(const Template& source) {
    NamesByKind names;
    const Ref<Node> trial = source.Build();
    for (const Ref<Component>& component : trial->FindAllInChildren<Component>(Inactive::Too))
        CollectFields(component->GetType(), dynamic_cast<void*>(component.Get()), names);
    DestroyNow(trial);
    for (auto& [kind, known] : names) known.erase("");
    return names;
}

// Those that a material's file names.
std::vector<std::string> TexturesOf(const std::string& material) {
    std::vector<std::string> names;
    const std::string path = Resources::PathOf(Material::kFolder, material);
    if (path.empty() || IsLoaded(Material::kFolder, material)) return names;
    const Yaml file = ParseYaml(ReadFile(path).value_or(""), path);
    if (const Yaml* values = file.Find("values"))
        for (const auto& [parameter, value] : values->entries)
            if (!Resources::PathOf(Texture::kFolder, value.text).empty()) names.push_back(value.text);
    return names;
}

template <class T>
Routine ReadAll(Names names) {
    std::erase_if(names, [](const std::string& name) { return IsLoaded(T::kFolder, name); });
    if (names.empty()) co_return;
    const auto missing = std::make_shared<size_t>(names.size());
    for (const std::string& name : names)
        Resources::LoadInBackground<T>(name, [missing](const Shared<Resource>&) { --*missing; });
    co_await Until([missing] { return *missing == 0; });
}

}  // namespace

Routine Preload(std::string templateName) {
    const Shared<Template> source = co_await LoadTemplate(templateName);
    if (!source || !Renderer::IsRunning()) co_return;

    NamesByKind names = ResourcesOf(*source);
    const Names meshes = names[Mesh::kFolder];
    co_await ReadAll<Mesh>(meshes);
    co_await ReadAll<Sprite>(names[Sprite::kFolder]);
    Names &materials = names[Material::kFolder], &textures = names[Texture::kFolder];
    for (const std::string& name : meshes)
        if (const Shared<Mesh> mesh = Resources::Load<Mesh>(name))
            for (const MeshData::Part& part : mesh->Data().parts) materials.insert(part.slot);

    for (const std::string& material : materials)
        for (const std::string& name : TexturesOf(material)) textures.insert(name);
    for (const std::string& name : names[Sprite::kFolder])
        if (const Shared<Sprite> sprite = Resources::Load<Sprite>(name))
            textures.insert(sprite->texture.Name());
    textures.erase("");
    co_await ReadAll<Texture>(textures);
}

}  // namespace torvex
