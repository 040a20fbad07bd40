/*
 * Ties the keys for fuel, resources, augments, fusion credits and tutorial progress to their
 * fields, each record directly on Record; a field added in the header needs its pair of key and
 * field here as well.
 */
#include "game/data/wire/economy.h"

namespace torvex::game {

DESCRIBE(Fuel, Record) { KEYS("remaining", remaining, "timer", timer, "max", max, "fuelAdjust", fuelAdjust); }
DESCRIBE(UserResource, Record) {
    KEYS("resourceId", resourceId, "amount", amount, "addedAmount", addedAmount);
}
DESCRIBE(UserAugment, Record) {
    KEYS("userAugmentId", userAugmentId, "userCarId", userCarId, "augmentId", augmentId, "slot", slot);
}
DESCRIBE(ManufacturerFusionCredits, Record) { KEYS("manufacturerId", manufacturerId, "amount", amount); }
DESCRIBE(FTUEProgress, Record) {
    KEYS("vantorId", vantorId, "version", version, "ftueStory", ftueStory, "lastStepStarted", lastStepStarted,
         "lastStepComplete", lastStepComplete);
}

}  // namespace torvex::game
