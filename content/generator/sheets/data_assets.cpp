#include "generator/sheets/data_assets.h"

#include <sstream>

#include "core/crypto.h"
#include "core/format.h"
#include "core/stored_json.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/cars/manufacturer_database.h"
#include "game/data/data_source.h"
#include "game/data/races/boss_database.h"
#include "game/data/races/race_event_data.h"
#include "game/data/wire/profile.h"
#include "generator/sheets/crates.h"
#include "generator/sheets/difficulties.h"
#include "generator/sheets/looks.h"
#include "generator/sheets/sheet.h"

namespace torvex::generator {
namespace {

using namespace game;
using Names = std::map<std::string, std::string>;

// A record's members take the columns of their own names in lower case, or those that the table names.
template <class T>
Type SheetType(const Sheet& sheet, const Names& columns) {
    Type type = T::StaticType();
    std::vector<Field> fields;
    for (Field field : type.fields) {
        const auto named = columns.find(field.name);
        field.key = named != columns.end() ? named->second : field.name;
        if (named == columns.end())
            std::transform(field.key.begin(), field.key.end(), field.key.begin(),
                           [](unsigned char c) { return std::tolower(c); });
        const bool isThere = std::find(sheet.csv.columns.begin(), sheet.csv.columns.end(), field.key) !=
                             sheet.csv.columns.end();
        if (isThere)
            fields.push_back(field);
        else if (named != columns.end())
            throw ContentError(sheet.name + " has no column " + field.key);
    }
    type.fields = fields;
    return type;
}

template <class T>
Shared<T> FromRow(const Sheet& sheet, const Type& type, size_t row) {
    const auto record = Make<T>();
    ReadCsvRow(sheet.csv, row, sheet.name, type, record.Get());
    return record;
}

// ---------------------------------------------------------------- cars

// The name of one of a car's looks. The row "*" is for all cars without a row of their own; its "*" is the model.
std::string VariantOf(const Sheet& cars, size_t car, const Sheet& variants, const std::string& column) {
    const auto holds = [&](size_t row, const std::string& guid) {
        return variants.Cell(row, "guid") == guid;
    };
    size_t row = 0;
    while (row < variants.Rows() && !holds(row, cars.Cell(car, "guid"))) ++row;
    if (row == variants.Rows()) row = variants.Find("guid", "*", cars, car, "guid");
    std::string name = variants.Cell(row, column);
    if (const size_t star = name.find('*'); star != name.npos)
        name.replace(star, 1, cars.Cell(car, "prefabname"));
    return name;
}

CarDatabaseAsset CarsOf(const std::string& tables) {
    const Sheet cars(tables, "Cars"), variants(tables, "Variants"), sets(tables, "CustomisationSets");
    cars.RequireUnique("guid");
    cars.RequireUnique("modelname");
    const Type type = SheetType<CarData>(cars, {{"EnabledInGame", "enabled"},
                                                {"ApprovedForGame", "approved"},
                                                {"Availability", "unpurchasableshopitemavailability"},
                                                {"m_customisation_set", "customisationset"}});
    struct Floor {
        eFloorMaterial floor;
        const char* column;
    };
    const Floor floors[] = {{eFloorMaterial::Road, "road"},      {eFloorMaterial::Mud, "mud"},
                            {eFloorMaterial::Beach, "beach"},    {eFloorMaterial::Water, "water"},
                            {eFloorMaterial::Grass, "grass"},    {eFloorMaterial::DeepWater, "deepwater"},
                            {eFloorMaterial::DeepMud, "deepmud"}};
    CarDatabaseAsset asset;
    for (size_t row = 0; row < cars.Rows(); ++row) {
        const auto car = FromRow<CarData>(cars, type, row);
        for (const Floor& floor : floors) {
            const auto factor = [&](const char* end) {
                return cars.Number(row, std::string(floor.column) + "frictionmultiplier" + end);
            };
            car->TerrainModifiers.push_back({floor.floor, factor("base"), factor("upgraded")});
        }
        car->BaseVariantName = VariantOf(cars, row, variants, "factoryvariant");
        sets.Find("guid", cars.Cell(row, "customisationset"), cars, row, "customisationset");
        for (const char* link : {"fusenextcarid", "fusepreviouscarid"})
            cars.IdOf(row, link, cars, "guid", "guid");
        asset.AllCars.Add(car);
    }
    return asset;
}

// The two tables that the backend can replace, and the hashes by which game and backend tell their states.
void WriteReplaceable(Output& output, const std::string& tables) {
    const CarDatabaseAsset cars = CarsOf(tables);
    const LootCratesDatabaseAsset crates = CratesOf(tables);
    const std::string carText = ToStoredJson(cars), crateText = ToStoredJson(crates);
    output.Write("data/CarDatabase.json", carText);
    output.Write("data/LootCratesDatabase.json", crateText);
    output.Write("data/ContentVersion.json", ToStoredJson(*ContentVersionOf(carText, crateText)));
    output.Say(Format("{0} cars, {1} crates", cars.AllCars.Count(), crates.Data.Count()));
}

// One sheet for each part: the stages of all tiers below each other.
void AddStages(CarUpgradesDatabaseAsset& asset, const std::string& tables) {
    const Sheet levels(tables, "TierMaxLevel");
    const Type tierType = SheetType<TierUpgradesData>(levels, {});
    for (size_t row = 0; row < levels.Rows(); ++row) {
        if (levels.Whole(row, "tier") != int(row) + 1)
            levels.Refuse(row, "tier", "the tiers don't follow each other from 1");
        asset.TiersUpgradesData.Add(FromRow<TierUpgradesData>(levels, tierType, row));
    }
    for (const auto& [part, number] : DescribeEnum(CarUpgradeType{}).Members()) {
        const Sheet stages(tables, "Imported" + std::string(part));
        const Type type = SheetType<UpgradeStage>(stages, {});
        for (size_t row = 0; row < stages.Rows(); ++row) {
            const int tier = stages.Whole(row, "tier");
            if (tier < 1 || tier > asset.TiersUpgradesData.Count())
                stages.Refuse(row, "tier", "TierMaxLevel has no such tier");
            auto list =
                asset.TiersUpgradesData[tier - 1]->GetUpgradeStages(static_cast<CarUpgradeType>(number));
            if (stages.Whole(row, "stage") != list.Count())
                stages.Refuse(row, "stage", "the stages of a tier don't follow each other from 0");
            list.Add(FromRow<UpgradeStage>(stages, type, row));
        }
        for (size_t row = 0; row < levels.Rows(); ++row) {
            const TierUpgradesData& tier = *asset.TiersUpgradesData[int(row)];
            const int numStages = tier.GetUpgradeStages(static_cast<CarUpgradeType>(number)).Count();
            for (const int32_t numLevels : tier.MaxLevel)
                if (numLevels < 2 || numLevels > numStages)
                    levels.Refuse(row, "maxlevel",
                                  Format("expected 2 to {0}, the stages of {1}", numStages, stages.name));
        }
    }
}

template <class Item>
List<Shared<Item>> ItemsOf(const Sheet& sheet, const Sheet& texts) {
    sheet.RequireUnique("id");
    const auto items = List<Shared<Item>>::New();
    for (size_t row = 0; row < sheet.Rows(); ++row) {
        const auto item = FromRow<Item>(sheet, Item::StaticType(), row);
        ReadCsvRow(sheet.csv, row, sheet.name, UpgradeItemData::StaticType(),
                   static_cast<UpgradeItemData*>(item.Get()));
        if (item->category < 1 || item->category > 5) sheet.Refuse(row, "category", "expected 1 to 5");
        texts.Find("key", item->localiseddisplaynamekey, sheet, row, "localiseddisplaynamekey");
        items.Add(item);
    }
    return items;
}

// What each model needs for each level of each part. Rows of "Tier 3" are for its models without rows of their own.
std::map<std::string, Shared<CarResourcesData>> ResourceNeedsOf(const Sheet& needs, const Sheet& resources) {
    std::map<std::string, Shared<CarResourcesData>> models;
    for (size_t row = 0; row < needs.Rows(); ++row) {
        Shared<CarResourcesData>& model = models[needs.Cell(row, "carprefabname")];
        if (!model) model = Make<CarResourcesData>();
        model->CarPrefabName = needs.Cell(row, "carprefabname");

        const auto stages = model->GetStageResources(needs.Choice<CarUpgradeType>(row, "carupgradetype"));
        const auto stage = Make<StageResources>();
        stage->Stage = needs.Whole(row, "stage");
        if (stage->Stage != stages.Count())
            needs.Refuse(row, "stage", "the stages of a part don't follow each other from 0");
        for (const std::string column : {"resource1", "resource2", "resource3", "resource4"}) {
            if (needs.Whole(row, column + "amount") < 1) continue;
            const size_t resource =
                resources.Find("id", needs.Cell(row, column + "id"), needs, row, column + "id");
            stage->ResourcesIDs.push_back(resources.Id(resource, "id"));
            stage->ResourcesNames.push_back(resources.Cell(resource, "displayname"));
            stage->ResourcesAmounts.push_back(needs.Whole(row, column + "amount"));
        }
        stages.Add(stage);
    }
    return models;
}

// Files each model's needs under its tier. Every car must find its levels there, and in the stages.
void AddResourceNeeds(CarUpgradesDatabaseAsset& asset, const std::string& tables) {
    const Sheet cars(tables, "Cars");
    auto models =
        ResourceNeedsOf(Sheet(tables, "ImportedUpgradesResources"), Sheet(tables, "UpgradeResources"));
    while (asset.TiersResourcesData.Count() < asset.TiersUpgradesData.Count())
        asset.TiersResourcesData.Add(Make<TierResourcesData>());

    for (size_t row = 0; row < cars.Rows(); ++row) {
        const int tier = cars.Whole(row, "tier");
        if (tier < 1 || tier > asset.TiersUpgradesData.Count())
            cars.Refuse(row, "tier", "TierMaxLevel has no such tier");
        const int32_t numLevels = asset.TiersUpgradesData[tier - 1]->NumLevels(cars.Whole(row, "stars"));
        if (numLevels == 0) cars.Refuse(row, "stars", "TierMaxLevel has no entry for so many stars");

        const std::string& model = cars.Cell(row, "prefabname");
        if (const auto common = models.find(Format("Tier {0}", tier));
            common != models.end() && !models[model]) {
            models[model] = common->second.Clone();
            models[model]->CarPrefabName = model;
        }
        const Shared<CarResourcesData>& needs = models[model];
        for (const auto& [part, number] : DescribeEnum(CarUpgradeType{}).Members())
            if (!needs || needs->GetStageResources(static_cast<CarUpgradeType>(number)).Count() < numLevels)
                cars.Refuse(row, "prefabname",
                            Format("ImportedUpgradesResources lacks levels of its {0}", part));
        const auto& filed = asset.TiersResourcesData[tier - 1]->CarResourcesData;
        if (!filed.Contains(needs)) filed.Add(needs);
    }
}

void WriteUpgrades(Output& output, const std::string& tables) {
    const Sheet texts(tables, "Localization");
    CarUpgradesDatabaseAsset asset;
    AddStages(asset, tables);
    AddResourceNeeds(asset, tables);
    asset.Augments = ItemsOf<UpgradeAugmentsData>(Sheet(tables, "UpgradeAugments"), texts);
    asset.Resources = ItemsOf<UpgradeResourcesData>(Sheet(tables, "UpgradeResources"), texts);
    output.Write("data/CarUpgradesDatabase.json", ToStoredJson(asset));
}

void WriteManufacturers(Output& output, const std::string& tables) {
    const Sheet makers(tables, "Manufacturers");
    makers.RequireUnique("manufacturerid");
    ManufacturerDatabaseAsset asset;
    for (size_t row = 0; row < makers.Rows(); ++row) {
        const auto colour = Colour::FromHex("#" + makers.Cell(row, "fusioncreditcolour"));
        if (!colour) makers.Refuse(row, "fusioncreditcolour", "expected RRGGBBAA");
        const auto maker = Make<ManufacturerData>();
        maker->ManufacturerId = makers.Choice<Manufacturer>(row, "manufacturerid");
        maker->FusionCreditColour = *colour;
        asset.Manufacturers.Add(maker);
    }
    output.Write("data/ManufacturerDatabase.json", ToStoredJson(asset));
}

void WriteCarDifficulties(Output& output, const std::string& tables) {
    WriteDifficulties(output, tables, CarsOf(tables));
}

// ---------------------------------------------------------------- races

// What rewards can name.
struct Things {
    explicit Things(const std::string& tables)
        : cars(tables, "Cars"),
          resources(tables, "UpgradeResources"),
          augments(tables, "UpgradeAugments"),
          crates(tables, "CrateInfo"),
          looks(tables) {}
    Sheet cars, resources, augments, crates;
    LookKeys looks;
};

// Things beside money, and what the race may add. An empty kind or chance makes none.
void AddPrizes(RaceEventReward& reward, const Sheet& sheet, size_t row, const Things& things) {
    const auto& [cars, resources, augments, crates, looks] = things;
    for (const char* place : {"", "2", "3", "4", "5"}) {
        const std::string kind = std::string("rewardtype") + place,
                          name = std::string("additionalrewardname") + place;
        RaceEventReward::AdditionalRewardItem item;
        item.m_additionalRewardType = sheet.Choice<RewardType>(row, kind);
        item.m_additionalRewardAmount = sheet.Whole(row, std::string("additionalrewardamount") + place);
        switch (item.m_additionalRewardType) {
            case RewardType::None: continue;
            case RewardType::Car:
                item.m_additionalRewardId = sheet.IdOf(row, name, cars, "modelname", "guid");
                break;
            case RewardType::Resource:
                item.m_additionalRewardId = sheet.IdOf(row, name, resources, "displayname");
                break;
            case RewardType::Augment:
                item.m_additionalRewardId = sheet.IdOf(row, name, augments, "displayname");
                break;
            case RewardType::FusionCredits:
                item.m_additionalRewardManufacturer = sheet.Choice<Manufacturer>(row, name);
                break;
            case RewardType::Customisation:
                item.m_additionalRewardStringId = looks.Named(sheet, row, name);
                break;
            default: break;
        }
        reward.m_additionalRewardArray.push_back(item);
    }

    const auto bonus = Make<RaceEventReward::BonusRewards>();
    for (const char* draw :
         {"win0resourceschance", "win1resourcechance", "win2resourceschance", "win3resourceschance"})
        bonus->m_nResourcesChance.push_back(sheet.Number(row, draw));
    bonus->m_lootCrateChance = sheet.Number(row, "winlootcratechance");
    for (const char* place : {"1", "2", "3", "4", "5"}) {
        const std::string resource = std::string("resource") + place;
        if (const float chance = sheet.Number(row, resource + "chance"); chance > 0)
            bonus->m_possibleResources.push_back(
                {chance, sheet.IdOf(row, resource + "name", resources, "displayname"),
                 sheet.Whole(row, resource + "amount")});
    }
    for (const char* place : {"1", "2", "3"}) {
        const std::string crate = std::string("lootcrate") + place;
        if (const float chance = sheet.Number(row, crate + "chance"); chance > 0)
            bonus->m_possibleLootCrates.push_back(
                {chance, sheet.IdOf(row, crate + "name", crates, "displayname"), 1});
    }
    if (!bonus->m_possibleResources.empty() || !bonus->m_possibleLootCrates.empty())
        reward.m_bonusRewards = bonus;
}

Shared<EntryCriteriaCondition> Condition(const Sheet& rules, size_t rule, const std::string& column,
                                         const Sheet& sheet, const Sheet& cars) {
    const auto condition = Make<EntryCriteriaCondition>();
    const std::string& name = rules.Cell(rule, column);
    if (name.empty()) return condition;
    const size_t row = sheet.Find("entrycriterianame", name, rules, rule, column);
    condition->m_name = name;
    condition->m_type = sheet.Choice<EntryCriteriaConditionType>(row, "entrycriteriaconditiontype");
    condition->m_manufacturer = sheet.Choice<Manufacturer>(row, "manufacturer");
    condition->m_carClass = sheet.Choice<CarClass>(row, "carclass");
    condition->m_tier = condition->m_minTier = condition->m_maxTier = sheet.Whole(row, "tier");
    condition->m_starRating = condition->m_minStarRating = condition->m_maxStarRating =
        sheet.Whole(row, "starrating");
    condition->m_fuelType = sheet.Cell(row, "fueltype");
    condition->m_modelType = sheet.Cell(row, "modeltype");
    condition->m_driveType = sheet.Cell(row, "drivetype");
    condition->m_carDataFamilyName = sheet.Cell(row, "carfamily");
    sheet.IdOf(row, "carfamily", cars, "familyname", "guid");
    condition->m_carDataModelName = sheet.Cell(row, "carmodel");
    condition->m_carDataPrefabName = sheet.Cell(row, "carprefab");
    condition->m_carDataId = condition->m_carDataModelName.empty()
                                 ? sheet.IdOf(row, "carprefab", cars, "prefabname", "guid")
                                 : sheet.IdOf(row, "carmodel", cars, "modelname", "guid");
    condition->m_upgradeStageGlobal = sheet.Whole(row, "upgradestageglobal");
    condition->m_upgradeStageComponent = {
        sheet.Whole(row, "upgradestageintake"),  sheet.Whole(row, "upgradestageexhaust"),
        sheet.Whole(row, "upgradestageengine"),  sheet.Whole(row, "upgradestageboost"),
        sheet.Whole(row, "upgradestagegearbox"), sheet.Whole(row, "upgradestagetyres")};
    if (!condition->IsValid()) sheet.Refuse(row, "entrycriteriaconditiontype", "the rule says nothing");
    return condition;
}

void AddEntryCriteria(RaceEventsDatabaseAsset& asset, const std::string& tables) {
    using Criteria = RaceEventEntryCriteria;
    using Operator = Criteria::EntryCriteriaOperator;
    const Sheet rules(tables, "RaceEventsEntryCriteriaImport"),
        conditions(tables, "EntryCriteriaConditionsImport"), cars(tables, "Cars"),
        crates(tables, "CrateInfo");
    const Type type = SheetType<Criteria>(rules, {{"m_id", "id"},
                                                  {"m_name", "name"},
                                                  {"m_operatorAB", "operator1"},
                                                  {"m_operatorBC", "operator2"},
                                                  {"m_upsellType", "upselltype"},
                                                  {"m_upsellIAPId", "upselliapid"},
                                                  {"m_upsellGoldCost", "upsellgoldcost"},
                                                  {"m_upsellCashCost", "upsellcashcost"}});
    for (size_t row = 0; row < rules.Rows(); ++row) {
        const auto rule = FromRow<Criteria>(rules, type, row);
        rule->m_conditionA = Condition(rules, row, "conditiona", conditions, cars);
        rule->m_conditionB = Condition(rules, row, "conditionb", conditions, cars);
        rule->m_conditionC = Condition(rules, row, "conditionc", conditions, cars);
        if (rule->m_operatorAB == Operator::Or && rule->m_operatorBC == Operator::And)
            rules.Refuse(row, "operator2", "\"A or B and C\" admits no car");
        const bool isCar = rule->m_upsellType == Criteria::UpsellType::Car;
        rule->m_upsellName = rules.Cell(row, isCar ? "upsellcarname" : "upselllootcratename");
        rule->m_upsellId = isCar ? rules.IdOf(row, "upsellcarname", cars, "modelname", "guid")
                                 : rules.IdOf(row, "upselllootcratename", crates, "displayname");
        asset.RaceEventsEntryCriteria.Add(rule);
    }
}

void AddRewards(RaceEventsDatabaseAsset& asset, const std::string& tables) {
    const Sheet rewards(tables, "RaceEventsRewardsImport");
    const Type rewardType =
        SheetType<RaceEventReward>(rewards, {{"m_id", "id"},
                                             {"m_name", "name"},
                                             {"m_goldForWin", "goldwincondition"},
                                             {"m_cashForWin", "cashwincondition"},
                                             {"m_xpForWin", "xpwincondition"},
                                             {"m_clubPointsForWin", "clubpointswincondition"},
                                             {"m_goldForFail", "goldfailcondition"},
                                             {"m_cashForFail", "cashfailcondition"},
                                             {"m_xpForFail", "xpfailcondition"},
                                             {"m_clubPointsForFail", "clubpointsfailcondition"},
                                             {"m_unlockCarClass", "carclass"},
                                             {"m_unlockTier", "tierwincondition"},
                                             {"m_overtakesPointsCashValue", "overtakespointscashvalue"},
                                             {"m_overtakesPointsXPValue", "overtakespointsxpvalue"},
                                             {"m_driftingPointsCashValue", "driftingpointscashvalue"},
                                             {"m_driftingPointsXPValue", "driftingpointsxpvalue"},
                                             {"m_draftingPointsCashValue", "draftingpointscashvalue"},
                                             {"m_draftingPointsXPValue", "draftingpointsxpvalue"},
                                             {"m_airTimePointsCashValue", "airtimepointscashvalue"},
                                             {"m_airTimePointsXPValue", "airtimepointsxpvalue"},
                                             {"m_maxPointsCashReward", "maxpointscashreward"},
                                             {"m_maxPointsXPReward", "maxpointsxpreward"}});
    rewards.RequireUnique("id");
    const Things things(tables);
    for (size_t row = 0; row < rewards.Rows(); ++row) {
        const auto reward = FromRow<RaceEventReward>(rewards, rewardType, row);
        AddPrizes(*reward, rewards, row, things);
        asset.RaceEventsRewards.Add(reward);
    }
}

class RaceSheets {
public:
    explicit RaceSheets(const std::string& tables)
        : m_races(tables, "TierImport"),
          m_outcomes(tables, "RaceEventsImport"),
          m_rewards(tables, "RaceEventsRewardsImport"),
          m_rules(tables, "RaceEventsEntryCriteriaImport"),
          m_tiers(tables, "Tiers"),
          m_tracks(tables, "Tracks"),
          m_texts(tables, "Localization"),
          m_cars(tables, "Cars"),
          m_variants(tables, "Variants"),
          m_type(SheetType<RaceEventData>(
              m_races, {{"ID", "raceeventid"},
                        {"Name", "raceeventname"},
                        {"PlayerCarVariant", "playervariant"},
                        {"OpponentGridSlotsInUse", "opponentgridslots"},
                        {"OpponentForwardTorqueFrontBase", "opponenttorquefrontbase"},
                        {"OpponentForwardTorqueRearBase", "opponenttorquerearbase"},
                        {"OpponentForwardTorqueFrontUpgraded", "opponenttorquefrontupgraded"},
                        {"OpponentForwardTorqueRearUpgraded", "opponenttorquerearupgraded"}})) {
        m_races.RequireUnique("raceeventid");
        m_races.RequireUnique("raceeventname");
    }

