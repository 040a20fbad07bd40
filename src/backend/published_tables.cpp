#include "backend/published_tables.h"

#include "game/data/cars/car_data.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/data_source.h"

namespace torvex::backend {

using namespace game;

std::optional<std::string> PublishedTables::Read(const std::string& dataFolder, const std::string& name,
                                                 bool isKilled) {
    const bool canChange = name == CarDatabase::ResourceName || name == LootCratesDatabase::ResourceName;
    return canChange && !isKilled ? ReadFile(dataFolder + "/published/" + name + ".json") : std::nullopt;
}

PublishedTables::PublishedTables(const std::string& dataFolder, bool isKilled) {
    const auto load = [&](const char* name) {
        auto text = Read(dataFolder, name, isKilled);
        if (!text) text = DatabaseAssetUtility::ReadResource(name);
        if (!text) throw ContentError(std::string("the built tables lack ") + name);
        return *std::move(text);
    };
    m_cars = load(CarDatabase::ResourceName);
    m_crates = load(LootCratesDatabase::ResourceName);
    m_version = ContentVersionOf(m_cars, m_crates);
    m_version->killDynamicAssets = isKilled;
}

bool PublishedTables::IsNewerThan(const std::string& globalHash) const {
    return m_version->globalHash != globalHash && m_version->globalHash != BuiltInHash();
}

const std::string* PublishedTables::TextOf(const std::string& hash) const {
    return hash == m_version->carHash ? &m_cars : hash == m_version->lootCratesHash ? &m_crates : nullptr;
}

}  // namespace torvex::backend
