// Which tables the game works with: those that were built in, or newer ones that the backend has published and that
// lie in the data folder.
#pragma once

#include "game/data/wire/profile.h"

namespace torvex::game {

// What the device remembers of the published tables.
struct DatabaseAssetSaveData : Record {
    REGISTERED(DatabaseAssetSaveData)
public:
    Shared<DatabaseContentVersion> m_databaseContentVersion = Make<DatabaseContentVersion>();
    bool m_dirty = false;

    static Shared<DatabaseAssetSaveData> LoadDataFile(
        const std::string& path);                  // a new one when it can't be read
    void CheckSavedData(const std::string& path);  // writes what has changed
    bool Save(const std::string& path) const;      // false, with a line in the log, when it failed
    static void DestroyDataFile(const std::string& path);

    std::string GlobalHash() const { return Version().globalHash.value_or(""); }
    std::string CarDatabaseHash() const { return Version().carHash.value_or(""); }
    std::string LootCratesDatabaseHash() const { return Version().lootCratesHash.value_or(""); }
    std::string ContentVersionNumber() const { return Version().versionNumber.value_or(""); }
    bool KillDynamicAssets() const { return Version().killDynamicAssets; }

    void SetDatabaseContentVersion(const Shared<DatabaseContentVersion>& version);
    void ClearCarDatabaseHash();
    void ClearLootCrateDatabaseHash();

private:
    const DatabaseContentVersion& Version() const;
};

class DatabaseAssetManager {
public:
    static constexpr const char* kSaveDataFilePath = "/databaseAssetManager.dat";
    static constexpr const char* kKillDatabaseOverridesPlayerPrefsKey = "KillDatabaseOverridesPlayerPrefsKey";
    static constexpr const char* kDatabaseAssetsGameVersionPlayerPrefsKey =
        "DatabaseAssetsGameVersionPlayerPrefsKey";

    // Tells the tables where they come from, and reads what was remembered. Once, at the start.
    static void Initialise();

    static std::string DatabaseSaveDataFilePath();
    static std::string kGlobalHash();  // of the built-in tables

    static const Shared<DatabaseAssetSaveData>& SaveData();
    static bool KillDatabaseOverrides();
    static std::string DatabaseAssetsGameVersion();
    // Another version of the app remembered them: the built-in tables are newer.
    static bool IsOverridesGlobalHashOutdated();
    static std::string ReceivedGlobalHash() { return SaveData()->GlobalHash(); }
    static std::string GlobalHash();  // of the tables in use; every request tells it
    static bool UseDatabaseOverrides();

    static bool DataUpdateRequired() { return m_dataUpdateRequired; }
    static inline bool m_dataUpdateRequired = false;  // the backend has said that it works with other tables

private:
    static inline Shared<DatabaseAssetSaveData> m_databaseAssetSaveData;
};

}  // namespace torvex::game