    size_t Count() const { return m_races.Rows(); }

    Shared<RaceEventData> Race(size_t row) const {
        const auto race = FromRow<RaceEventData>(m_races, m_type, row);
        const size_t tier = Find(m_tiers, "tierid", row, "tierid");
        race->CarClass = m_tiers.Choice<CarClass>(tier, "carclass");
        race->Tier = m_tiers.Whole(tier, "tier");
        CheckTrack(*race, row);
        if (race->ThresholdDifficultyOverride) AddThresholds(*race->ThresholdDifficultyOverrideValues, row);
        AddOutcome(*race, row);
        if (!m_races.Cell(row, "playermodel").empty()) race->PlayerCarVariantDataGuid = CarOf(row, "player");
        AddOpponents(*race, row);
        return race;
    }

private:
    // The row of another sheet that a cell of the race names.
    size_t Find(const Sheet& other, const std::string& key, size_t row, const std::string& column) const {
        return other.Find(key, m_races.Cell(row, column), m_races, row, column);
    }

    // The layout lies in the scene, and its name is the key of a text.
    void CheckTrack(const RaceEventData& race, size_t row) const {
        const std::string& scenes =
            m_tracks.Cell(Find(m_tracks, "trackprefab", row, "trackprefab"), "trackscenes");
        if ((";" + scenes + ";").find(";" + race.TrackScene + ";") == std::string::npos)
            m_races.Refuse(row, "trackscene", race.TrackPrefab + " lies in " + scenes);
        Find(m_texts, "key", row, "trackprefab");
    }

