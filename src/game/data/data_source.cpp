/*
 * Keeps the two process-wide sources of table text, the built-in one and the newer overrides, and
 * makes the tables read again when either is set. Built-in text goes through ReadResource and
 * newer text through files at GetOverrideFilePath, while the templates in the header parse both
 * and pick between them. The hashes computed here tell states of the car and crate tables apart.
 */
#include "game/data/data_source.h"

#include <filesystem>

#include "core/crypto.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/cars/manufacturer_database.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/levels.h"
#include "game/data/races/boss_database.h"
#include "game/data/races/event_difficulties.h"
#include "game/data/races/race_database.h"
#include "game/data/wire/profile.h"

namespace torvex::game {
namespace {

DataSource g_builtIn;
DataOverrides g_overrides;
// Empty means not read yet, so a read that fails or yields no hash is tried again at the next
// call.
std::string g_builtInHash;

void ForgetTables() {
    CarDatabase::Forget();
    CarVariant::Forget();
    RaceEventsDatabase::Forget();
    TierDatabase::Forget();
    LootCratesDatabase::Forget();
    Levelling::Forget();
    CostToSkipDatabase::Forget();
    CarUpgradesDatabase::Forget();
    BossDatabase::Forget();
    ManufacturerDatabase::Forget();
    EventDifficultiesAsset::Forget();
}

}  // namespace

void SetDataSource(DataSource builtIn) {
    g_builtIn = std::move(builtIn);
    g_builtInHash.clear();
    ForgetTables();
}
bool HasDataSource() { return g_builtIn != nullptr; }

void SetDataOverrides(DataOverrides overrides) {
    g_overrides = std::move(overrides);
    ForgetTables();
}

std::string BuiltInHash() {
    if (!g_builtInHash.empty()) return g_builtInHash;
    // The form without a location reads built-in text only, so overrides in use can't change this
    // hash.
    const auto version = DatabaseAssetUtility::TryLoadDatabaseAsset<DatabaseContentVersion>("ContentVersion");
    return g_builtInHash = version ? OrEmpty(version->globalHash) : "";
}

Shared<DatabaseContentVersion> ContentVersionOf(const std::string& carText, const std::string& crateText) {
    const auto version = Make<DatabaseContentVersion>();
    version->carHash = ToHex(Sha256(carText));
    version->lootCratesHash = ToHex(Sha256(crateText));
    // The order of the two texts counts: crates before cars would give another hash.
    version->globalHash = ToHex(Sha256(carText + crateText));
    constexpr size_t kShownDigits = 8;
    version->versionNumber = version->globalHash->substr(0, kShownDigits);
    return version;
}

std::optional<std::string> DatabaseAssetUtility::ReadResource(const std::string& name) {
    return g_builtIn ? g_builtIn(name) : std::nullopt;
}

// ---------------------------------------------------------------- newer tables

bool DatabaseAssetUtility::AreOverridesInUse() { return g_overrides.areInUse && g_overrides.areInUse(); }

std::string DatabaseAssetUtility::GetOverrideFilePath(const std::string& name) {
    // Saving and deleting end here too when no folder was given; reading asks AreOverridesInUse
    // first.
    if (!g_overrides.dataFolder) throw Error("nobody has said where a newer " + name + " would lie");
    return g_overrides.dataFolder() + kOverrideSaveLocation + name + ".json";
}

bool DatabaseAssetUtility::TrySaveOverrideDatabaseAsset(const std::string& name, const Record& asset) {
    return ReplaceFile(GetOverrideFilePath(name), ToStoredJson(asset));
}

void DatabaseAssetUtility::DeleteDatabaseAsset(const std::string& name) {
    // A file that is already gone is no error, but other failures of the file system throw.
    std::filesystem::remove(GetOverrideFilePath(name));
}

}  // namespace torvex::game
