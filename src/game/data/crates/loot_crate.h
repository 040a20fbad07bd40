// Crates: what each costs and what each of its rolls can give. The backend rolls; the game shows the odds, so both
// read these tables.
#pragma once

#include "game/data/asset_location.h"
#include "game/data/enums.h"

namespace torvex::game {

ENUM(LootType, int32_t, Gold, Silver, Bronze, Cash, Resource, Fusion, Customisation)

// Things come in five rarities; a weight stands at the place of its rarity.
ENUM(Rarity, int32_t, Common, Uncommon, Rare, Epic, Legendary)
inline constexpr int kRarities = 5;

// ---------------------------------------------------------------- rows; chances and weights are percentages

// Which kinds of prize a roll can give; 0 for never.
struct RollsData {
    REGISTERED_VALUE(RollsData)
    int32_t roll = 0;
    int32_t car = 0, augment = 0, resource = 0, gold = 0, cash = 0, xp = 0, fusioncredits = 0,
            customisationitem = 0, bronzekeys = 0, silverkeys = 0, goldkeys = 0, resourcekeys = 0,
            fusionkeys = 0, customisationcredits = 0;
};
// Amounts count as whole numbers; each has the chance at its place.
struct AmountRollData {
    REGISTERED_VALUE(AmountRollData)
    int32_t roll = 0;
    std::vector<float> amounts, probs;
};
using CashRollData = AmountRollData;
using GoldRollData = AmountRollData;
using XPRollData = AmountRollData;
using BronzeKeysRollData = AmountRollData;
using SilverKeysRollData = AmountRollData;
using GoldKeysRollData = AmountRollData;
using ResourceKeysRollData = AmountRollData;
using FusionKeysRollData = AmountRollData;
using CustomisationCreditsRollData = AmountRollData;

struct CarRollData {
    REGISTERED_VALUE(CarRollData)
    int32_t roll = 0;
    std::string overridecar;   // the id of the one car that this roll gives; empty for a car by rarity
    std::vector<float> tiers;  // weights of the rarities
};
struct RarityRollData {
    REGISTERED_VALUE(RarityRollData)
    int32_t roll = 0;
    std::vector<float> categories;  // weights of the rarities
};
using AugmentRollData = RarityRollData;
using ResourceRollData = RarityRollData;
using CustomisationItemsRollData = RarityRollData;

// One thing of a rarity, and its chance there.
struct CarChanceData {
    REGISTERED_VALUE(CarChanceData)
    Guid carid;
    std::string car;
    float chance = 0;
};
struct AugmentChanceData {
    REGISTERED_VALUE(AugmentChanceData)
    Guid augmentid;
    std::string augment;
    float chance = 0;
};
struct ResourceChanceData {
    REGISTERED_VALUE(ResourceChanceData)
    Guid resourceid;
    std::string resource;
    int32_t quantity = 0;
    float chance = 0;
};
struct CustomisationChanceData {
    REGISTERED_VALUE(CustomisationChanceData)
    std::string customisationid;
    float chance = 0;
};
struct FusionCreditsData {
    REGISTERED_VALUE(FusionCreditsData)
    game::Manufacturer manufacturer = game::Manufacturer::None;
    int32_t amount = 0;
    float chance = 0;
};

// ---------------------------------------------------------------- crates

struct LootCrateData : Record {
    REGISTERED(LootCrateData)
public:
    template <class Row>
    using Rows = std::vector<Row>;

    Guid m_ID;
    std::string m_displayName;
    LootType m_type = LootType::Gold;
    int32_t m_keyPrice = 0, m_cashPrice = 0, m_goldPrice = 0;
    int32_t m_tier = 0;
    std::string m_imageName;
    bool m_purchasable = false, m_visibleInStore = false;
    UnpurchasableShopItemAvailability m_availability = UnpurchasableShopItemAvailability::None;