    // The sheet gives them in PP; the opponents' PP is the middle one.
    void AddThresholds(DifficultyThresholdOverride& thresholds, size_t row) const {
        const float opponents = m_races.Number(row, "mediumdifficultypp");
        thresholds.easyDifficultyThreshold = m_races.Number(row, "easydifficultypp") / opponents;
        thresholds.mediumDifficultyThreshold = 1;
        thresholds.hardDifficultyThreshold = m_races.Number(row, "harddifficultypp") / opponents;
    }

    // Who may enter, how it is won and what it pays. Two sheets tell it, and they must agree.
    void AddOutcome(RaceEventData& race, size_t row) const {
        race.WinCondition = Make<RaceEventWinCondition>(
            m_races.Choice<RaceEventWinConditionType>(row, "raceeventwinconditiontype"),
            m_races.Whole(row, "raceeventwinconditionparam"));
        race.RewardID = m_rewards.Id(Find(m_rewards, "name", row, "raceeventreward"), "id");
        race.EntryCriteriaID = m_races.IdOf(row, "raceevententrycriteria", m_rules, "name");

        const size_t twin = Find(m_outcomes, "raceid", row, "raceeventid");
        for (const char* column : {"raceeventwinconditiontype", "raceeventwinconditionparam",
                                   "raceeventreward", "raceevententrycriteria"})
            if (m_outcomes.Cell(twin, column) != m_races.Cell(row, column))
                m_outcomes.Refuse(twin, column, "TierImport says \"" + m_races.Cell(row, column) + "\"");
    }

