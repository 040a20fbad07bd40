#include "generator/sheets/data_assets.h"

#include <cstdio>
#include <set>
#include <sstream>

#include "core/json.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/races/boss_database.h"
#include "game/data/races/race_event_data.h"
#include "generator/sheets/crates.h"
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

void WriteCars(Output& output, const std::string& tables) {
    const Sheet cars(tables, "Cars"), variants(tables, "Variants");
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
                return std::strtof(
                    cars.Cell(row, std::string(floor.column) + "frictionmultiplier" + end).c_str(), nullptr);
            };
            car->TerrainModifiers.push_back({floor.floor, factor("base"), factor("upgraded")});
        }
        const size_t looks = variants.Find("guid", cars.Cell(row, "guid"), cars, row, "guid");
        car->BaseVariantName = variants.Cell(looks, "factoryvariant");
        asset.AllCars.Add(car);
    }
    output.Write("data/CarDatabase.json", ToJson(asset));
    std::printf("%d cars\n", asset.AllCars.Count());
}

// One sheet for each part: the stages of all tiers below each other.
void WriteUpgrades(Output& output, const std::string& tables) {
    const Sheet levels(tables, "TierMaxLevel");
    const Type tierType = SheetType<TierUpgradesData>(levels, {});
    CarUpgradesDatabaseAsset asset;
    for (size_t row = 0; row < levels.Rows(); ++row) {
        if (std::atoi(levels.Cell(row, "tier").c_str()) != int(row) + 1)
            levels.Refuse(row, "tier", "the tiers don't follow each other from 1");
        asset.TiersUpgradesData.Add(FromRow<TierUpgradesData>(levels, tierType, row));
    }
    for (const auto& [part, number] : DescribeEnum(CarUpgradeType{}).Members()) {
        const Sheet stages(tables, "Imported" + std::string(part));
        const Type type = SheetType<UpgradeStage>(stages, {});
        for (size_t row = 0; row < stages.Rows(); ++row) {
            const int tier = std::atoi(stages.Cell(row, "tier").c_str());
            if (tier < 1 || tier > asset.TiersUpgradesData.Count())
                stages.Refuse(row, "tier", "TierMaxLevel has no such tier");
            auto list =
                asset.TiersUpgradesData[tier - 1]->GetUpgradeStages(static_cast<CarUpgradeType>(number));
            if (std::atoi(stages.Cell(row, "stage").c_str()) != list.Count())
                stages.Refuse(row, "stage", "the stages of a tier don't follow each other from 0");
            list.Add(FromRow<UpgradeStage>(stages, type, row));
        }
    }
    output.Write("data/CarUpgradesDatabase.json", ToJson(asset));
}

// ---------------------------------------------------------------- races

