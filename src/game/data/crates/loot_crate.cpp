/*
 * Holds the catalogue of loot crates and answers questions about a crate and its rolls. The first
 * look-up loads the catalogue through LootCratesDatabase::Asset, and SetDatabaseAsset can put
 * another in its place; both leave it in the same file-wide state, which Forget clears. From a
 * crate found there, LootCrateDataUtils picks the row for one roll, and the by-rarity getters of
 * LootCrateData then give the things that can come out of it. Rows and lists are handed out as
 * pointers and references into the crate, so the caller must keep the crate while using them.
 */
#include "game/data/crates/loot_crate.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

Shared<LootCratesDatabaseAsset> g_asset;
AssetLocation g_location = AssetLocation::Local;
// Kept apart from g_asset because a load can end with a null asset, and that must still count as
// done.
bool g_isLoaded = false;

// Goes through the crates in catalogue order and gives the first that matches, so the order of
// Data decides between duplicates. Without a catalogue it gives none.
template <class Match>
Shared<LootCrateData> Find(Match match) {
    if (!LootCratesDatabase::Asset()) return nullptr;
    for (const Shared<LootCrateData>& crate : LootCratesDatabase::Asset()->Data)
        if (match(*crate)) return crate;
    return nullptr;
}

// Searches by the roll number written in the row, not by position, because a table need not have a
// row for every roll. With rows for rolls 1 and 3, asking for 3 gives the second row and asking
// for 2 gives null. The pointer is into the crate's own vector and dies with it.
template <class Row>
const Row* RowOf(const Shared<LootCrateData>& crate, std::vector<Row> LootCrateData::*rows, int32_t roll) {
    if (!crate) return nullptr;
    for (const Row& row : (*crate).*rows)
        if (row.roll == roll) return &row;
    return nullptr;
}

// The caller must pass exactly kRarities lists, from common to legendary, as only the rarity is
// checked and not the length. Rarity 3 takes the fourth list, epic; -1 and 5 give the empty one.
template <class Row>
const std::vector<Row>& OfRarity(int rarity, std::initializer_list<const std::vector<Row>*> lists) {
    // Static, so that the reference returned for a bad rarity stays valid after the call.
    static const std::vector<Row> none;
    return rarity >= 0 && rarity < kRarities ? **(lists.begin() + rarity) : none;
}

}  // namespace

// ---------------------------------------------------------------- rows

DESCRIBE_VALUE(RollsData) {
    KEYS("roll", roll, "car", car, "augment", augment, "resource", resource, "gold", gold, "cash", cash, "xp",
         xp, "fusioncredits", fusioncredits, "customisationitem", customisationitem, "bronzekeys", bronzekeys,
         "silverkeys", silverkeys, "goldkeys", goldkeys, "resourcekeys", resourcekeys, "fusionkeys",
         fusionkeys, "customisationcredits", customisationcredits);
}
// One description for nine kinds of prize, from cash to customisation credits, since their row
// types are all aliases of this one.
DESCRIBE_VALUE(AmountRollData) { KEYS("roll", roll, "amounts", amounts, "probs", probs); }
// The key tiers holds weights by rarity, just as categories does in the row below; it isn't the
// tier of a car.
DESCRIBE_VALUE(CarRollData) { KEYS("roll", roll, "overridecar", overridecar, "tiers", tiers); }
DESCRIBE_VALUE(RarityRollData) { KEYS("roll", roll, "categories", categories); }
DESCRIBE_VALUE(CarChanceData) { KEYS("carid", carid, "car", car, "chance", chance); }
DESCRIBE_VALUE(AugmentChanceData) { KEYS("augmentid", augmentid, "augment", augment, "chance", chance); }
DESCRIBE_VALUE(ResourceChanceData) {
    KEYS("resourceid", resourceid, "resource", resource, "quantity", quantity, "chance", chance);
}
// The id is plain text here, while cars, augments and resources have a Guid.
DESCRIBE_VALUE(CustomisationChanceData) { KEYS("customisationid", customisationid, "chance", chance); }
DESCRIBE_VALUE(FusionCreditsData) { KEYS("manufacturer", manufacturer, "amount", amount, "chance", chance); }

// ---------------------------------------------------------------- crates

