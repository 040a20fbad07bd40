#include "game/data/wire/prizes.h"

namespace torvex::game {

DESCRIBE(Prizes, Record) {
    KEYS("userCars", userCars, "userAugments", userAugments, "userResources", userResources, "gold", gold,
         "cash", cash, "xp", xp, "bronzeKeys", bronzeKeys, "silverKeys", silverKeys, "goldKeys", goldKeys,
         "resourceKeys", resourceKeys, "fusionKeys", fusionKeys, "customisationCredits", customisationCredits,
         "clubPoints", clubPoints, "unequippedCustomisations", unequippedCustomisations, "fusionCredits",
         fusionCredits, "manufacturerFusionCredits", manufacturerFusionCredits);
}
DESCRIBE(Refunds, Record) { KEYS("userResources", userResources); }
DESCRIBE(LootCratePrizes, Record) { KEYS("id", id, "prizes", prizes); }
DESCRIBE(RaceEventRewardBreakdown, Record) {
    KEYS("goldForWin", goldForWin, "cashForWin", cashForWin, "xpForWin", xpForWin, "gold", gold, "cash", cash,
         "xp", xp, "clubPoints", clubPoints, "levels", levels, "xpForPoints", xpForPoints, "cashForPoints",
         cashForPoints);
}

}  // namespace torvex::game
