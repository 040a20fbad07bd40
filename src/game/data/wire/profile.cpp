/*
 * Ties the profile, content version, goal progress and season pass changes to their keys, and ends
 * in BaseResponse, on which the game's answers build. The key battlePassData is registered in the
 * header by the template BattlePassBaseResponse, so BaseResponse adds just the content version.
 */
#include "game/data/wire/profile.h"

namespace torvex::game {

DESCRIBE(TorvexRacingUserAppProfile, UserAppProfile) {
    // The currency keys stay generic, and code reads them through gold(), cash(), resourceKeys()
    // and fusionKeys(); renaming a key here would break the match with the data.
    KEYS("hardCurrency1", hardCurrency1, "hardCurrency2", hardCurrency2, "hardCurrency3", hardCurrency3,
         "softCurrency1", softCurrency1, "xp", xp, "level", level, "bronzeKeys", bronzeKeys, "silverKeys",
         silverKeys, "goldKeys", goldKeys, "trophies", trophies, "customisationCredits",
         customisationCredits);
}
DESCRIBE(DatabaseContentVersion, Record) {
    KEYS("versionNumber", versionNumber, "globalHash", globalHash, "lootCratesHash", lootCratesHash,
         "carHash", carHash, "killDynamicAssets", killDynamicAssets);
}
DESCRIBE(GoalProgress, Record) {
    KEYS("goalIndex", goalIndex, "type", type, "progression", progression, "isComplete", isComplete);
}
DESCRIBE(BattlePassData, Record) {
    KEYS("battlePassLevelUps", battlePassLevelUps, "battlePassDailyGoalProgress", battlePassDailyGoalProgress,
         "battlePassWeeklyGoalProgress", battlePassWeeklyGoalProgress, "needToRefresh", needToRefresh,
         "upgradeToNextLevelCost", upgradeToNextLevelCost);
}
DESCRIBE(BaseResponse, BattlePassBaseResponse<TorvexRacingUserAppProfile>) {
    KEYS("currentContentVersion", currentContentVersion);
}

}  // namespace torvex::game