    Rows<RollsData> m_rolls;  // as many as the crate has
    Rows<CarRollData> m_carRolls;
    Rows<CarChanceData> m_carCommonData, m_carUncommonData, m_carRareData, m_carEpicData, m_carLegendaryData;
    Rows<AugmentRollData> m_augmentRolls;
    Rows<AugmentChanceData> m_augmentCommonData, m_augmentUncommonData, m_augmentRareData, m_augmentEpicData,
        m_augmentLegendaryData;
    Rows<ResourceRollData> m_resourceRolls;
    Rows<ResourceChanceData> m_resourceCommon, m_resourceUncommon, m_resourceRare, m_resourceEpic,
        m_resourceLegendary;
    Rows<AmountRollData> m_cashRolls, m_goldRolls, m_XPRolls, m_bronzeKeysRolls, m_silverKeysRolls,
        m_goldKeysRolls, m_resourceKeysRolls, m_fusionKeysRolls, m_customisationCreditsRolls;
    Rows<FusionCreditsData> m_fusionCreditsData;  // for all rolls
    Rows<CustomisationItemsRollData> m_customisationsRolls;
    Rows<CustomisationChanceData> m_customisationsCommon, m_customisationsUncommon, m_customisationsRare,
        m_customisationsEpic, m_customisationsLegendary;

    // By rarity; nothing for a number that is no rarity.
    const Rows<CarChanceData>& Cars(int rarity) const;
    const Rows<AugmentChanceData>& Augments(int rarity) const;
    const Rows<ResourceChanceData>& Resources(int rarity) const;
    const Rows<CustomisationChanceData>& Customisations(int rarity) const;
};

struct LootCratesDatabaseAsset : Record {
    REGISTERED(LootCratesDatabaseAsset)
public:
    List<Shared<LootCrateData>> Data = List<Shared<LootCrateData>>::New();
};

// Loads on first use; a newer catalogue may replace it while the game runs.
class LootCratesDatabase {
public:
    static constexpr const char* ResourceName = "LootCratesDatabase";

    static const Shared<LootCratesDatabaseAsset>& Asset();
    static game::AssetLocation AssetLocation();
    static void LoadDatabaseAsset();
    static void SetDatabaseAsset(const Shared<LootCratesDatabaseAsset>& asset);
    static void Forget();

    static Shared<LootCrateData> GetLootCrateByGUID(const Guid& id);  // none when it is unknown
    static Shared<LootCrateData> GetLootCrateByName(const std::string& name);
    static Shared<LootCrateData> GetVisibleLootCrateOfType(LootType type, int32_t tier);
};

// The row of a roll, which counts from 1; none when the crate has none.
struct LootCrateDataUtils {
    using Crate = Shared<LootCrateData>;
    static const RollsData* GetRollsDataForRoll(const Crate& crate, int32_t roll);
    static const CarRollData* GetCarRollDataForRoll(const Crate& crate, int32_t roll);
    static const AugmentRollData* GetAugmentRollDataForRoll(const Crate& crate, int32_t roll);
    static const ResourceRollData* GetResourceRollDataForRoll(const Crate& crate, int32_t roll);
    static const CustomisationItemsRollData* GetCustomisationItemsRollDataForRoll(const Crate& crate,
                                                                                  int32_t roll);
    static const XPRollData* GetXPRollDataForRoll(const Crate& crate, int32_t roll);
    static const GoldRollData* GetGoldRollDataForRoll(const Crate& crate, int32_t roll);
    static const CashRollData* GetCashRollDataForRoll(const Crate& crate, int32_t roll);
    static const GoldKeysRollData* GetGoldKeysRollDataForRoll(const Crate& crate, int32_t roll);
    static const SilverKeysRollData* GetSilverKeysRollDataForRoll(const Crate& crate, int32_t roll);
    static const BronzeKeysRollData* GetBronzeKeysRollDataForRoll(const Crate& crate, int32_t roll);
    static const ResourceKeysRollData* GetResourceKeysRollDataForRoll(const Crate& crate, int32_t roll);
    static const FusionKeysRollData* GetFusionKeysRollDataForRoll(const Crate& crate, int32_t roll);
    static const CustomisationCreditsRollData* GetCustomisationCreditsRollDataForRoll(const Crate& crate,
                                                                                      int32_t roll);
};

}  // namespace torvex::game
