#include "game/data/races/boss_database.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

std::optional<List<Shared<BossTierData>>> g_tiers;

}  // namespace

DESCRIBE(BossData, Record) {
    KEYS("ID", ID, "FullName", FullName, "ShortName", ShortName, "FlavourQuote", FlavourQuote, "PanelName",
         PanelName, "ProfileName", ProfileName, "RaceQuotes", RaceQuotes, "WonRaceQuotes", WonRaceQuotes,
         "LostRaceQuotes", LostRaceQuotes);
}
DESCRIBE(BossTierData, Record) { KEYS("CarClass", CarClass, "Tier", Tier, "Bosses", Bosses); }
DESCRIBE(BossDatabaseAsset, Record) { KEYS("BossDataPerTier", BossDataPerTier); }

void BossDatabase::Forget() { g_tiers.reset(); }

Shared<BossData> BossDatabase::Get(CarClass carClass, int32_t tier, int32_t boss) {
    if (!g_tiers) {
        const auto asset =
            DatabaseAssetUtility::TryLoadDatabaseAsset<BossDatabaseAsset>(BossDatabaseAsset::ResourceName);
        g_tiers = asset ? asset->BossDataPerTier : nullptr;
    }
    for (const Shared<BossTierData>& data : *g_tiers)
        if (data->CarClass == carClass && data->Tier == tier && boss >= 1 && boss <= data->Bosses.Count())
            return data->Bosses[boss - 1];
    return nullptr;
}

}  // namespace torvex::game
