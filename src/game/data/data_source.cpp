#include "game/data/data_source.h"

#include "game/data/cars/car_data.h"
#include "game/data/races/race_database.h"

namespace torvex::game {
namespace {

DataSource g_builtIn, g_overrides;

void ForgetTables() {
    CarDatabase::Forget();
    RaceEventsDatabase::Forget();
    TierDatabase::Forget();
}

}  // namespace

void SetDataSource(DataSource builtIn) {
    g_builtIn = std::move(builtIn);
    ForgetTables();
}
void SetDataOverrides(DataSource overrides) {
    g_overrides = std::move(overrides);
    ForgetTables();
}

std::optional<std::string> DatabaseAssetUtility::ReadData(const std::string& name, AssetLocation location) {
    const DataSource& source = location == AssetLocation::Local ? g_builtIn : g_overrides;
    return source ? source(name) : std::nullopt;
}

}  // namespace torvex::game
