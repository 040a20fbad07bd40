#include "game/data/data_source.h"

#include "core/crypto.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/levels.h"
#include "game/data/races/boss_database.h"
#include "game/data/races/race_database.h"

namespace torvex::game {
namespace {

constexpr const char* kReplaceable[] = {"CarDatabase", "LootCratesDatabase"};

DataSource g_builtIn, g_overrides;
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
}

}  // namespace

void SetDataSource(DataSource builtIn) {
    g_builtIn = std::move(builtIn);
    g_builtInHash.clear();
    ForgetTables();
}
bool HasDataSource() { return g_builtIn != nullptr; }

void SetDataOverrides(DataSource overrides) {
    g_overrides = std::move(overrides);
    ForgetTables();
}

std::string BuiltInHash() {
    if (!g_builtInHash.empty()) return g_builtInHash;
    std::string hashes;
    for (const char* table : kReplaceable)
        hashes += Sha256(
            DatabaseAssetUtility::ReadData(table, DatabaseAssetUtility::AssetLocation::Local).value_or(""));
    return g_builtInHash = ToHex(Sha256(hashes));
}

std::optional<std::string> DatabaseAssetUtility::ReadData(const std::string& name, AssetLocation location) {
    const DataSource& source = location == AssetLocation::Local ? g_builtIn : g_overrides;
    return source ? source(name) : std::nullopt;
}

}  // namespace torvex::game
