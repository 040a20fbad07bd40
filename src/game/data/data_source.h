// Where the tables that the design made come from. The game and the backend each say it once, at their start.
#pragma once

#include "core/debug.h"
#include "core/json.h"

namespace torvex::game {

using DataSource =
    std::function<std::optional<std::string>(const std::string& name)>;  // gives a table's text

// What was read before is read again.
void SetDataSource(DataSource builtIn);
bool HasDataSource();
// Newer tables, which come before the built-in ones. Not every table has one.
void SetDataOverrides(DataSource overrides);

// Names the built-in state of the tables that can be replaced: 64 hexadecimal digits.
std::string BuiltInHash();

struct DatabaseAssetUtility {
    enum class AssetLocation { Local, Override };

    static std::optional<std::string> ReadData(const std::string& name, AssetLocation location);

    // None, with a line in the log, when there is no such table or it can't be read.
    template <class T>
    static Shared<T> TryLoadDatabaseAsset(const std::string& name, Topic topic = Topic::_) {
        for (const AssetLocation location : {AssetLocation::Override, AssetLocation::Local}) {
            try {
                const auto text = ReadData(name, location);
                if (!text || text->empty()) continue;
                const Shared<T> asset = ParseJson<T>(*text);
                if (!asset) continue;
                if (location == AssetLocation::Override) Debug::Log(topic, "Override file {0} loaded.", name);
                Debug::Log(topic, "Loaded resource \"{0}\"", name);
                return asset;
            } catch (const JsonError& error) {
                Debug::LogException(topic, error, "reading {0}", name);
            }
        }
        Debug::LogError(topic, "Failed to load {0} resource \"{1}\"", T::StaticType().name, name);
        return nullptr;
    }

    // For whoever publishes tables: true, with an error in the log, when the newer one says something else.
    template <class T>
    static bool IsLocalAndOverrideFileDeferring(const std::string& name) {
        const auto read = [&](AssetLocation location) {
            const auto text = ReadData(name, location);
            const Shared<T> asset = text && !text->empty() ? ParseJson<T>(*text) : nullptr;
            return asset ? ToJson(*asset) : "";
        };
        const std::string newer = read(AssetLocation::Override);
        if (newer.empty() || newer == read(AssetLocation::Local)) return false;
        Debug::LogError(
            "{0}: Local and Override file differ from each other. If not intended please update database in "
            "portal",
            name);
        return true;
    }
};

}  // namespace torvex::game
