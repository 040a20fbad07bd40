/*
 * Answers questions about levels and the price of skipping a wait from two tables that are loaded
 * on first use and kept until Forget. A table that can't be loaded is replaced by an empty one, so
 * lookups have to deal with no rows but not with a missing table. CostToSkipGenerator starts from
 * the bracket that the table gives for a wait and then follows a clock down through the cheaper
 * waits by itself.
 */
#include "game/data/levels.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

Shared<LevellingAsset> g_levels;
Shared<CostToSkipDatabase> g_costs;

template <class T>
const Shared<T>& Loaded(Shared<T>& asset, const char* name) {
    if (!asset) asset = DatabaseAssetUtility::TryLoadDatabaseAsset<T>(name);
    if (!asset) asset = Make<T>();
    return asset;
}

// Rounds up: 90 seconds at 0.02 cost 1.8 and so 2. No time left, or less than none, still costs 1.
int32_t Price(float costPerSecond, float seconds) {
    return std::max(ToInt32(std::ceil(costPerSecond * seconds)), 1);
}

}  // namespace

DESCRIBE_VALUE(LevelData::ResourceReward) { KEYS("m_id", m_id, "m_amount", m_amount); }
DESCRIBE_VALUE(LevelData::FusionCreditsReward) {
    KEYS("m_manufacturer", m_manufacturer, "m_amount", m_amount);
}
DESCRIBE(LevelData, Record) {
    KEYS("m_level", m_level, "m_XP", m_XP, "m_cash", m_cash, "m_gold", m_gold, "m_customisationCredits",
         m_customisationCredits, "m_goldKeys", m_goldKeys, "m_silverKeys", m_silverKeys, "m_bronzeKeys",
         m_bronzeKeys, "m_resourceKeys", m_resourceKeys, "m_fusionKeys", m_fusionKeys, "m_fusionCredits",
         m_fusionCredits, "m_lootCrateId", m_lootCrateId, "m_cars", m_cars, "m_augments", m_augments,
         "m_resources", m_resources);
}
DESCRIBE(LevellingAsset, Record) { KEYS("LevelsData", LevelsData); }

Shared<LevelData> Levelling::GetLevelData(int32_t level) {
    const auto& levels = Loaded(g_levels, "Levelling")->LevelsData;
    // Level 1 is row 0. In a table of 50, level 0 gives row 0 and level 60 gives row 49. The empty
    // table has to leave first, as clamp needs a lower bound that isn't above the upper one.
    return levels.IsEmpty() ? nullptr : levels[std::clamp(level, 1, levels.Count()) - 1];
}
int32_t Levelling::GetXPToNextLevel(int32_t level) {
    const Shared<LevelData> row = GetLevelData(level);
    return row ? row->m_XP : 0;
}
float Levelling::GetProgress(int32_t level, float xp) {
    // The max keeps a row with 0 experience from dividing by zero. The result isn't capped: 1200
    // of 1000 gives 1.2.
    return level < GetMaxLevel() ? xp / static_cast<float>(std::max(GetXPToNextLevel(level), 1)) : 1;
}
int32_t Levelling::GetMaxLevel() { return Loaded(g_levels, "Levelling")->LevelsData.Count(); }
void Levelling::Forget() { g_levels = nullptr; }

// ---------------------------------------------------------------- skipping

DESCRIBE_VALUE(CostToSkipData) { KEYS("secondstoskip", secondstoskip, "costpersecond", costpersecond); }
DESCRIBE(CostToSkipDatabase, Record) { KEYS("SkipCostArray", SkipCostArray); }

const Shared<CostToSkipDatabase>& CostToSkipDatabase::Get() { return Loaded(g_costs, "CostToSkipDatabase"); }
void CostToSkipDatabase::Forget() { g_costs = nullptr; }

// Takes the first bracket that reaches the wait, which relies on ascending order. With brackets of
// 60, 300 and 3600 seconds, 61 gives index 1, and 5000 falls back to the last, index 2.
std::optional<size_t> CostToSkipDatabase::TryGetCurrentSkipGoldIndex(float secondsLeft) const {
    if (SkipCostArray.empty()) return std::nullopt;
    for (size_t i = 0; i < SkipCostArray.size(); ++i)
        if (static_cast<float>(SkipCostArray[i].secondstoskip) >= secondsLeft) return i;
    return SkipCostArray.size() - 1;
}

std::optional<int32_t> CostToSkipDatabase::TryGetCurrentSkipGoldCost(float secondsLeft) const {
    const auto bracket = TryGetCurrentSkipGoldIndex(secondsLeft);
    // The whole wait is charged at the rate of its one bracket, not piece by piece.
    return bracket ? std::optional(Price(SkipCostArray[*bracket].costpersecond, secondsLeft)) : std::nullopt;
}

// Looks up the bracket afresh, so this is what can raise it again. With an empty table the index
// is 0 but points at nothing, and m_isValid guards it.
void CostToSkipGenerator::Reset(float secondsLeft) {
    m_timeLeft = secondsLeft;
    m_startTime = m_now();
    const auto bracket = m_table->TryGetCurrentSkipGoldIndex(secondsLeft);
    m_isValid = bracket.has_value();
    m_costToSkipIndex = bracket.value_or(0);
}

// Corrects the time left and restarts the clock, but keeps the bracket even if the new wait is
// longer.
int32_t CostToSkipGenerator::GetNextCost(float secondsLeft) {
    m_timeLeft = secondsLeft;
    m_startTime = m_now();
    return GetNextCost();
}

int32_t CostToSkipGenerator::GetNextCost() {
    if (!m_isValid) return 0;
    const auto& brackets = m_table->SkipCostArray;
    const int32_t left = ToInt32(std::floor(m_timeLeft - (m_now() - m_startTime)));
    // Moves down while the next shorter bracket still covers the wait; a loop, as several may have
    // passed since the last call. From 90 seconds, 30.5 later, 59 are left after rounding down,
    // and a bracket of 60 takes over.
    while (m_costToSkipIndex >= 1 && brackets[m_costToSkipIndex - 1].secondstoskip >= left)
        --m_costToSkipIndex;
    return Price(brackets[m_costToSkipIndex].costpersecond, static_cast<float>(left));
}

}  // namespace torvex::game
