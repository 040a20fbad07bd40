// The player's whole state in one answer. Member names are the keys.
#pragma once

#include "game/data/wire/race_responses.h"

namespace torvex::game {

struct SyncResponse : BaseResponse {
    REGISTERED(SyncResponse)
public:
    List<Shared<UserCar>> userCars;
    Shared<Fuel> fuel;
    int32_t fuelRegenTime = 0;  // milliseconds for one pip
    List<Shared<UserTier>> userTiers;
    List<Shared<UserAugment>> userAugments;
    List<Shared<UserResource>> userResources;
    List<Shared<UnequippedCustomisation>> unequippedCustomisations;
    List<Shared<FTUEProgress>> ftueProgress;
    List<Shared<ManufacturerFusionCredits>> fusionCredits;
};

struct TimeSyncResponse : BaseResponse {
    REGISTERED(TimeSyncResponse)
};

struct ClaimFreeStarterCarResponse : BaseResponse {
    REGISTERED(ClaimFreeStarterCarResponse)
public:
    Shared<UserCar> userCar;
    Shared<FTUEProgress> ftueProgress;
};

}  // namespace torvex::game
