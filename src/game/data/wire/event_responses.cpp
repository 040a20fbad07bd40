/*
 * Lists the keys of the responses to starting, retrying, rematching and quitting event races.
 * Records that derive from the templates StartsLadderRace or TellsOfPvGEvent still name
 * BaseResponse or AdResponse as their parent here, so each of them has to list the fields that its
 * template adds.
 */
#include "game/data/wire/event_responses.h"

namespace torvex::game {

DESCRIBE(LadderStartRaceResponse, BaseResponse) {
    KEYS("ladderPlayerData", ladderPlayerData, "raceToken", raceToken, "fuel", fuel);
}
DESCRIBE(LiveLadderAdRematchResponse, AdResponse) {
    KEYS("ladderPlayerData", ladderPlayerData, "raceToken", raceToken, "fuel", fuel);
}
DESCRIBE(MilestoneEventRetryRaceResponse, BaseResponse) {
    KEYS("milestoneEventPlayerData", milestoneEventPlayerData, "fuel", fuel, "raceToken", raceToken);
}
DESCRIBE(PvGQuitRaceResponse, BaseResponse) {
    KEYS("pvgEventPlayerData", pvgEventPlayerData, "pvgEvent", pvgEvent);
}
DESCRIBE(PvGRetryResponse, BaseResponse) {
    KEYS("pvgEvent", pvgEvent, "pvgEventPlayerData", pvgEventPlayerData, "raceToken", raceToken);
}
DESCRIBE(PvGRewardedAdRetryResponse, AdResponse) {
    KEYS("pvgEvent", pvgEvent, "pvgEventPlayerData", pvgEventPlayerData, "raceToken", raceToken);
}
DESCRIBE(DebugEventRaceResponse, BaseResponse) {
    KEYS("eventId", eventId, "raceToken", raceToken, "ghostId", ghostId);
}

}  // namespace torvex::game