DESCRIBE(LootCrateData, Record) {
    KEYS("m_ID", m_ID, "m_displayName", m_displayName, "m_type", m_type, "m_keyPrice", m_keyPrice,
         "m_cashPrice", m_cashPrice, "m_goldPrice", m_goldPrice, "m_tier", m_tier, "m_imageName", m_imageName,
         "m_purchasable", m_purchasable, "m_visibleInStore", m_visibleInStore, "m_availability",
         m_availability);
    KEYS("m_rolls", m_rolls, "m_carRolls", m_carRolls, "m_carCommonData", m_carCommonData,
         "m_carUncommonData", m_carUncommonData, "m_carRareData", m_carRareData, "m_carEpicData",
         m_carEpicData, "m_carLegendaryData", m_carLegendaryData, "m_augmentRolls", m_augmentRolls,
         "m_augmentCommonData", m_augmentCommonData, "m_augmentUncommonData", m_augmentUncommonData,
         "m_augmentRareData", m_augmentRareData, "m_augmentEpicData", m_augmentEpicData,
         "m_augmentLegendaryData", m_augmentLegendaryData);
    // The resource lists have no Data at the end of their keys, unlike those of cars and augments;
    // the customisation lists below have none either.
    KEYS("m_resourceRolls", m_resourceRolls, "m_resourceCommon", m_resourceCommon, "m_resourceUncommon",
         m_resourceUncommon, "m_resourceRare", m_resourceRare, "m_resourceEpic", m_resourceEpic,
         "m_resourceLegendary", m_resourceLegendary, "m_cashRolls", m_cashRolls, "m_goldRolls", m_goldRolls,
         "m_XPRolls", m_XPRolls, "m_bronzeKeysRolls", m_bronzeKeysRolls, "m_silverKeysRolls",
         m_silverKeysRolls, "m_goldKeysRolls", m_goldKeysRolls, "m_resourceKeysRolls", m_resourceKeysRolls,
         "m_fusionKeysRolls", m_fusionKeysRolls, "m_customisationCreditsRolls", m_customisationCreditsRolls);
    // The fusion credit rows carry no roll number, so there is no look-up by roll for them.
    KEYS("m_fusionCreditsData", m_fusionCreditsData, "m_customisationsRolls", m_customisationsRolls,
         "m_customisationsCommon", m_customisationsCommon, "m_customisationsUncommon",
         m_customisationsUncommon, "m_customisationsRare", m_customisationsRare, "m_customisationsEpic",
         m_customisationsEpic, "m_customisationsLegendary", m_customisationsLegendary);
}

// The order in the braces is what ties a list to its rarity, here and in the three getters below;
// a swap would still compile and show the wrong odds.
const std::vector<CarChanceData>& LootCrateData::Cars(int rarity) const {
    return OfRarity<CarChanceData>(
        rarity, {&m_carCommonData, &m_carUncommonData, &m_carRareData, &m_carEpicData, &m_carLegendaryData});
}
const std::vector<AugmentChanceData>& LootCrateData::Augments(int rarity) const {
    return OfRarity<AugmentChanceData>(
        rarity, {&m_augmentCommonData, &m_augmentUncommonData, &m_augmentRareData, &m_augmentEpicData,
                 &m_augmentLegendaryData});
}
const std::vector<ResourceChanceData>& LootCrateData::Resources(int rarity) const {
    return OfRarity<ResourceChanceData>(rarity, {&m_resourceCommon, &m_resourceUncommon, &m_resourceRare,
                                                 &m_resourceEpic, &m_resourceLegendary});
}
const std::vector<CustomisationChanceData>& LootCrateData::Customisations(int rarity) const {
    return OfRarity<CustomisationChanceData>(
        rarity, {&m_customisationsCommon, &m_customisationsUncommon, &m_customisationsRare,
                 &m_customisationsEpic, &m_customisationsLegendary});
}

// ---------------------------------------------------------------- the catalogue

DESCRIBE(LootCratesDatabaseAsset, Record) { KEYS("Data", Data); }

