/*
 * Answers questions about the running season from the pass and the player's data. SetPass takes
 * the pass over and derives the level table and the next day's start from it; the other methods
 * calculate their answer on each call from these and the server's clock. The player's level isn't
 * stored but looked up from the points, so it follows as soon as either changes.
 */
#include "game/player/season_pass.h"

#include "core/time_text.h"
#include "game/base/game.h"

namespace torvex::game {

void SeasonPass::SetPass(const Shared<TXBattlePass>& pass) {
    m_currentBattlePass = pass;
    m_levels = pass ? PassLevels(pass->levels) : PassLevels();
    if (!pass) return;
    // Whole days since the start, rounded down. For a start on Monday at 10:00 and now Wednesday
    // at 9:00, 47 hours give 1, so the next day starts 2 days after the start, on Wednesday at
    // 10:00. It is set only here and doesn't move on until a pass is received again.
    const int64_t days = (Game::ServerUtcDateTime() - pass->startDate).Ticks() / SingleDay.Ticks();
    m_nextDayStartTime = pass->startDate + Duration((days + 1) * SingleDay.Ticks());
}

bool SeasonPass::IsPassActive() const {
    return m_currentBattlePass && m_currentBattlePass->endDate > Game::ServerUtcDateTime();
}

bool SeasonPass::IsVeteranAvailable() const {
    return m_currentBattlePass && m_battlePassPlayerData && !m_battlePassPlayerData->isVeteran &&
           GetCurrentLevel() <= m_currentBattlePass->maxLevelVeteranPassCanBeClaimed;
}

int SeasonPass::NumWeeklyGoalsBegun() const {
    if (!m_currentBattlePass) return 0;
    const int64_t sinceStart = (Game::ServerUtcDateTime() - m_currentBattlePass->startDate).Ticks();
    // The week that has begun counts in full: 10 days after the start this is 1 + 1 = 2, and with
    // 3 goals a week the result is 6. A start two weeks ahead gives -1, which max lifts to 0.
    const auto weeks = static_cast<int>(sinceStart / (7 * SingleDay.Ticks()) + 1);
    return std::max(weeks, 0) * m_currentBattlePass->numberOfWeeklyGoals;
}

std::pair<Currency::Type, int32_t> SeasonPass::SwapPrice(bool isWeekly) const {
    if (!m_currentBattlePass) return {Currency::Type::None, 0};
    const TXBattlePass& pass = *m_currentBattlePass;
    return {Currency::TryGetCurrencyBasedOnServerName(
                OrEmpty(isWeekly ? pass.swapWeeklyGoalCostCurrencyType : pass.swapGoalCostCurrencyType)),
            isWeekly ? pass.swapWeeklyGoalCostAmount : pass.swapGoalCostAmount};
}

// ---------------------------------------------------------------- levels

int32_t SeasonPass::GetPassLevelAmount() const {
    return m_currentBattlePass && m_currentBattlePass->levels.Exists() ? m_levels.Count() : -1;
}

int32_t SeasonPass::GetLevelAdjustedPoints() const {
    return GetCurrentPoints() - GetLevelPointsLimit(GetCurrentLevel());
}

int32_t SeasonPass::GetLevelAdjustedPointsLimit(int32_t level) const {
    return GetLevelPointsLimit(level) - GetLevelPointsLimit(level - 1);
}

float SeasonPass::GetLevelProgress() const {
    // If level 2 begins at 100 points and level 3 at 250, a player with 130 has 30 of 150, so 0.2.
    // A step of zero or less counts as full, which also avoids dividing by zero.
    const int32_t limit = GetLevelAdjustedPointsLimit(GetCurrentLevel() + 1);
    return limit <= 0 ? 1 : static_cast<float>(GetLevelAdjustedPoints()) / static_cast<float>(limit);
}

// Of the next level the backend names its own price.
int32_t SeasonPass::GetLevelCostToSkip(int32_t level) const {
    // At level 4 this holds for level 5 only, and only if it exists and the backend named a price;
    // 0 means that it didn't. Other levels get their price from the table.
    if (m_battlePassPlayerData && level == GetCurrentLevel() + 1 && level <= m_levels.Count() &&
        m_battlePassPlayerData->upgradeToNextLevelCost != 0)
        return m_battlePassPlayerData->upgradeToNextLevelCost;
    return m_levels.CostToSkip(level, GetCurrentPoints());
}

}  // namespace torvex::game
