// Everything that has a file: found by kind and name, loaded on first use, shared while somebody holds it.
//
// The first folder is the kind ("templates", "scenes", "textures"), the file name without its ending the name.
// Folders in between only keep order.
#pragma once

#include "engine/object/object.h"

namespace torvex {

// Base of what Asset<T> can name. T says in which folder it lies and how it is read:
//     static constexpr std::string_view kFolder = "textures";
//     static Shared<Texture> FromFile(const std::string& path);   // throws ContentError
class Resource : public Record {
public:
    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }

private:
    std::string m_name;
};

class Resources {
public:
    // Folders to search, the first one first. Called once at the start.
    static void Index(const std::vector<std::string>& folders);
    static std::string PathOf(std::string_view kind,
                              std::string_view name);  // empty when there is no such file
    static std::vector<std::string> Names(std::string_view kind, std::string_view beginning = "");  // sorted
    static std::string FolderOf(std::string_view kind);  // the first one; empty when there is none

    // None, with one line in the log, when it is missing or broken.
    template <class T>
    static Shared<T> Load(const std::string& name) {
        const Shared<Resource> any = LoadAny(
            T::kFolder, name, [](const std::string& path) -> Shared<Resource> { return T::FromFile(path); });
        const Shared<T> loaded = any.template As<T>();
        if (any && !loaded) ReportOtherType(name, *any, TypeNameOf<T>());
        return loaded;
    }
    // Reads the file off the main thread; done is called in a later frame. For files that need no other resource:
    // pictures, meshes, sounds.
    template <class T>
    static void LoadInBackground(const std::string& name, std::function<void(const Shared<Resource>&)> done) {
        LoadAnyInBackground(
            T::kFolder, name, [](const std::string& path) -> Shared<Resource> { return T::FromFile(path); },
            std::move(done));
    }
    // Frees what nobody else holds.
    static void UnloadUnused();

private:
    using Loader = Shared<Resource> (*)(const std::string& path);
    static void ReportOtherType(const std::string& name, const Resource& found, std::string_view wanted);
    static Shared<Resource> LoadAny(std::string_view kind, const std::string& name, Loader load);
    static void LoadAnyInBackground(std::string_view kind, const std::string& name, Loader load,
                                    std::function<void(const Shared<Resource>&)> done);
};

// A table or other data of the game, written in content/data as "TypeName: {field: value}".
class DataAsset : public Resource {
    REGISTERED(DataAsset)
public:
    static constexpr std::string_view kFolder = "data";
    static Shared<DataAsset> FromFile(const std::string& path);
};

// The name of a resource in a field. It loads on first use, so a table of races doesn't load all cars.
template <class T>
class Asset {
public:
    Asset() = default;
    explicit Asset(std::string name) : m_name(std::move(name)) {}
    Asset(Shared<T> loaded) : m_loaded(std::move(loaded)), m_isLoaded(true) {
        if (m_loaded) m_name = m_loaded->Name();
    }

    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { *this = Asset(std::move(name)); }
    // None when no name is set, or when the resource is missing.
    const Shared<T>& Get() const {
        if (!m_isLoaded) {
            m_isLoaded = true;
            if (!m_name.empty()) m_loaded = Resources::Load<T>(m_name);
        }
        return m_loaded;
    }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return Get().operator->(); }
    T& operator*() const { return *Get(); }
    bool operator==(const Asset& other) const { return m_name == other.m_name; }

private:
    friend struct detail::Shaper<Asset<T>>;
    std::string m_name;
    mutable Shared<T> m_loaded;
    mutable bool m_isLoaded = false;
};

template <class T>
struct detail::Shaper<Asset<T>> {
    static void Fill(Shape& shape) {
        shape.kind = Shape::Kind::Asset;
        shape.assetKind = T::kFolder;
        shape.assetName = [](void* value) { return &static_cast<Asset<T>*>(value)->m_name; };
    }
};

}  // namespace torvex
