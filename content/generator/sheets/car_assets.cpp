/*
 * Turns the sheets of cars, upgrades and makers into JSON tables, refusing a sheet at the first
 * row that breaks a rule. Each writer opens the sheets that it needs, builds one asset in memory
 * and writes it at the end, so a refused row leaves no half-built table. CarsOf serves two
 * writers: the car table itself and the difficulties, which are worked out from the same cars. For
 * the upgrades the order counts: the stages of the tiers come first, because the needs of each car
 * are measured against them.
 */
#include "generator/sheets/car_assets.h"

#include "core/format.h"
#include "core/stored_json.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_upgrades.h"
#include "game/data/cars/manufacturer_database.h"
#include "game/data/data_source.h"
#include "game/data/wire/profile.h"
#include "generator/sheets/crates.h"
#include "generator/sheets/difficulties.h"
#include "generator/sheets/sheet_records.h"

namespace torvex::generator {

using namespace game;

namespace {

CarDatabaseAsset CarsOf(const std::string& tables) {
    const Sheet cars(tables, "Cars"), variants(tables, "Variants"), sets(tables, "CustomisationSets");
    // Other sheets name a car by either key: crates give its guid, levels its modelname. A double
    // would make such a link point at two cars.
    cars.RequireUnique("guid");
    cars.RequireUnique("modelname");
    // The pairs tie a field to a column whose heading differs from the field's name.
    const Type type = SheetType<CarData>(cars, {{"EnabledInGame", "enabled"},
                                                {"ApprovedForGame", "approved"},
                                                {"Availability", "unpurchasableshopitemavailability"},
                                                {"m_customisation_set", "customisationset"}});
    // A floor and the front part of its two column names.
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
            // Puts the heading together: "mud" with "base" reads "mudfrictionmultiplierbase", with
            // "upgraded" it reads "mudfrictionmultiplierupgraded". A new floor therefore needs
            // both columns in the sheet.
            const auto factor = [&](const char* end) {
                return cars.Number(row, std::string(floor.column) + "frictionmultiplier" + end);
            };
            car->TerrainModifiers.push_back({floor.floor, factor("base"), factor("upgraded")});
        }
        // This name doesn't stand in the car's own row, so it is looked up in the sheet of
        // variants.
        car->BaseVariantName = VariantOf(cars, row, variants, "factoryvariant");
        // The row that Find gives is dropped: the call is here to prove that the set exists.
        sets.Find("guid", cars.Cell(row, "customisationset"), cars, row, "customisationset");
        // These ids are dropped too. Both links are only tested against the guids of the same
        // sheet, so a car can name one that stands further down.
        for (const char* link : {"fusenextcarid", "fusepreviouscarid"})
            cars.IdOf(row, link, cars, "guid", "guid");
        asset.AllCars.Add(car);
    }
    return asset;
}

// One sheet for each part: the stages of all tiers below each other.
void AddStages(CarUpgradesDatabaseAsset& asset, const std::string& tables) {
    // The tiers are read before any stage, since the stages are stored inside them.
    const Sheet levels(tables, "TierMaxLevel");
    const Type tierType = SheetType<TierUpgradesData>(levels, {});
    for (size_t row = 0; row < levels.Rows(); ++row) {
        // Row 0 must hold tier 1, row 1 tier 2 and so on. The code below, and AddResourceNeeds
        // too, reaches a tier by the index tier - 1 and would otherwise change the wrong one.
        if (levels.Whole(row, "tier") != int(row) + 1)
            levels.Refuse(row, "tier", "the tiers don't follow each other from 1");
        asset.TiersUpgradesData.Add(FromRow<TierUpgradesData>(levels, tierType, row));
    }
    // The sheet's name comes from the enum, as in "ImportedEngine". A new part therefore needs its
    // own sheet, and that sheet a place in the list of DataJobs.
    for (const auto& [part, number] : DescribeEnum(CarUpgradeType{}).Members()) {
        const Sheet stages(tables, "Imported" + std::string(part));
        const Type type = SheetType<UpgradeStage>(stages, {});
        for (size_t row = 0; row < stages.Rows(); ++row) {
            // Tested before the number is used as an index.
            const int tier = stages.Whole(row, "tier");
            if (tier < 1 || tier > asset.TiersUpgradesData.Count())
                stages.Refuse(row, "tier", "TierMaxLevel has no such tier");
            // This refers to the tier's own list, so the Add below changes the asset and the next
            // row of this tier sees a higher count.
            auto list =
                asset.TiersUpgradesData[tier - 1]->GetUpgradeStages(static_cast<CarUpgradeType>(number));
            // A stage must equal the number of those already there: 0, then 1, then 2. Each tier
            // counts for itself, so rows of different tiers may be mixed as long as each tier's
            // own stay in order.
            if (stages.Whole(row, "stage") != list.Count())
                stages.Refuse(row, "stage", "the stages of a tier don't follow each other from 0");
            list.Add(FromRow<UpgradeStage>(stages, type, row));
        }
        // This can run only when the whole sheet of the part is read, as the number of stages
        // isn't final before.
        for (size_t row = 0; row < levels.Rows(); ++row) {
            const TierUpgradesData& tier = *asset.TiersUpgradesData[int(row)];
            const int numStages = tier.GetUpgradeStages(static_cast<CarUpgradeType>(number)).Count();
            // With 6 stages, a MaxLevel of 2 to 6 passes, while 1 and 7 are refused. A tier with
            // fewer than two stages of a part can't pass with any entry.
            for (const int32_t numLevels : tier.MaxLevel)
                if (numLevels < 2 || numLevels > numStages)
                    levels.Refuse(row, "maxlevel",
                                  Format("expected 2 to {0}, the stages of {1}", numStages, stages.name));
        }
    }
}

