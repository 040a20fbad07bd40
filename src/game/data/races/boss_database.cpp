/*
 * Loads the table of bosses on first use and answers look-ups by place or by id, and picks a
 * boss's line for a moment of a race. All look-ups go through All, which fills g_tiers once and
 * keeps it until Forget. The reference that All returns points into g_tiers, so it must not be
 * used after Forget.
 */
#include "game/data/races/boss_database.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

// Unset means not loaded yet. A load that failed is kept as a null list, so it isn't tried again
// before Forget.
std::optional<List<Shared<BossTierData>>> g_tiers;

}  // namespace

DESCRIBE(BossData, Record) {
    KEYS("ID", ID, "FullName", FullName, "ShortName", ShortName, "ShortNameDe", ShortNameDe, "FlavourQuote",
         FlavourQuote, "PanelName", PanelName, "ProfileName", ProfileName, "RaceQuotes", RaceQuotes,
         "WonRaceQuotes", WonRaceQuotes, "LostRaceQuotes", LostRaceQuotes);
}
DESCRIBE(BossTierData, Record) { KEYS("CarClass", CarClass, "Tier", Tier, "Bosses", Bosses); }
DESCRIBE(BossDatabaseAsset, Record) { KEYS("BossDataPerTier", BossDataPerTier); }

void BossDatabase::Forget() { g_tiers.reset(); }

const List<Shared<BossTierData>>& BossDatabase::All() {
    if (!g_tiers) {
        const auto asset =
            DatabaseAssetUtility::TryLoadDatabaseAsset<BossDatabaseAsset>(BossDatabaseAsset::ResourceName);
        g_tiers = asset ? asset->BossDataPerTier : nullptr;
    }
    return *g_tiers;
}

Shared<BossData> BossDatabase::Get(CarClass carClass, int32_t tier, int32_t boss) {
    // Turns the count from 1 into an index; 0 and negative numbers also mean the first boss.
    const int32_t index = std::max(boss, 1) - 1;
    for (const Shared<BossTierData>& data : All())
        if (data->CarClass == carClass && data->Tier == tier && index < data->Bosses.Count())
            return data->Bosses[index];

    Debug::LogError("No boss data found in car class {0}, tier {1} for boss {2}.", carClass, tier, boss);
    return All().IsEmpty() || All().First()->Bosses.IsEmpty() ? nullptr : All().First()->Bosses.First();
}

Shared<BossData> BossDatabase::GetByGUID(const Guid& id) {
    // Stops an unset id from matching a boss whose own ID was never filled in. Unlike Get, a miss
    // here gives null and logs nothing.
    if (!id.IsValid()) return nullptr;
    for (const Shared<BossTierData>& data : All())
        for (const Shared<BossData>& boss : data->Bosses)
            if (boss->ID == id) return boss;
    return nullptr;
}

// Each list holds the line for a plain race at 0 and the one for a super-boost race at 1, so a
// boss with a single entry has no super-boost line.
std::string BossDatabase::GetQuote(const BossData& boss, BossQuoteType type) {
    const auto line = [](const std::vector<std::string>& quotes, size_t index) {
        return index < quotes.size() ? quotes[index] : "";
    };
    switch (type) {
        case BossQuoteType::RaceStart: return line(boss.RaceQuotes, 0);
        case BossQuoteType::RaceWon: return line(boss.WonRaceQuotes, 0);
        case BossQuoteType::RaceLost: return line(boss.LostRaceQuotes, 0);
        case BossQuoteType::SuperboostRaceStart: return line(boss.RaceQuotes, 1);
        case BossQuoteType::SuperboostRaceWon: return line(boss.WonRaceQuotes, 1);
        case BossQuoteType::SuperboostRaceLost: return line(boss.LostRaceQuotes, 1);
        case BossQuoteType::None: break;
    }
    return "";
}

}  // namespace torvex::game
