#include "engine/resource/resources.h"

#include <filesystem>

#include "core/files.h"
#include "core/log.h"
#include "core/yaml.h"
#include "engine/app/clock.h"
#include "engine/app/main_thread.h"
#include "engine/resource/loaded.h"

namespace torvex {
namespace {

// What only the build and its readers need, beside what it makes of it.
bool IsSource(std::string_view ending) {
    constexpr std::string_view kEndings[] = {".mat", ".glsl", ".cpp", ".h", ".md"};
    return std::ranges::find(kEndings, ending) != std::end(kEndings);
}

using ByName = std::map<std::string, std::string, std::less<>>;
// Thousands, which nobody needs to free at exit.
auto& g_files = *new std::map<std::string, ByName, std::less<>>;
auto& g_loaded = *new std::map<std::pair<std::string, std::string>, Shared<Resource>>;
std::vector<std::string> g_folders;
// Whoever asked for a file that is being read off the main thread.
std::map<std::pair<std::string, std::string>, std::vector<std::function<void(const Shared<Resource>&)>>>
    g_asked;

// Empty, with a line in the log, when there is no such file.
std::string ExpectedPath(std::string_view kind, const std::string& name) {
    const std::string path = Resources::PathOf(kind, name);
    if (!path.empty()) return path;
    const auto nearest = NearestName(name, Resources::Names(kind));
    LogError("there is no " + name + " among the " + std::string(kind) +
             (nearest ? "; " + *nearest + "?" : ""));
    return "";
}

Shared<Resource> ReadResource(const std::string& path, const std::string& name,
                              Shared<Resource> (*load)(const std::string& path)) {
    try {
        const Shared<Resource> loaded = load(path);
        if (loaded) loaded->SetName(name);
        return loaded;
    } catch (const std::exception& error) {
        LogError(path + ": " + error.what());
        return nullptr;
    }
}

}  // namespace

DESCRIBE(DataAsset, Record) {}

void Resources::Index(const std::vector<std::string>& folders) {
    namespace fs = std::filesystem;
    g_files.clear();
    g_folders = folders;
    for (const std::string& folder : folders) {
        if (!fs::is_directory(folder)) continue;
        for (const auto& kind : fs::directory_iterator(folder)) {
            if (!kind.is_directory() || kind.path().filename() == "generator")
                continue;  // a program's source
            ByName& names = g_files[kind.path().filename().string()];
            for (const std::string& file : FilesBelow(kind.path().string())) {
                const size_t start = file.rfind('/') + 1, dot = file.find_last_of("./");
                const size_t end = dot > start ? dot : file.size();
                if (IsSource(std::string_view(file).substr(end))) continue;
                const auto [known, isNew] = names.emplace(file.substr(start, end - start), file);
                if (!isNew && known->second.starts_with(folder + "/"))
                    LogWarning("two " + kind.path().filename().string() + " are called " + known->first +
                               ": " + known->second + " and " + file);
            }
        }
    }
}

std::string Resources::FolderOf(std::string_view kind) {
    for (const std::string& folder : g_folders)
        if (const std::string path = folder + "/" + std::string(kind); std::filesystem::is_directory(path))
            return path;
    return "";
}

std::string Resources::PathOf(std::string_view kind, std::string_view name) {
    const auto files = g_files.find(kind);
    if (files == g_files.end()) return "";
    const auto file = files->second.find(name);
    return file == files->second.end() ? "" : file->second;
}

std::vector<std::string> Resources::Names(std::string_view kind, std::string_view beginning) {
    std::vector<std::string> names;
    const auto files = g_files.find(kind);
    if (files == g_files.end()) return names;
    for (auto file = files->second.lower_bound(beginning);
         file != files->second.end() && file->first.starts_with(beginning); ++file)
        names.push_back(file->first);
    return names;
}

Shared<Resource> Resources::LoadAny(std::string_view kind, const std::string& name, Loader load) {
    Shared<Resource>& resource = g_loaded[{std::string(kind), name}];
    if (resource) return resource;
    const std::string path = ExpectedPath(kind, name);
    if (path.empty()) return nullptr;
    // Loading may load others, but never this one again.
    static std::set<std::string> reading;
    if (!reading.insert(path).second) {
        LogError(path + " is made of itself");
        return nullptr;
    }
    const Shared<Resource> loaded = ReadResource(path, name, load);
    reading.erase(path);
    return g_loaded[{std::string(kind), name}] = loaded;
}

void Resources::LoadAnyInBackground(std::string_view kind, const std::string& name, Loader load,
                                    std::function<void(const Shared<Resource>&)> done) {
    const std::pair key(std::string(kind), name);
    const Shared<Resource> known = g_loaded[key];
    const std::string path = known ? "" : ExpectedPath(kind, name);
    if (path.empty()) return MainThread::Post([known, done] { done(known); });
    auto& asked = g_asked[key];
    asked.push_back(std::move(done));
    if (asked.size() > 1) return;
    Workers::Run([key, path, load, hold = Clock::Hold()] {
        MainThread::Post([key, loaded = ReadResource(path, key.second, load), hold] {
            Shared<Resource>& resource = g_loaded[key];
            if (!resource) resource = loaded;  // somebody may have been faster
            const Shared<Resource> found = resource;
            const auto asked = g_asked.extract(key);
            for (const auto& tell : asked.mapped())
                Guard(nullptr, "after loading a resource", [&] { tell(found); });
        });
    });
}

void Resources::ReportOtherType(const std::string& name, const Resource& found, std::string_view wanted) {
    LogError(name + " is a " + found.GetType().name + ", not a " + std::string(wanted));
}

bool IsLoaded(std::string_view kind, const std::string& name) {
    const auto known = g_loaded.find({std::string(kind), name});
    return known != g_loaded.end() && known->second;
}

std::set<std::string> LoadedNames(std::string_view kind) {
    std::set<std::string> names;
    for (auto known = g_loaded.lower_bound({std::string(kind), ""});
         known != g_loaded.end() && known->first.first == kind; ++known)
        if (known->second) names.insert(names.end(), known->first.second);
    return names;
}

std::vector<Shared<Resource>> LoadedResources() {
    std::vector<Shared<Resource>> resources;
    for (const auto& [name, resource] : g_loaded)
        if (resource) resources.push_back(resource);
    return resources;
}

void Resources::UnloadUnused() {
    // One freed resource may have been the last to hold another.
    while (std::erase_if(g_loaded,
                         [](const auto& entry) { return !entry.second || entry.second.IsOnlyOwner(); }) > 0) {
    }
}

Shared<DataAsset> DataAsset::FromFile(const std::string& path) {
    const Yaml file = ParseYaml(ReadFile(path).value_or(""), path);
    if (file.entries.size() != 1) throw ContentError("one type with its fields is expected");
    const auto& [name, members] = file.entries[0];
    const Type* type = FindType(name);
    if (!type || !type->Is(StaticType()) || !type->makeRecord)
        throw ContentError("line 1: " + name + " is no kind of data");

    const Shared<Record> asset(type->makeRecord());
    YamlReader reader([&](int line, const std::string& what) {
        LogError(path + ":" + std::to_string(line) + ": " + what);
    });
    reader.ReadMembers(members, *type, dynamic_cast<void*>(asset.Get()));
    asset->AfterReading();
    return asset.As<DataAsset>();
}

}  // namespace torvex
