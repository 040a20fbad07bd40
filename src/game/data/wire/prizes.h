// What a request granted the player. Member names are the keys; amounts of 0 grant nothing.
#pragma once

#include "game/data/wire/forward.h"

namespace torvex::game {

struct Prizes : Record {
    REGISTERED(Prizes)
public:
    List<Shared<UserCar>> userCars;
    List<Shared<UserAugment>> userAugments;
    List<Shared<UserResource>> userResources;  // what the player now has of each; addedAmount is the prize
    int32_t gold = 0, cash = 0, xp = 0;
    int32_t bronzeKeys = 0, silverKeys = 0, goldKeys = 0, resourceKeys = 0, fusionKeys = 0;
    int32_t customisationCredits = 0, clubPoints = 0;
    List<Shared<UnequippedCustomisation>> unequippedCustomisations;
    List<Shared<ManufacturerFusionCredits>> fusionCredits;
    List<Shared<ManufacturerFusionCredits>>
        manufacturerFusionCredits;  // replaces the one before unless empty

    bool UsesManufacturerFusionCreditsArray() const { return !manufacturerFusionCredits.IsEmpty(); }
    // Tells the managers what the player was given. Money isn't told: each response brings the balance.
    void BroadcastNetworkReceivedEvents() const;
};

// Resources that were over the player's limit, by their id.
struct Refunds : Record {
    REGISTERED(Refunds)
public:
    Dictionary<Guid, int32_t> userResources;
};

struct LootCratePrizes : Record {
    REGISTERED(LootCratePrizes)
public:
    std::optional<Guid> id;  // of the crate
    Shared<Prizes> prizes;

    Guid crateGUID() const { return id.value_or(Guid()); }
};

// How the reward of a race came about.
struct RaceEventRewardBreakdown : Record {
    REGISTERED(RaceEventRewardBreakdown)
public:
    int32_t goldForWin = 0, cashForWin = 0, xpForWin = 0;
    int32_t gold = 0, cash = 0, xp = 0;
    int32_t clubPoints = 0;
    int32_t levels = 0;                          // gained by the player
    int32_t xpForPoints = 0, cashForPoints = 0;  // for driving well, beside the above

    int32_t AllCash() const { return cash + cashForPoints; }
    int32_t AllXp() const { return xp + xpForPoints; }
};

}  // namespace torvex::game