    // The car of "player" or "opponent3"; the variant beside it must be one of its own.
    Guid CarOf(size_t row, const std::string& driver) const {
        const size_t car = Find(m_cars, "modelname", row, driver + "model");
        const std::string& variant = m_races.Cell(row, driver + "variant");
        bool isKnown = variant == VariantOf(m_cars, car, m_variants, "factoryvariant");
        for (int i = 0; i < 8; ++i)
            isKnown |= variant == VariantOf(m_cars, car, m_variants, "opponentvariant" + std::to_string(i));
        if (variant.empty() || !isKnown)
            m_races.Refuse(row, driver + "variant",
                           m_cars.Cell(car, "modelname") + " has no variant \"" + variant + "\"");
        return m_cars.Id(car, "guid");
    }

    void AddOpponents(RaceEventData& race, size_t row) const {
        for (auto* names : {&race.OpponentCarModels, &race.OpponentCarVariants, &race.OpponentCarParams})
            *names = List<std::string>::New();
        for (int i = 1; i <= 8; ++i) {
            const std::string driver = "opponent" + std::to_string(i);
            if (m_races.Cell(row, driver + "model").empty()) continue;
            CarOf(row, driver);
            race.OpponentCarModels.Add(m_races.Cell(row, driver + "model"));
            race.OpponentCarVariants.Add(m_races.Cell(row, driver + "variant"));
            race.OpponentCarParams.Add(m_races.Cell(row, driver + "params"));
        }
        race.NumOpponentCarVariantsInUse = race.OpponentCarModels.Count();
        if (race.OpponentCarModels.IsEmpty())
            m_races.Refuse(row, "opponent1model", "the race has no opponent");
        if (race.OpponentGridSlotsInUse.Count() < race.OpponentCarModels.Count())
            m_races.Refuse(row, "opponentgridslots", "there are fewer places than opponents");
    }