// The reference is to g_asset itself, so a caller that holds on to it sees whatever
// SetDatabaseAsset() or Forget() puts there later.
const Shared<LootCratesDatabaseAsset>& LootCratesDatabase::Asset() {
    if (!g_isLoaded) LoadDatabaseAsset();
    return g_asset;
}
AssetLocation LootCratesDatabase::AssetLocation() {
    // The location is known only after a load, so asking for it can start one.
    if (!g_isLoaded) LoadDatabaseAsset();
    return g_location;
}
void LootCratesDatabase::LoadDatabaseAsset() {
    // Set before the load, so a failure isn't repeated at every look-up. A direct call loads again
    // whatever the flag says.
    g_isLoaded = true;
    g_asset = DatabaseAssetUtility::TryLoadDatabaseAsset<LootCratesDatabaseAsset>(
        ResourceName, Topic::LootCrates, g_location);
}
void LootCratesDatabase::SetDatabaseAsset(const Shared<LootCratesDatabaseAsset>& asset) {
    // Keeps the next look-up from loading over the new asset. That holds for a null asset too:
    // look-ups then find nothing until Forget() or a direct load.
    g_isLoaded = true;
    g_asset = asset;
    // Needs the namespace, because inside the class AssetLocation is the method.
    g_location = game::AssetLocation::Override;
    Debug::Log(Topic::LootCrates, "Replaced LootCratesDatabase asset \"{0}\"", ResourceName);
}
void LootCratesDatabase::Forget() {
    g_isLoaded = false;
    g_asset = nullptr;
}

Shared<LootCrateData> LootCratesDatabase::GetLootCrateByGUID(const Guid& id) {
    // An invalid id matches nothing, not even a crate whose own id was never set.
    return Find([&](const LootCrateData& crate) { return id.IsValid() && crate.m_ID == id; });
}
Shared<LootCrateData> LootCratesDatabase::GetLootCrateByName(const std::string& name) {
    // The match is exact, including upper and lower case.
    return Find([&](const LootCrateData& crate) { return crate.m_displayName == name; });
}
// Looks at visibility only: a crate found here may still have m_purchasable false.
Shared<LootCrateData> LootCratesDatabase::GetVisibleLootCrateOfType(LootType type, int32_t tier) {
    return Find([&](const LootCrateData& crate) {
        return crate.m_visibleInStore && crate.m_type == type && crate.m_tier == tier;
    });
}

// ---------------------------------------------------------------- rows of a roll

const RollsData* LootCrateDataUtils::GetRollsDataForRoll(const Crate& crate, int32_t roll) {
    // This table goes by position and the roll field of its rows isn't read: with three rows, roll
    // 1 is index 0, roll 3 is index 2 and roll 4 gives null. The test for less than 1 must come
    // before the subtraction, as roll 0 would wrap to a huge index.
    if (!crate || roll < 1 || roll > std::ssize(crate->m_rolls)) return nullptr;
    return &crate->m_rolls[static_cast<size_t>(roll) - 1];
}
const CarRollData* LootCrateDataUtils::GetCarRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_carRolls, roll);
}
// Augments, resources and customisation items share one row type, so the compiler wouldn't notice
// the wrong table in one of these three.
const AugmentRollData* LootCrateDataUtils::GetAugmentRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_augmentRolls, roll);
}
const ResourceRollData* LootCrateDataUtils::GetResourceRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_resourceRolls, roll);
}
const CustomisationItemsRollData* LootCrateDataUtils::GetCustomisationItemsRollDataForRoll(const Crate& crate,
                                                                                           int32_t roll) {
    return RowOf(crate, &LootCrateData::m_customisationsRolls, roll);
}
// The same goes for this and the getters below it, which all return AmountRollData under different
// names: only the member named in the call tells gold from cash.
const XPRollData* LootCrateDataUtils::GetXPRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_XPRolls, roll);
}
const GoldRollData* LootCrateDataUtils::GetGoldRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_goldRolls, roll);
}
const CashRollData* LootCrateDataUtils::GetCashRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_cashRolls, roll);
}
const GoldKeysRollData* LootCrateDataUtils::GetGoldKeysRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_goldKeysRolls, roll);
}
const SilverKeysRollData* LootCrateDataUtils::GetSilverKeysRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_silverKeysRolls, roll);
}
const BronzeKeysRollData* LootCrateDataUtils::GetBronzeKeysRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_bronzeKeysRolls, roll);
}
const ResourceKeysRollData* LootCrateDataUtils::GetResourceKeysRollDataForRoll(const Crate& crate,
                                                                               int32_t roll) {
    return RowOf(crate, &LootCrateData::m_resourceKeysRolls, roll);
}
const FusionKeysRollData* LootCrateDataUtils::GetFusionKeysRollDataForRoll(const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_fusionKeysRolls, roll);
}
// Null means that the crate has no such row for this roll, so callers must test for it before they
// read amounts.
const CustomisationCreditsRollData* LootCrateDataUtils::GetCustomisationCreditsRollDataForRoll(
    const Crate& crate, int32_t roll) {
    return RowOf(crate, &LootCrateData::m_customisationCreditsRolls, roll);
}

}  // namespace torvex::game
