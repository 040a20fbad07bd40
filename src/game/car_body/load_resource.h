// Loads by name or by folder. What is missing stays none, with a warning in the log; without a name nothing is meant.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

inline void LogLoadResourceWarning(const std::string& name) {
    Debug::LogWarning(Topic::Cars, "Failed to load resource \"{0}\"", name);
}

template <class T>
Shared<T> LoadResource(const std::string& name) {
    if (name.empty()) return nullptr;
    const Shared<T> resource = Resources::Load<T>(name);
    if (!resource) LogLoadResourceWarning(name);
    return resource;
}

// All of a kind whose files lie in a folder, such as the templates in "cars"; in the order of their names.
template <class T>
std::vector<Shared<T>> LoadAllResources(const std::string& path) {
    std::vector<Shared<T>> resources;
    if (path.empty()) return resources;
    const std::string folder = Format("/{0}/{1}/", T::kFolder, path);
    for (const std::string& name : Resources::Names(T::kFolder)) {
        if (Resources::PathOf(T::kFolder, name).find(folder) == std::string::npos) continue;
        if (const Shared<T> resource = Resources::Load<T>(name)) resources.push_back(resource);
    }
    if (resources.empty()) LogLoadResourceWarning(path);
    return resources;
}

}  // namespace torvex::game
