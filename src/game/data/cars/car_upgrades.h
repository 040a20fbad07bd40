// How far the six parts of a car can be upgraded, tier by tier, and what each stage costs.
#pragma once

#include "game/data/enums.h"

namespace torvex::game {

// One level of one part.
struct UpgradeStage : Record {
    REGISTERED(UpgradeStage)
public:
    int32_t MinStars = 0;
    int32_t StartUpgradeCash = 0;
    int32_t DeliveryTime = 0;  // minutes
    int32_t SkipUpgradeGold = 0;
    int32_t SellCash = 0, FusionPoints = 0;  // that this level adds to the car's worth
    bool Slot = false;                       // opens a place for an augment, on cars with enough stars
    int32_t MinSlotStars = 0;
    std::vector<int32_t> SlotRarity;  // categories of augments that fit
};

struct TierUpgradesData : Record {
    REGISTERED(TierUpgradesData)
public:
    using Stages = List<Shared<UpgradeStage>>;
    std::vector<int32_t> MaxLevel;  // by stars: how many levels there are, with the stock part's 0
    Stages Intake = Stages::New(), Exhaust = Stages::New(), Engine = Stages::New(), Boost = Stages::New(),
           Gearbox = Stages::New(), Tyres = Stages::New();

    Stages GetUpgradeStages(CarUpgradeType type) const;
    // Of a part at that level: 0 as the car comes, 1 with all that its stars allow.
    float GetUpgradePercent(int32_t level, int32_t stars) const;
};

struct CarUpgradesDatabaseAsset : Record {
    REGISTERED(CarUpgradesDatabaseAsset)
public:
    static constexpr const char* ResourceName = "CarUpgradesDatabase";
    List<Shared<TierUpgradesData>> TiersUpgradesData = List<Shared<TierUpgradesData>>::New();  // from tier 1
};

class CarUpgradesDatabase {
public:
    static Shared<TierUpgradesData> GetUpgradesData(int32_t tier);  // none for a tier without upgrades
    static void Forget();                                           // the next look-up loads them again
};

}  // namespace torvex::game
