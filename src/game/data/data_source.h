// Where the tables that the design made come from. The game and the backend each say it once, at their start.
#pragma once

#include "core/debug.h"
#include "core/files.h"
#include "core/stored_json.h"
#include "game/data/asset_location.h"

namespace torvex::game {

using DataSource =
    std::function<std::optional<std::string>(const std::string& name)>;  // gives a table's text

// What was read before is read again.
void SetDataSource(DataSource builtIn);
bool HasDataSource();

// Where newer tables lie, and whether they count. Without either, only the built-in ones do.
struct DataOverrides {
    std::function<std::string()> dataFolder;
    std::function<bool()> areInUse;
};
void SetDataOverrides(DataOverrides overrides);

// Names the built-in state of the tables that can be replaced: 64 hexadecimal digits, made by the build.
std::string BuiltInHash();
// The hashes by which game and backend tell the states of those tables apart.
struct DatabaseContentVersion;
Shared<DatabaseContentVersion> ContentVersionOf(const std::string& carText, const std::string& crateText);

struct DatabaseAssetUtility {
    using AssetLocation = game::AssetLocation;
    static constexpr const char* kOverrideSaveLocation = "/databaseOverrides/";

    static std::optional<std::string> ReadResource(const std::string& name);  // a built-in table's text

    // A built-in table. None, with a line in the log, when there is no such table or it can't be read.
    template <class T>
    static Shared<T> TryLoadDatabaseAsset(const std::string& name, Topic topic = Topic::_) {
        return Logged(Parse<T>(ReadResource(name), name), name, topic);
    }
    // A table that can be replaced: the newer one, while those count and it can be read.
    template <class T>
    static Shared<T> TryLoadDatabaseAsset(const std::string& name, Topic topic, AssetLocation& location) {
        const Shared<T> newer = NewerTable<T>(name);
        location = newer ? AssetLocation::Override : AssetLocation::Local;
        if (!newer) return TryLoadDatabaseAsset<T>(name, topic);
        Debug::Log("Override file {0} loaded.", name);
        return Logged(newer, name, topic);
    }

    // ---- the files of newer tables
    static std::string GetOverrideFilePath(const std::string& name);
    static bool TrySaveOverrideDatabaseAsset(const std::string& name, const Record& asset);
    static void DeleteDatabaseAsset(const std::string& name);
    // None when the file is missing or empty, and, with a line in the log, when it is broken.
    template <class T>
    static Shared<T> TryLoadOverrideFile(const std::string& path) {
        return Parse<T>(ReadFile(path), path);
    }

    // For whoever publishes tables: true, with an error in the log, when the newer one says something else.
    template <class T>
    static bool IsLocalAndOverrideFileDeferring(const std::string& name) {
        const Shared<T> newer = NewerTable<T>(name);
        if (!newer) return false;
        const Shared<T> builtIn = Parse<T>(ReadResource(name), name);
        if (builtIn && ToStoredJson(*builtIn) == ToStoredJson(*newer)) return false;
        Debug::LogError(
            "{0}: Local and Override file differ from each other. If not intended please update database in "
            "portal",
            name);
        return true;
    }

private:
    static bool AreOverridesInUse();

    template <class T>
    static Shared<T> NewerTable(const std::string& name) {
        return AreOverridesInUse() ? TryLoadOverrideFile<T>(GetOverrideFilePath(name)) : nullptr;
    }
    template <class T>
    static Shared<T> Parse(const std::optional<std::string>& text, const std::string& source) {
        try {
            return text && !text->empty() ? ParseStoredJson<T>(*text) : nullptr;
        } catch (const JsonError& error) {  // the game goes on with another table, or without
            Debug::LogException(error, "reading {0}", source);
            return nullptr;
        }
    }
    template <class T>
    static Shared<T> Logged(const Shared<T>& asset, const std::string& name, Topic topic) {
        if (asset)
            Debug::Log(topic, "Loaded resource \"{0}\"", name);
        else
            Debug::LogError(topic, "Failed to load {0} resource \"{1}\"", T::StaticType().name, name);
        return asset;
    }
};

}  // namespace torvex::game
