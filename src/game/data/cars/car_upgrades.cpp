#include "game/data/cars/car_upgrades.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

std::optional<List<Shared<TierUpgradesData>>> g_tiers;

}  // namespace

DESCRIBE(UpgradeStage, Record) {
    KEYS("MinStars", MinStars, "StartUpgradeCash", StartUpgradeCash, "DeliveryTime", DeliveryTime,
         "SkipUpgradeGold", SkipUpgradeGold, "SellCash", SellCash, "FusionPoints", FusionPoints, "Slot", Slot,
         "MinSlotStars", MinSlotStars, "SlotRarity", SlotRarity);
}
DESCRIBE(TierUpgradesData, Record) {
    KEYS("MaxLevel", MaxLevel, "Intake", Intake, "Exhaust", Exhaust, "Engine", Engine, "Boost", Boost,
         "Gearbox", Gearbox, "Tyres", Tyres);
}
DESCRIBE(CarUpgradesDatabaseAsset, Record) { KEYS("TiersUpgradesData", TiersUpgradesData); }

TierUpgradesData::Stages TierUpgradesData::GetUpgradeStages(CarUpgradeType type) const {
    switch (type) {
        case CarUpgradeType::Intake: return Intake;
        case CarUpgradeType::Exhaust: return Exhaust;
        case CarUpgradeType::Engine: return Engine;
        case CarUpgradeType::Boost: return Boost;
        case CarUpgradeType::Gearbox: return Gearbox;
        case CarUpgradeType::Tyres: return Tyres;
    }
    return nullptr;
}

float TierUpgradesData::GetUpgradePercent(int32_t level, int32_t stars) const {
    const auto index = static_cast<size_t>(stars - 1);
    const int32_t highest = index < MaxLevel.size() ? MaxLevel[index] - 1 : 0;
    return highest > 0 ? Clamp01(static_cast<float>(level) / static_cast<float>(highest)) : 0;
}

void CarUpgradesDatabase::Forget() { g_tiers.reset(); }

Shared<TierUpgradesData> CarUpgradesDatabase::GetUpgradesData(int32_t tier) {
    if (!g_tiers) {
        const auto asset = DatabaseAssetUtility::TryLoadDatabaseAsset<CarUpgradesDatabaseAsset>(
            CarUpgradesDatabaseAsset::ResourceName);
        g_tiers = asset ? asset->TiersUpgradesData : nullptr;
    }
    const auto& tiers = *g_tiers;
    return tier >= 1 && tier <= tiers.Count() ? tiers[tier - 1] : nullptr;
}

}  // namespace torvex::game
