/*
 * Pairs the members of the smash event and of the player's entry in it with their string keys.
 */
#include "game/data/events/smash_event.h"

namespace torvex::game {

DESCRIBE(SmashEvent, EventBase) {
    KEYS("prizePoints", prizePoints, "prizes", prizes, "seed", seed, "raceScene", raceScene, "raceTrack",
         raceTrack, "carId", carId, "carUpgrade", carUpgrade, "helpshiftNumbers", helpshiftNumbers,
         "roundDuration", roundDuration, "raceEventRewardId", raceEventRewardId);
}
// prizesWon holds places in the event's list, so it has meaning only beside that event's prizes.
DESCRIBE(SmashEventPlayerData, EventPlayerDataBase) {
    KEYS("prizesWon", prizesWon, "highestPoints", highestPoints, "lowValueObjectsHit", lowValueObjectsHit,
         "highValueObjectsHit", highValueObjectsHit, "hasFreeRun", hasFreeRun, "hasPaidRun", hasPaidRun);
}

}  // namespace torvex::game
