/*
 * Keeps an index of files by kind and name, and a cache of what was loaded under the same keys.
 * Index has to run first, since the lookups and loads search its sorted lists. Load reads on the
 * calling thread; LoadInBackground reads on a worker and posts the result to the main thread,
 * where the cache and the waiting callbacks are changed without a lock. The cache is an owner
 * itself, so a resource stays until UnloadUnused finds no other.
 */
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
    // With the dot, as Index passes them: "road.mat" gives ".mat".
    constexpr std::string_view kEndings[] = {".mat", ".glsl", ".cpp", ".h", ".md"};
    return std::ranges::find(kEndings, ending) != std::end(kEndings);
}

// Keeps numbers instead of a view, as a view into a short path would dangle when sorting moves the
// File. "textures/road/grass.png" has start 14 and length 5.
struct File {
    std::string path;
    size_t start, length;  // of its name, without the ending
    std::string_view Name() const { return std::string_view(path).substr(start, length); }
};
// Of each kind, sorted by name; of those with the same one, the first counts. Thousands, which nobody needs to free at
// exit.
auto& g_files = *new std::map<std::string, std::vector<File>, std::less<>>;
// By kind and name. An entry may be empty, for operator[] leaves one for what is missing or still
// being read; so readers test the value as well.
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

// Runs on workers, too, so it touches neither the index nor the cache. An exception becomes a line
// in the log and an empty result.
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
            std::vector<File>& files = g_files[kind.path().filename().string()];
            // Files before this position come from earlier folders; the new ones are sorted behind
            // them, then merged in.
            const auto known = std::ssize(files);
            for (std::string& path : FilesBelow(kind.path().string())) {
                // The last dot or slash ends the name only when it lies behind the name's first
                // character: "a/b.yaml" is called b, while "a/b" and "a/.keep" keep their whole
                // names.
                const size_t start = path.rfind('/') + 1, dot = path.find_last_of("./");
                const size_t end = dot > start ? dot : path.size();
                if (!IsSource(std::string_view(path).substr(end)))
                    files.push_back({std::move(path), start, end - start});
            }
            const std::span found(files.begin() + known, files.end());
            std::ranges::stable_sort(found, {}, &File::Name);
            // Equal names are neighbours after sorting. Only those within one folder are reported;
            // between folders the earlier one wins.
            for (size_t i = 1; i < found.size(); ++i)
                if (found[i].Name() == found[i - 1].Name())
                    LogWarning("two " + kind.path().filename().string() + " are called " +
                               std::string(found[i].Name()) + ": " + found[i - 1].path + " and " +
                               found[i].path);
            // The merge is stable, so of equal names that of the earlier folder stays in front,
            // where PathOf finds it.
            std::ranges::inplace_merge(files, files.begin() + known, {}, &File::Name);
        }
    }
}

// Asks the disk, not the index, so a folder without files is found as well.
std::string Resources::FolderOf(std::string_view kind) {
    for (const std::string& folder : g_folders)
        if (const std::string path = folder + "/" + std::string(kind); std::filesystem::is_directory(path))
            return path;
    return "";
}

std::string Resources::PathOf(std::string_view kind, std::string_view name) {
    const auto files = g_files.find(kind);
    if (files == g_files.end()) return "";
    // Lands on the first file with the name or on the next greater one, hence the comparison
    // below. With car and cat in the index, cas lands on cat and gives nothing.
    const auto file = std::ranges::lower_bound(files->second, name, {}, &File::Name);
    return file == files->second.end() || file->Name() != name ? "" : file->path;
}

std::vector<std::string> Resources::Names(std::string_view kind, std::string_view beginning) {
    std::vector<std::string> names;
    const auto files = g_files.find(kind);
    if (files == g_files.end()) return names;
    // Names with the same beginning lie together: of bus, car, car2 and van, "car" gives car and
    // car2. An empty beginning gives all, and equal names are given once.
    for (auto file = std::ranges::lower_bound(files->second, beginning, {}, &File::Name);
         file != files->second.end() && file->Name().starts_with(beginning); ++file)
        if (names.empty() || names.back() != file->Name()) names.emplace_back(file->Name());
    return names;
}

Shared<Resource> Resources::LoadAny(std::string_view kind, const std::string& name, Loader load) {
    Shared<Resource>& resource = g_loaded[{std::string(kind), name}];
    // A failure isn't remembered: the next call finds the empty entry, tries again and logs again.
    if (resource) return resource;
    const std::string path = ExpectedPath(kind, name);
    if (path.empty()) return nullptr;
    // Loading may load others, but never this one again.
    static std::set<std::string> reading;
    // If a loads b and b asks for a, that inner request gets none, and both outer loads go on.
    if (!reading.insert(path).second) {
        LogError(path + " is made of itself");
        return nullptr;
    }
    const Shared<Resource> loaded = ReadResource(path, name, load);
    // Reached after a broken file as well, since ReadResource catches its exception; otherwise the
    // path would seem to be in reading for good.
    reading.erase(path);
    // Looked up anew, as the reference would dangle if the empty entry had been erased during the
    // load.
    return g_loaded[{std::string(kind), name}] = loaded;
}

void Resources::LoadAnyInBackground(std::string_view kind, const std::string& name, Loader load,
                                    std::function<void(const Shared<Resource>&)> done) {
    const std::pair key(std::string(kind), name);
    const Shared<Resource> known = g_loaded[key];
    const std::string path = known ? "" : ExpectedPath(kind, name);
    // What is known or missing is answered through Post as well, so done doesn't run inside this
    // call.
    if (path.empty()) return MainThread::Post([known, done] { done(known); });
    auto& asked = g_asked[key];
    asked.push_back(std::move(done));
    // Only the first request starts a worker. Three requests for one file make one read and three
    // callbacks.
    if (asked.size() > 1) return;
    Workers::Run([key, path, load, hold = Clock::Hold()] {
        // The capture is evaluated on the worker, so the file is read there; only the body runs on
        // the main thread.
        MainThread::Post([key, loaded = ReadResource(path, key.second, load), hold] {
            Shared<Resource>& resource = g_loaded[key];
            if (!resource) resource = loaded;  // somebody may have been faster
            const Shared<Resource> found = resource;
            // Taken out before the callbacks run, so that one which asks for the same file doesn't
            // change the list being walked.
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
    // Pairs sort by kind first, so a kind's entries lie together, and their names come in order
    // for the hint at the end.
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

// If b holds a, a pass meets a first and keeps it, then frees b; the next one frees a, and a third
// finds nothing and ends.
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
    // The type must be a DataAsset that can be made; other names are refused before there is an
    // object.
    const Type* type = FindType(name);
    if (!type || !type->Is(StaticType()) || !type->makeRecord)
        throw ContentError("line 1: " + name + " is no kind of data");

    const Shared<Record> asset(type->makeRecord());
    // An error in a field is only logged with its line, while a wrong type name gives up the whole
    // file.
    YamlReader reader([&](int line, const std::string& what) {
        LogError(path + ":" + std::to_string(line) + ": " + what);
    });
    reader.ReadMembers(members, *type, dynamic_cast<void*>(asset.Get()));
    asset->AfterReading();
    return asset.As<DataAsset>();
}

}  // namespace torvex
