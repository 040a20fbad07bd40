#include "game/data/wire/sync_response.h"

namespace torvex::game {

DESCRIBE(SyncResponse, BaseResponse) {
    KEYS("userCars", userCars, "fuel", fuel, "fuelRegenTime", fuelRegenTime, "userTiers", userTiers,
         "userAugments", userAugments, "userResources", userResources, "unequippedCustomisations",
         unequippedCustomisations, "ftueProgress", ftueProgress, "fusionCredits", fusionCredits);
}
DESCRIBE(TimeSyncResponse, BaseResponse) {}
DESCRIBE(ClaimFreeStarterCarResponse, BaseResponse) {
    KEYS("userCar", userCar, "ftueProgress", ftueProgress);
}

}  // namespace torvex::game