// Things beside money, and what the race may add. An empty kind or chance makes none.
void AddPrizes(RaceEventReward& reward, const Sheet& sheet, size_t row, const std::string& tables) {
    static const Sheet cars(tables, "Cars"), resources(tables, "UpgradeResources"),
        augments(tables, "UpgradeAugments"), crates(tables, "CrateInfo");
    for (const char* place : {"", "2", "3", "4", "5"}) {
        const std::string kind = std::string("rewardtype") + place,
                          name = std::string("additionalrewardname") + place;
        RaceEventReward::AdditionalRewardItem item;
        item.m_additionalRewardType = Parse<RewardType>(sheet.Cell(row, kind));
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
                item.m_additionalRewardManufacturer = Parse<Manufacturer>(sheet.Cell(row, name));
                break;
            case RewardType::Customisation: item.m_additionalRewardStringId = sheet.Cell(row, name); break;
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
    condition->m_type = Parse<EntryCriteriaConditionType>(sheet.Cell(row, "entrycriteriaconditiontype"));
    condition->m_manufacturer = Parse<Manufacturer>(sheet.Cell(row, "manufacturer"));
    condition->m_carClass = Parse<CarClass>(sheet.Cell(row, "carclass"));
    condition->m_tier = condition->m_minTier = condition->m_maxTier = sheet.Whole(row, "tier");
    condition->m_starRating = condition->m_minStarRating = condition->m_maxStarRating =
        sheet.Whole(row, "starrating");
    condition->m_carDataFamilyName = sheet.Cell(row, "carfamily");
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

void WriteRaces(Output& output, const std::string& tables) {
    const Sheet races(tables, "TierImport"), rewards(tables, "RaceEventsRewardsImport"),
        tiers(tables, "Tiers"), cars(tables, "Cars");
    const Type raceType = SheetType<RaceEventData>(
        races, {{"ID", "raceeventid"},
                {"Name", "raceeventname"},
                {"ThresholdDifficultyOverride", "thresholddifficultyoverride"},
                {"PlayerCarVariant", "playervariant"},
                {"PlayerUpgradePercent", "playerupgradepercent"},
                {"OpponentGridSlotsInUse", "opponentgridslots"},
                {"OpponentForwardTorqueFrontBase", "opponenttorquefrontbase"},
                {"OpponentForwardTorqueRearBase", "opponenttorquerearbase"},
                {"OpponentForwardTorqueFrontUpgraded", "opponenttorquefrontupgraded"},
                {"OpponentForwardTorqueRearUpgraded", "opponenttorquerearupgraded"}});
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
    RaceEventsDatabaseAsset asset;
    for (size_t row = 0; row < rewards.Rows(); ++row) {
        const auto reward = FromRow<RaceEventReward>(rewards, rewardType, row);
        AddPrizes(*reward, rewards, row, tables);
        asset.RaceEventsRewards.Add(reward);
    }
    AddEntryCriteria(asset, tables);

    for (size_t row = 0; row < races.Rows(); ++row) {
        const auto race = FromRow<RaceEventData>(races, raceType, row);
        const size_t tier = tiers.Find("tierid", races.Cell(row, "tierid"), races, row, "tierid");
        race->CarClass = Parse<CarClass>(tiers.Cell(tier, "carclass"));
        race->Tier = std::atoi(tiers.Cell(tier, "tier").c_str());
        race->WinCondition = Make<RaceEventWinCondition>(
            Parse<RaceEventWinConditionType>(races.Cell(row, "raceeventwinconditiontype")),
            std::atoi(races.Cell(row, "raceeventwinconditionparam").c_str()));
        const size_t reward =
            rewards.Find("name", races.Cell(row, "raceeventreward"), races, row, "raceeventreward");
        race->RewardID = Guid::Parse(rewards.Cell(reward, "id")).value_or(Guid());
        if (const std::string& rule = races.Cell(row, "raceevententrycriteria"); !rule.empty()) {
            const auto& rules = asset.RaceEventsEntryCriteria;
            const auto named = std::find_if(rules.begin(), rules.end(),
                                            [&](const auto& criteria) { return criteria->m_name == rule; });
            if (named == rules.end()) races.Refuse(row, "raceevententrycriteria", "there is no rule " + rule);
            race->EntryCriteriaID = (*named)->m_id;
        }
        if (const std::string& model = races.Cell(row, "playermodel"); !model.empty())
            race->PlayerCarVariantDataGuid =
                Guid::Parse(cars.Cell(cars.Find("modelname", model, races, row, "playermodel"), "guid"))
                    .value_or(Guid());

        for (int i = 1; i <= 8; ++i) {
            const std::string column = "opponent" + std::to_string(i);
            const std::string& model = races.Cell(row, column + "model");
            if (model.empty()) break;
            cars.Find("modelname", model, races, row, column + "model");
            race->OpponentCarModels.push_back(model);
            race->OpponentCarVariants.push_back(races.Cell(row, column + "variant"));
            race->OpponentCarParams.push_back(races.Cell(row, column + "params"));
        }
        race->NumOpponentCarVariantsInUse = static_cast<int32_t>(race->OpponentCarModels.size());
        if (race->OpponentGridSlotsInUse.size() < race->OpponentCarModels.size())
            races.Refuse(row, "opponentgridslots", "there are fewer places than opponents");
        asset.RaceEvents.Add(race);
    }
    output.Write("data/RaceEventsDatabase.json", ToJson(asset));
    std::printf("%d races, %d rewards, %d entry rules\n", asset.RaceEvents.Count(),
                asset.RaceEventsRewards.Count(), asset.RaceEventsEntryCriteria.Count());
}

void WriteBosses(Output& output, const std::string& tables) {
    const Sheet bosses(tables, "Bosses");
    const Type type = SheetType<BossData>(bosses, {});
    BossDatabaseAsset asset;
    for (size_t row = 0; row < bosses.Rows(); ++row) {
        const auto carClass = Parse<CarClass>(bosses.Cell(row, "carclass"));
        const int tier = std::atoi(bosses.Cell(row, "tier").c_str());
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
        if (std::atoi(bosses.Cell(row, "boss").c_str()) != group->Bosses.Count() + 1)
            bosses.Refuse(row, "boss", "the bosses of a tier don't follow each other from 1");
        const auto boss = FromRow<BossData>(bosses, type, row);
        boss->RaceQuotes = {bosses.Cell(row, "racequote"), bosses.Cell(row, "superboostracequote")};
        boss->WonRaceQuotes = {bosses.Cell(row, "wonracequote"), bosses.Cell(row, "superboostwonracequote")};
        boss->LostRaceQuotes = {bosses.Cell(row, "lostracequote"),
                                bosses.Cell(row, "superboostlostracequote")};
        group->Bosses.Add(boss);
    }
    output.Write("data/BossDatabase.json", ToJson(asset));
}

// ---------------------------------------------------------------- tiers

// The event of a tier that a race belongs to; boss races have several, in the order of their numbers.
Shared<TierEvent> EventOf(const TierData& tier, RaceEventType kind, size_t number) {
    if (kind != RaceEventType::Boss && kind != RaceEventType::BossLadder) return tier.GetTierEvent(kind);
    const auto& events = kind == RaceEventType::Boss ? tier.BossEvents : tier.BossLadderEvents;
    while (events.Count() < static_cast<int>(number)) events.Add(Make<TierEvent>());
    return events[static_cast<int64_t>(number) - 1];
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
        const auto race = Make<TierRaceEventData>();
        race->RaceEventName = races.Cell(row, "raceeventname");
        race->RaceEventGuid = Guid::Parse(races.Cell(row, "raceeventid")).value_or(Guid());
        race->IsBossSuperBoostEvent = races.Cell(row, "isbosssuperboost") == "TRUE";

        const auto kind = Parse<RaceEventType>(races.Cell(row, "raceeventtype"));
        const auto number =
            static_cast<size_t>(std::max(std::atoi(races.Cell(row, "tiereventindex").c_str()), 1));
        TierEvent& event = *EventOf(tier, kind, number);
        event.DisplayName = races.Cell(row, "tierevent");
        event.RaceEvents.Add(race);
        const std::string& difficulty = races.Cell(row, "difficulty");
        if (difficulty == "Easy")
            event.RaceEventsEasy.Add(race);
        else if (difficulty == "Medium")
            event.RaceEventsMedium.Add(race);
        else if (difficulty == "Hard")
            event.RaceEventsHard.Add(race);
        else if (!difficulty.empty())
            races.Refuse(row, "difficulty", "\"" + difficulty + "\" is neither Easy, Medium nor Hard");
    }
    output.Write("data/TierDatabase.json", ToJson(asset));
    std::printf("%d tiers\n", asset.Data.Count());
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
    const auto files = [&](std::initializer_list<const char*> sheets) {
        std::vector<std::string> paths;
        for (const char* sheet : sheets) paths.push_back(tables + "/" + sheet + ".csv");
        return paths;
    };
    std::vector<Job> jobs{
        {"CarDatabase", files({"Cars", "Variants"}), [=](Output& output) { WriteCars(output, tables); }},
        {"CarUpgradesDatabase",
         files({"TierMaxLevel", "ImportedIntake", "ImportedExhaust", "ImportedEngine", "ImportedBoost",
                "ImportedGearbox", "ImportedTyres"}),
         [=](Output& output) { WriteUpgrades(output, tables); }},
        {"BossDatabase", files({"Bosses"}), [=](Output& output) { WriteBosses(output, tables); }},
        {"RaceEventsDatabase",
         files({"TierImport", "RaceEventsRewardsImport", "RaceEventsEntryCriteriaImport",
                "EntryCriteriaConditionsImport", "Tiers", "Cars", "UpgradeResources", "UpgradeAugments",
                "CrateInfo"}),
         [=](Output& output) { WriteRaces(output, tables); }},
        {"TierDatabase", files({"TierImport", "Tiers"}), [=](Output& output) { WriteTiers(output, tables); }},
        LooksJob(tables)};
    for (Job& job : CrateAndLevelJobs(tables)) jobs.push_back(std::move(job));
    return jobs;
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
