// What the player owns and can spend, as the backend tells it. Member names are the keys.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

// A race costs pips; they come back one at a time.
struct Fuel : Record {
    REGISTERED(Fuel)
public:
    int32_t remaining = 0;
    std::optional<DateTime> timer;  // when the next pip began to fill; none while full
    int32_t max = 0;
    int32_t fuelAdjust = 0;  // what the request added
};

struct UserResource : Record {
    REGISTERED(UserResource)
public:
    Guid resourceId;
    int32_t amount = 0;
    int32_t addedAmount = 0;  // by the request that told of it
};

struct UserAugment : Record {
    REGISTERED(UserAugment)
public:
    Guid userAugmentId;
    Guid userCarId;  // the car it is fitted to; not valid while it lies in store
    Guid augmentId;
    int32_t slot = 0;
};

struct ManufacturerFusionCredits : Record {
    REGISTERED(ManufacturerFusionCredits)
public:
    Manufacturer manufacturerId = Manufacturer::None;
    int32_t amount = 0;
};

// How far the player is in one story of the tutorial.
struct FTUEProgress : Record {
    REGISTERED(FTUEProgress)
public:
    Guid vantorId;
    int32_t version = 0;
    FTUEStory ftueStory = FTUEStory::None;
    FTUEStep lastStepStarted = FTUEStep::None;
    FTUEStep lastStepComplete = FTUEStep::None;
};

}  // namespace torvex::game
