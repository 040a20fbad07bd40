// Which tables the game works with: those that were built in, or newer ones that the backend has published and that
// lie in the data folder.
#pragma once

#include "engine/object/routine.h"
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

    // ---- downloading newer tables (data_update.cpp)
    NESTED_ENUM(DatabaseRequest, int32_t, CarDatabase, LootCrateDatabase)

    static void Init();                                          // at the start of a boot
    static void OnReceivedContentVersion(const Value& payload);  // [version, endpoint path]
    // One try at the whole update. After a failure the old tables and their version stay.
    static Routine RequestUpdatedData();

    static bool DataUpdateRequired();
    static bool DataUpdateSucceeded() { return m_dataUpdateSucceeded; }
    static bool DataDownloadRequested() { return m_dataDownloadRequested; }  // a try is running
    static bool DataDownloadInProgress() { return m_dataDownloadInProgress; }
    static bool DataDownloadSaveFailed() { return m_dataDownloadFailed; }
    static float DataDownloadProgress();  // 0 to 1, counted as if both tables had changed
    static void RenderDebugPanel();

    static inline bool m_dataUpdateRequired = false;  // the backend has said that it works with other tables

private:
    static Routine DownloadDatabases(std::string carUrl, std::string cratesUrl);
    static bool CheckDatabaseRequired(DatabaseRequest table);
    static void SetDatabaseContentVersion(const DatabaseContentVersion& version);
    static void DeleteOverrideFiles();
    static void ClearOverrideFiles();  // and goes back to the built-in tables
    static void ClearDatabaseHashes();
    static void ClearDatabaseContentVersion();

    static inline bool m_dataUpdateSucceeded = false, m_dataDownloadRequested = false,
                       m_dataDownloadInProgress = false, m_dataDownloadFailed = false;
    static inline Shared<DatabaseAssetSaveData> m_databaseAssetSaveData;
};

}  // namespace torvex::game
