#include "generator/sheets/data_assets.h"

#include <cstdio>

#include "core/json.h"
#include "game/data/cars/car_data.h"
#include "game/data/races/race_event_data.h"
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

// ---------------------------------------------------------------- races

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
    for (size_t row = 0; row < rewards.Rows(); ++row)
        asset.RaceEventsRewards.Add(FromRow<RaceEventReward>(rewards, rewardType, row));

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
    std::printf("%d races, %d rewards\n", asset.RaceEvents.Count(), asset.RaceEventsRewards.Count());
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

}  // namespace

std::vector<Job> DataJobs(const std::string& tables) {
    const auto files = [&](std::initializer_list<const char*> sheets) {
        std::vector<std::string> paths;
        for (const char* sheet : sheets) paths.push_back(tables + "/" + sheet + ".csv");
        return paths;
    };
    return {{"CarDatabase", files({"Cars", "Variants"}), [=](Output& output) { WriteCars(output, tables); }},
            {"RaceEventsDatabase", files({"TierImport", "RaceEventsRewardsImport", "Tiers", "Cars"}),
             [=](Output& output) { WriteRaces(output, tables); }},
            {"TierDatabase", files({"TierImport", "Tiers"}),
             [=](Output& output) { WriteTiers(output, tables); }},
            LooksJob(tables)};
}

}  // namespace torvex::generator
