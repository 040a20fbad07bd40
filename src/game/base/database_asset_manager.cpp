/*
 * Chooses between the tables built into the game and newer ones in the data folder, and remembers
 * the version of the latter in a small save file. Initialise() reads that file, then registers how
 * tables are found and the callback that says whether the newer ones count. That callback compares
 * hashes, and the remembered hash takes part only while the app version in the player prefs equals
 * the running one. Changes to the record set its dirty flag, and nothing reaches the disk until
 * CheckSavedData() or Save() is called.
 */
#include "game/base/database_asset_manager.h"

#include <filesystem>

#include "core/files.h"
#include "engine/engine.h"
#include "engine/store/data_folder.h"
#include "game/data/data_source.h"
#include "platform/backend/rest_api.h"
#include "platform/device/vantor_core.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(DatabaseAssetSaveData, Record) {
    KEYS("m_databaseContentVersion", m_databaseContentVersion, "m_dirty", m_dirty);
}

// ---------------------------------------------------------------- what is remembered

Shared<DatabaseAssetSaveData> DatabaseAssetSaveData::LoadDataFile(const std::string& path) {
    try {
        const auto text = ReadFile(path);
        if (const auto data = text ? ParseJson<DatabaseAssetSaveData>(*text) : nullptr) {
            // The flag is itself a saved key, and CheckSavedData() writes the file before clearing
            // it, so a file written there says true. Without this reset each load would cause
            // another write.
            data->m_dirty = false;
            return data;
        }
    } catch (const Error& error) {
        Debug::LogException(error, "reading {0}", path);
    }
    return Make<DatabaseAssetSaveData>();
}

void DatabaseAssetSaveData::CheckSavedData(const std::string& path) {
    // The setter also marks the record dirty, so the empty version is written by the next line.
    if (!m_databaseContentVersion) SetDatabaseContentVersion(Make<DatabaseContentVersion>());
    // After a failed write the flag stays set, and the next call tries again.
    if (m_dirty && Save(path)) m_dirty = false;
}

bool DatabaseAssetSaveData::Save(const std::string& path) const {
    const bool isWritten = ReplaceFile(path, ToJson(*this));
    if (!isWritten) Debug::LogError("{0} can't be written", path);
    return isWritten;
}

void DatabaseAssetSaveData::DestroyDataFile(const std::string& path) { std::filesystem::remove(path); }

void DatabaseAssetSaveData::SetDatabaseContentVersion(const Shared<DatabaseContentVersion>& version) {
    m_databaseContentVersion = version;
    m_dirty = true;
}

void DatabaseAssetSaveData::ClearCarDatabaseHash() {
    if (!m_databaseContentVersion) return;
    // The global hash stays, so clearing a table's hash doesn't change what UseDatabaseOverrides()
    // answers.
    m_databaseContentVersion->carHash.reset();
    m_dirty = true;
}
void DatabaseAssetSaveData::ClearLootCrateDatabaseHash() {
    if (!m_databaseContentVersion) return;
    m_databaseContentVersion->lootCratesHash.reset();
    m_dirty = true;
}

const DatabaseContentVersion& DatabaseAssetSaveData::Version() const {
    // Static, because the reference returned must outlive the call.
    static const DatabaseContentVersion none;
    return m_databaseContentVersion ? *m_databaseContentVersion : none;
}

// ---------------------------------------------------------------- which tables count

void DatabaseAssetManager::Initialise() {
    m_databaseAssetSaveData = DatabaseAssetSaveData::LoadDataFile(DatabaseSaveDataFilePath());
    SetDataSource([](const std::string& name) -> std::optional<std::string> {
        const std::string path = Resources::PathOf("data", name);
        return path.empty() ? std::nullopt : ReadFile(path);
    });
    SetDataOverrides({&DataFolder, &UseDatabaseOverrides});
}

std::string DatabaseAssetManager::DatabaseSaveDataFilePath() { return DataFolder() + kSaveDataFilePath; }
std::string DatabaseAssetManager::kGlobalHash() { return BuiltInHash(); }

const Shared<DatabaseAssetSaveData>& DatabaseAssetManager::SaveData() {
    // A caller that comes before the start triggers the loading itself.
    if (!m_databaseAssetSaveData) Initialise();
    return m_databaseAssetSaveData;
}

bool DatabaseAssetManager::KillDatabaseOverrides() {
    return VantorPlayerPrefs::GetBool(kKillDatabaseOverridesPlayerPrefsKey);
}
std::string DatabaseAssetManager::DatabaseAssetsGameVersion() {
    return VantorPlayerPrefs::GetString(kDatabaseAssetsGameVersionPlayerPrefsKey);
}
bool DatabaseAssetManager::IsOverridesGlobalHashOutdated() {
    return DatabaseAssetsGameVersion() != VantorBackend_RESTAPI_Helpers::GetSafeAppVersion();
}
std::string DatabaseAssetManager::GlobalHash() {
    return IsOverridesGlobalHashOutdated() ? kGlobalHash() : ReceivedGlobalHash();
}
// Without a hash the save file was lost, and nobody knows of which version the files are.
bool DatabaseAssetManager::UseDatabaseOverrides() {
    const std::string hash = GlobalHash();
    // With "a" built in and "b" received, the overrides count. Once the app version differs,
    // GlobalHash() gives "a" as well, and they no longer do.
    return !KillDatabaseOverrides() && !hash.empty() && hash != kGlobalHash();
}

}  // namespace torvex::game