    Sheet m_races, m_outcomes, m_rewards, m_rules, m_tiers, m_tracks, m_texts, m_cars, m_variants;
    Type m_type;
};

// Those of the developers. Who sets up such a test chooses its track and its opponents.
void AddTestRaces(RaceEventsDatabaseAsset& asset, const std::string& tables) {
    const Sheet races(tables, "TestRaces");
    const Type type = SheetType<RaceEventData>(races, {{"ID", "raceeventid"}, {"Name", "raceeventname"}});
    races.RequireUnique("raceeventid");
    for (size_t row = 0; row < races.Rows(); ++row) {
        const auto race = FromRow<RaceEventData>(races, type, row);
        race->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::Position, 1);
        for (auto* names : {&race->OpponentCarModels, &race->OpponentCarVariants, &race->OpponentCarParams})
            *names = List<std::string>::New();
        asset.RaceEvents.Add(race);
    }
}

void WriteRaces(Output& output, const std::string& tables) {
    RaceEventsDatabaseAsset asset;
    AddRewards(asset, tables);
    AddEntryCriteria(asset, tables);
    const RaceSheets races(tables);
    for (size_t row = 0; row < races.Count(); ++row) asset.RaceEvents.Add(races.Race(row));
    AddTestRaces(asset, tables);
    output.Write("data/RaceEventsDatabase.json", ToStoredJson(asset));
    output.Say(Format("{0} races, {1} rewards, {2} entry rules", asset.RaceEvents.Count(),
                      asset.RaceEventsRewards.Count(), asset.RaceEventsEntryCriteria.Count()));
}

void WriteBosses(Output& output, const std::string& tables) {
    const Sheet bosses(tables, "Bosses");
    const Type type = SheetType<BossData>(bosses, {});
    BossDatabaseAsset asset;
    for (size_t row = 0; row < bosses.Rows(); ++row) {
        const auto carClass = bosses.Choice<CarClass>(row, "carclass");
        const int tier = bosses.Whole(row, "tier");
        const bool isNew = asset.BossDataPerTier.IsEmpty() ||
                           asset.BossDataPerTier.Last()->CarClass != carClass ||
                           asset.BossDataPerTier.Last()->Tier != tier;
        if (isNew) {
            const auto group = Make<BossTierData>();
            group->CarClass = carClass;
            group->Tier = tier;
            asset.BossDataPerTier.Add(group);
        }
        const Shared<BossTierData> group = asset.BossDataPerTier.Last();
        if (bosses.Whole(row, "boss") != group->Bosses.Count() + 1)
            bosses.Refuse(row, "boss", "the bosses of a tier don't follow each other from 1");
        const auto boss = FromRow<BossData>(bosses, type, row);
        boss->RaceQuotes = {bosses.Cell(row, "racequote"), bosses.Cell(row, "superboostracequote")};
        boss->WonRaceQuotes = {bosses.Cell(row, "wonracequote"), bosses.Cell(row, "superboostwonracequote")};
        boss->LostRaceQuotes = {bosses.Cell(row, "lostracequote"),
                                bosses.Cell(row, "superboostlostracequote")};
        group->Bosses.Add(boss);
    }
    output.Write("data/BossDatabase.json", ToStoredJson(asset));
}

// ---------------------------------------------------------------- tiers

// The event of a tier that a race belongs to; boss races have several, in the order of their numbers.
Shared<TierEvent> EventOf(const TierData& tier, RaceEventType kind, size_t number) {
    if (kind != RaceEventType::Boss && kind != RaceEventType::BossLadder) return tier.GetTierEvent(kind);
    const auto& events = kind == RaceEventType::Boss ? tier.BossEvents : tier.BossLadderEvents;
    while (events.Count() < static_cast<int>(number)) events.Add(Make<TierEvent>());
    return events[static_cast<int64_t>(number) - 1];
}

// The game finds a race of a difficulty by counting those before it: easy ones come first, hard ones last.
void AddByDifficulty(TierEvent& event, const Shared<TierRaceEventData>& race, const Sheet& races,
                     size_t row) {
    const std::string& difficulty = races.Cell(row, "difficulty");
    if (difficulty != "Easy" && difficulty != "Medium" && difficulty != "Hard")
        races.Refuse(row, "difficulty", "\"" + difficulty + "\" is neither Easy, Medium nor Hard");
    if ((difficulty == "Easy" && !event.RaceEventsMedium.IsEmpty()) ||
        (difficulty != "Hard" && !event.RaceEventsHard.IsEmpty()))
        races.Refuse(row, "difficulty", "it stands behind a harder race of its event");

    if (difficulty == "Easy") event.AddRaceEventEasy(race);
    if (difficulty == "Medium") event.AddRaceEventMedium(race);
    if (difficulty == "Hard") event.AddRaceEventHard(race);
}

void WriteTiers(Output& output, const std::string& tables) {
    const Sheet races(tables, "TierImport"), tiers(tables, "Tiers");
    const Type type = SheetType<TierData>(
        tiers, {{"Guid", "tierid"}, {"DisplayName", "tiername"}, {"EnabledInGame", "tierenabledingame"}});
    TierDatabaseAsset asset;
    for (size_t row = 0; row < tiers.Rows(); ++row) asset.Data.Add(FromRow<TierData>(tiers, type, row));

    for (size_t row = 0; row < races.Rows(); ++row) {
        const TierData& tier = *asset.Data[static_cast<int64_t>(
            tiers.Find("tierid", races.Cell(row, "tierid"), races, row, "tierid"))];
        const auto race =
            Make<TierRaceEventData>(races.Cell(row, "raceeventname"), races.Id(row, "raceeventid"),
                                    races.Cell(row, "isbosssuperboost") == "TRUE");

        const auto kind = races.Choice<RaceEventType>(row, "raceeventtype");
        const auto number = static_cast<size_t>(std::max(races.Whole(row, "tiereventindex"), 1));
        const Shared<TierEvent> event = EventOf(tier, kind, number);
        if (!event) races.Refuse(row, "raceeventtype", "a tier has no races of this kind");
        event->DisplayName = races.Cell(row, "tierevent");
        event->AddRaceEvent(race);
        if (kind == RaceEventType::EasyMoney || kind == RaceEventType::DoublePayout)
            AddByDifficulty(*event, race, races, row);
    }
    output.Write("data/TierDatabase.json", ToStoredJson(asset));
    output.Say(Format("{0} tiers", asset.Data.Count()));
}

// ---------------------------------------------------------------- tracks

// The layouts of each scene, as far as they are drawn.
void WriteTrackLists(Output& output, const std::string& tables, const std::vector<std::string>& drawn) {
    const Sheet tracks(tables, "Tracks");
    std::map<std::string, std::string> lists;
    for (size_t row = 0; row < tracks.Rows(); ++row) {
        const std::string& name = tracks.Cell(row, "trackprefab");
        if (std::find(drawn.begin(), drawn.end(), name) == drawn.end()) continue;
        std::istringstream scenes(tracks.Cell(row, "trackscenes"));
        for (std::string scene; std::getline(scenes, scene, ';');)
            lists[scene] +=
                "    - {TrackPrefabName: " + name + ", DefaultLapCount: " + tracks.Cell(row, "laps") + "}\n";
    }
    for (const auto& [scene, list] : lists)
        output.Write("data/" + scene + "_TrackList.yaml",
                     "TrackList:\n  m_sceneName: " + scene + "\n  m_trackPrefabData:\n" + list);
}

}  // namespace

