/*
 * Lists the keys of the season pass in two halves: the pass itself, with goals, levels and rewards
 * nested in it, and the player's standing in it. Goals and their progress are separate records
 * that both carry a goalIndex and a type.
 */
#include "game/data/wire/season_pass.h"

namespace torvex::game {

DESCRIBE(Restriction, Record) { KEYS("type", type, "value", value); }
DESCRIBE(Goal, Record) {
    KEYS("goalIndex", goalIndex, "type", type, "targetAmount", targetAmount, "pointsWorth", pointsWorth,
         "goalString", goalString, "restrictions", restrictions, "minTier", minTier);
}
DESCRIBE(Reward, Record) {
    KEYS("rewardType", rewardType, "rewardId", rewardId, "rewardAmount", rewardAmount, "isBigPrize",
         isBigPrize);
}
// Both reward lists hang on the same level, so one points threshold serves the free and the bought
// rewards. As points count from the season's start, levels at 100 and 250 lie 150 points apart.
DESCRIBE(PassLevel, Record) {
    KEYS("amateurRewards", amateurRewards, "proRewards", proRewards, "points", points, "costToSkip",
         costToSkip);
}
DESCRIBE(BattlePassDTO, Record) {
    // Swapping a daily and a weekly goal is priced separately, each by a currency name and an
    // amount that belong together.
    KEYS("id", id, "version", version, "startDate", startDate, "endDate", endDate, "name", name,
         "numberOfDailyGoals", numberOfDailyGoals, "dailyGoals", dailyGoals, "numberOfWeeklyGoals",
         numberOfWeeklyGoals, "weeklyGoals", weeklyGoals, "levels", levels, "levelsUnlockedWithVeteranPass",
         levelsUnlockedWithVeteranPass, "maxLevelVeteranPassCanBeClaimed", maxLevelVeteranPassCanBeClaimed,
         "swapGoalCostCurrencyType", swapGoalCostCurrencyType, "swapGoalCostAmount", swapGoalCostAmount,
         "swapWeeklyGoalCostCurrencyType", swapWeeklyGoalCostCurrencyType, "swapWeeklyGoalCostAmount",
         swapWeeklyGoalCostAmount);
}
// Adds just the pictures; the rest of the pass comes with the keys of BattlePassDTO.
DESCRIBE(TXBattlePass, BattlePassDTO) {
    KEYS("iconImageType", iconImageType, "iconImage", iconImage, "weeklyBackgrounds", weeklyBackgrounds);
}
DESCRIBE(EndedBattlePass, Record) { KEYS("id", id, "level", level, "prizesLeft", prizesLeft); }
DESCRIBE(BattlePassPlayerData, Record) {
    KEYS("vantorId", vantorId, "passId", passId, "currentPoints", currentPoints, "day", day, "isPro", isPro,
         "isVeteran", isVeteran, "prizeLevelsClaimed", prizeLevelsClaimed, "dailyGoalProgress",
         dailyGoalProgress, "weeklyGoalProgress", weeklyGoalProgress, "upgradeToNextLevelCost",
         upgradeToNextLevelCost);
}

}  // namespace torvex::game
