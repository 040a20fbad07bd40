// How far the six parts of a car can be upgraded, tier by tier, and what each stage costs.
#pragma once

#include "game/data/cars/upgrade_items.h"

namespace torvex::game {

// One level of one part.
struct UpgradeStage : Record {
    REGISTERED(UpgradeStage)
public:
    int32_t MinStars = 0;
    int32_t StartUpgradeCash = 0;
    int32_t DeliveryTime = 0;                // minutes; below 1 the upgrade is instant
    int32_t SkipUpgradeGold = 0;             // counts only while the table of skip costs is empty
    int32_t SellCash = 0, FusionPoints = 0;  // that this level adds to the car's worth
    bool Slot = false;                       // opens a slot for an augment, on cars with enough stars
    int32_t MinSlotStars = 0;
    std::vector<int32_t> SlotRarity;  // categories of augments that fit; empty for all

    bool HasSlotFor(int32_t stars) const { return Slot && MinSlotStars <= stars; }
    bool Admits(const UpgradeAugmentsData& augment) const {
        return SlotRarity.empty() || std::ranges::count(SlotRarity, augment.category) > 0;
    }
};

struct TierUpgradesData : Record {
    REGISTERED(TierUpgradesData)
public:
    using Stages = List<Shared<UpgradeStage>>;  // by level; 0 is the stock part
    std::vector<int32_t> MaxLevel;              // by stars
    Stages Intake = Stages::New(), Exhaust = Stages::New(), Engine = Stages::New(), Boost = Stages::New(),
           Gearbox = Stages::New(), Tyres = Stages::New();

    Stages GetUpgradeStages(CarUpgradeType type) const;
    Shared<UpgradeStage> GetUpgradeStage(CarUpgradeType type, int32_t level) const;  // none beyond the last
    // How many levels a car with these stars has, the stock part included. 0 for stars outside the table.
    int32_t NumLevels(int32_t stars) const;
    // Of a part at that level: 0 as the car comes, 1 with all that its stars allow.
    float GetUpgradePercent(int32_t level, int32_t stars) const;
    // The level that opens each augment slot of a part, by slot number.
    std::vector<int32_t> GetSlotLevels(CarUpgradeType type, int32_t stars) const;
};

// What one level needs besides cash. The three lists run in parallel.
struct StageResources : Record {
    REGISTERED(StageResources)
public:
    int32_t Stage = 0;
    std::vector<Guid> ResourcesIDs;
    std::vector<std::string> ResourcesNames;
    std::vector<int32_t> ResourcesAmounts;
};

struct CarResourcesData : Record {
    REGISTERED(CarResourcesData)
public:
    using Stages = List<Shared<StageResources>>;  // by level
    std::string CarPrefabName;
    Stages IntakeResources = Stages::New(), ExhaustResources = Stages::New(), EngineResources = Stages::New(),
           BoostResources = Stages::New(), GearboxResources = Stages::New(), TyresResources = Stages::New();

    Stages GetStageResources(CarUpgradeType type) const;
};

struct TierResourcesData : Record {
    REGISTERED(TierResourcesData)
public:
    List<Shared<game::CarResourcesData>> CarResourcesData = List<Shared<game::CarResourcesData>>::New();
};

struct CarUpgradesDatabaseAsset : Record {
    REGISTERED(CarUpgradesDatabaseAsset)
public:
    static constexpr const char* ResourceName = "CarUpgradesDatabase";
    // Both from tier 1.
    List<Shared<TierUpgradesData>> TiersUpgradesData = List<Shared<TierUpgradesData>>::New();
    List<Shared<TierResourcesData>> TiersResourcesData = List<Shared<TierResourcesData>>::New();
    AugmentsList Augments = AugmentsList::New();
    ResourcesList Resources = ResourcesList::New();
};

// Loads on first use. A look-up that finds nothing gives none; only GetResourcesData logs it.
class CarUpgradesDatabase {
public:
    static Shared<TierUpgradesData> GetUpgradesData(int32_t tier);
    static CarResourcesData::Stages GetResourcesData(int32_t tier, const std::string& carPrefabName,
                                                     CarUpgradeType type);
    // Of one level; none when it needs no resources.
    static Shared<StageResources> GetStageResources(int32_t tier, const std::string& carPrefabName,
                                                    CarUpgradeType type, int32_t level);

    static const AugmentsDictionary& Augments();
    static Shared<UpgradeAugmentsData> GetAugment(const Guid& id);
    static Shared<UpgradeAugmentsData> GetAugment(const Guid& id, CarUpgradeType type);
    static Shared<UpgradeAugmentsData> GetAugment(const Guid& id, CarUpgradeType type, Manufacturer maker);
    static AugmentsList GetAugments(CarUpgradeType type, Manufacturer maker);
    // A category below 1 and an empty set select everything.
    static ManufacturerAugmentsListDictionary GetAugments(CarUpgradeType type, int32_t category);
    static ManufacturerAugmentsListDictionary GetAugments(CarUpgradeType type, Manufacturer maker,
                                                          int32_t category);
    static ManufacturerAugmentsListDictionary GetAugments(CarUpgradeType type, const List<int32_t>& tiers);
    static ManufacturerAugmentsListDictionary GetAugments(CarUpgradeType type,
                                                          const List<Manufacturer>& makers,
                                                          const List<int32_t>& tiers);

    static const ResourcesDictionary& Resources();
    static Shared<UpgradeResourcesData> GetResource(const Guid& id);
    static Shared<UpgradeResourcesData> GetResource(const Guid& id, CarUpgradeType type);
    static Shared<UpgradeResourcesData> GetResource(const Guid& id, CarUpgradeType type, Manufacturer maker);
    static Shared<UpgradeResourcesData> GetResource(const std::string& displayName);
    // None for class or maker selects all of them; a category below 1 selects everything of the part.
    static ManufacturerResourcesListDictionary GetResources(CarUpgradeType type, int32_t category,
                                                            CarClass carClass, Manufacturer maker);

    static void SetDatabaseAsset(const Shared<CarUpgradesDatabaseAsset>& asset);
    static void Forget();  // the next look-up loads them again
};

}  // namespace torvex::game