// Reads the rows of one kind of upgrade item, augments or resources, in the order of the sheet.
// Each item is filled in two steps, since the fields that both kinds share belong to their base
// UpgradeItemData.
template <class Item>
List<Shared<Item>> ItemsOf(const Sheet& sheet, const Sheet& texts) {
    sheet.RequireUnique("id");
    const auto items = List<Shared<Item>>::New();
    for (size_t row = 0; row < sheet.Rows(); ++row) {
        const auto item = FromRow<Item>(sheet, Item::StaticType(), row);
        // The shared fields go into the same object, through a pointer to its base. The checks
        // below read some of them, so they must come after this.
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
        // The first row of a model makes an empty entry, which the next line fills; later rows
        // find it again. The rows of a model needn't stand together.
        Shared<CarResourcesData>& model = models[needs.Cell(row, "carprefabname")];
        if (!model) model = Make<CarResourcesData>();
        model->CarPrefabName = needs.Cell(row, "carprefabname");

        const auto stages = model->GetStageResources(needs.Choice<CarUpgradeType>(row, "carupgradetype"));
        const auto stage = Make<StageResources>();
        stage->Stage = needs.Whole(row, "stage");
        // Counted for each part of each model: the first row must be stage 0, the next stage 1.
        if (stage->Stage != stages.Count())
            needs.Refuse(row, "stage", "the stages of a part don't follow each other from 0");
        for (const std::string column : {"resource1", "resource2", "resource3", "resource4"}) {
            // An amount below 1 marks an unused place, and its id isn't looked up. The amount
            // itself must still be a whole number.
            if (needs.Whole(row, column + "amount") < 1) continue;
            const size_t resource =
                resources.Find("id", needs.Cell(row, column + "id"), needs, row, column + "id");
            // The three lists grow together, so one index means the same resource in each. Amounts
            // of 5, 0, 2, 0 give two entries, without a gap for the unused places.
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
    // One entry for each tier, even for a tier without cars, so that tier - 1 is a valid index in
    // both lists.
    while (asset.TiersResourcesData.Count() < asset.TiersUpgradesData.Count())
        asset.TiersResourcesData.Add(Make<TierResourcesData>());

    for (size_t row = 0; row < cars.Rows(); ++row) {
        const int tier = cars.Whole(row, "tier");
        if (tier < 1 || tier > asset.TiersUpgradesData.Count())
            cars.Refuse(row, "tier", "TierMaxLevel has no such tier");
        // How many levels a car has depends on its tier and its stars.
        const int32_t numLevels = asset.TiersUpgradesData[tier - 1]->NumLevels(cars.Whole(row, "stars"));
        if (numLevels == 0) cars.Refuse(row, "stars", "TierMaxLevel has no entry for so many stars");

        const std::string& model = cars.Cell(row, "prefabname");
        // Rows of the model's own win over the common ones. Looking up models[model] adds an empty
        // entry if there was none, which leaves the iterator valid, as a std::map doesn't move its
        // entries.
        if (const auto common = models.find(Format("Tier {0}", tier));
            common != models.end() && !models[model]) {
            // A copy, because the next line renames it. Without Clone, every model that falls back
            // on this tier would share one record and bear the last name.
            models[model] = common->second.Clone();
            models[model]->CarPrefabName = model;
        }
        const Shared<CarResourcesData>& needs = models[model];
        // A car with 5 levels needs at least 5 stages for each part; more do no harm. A model that
        // has neither rows of its own nor common ones fails here as well.
        for (const auto& [part, number] : DescribeEnum(CarUpgradeType{}).Members())
            if (!needs || needs->GetStageResources(static_cast<CarUpgradeType>(number)).Count() < numLevels)
                cars.Refuse(row, "prefabname",
                            Format("ImportedUpgradesResources lacks levels of its {0}", part));
        const auto& filed = asset.TiersResourcesData[tier - 1]->CarResourcesData;
        // Cars can share a prefabname, so the record may already be filed under this tier.
        if (!filed.Contains(needs)) filed.Add(needs);
    }
}

}  // namespace

// Looks for a row with the car's own guid first and takes the "*" row only if there is none.
std::string VariantOf(const Sheet& cars, size_t car, const Sheet& variants, const std::string& column) {
    const auto holds = [&](size_t row, const std::string& guid) {
        return variants.Cell(row, "guid") == guid;
    };
    // A plain loop, as finding nothing is no error yet.
    size_t row = 0;
    while (row < variants.Rows() && !holds(row, cars.Cell(car, "guid"))) ++row;
    if (row == variants.Rows()) row = variants.Find("guid", "*", cars, car, "guid");
    std::string name = variants.Cell(row, column);
    // Only the first star is replaced. With the prefabname "Kite", "*_Red" becomes "Kite_Red"; a
    // name without a star stays as it is.
    if (const size_t star = name.find('*'); star != name.npos)
        name.replace(star, 1, cars.Cell(car, "prefabname"));
    return name;
}

void WriteReplaceable(Output& output, const std::string& tables) {
    const CarDatabaseAsset cars = CarsOf(tables);
    const LootCratesDatabaseAsset crates = CratesOf(tables);
    // Both texts are kept, so that the content version is made from exactly what is written.
    const std::string carText = ToStoredJson(cars), crateText = ToStoredJson(crates);
    output.Write("data/CarDatabase.json", carText);
    output.Write("data/LootCratesDatabase.json", crateText);
    output.Write("data/ContentVersion.json", ToStoredJson(*ContentVersionOf(carText, crateText)));
    output.Say(Format("{0} cars, {1} crates", cars.AllCars.Count(), crates.Data.Count()));
}

void WriteUpgrades(Output& output, const std::string& tables) {
    const Sheet texts(tables, "Localization"), augments(tables, "UpgradeAugments");
    CarUpgradesDatabaseAsset asset;
    // AddStages must come first: the next call takes the number of tiers and the levels of each
    // car from what it stored.
    AddStages(asset, tables);
    AddResourceNeeds(asset, tables);
    asset.Augments = ItemsOf<UpgradeAugmentsData>(augments, texts);
    // One of the two is enough: a torque of 0 with a boostduration of 2 passes, 0 with 0 doesn't.
    for (size_t row = 0; row < augments.Rows(); ++row)
        if (augments.Number(row, "torque") <= 0 && augments.Number(row, "boostduration") <= 0)
            augments.Refuse(row, "torque", "the augment adds neither torque nor boost");
    asset.Resources = ItemsOf<UpgradeResourcesData>(Sheet(tables, "UpgradeResources"), texts);
    output.Write("data/CarUpgradesDatabase.json", ToStoredJson(asset));
}

void WriteManufacturers(Output& output, const std::string& tables) {
    const Sheet makers(tables, "Manufacturers");
    makers.RequireUnique("manufacturerid");
    ManufacturerDatabaseAsset asset;
    for (size_t row = 0; row < makers.Rows(); ++row) {
        // The cell holds the digits without the "#". The result can be empty, so it is tested
        // before it is read below.
        const auto colour = Colour::FromHex("#" + makers.Cell(row, "fusioncreditcolour"));
        if (!colour) makers.Refuse(row, "fusioncreditcolour", "expected RRGGBBAA");
        const auto maker = Make<ManufacturerData>();
        maker->ManufacturerId = makers.Choice<Manufacturer>(row, "manufacturerid");
        maker->FusionCreditColour = *colour;
        asset.Manufacturers.Add(maker);
    }
    output.Write("data/ManufacturerDatabase.json", ToStoredJson(asset));
}

// Builds the cars from the sheets again instead of reading CarDatabase.json, so this doesn't
// depend on WriteReplaceable having run.
void WriteCarDifficulties(Output& output, const std::string& tables) {
    WriteDifficulties(output, tables, CarsOf(tables));
}

}  // namespace torvex::generator