std::vector<Job> DataJobs(const std::string& tables) {
    using Sheets = std::vector<std::string>;
    const auto job = [&](const char* name, void (*write)(Output&, const std::string&), Sheets sheets,
                         const Sheets& more = {}) {
        sheets.insert(sheets.end(), more.begin(), more.end());
        return Job{name, FilesOf(tables, sheets), [=](Output& output) { write(output, tables); }};
    };
    return {job("CarDatabase", WriteReplaceable, {"Cars", "Variants", "CustomisationSets"}, SheetsOfCrates()),
            job("CarUpgradesDatabase", WriteUpgrades,
                {"TierMaxLevel", "ImportedIntake", "ImportedExhaust", "ImportedEngine", "ImportedBoost",
                 "ImportedGearbox", "ImportedTyres", "ImportedUpgradesResources", "UpgradeAugments",
                 "UpgradeResources", "Cars", "Localization"}),
            job("ManufacturerDatabase", WriteManufacturers, {"Manufacturers"}),
            job("EventDifficulties", WriteCarDifficulties,
                {"Cars", "Variants", "CustomisationSets", "CarModels", "Tracks", "TierImport", "Tiers",
                 "TierMaxLevel", "LapTimes", "RaceTrials"}),
            job("BossDatabase", WriteBosses, {"Bosses"}),
            job("RaceEventsDatabase", WriteRaces,
                {"TierImport", "TestRaces", "RaceEventsImport", "RaceEventsRewardsImport",
                 "RaceEventsEntryCriteriaImport", "EntryCriteriaConditionsImport", "Tiers", "Tracks",
                 "Localization", "Cars", "Variants", "UpgradeResources", "UpgradeAugments", "CrateInfo"},
                LookKeys::Sheets()),
            job("TierDatabase", WriteTiers, {"TierImport", "Tiers"}),
            job("Levelling", WriteLevels,
                {"LevelsImport", "CostToSkip", "CrateInfo", "Cars", "UpgradeAugments", "UpgradeResources"}),
            LooksJob(tables)};
}

Job TrackListsJob(const std::string& tables, const std::vector<std::string>& drawn) {
    std::string facts;
    for (const std::string& name : drawn) facts += name + " ";
    return {"TrackLists",
            {tables + "/Tracks.csv"},
            [=](Output& output) { WriteTrackLists(output, tables, drawn); },
            facts};
}

}  // namespace torvex::generator
