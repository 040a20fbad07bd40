// Events in which the player drives through things. Member names are the keys.
#pragma once

#include "game/data/events/live_event.h"

namespace torvex::game {

struct SmashEvent : EventBase {
    REGISTERED(SmashEvent)
public:
    static constexpr int32_t kUsualRoundDuration = 50;  // seconds

    List<int32_t> prizePoints;  // what each prize asks for; the first one wins the run
    List<Guid> prizes;          // crates
    int32_t seed = 0;
    std::optional<std::string> raceScene, raceTrack;  // no race without a track
    Guid carId;
    float carUpgrade = 0;
    List<int32_t> helpshiftNumbers;
    int32_t roundDuration = 0;  // seconds; below 1 the usual ones
    Guid raceEventRewardId;
};

struct SmashEventPlayerData : EventPlayerDataBase {
    REGISTERED(SmashEventPlayerData)
public:
    List<int32_t> prizesWon;  // places in the event's list
    int32_t highestPoints = 0;
    List<int32_t> lowValueObjectsHit, highValueObjectsHit;
    // A run is there until its result is in, however often it is begun. A bought one outlasts the event.
    bool hasFreeRun = false, hasPaidRun = false;
    bool HasRun() const { return hasFreeRun || hasPaidRun; }
};

}  // namespace torvex::game
