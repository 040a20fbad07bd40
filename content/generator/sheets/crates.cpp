/*
 * Builds the table of loot crates, and apart from it the tables of levels and of the prices for
 * skipping a wait. CratesOf first makes a bare crate from each row of CrateInfo; Crates then runs
 * through one sheet after the other and adds each row to the crate that it names. The sheet Rolls
 * must come before those that refer to a roll by its number, and the chances of looks are worked
 * into the rolls once these are there. SheetsOfCrates has to name the same sheets that CratesOf
 * opens.
 */
#include "generator/sheets/crates.h"

#include "core/stored_json.h"
#include "game/data/levels.h"
#include "generator/sheets/looks.h"

namespace torvex::generator {
namespace {

using namespace game;

// One row of CrateInfo as it stands in the sheet. CratesOf copies it field by field into a
// LootCrateData, whose members have other names.
struct CrateInfoData {
    REGISTERED_VALUE(CrateInfoData)
    Guid id;
    std::string displayname;
    LootType loottype = LootType::Gold;
    int32_t keyprice = 0, cashprice = 0, goldprice = 0, tier = 0;
    std::string imagename;
    bool purchasable = false, visibleinstore = false;
    UnpurchasableShopItemAvailability availability = UnpurchasableShopItemAvailability::None;
};

}  // namespace

// The texts are the headings of the sheet, and only the last differs from the name of its field.
DESCRIBE_VALUE(CrateInfoData) {
    KEYS("id", id, "displayname", displayname, "loottype", loottype, "keyprice", keyprice, "cashprice",
         cashprice, "goldprice", goldprice, "tier", tier, "imagename", imagename, "purchasable", purchasable,
         "visibleinstore", visibleinstore, "unpurchasableshopitemavailability", availability);
}

namespace {

// ---------------------------------------------------------------- crates

class Crates {
public:
    // Opens the sheets that rows refer to once for all calls of Fill. The list holds shared
    // crates, so what is added through it shows in the caller's asset.
    Crates(const std::string& tables, const List<Shared<LootCrateData>>& crates)
        : m_tables(tables),
          m_crates(crates),
          m_cars(tables, "Cars"),
          m_augments(tables, "UpgradeAugments"),
          m_resources(tables, "UpgradeResources"),
          m_looks(tables) {}

    // Each row names its crate.
    template <class Row>
    void Fill(const std::string& name, std::vector<Row> LootCrateData::*rows) const {
        // The member pointer chooses the list to fill, and its type the kind of row to read. A new
        // sheet thus needs only one more call, as long as its row type has the fields that Check
        // knows.
        const Sheet sheet(m_tables, name);
        for (size_t i = 0; i < sheet.Rows(); ++i) {
            Row row;
            ReadCsvRow(sheet.csv, i, name, Row::StaticType(), &row);
            const Shared<LootCrateData> crate = CrateOf(sheet, i);
            // Must come before the row is added: for Rolls, Check compares the row's number with
            // how many the crate has so far.
            Check(row, sheet, i, *crate);
            // Most kinds of rows give back just themselves; a look with a star gives one row for
            // each set.
            for (Row& one : SpreadOverSets(row)) ((*crate).*rows).push_back(std::move(one));
        }
    }

    // Now and then a roll gives a look instead. What it gives otherwise shares the rest of its chances.
    void AddLooks() const {
        // Reads the same sheet that Fill has stored in m_customisationsRolls. There the amounts
        // and their chances are kept; here their sum goes into the roll itself.
        const Sheet sheet(m_tables, "CustomisationItemsRoll");
        for (size_t i = 0; i < sheet.Rows(); ++i) {
            AmountRollData looks;
            ReadCsvRow(sheet.csv, i, sheet.name, AmountRollData::StaticType(), &looks);
            Check(looks, sheet, i, *CrateOf(sheet, i));
            // Rolls count from 1, the vector from 0. Check has just proved that the number lies
            // within it.
            RollsData& roll = CrateOf(sheet, i)->m_rolls[size_t(looks.roll - 1)];
            // The chance that the roll gives any look at all, so an amount of 0 doesn't count.
            // Amounts of 0, 1 and 2 with chances of 90, 8 and 2 give 10.
            int32_t chance = 0;
            for (size_t amount = 0; amount < looks.amounts.size(); ++amount)
                if (looks.amounts[amount] > 0) chance += int32_t(looks.probs[amount]);
            // Every other chance of a roll must stand here. One left out would keep its old size,
            // and the sum of the roll would grow beyond what it was.
            for (int32_t* other :
                 {&roll.car, &roll.augment, &roll.resource, &roll.gold, &roll.cash, &roll.xp,
                  &roll.fusioncredits, &roll.bronzekeys, &roll.silverkeys, &roll.goldkeys, &roll.resourcekeys,
                  &roll.fusionkeys, &roll.customisationcredits}) {
                // The chances are whole numbers, so one that doesn't divide evenly is refused
                // instead of rounded. With 10 for looks, 40 becomes 40 * 90 / 100 = 36, but 25
                // would become 22.5 and is refused.
                if (*other * (100 - chance) % 100 != 0)
                    sheet.Refuse(i, "probs", "the roll's other chances would not be whole numbers");
                *other = *other * (100 - chance) / 100;
            }
            // Set only after the others have made room: where they added up to 100 before, all of
            // them together do so again.
            roll.customisationitem = chance;
        }
    }

private:
    // What a row names must exist, or the backend would draw it and the player get nothing.
    template <class Row>
    void Check(const Row& row, const Sheet& sheet, size_t i, const LootCrateData& crate) const {
        // The fields that a row type has decide which tests are compiled for it, so one function
        // serves all sheets.
        if constexpr (std::is_same_v<Row, RollsData>) {
            // A crate with two rolls accepts only number 3 next. Each crate counts for itself, so
            // their rows may be mixed.
            if (row.roll != std::ssize(crate.m_rolls) + 1)
                sheet.Refuse(i, "roll", "rolls stand in their order, from 1");
        } else if constexpr (requires { row.roll; }) {
            // Counts the rolls already stored, which is why Rolls is filled before the other
            // sheets.
            if (row.roll < 1 || row.roll > std::ssize(crate.m_rolls))
                sheet.Refuse(i, "roll", "the crate has no such roll");
        }
        // An amount and its chance belong together by their index, and AddLooks reads both lists
        // with one index.
        if constexpr (requires { row.probs; })
            if (row.probs.size() != row.amounts.size())
                sheet.Refuse(i, "probs", "each amount needs one chance");
        // The results of these lookups are dropped, since the row already has its values from
        // ReadCsvRow. They only test that the thing named exists.
        if constexpr (requires { row.overridecar; }) sheet.IdOf(i, "overridecar", m_cars, "guid", "guid");
        if constexpr (requires { row.carid; }) m_cars.Find("guid", sheet.Cell(i, "carid"), sheet, i, "carid");
        if constexpr (requires { row.augmentid; })
            m_augments.Find("id", sheet.Cell(i, "augmentid"), sheet, i, "augmentid");
        if constexpr (requires { row.resourceid; })
            m_resources.Find("id", sheet.Cell(i, "resourceid"), sheet, i, "resourceid");
        if constexpr (requires { row.customisationid; }) m_looks.Named(sheet, i, "customisationid");
    }

    // A look with a * in its key stands for that of each model. They share its chance.
    template <class Row>
    std::vector<Row> SpreadOverSets(const Row& row) const {
        // Gives the rows to store in place of the one read: a single copy, or for looks one row
        // for each key that InEachSet returns.
        std::vector<Row> rows;
        if constexpr (requires { row.customisationid; }) {
            // The new row starts from its key alone and gets its chance below. Any further field
            // of such a row type would have to be copied here too.
            for (const std::string& key : m_looks.InEachSet(row.customisationid)) rows.push_back({key});
            // A chance of 10 over 4 keys gives 2.5 each, so the star weighs as much as one plain
            // row. With no keys the loop doesn't run and nothing is divided by zero.
            for (Row& one : rows) one.chance = row.chance / static_cast<float>(rows.size());
        } else {
            rows.push_back(row);
        }
        return rows;
    }

    // Sheets name a crate by its display name, not by its id. The first crate with that name is
    // taken.
    Shared<LootCrateData> CrateOf(const Sheet& sheet, size_t row) const {
        const std::string& name = sheet.Cell(row, "crate");
        for (const Shared<LootCrateData>& crate : m_crates)
            if (crate->m_displayName == name) return crate;
        // Refuse doesn't come back, so no return is needed after it.
        sheet.Refuse(row, "crate", "there is no crate \"" + name + "\"");
    }

    std::string m_tables;
    List<Shared<LootCrateData>> m_crates;
    Sheet m_cars, m_augments, m_resources;
    LookKeys m_looks;
};

}  // namespace

// The crates keep the order of CrateInfo, and their lists the order of the rows in each sheet.
LootCratesDatabaseAsset CratesOf(const std::string& tables) {
    LootCratesDatabaseAsset asset;
    const Sheet info(tables, "CrateInfo");
    for (size_t i = 0; i < info.Rows(); ++i) {
        CrateInfoData row;
        ReadCsvRow(info.csv, i, info.name, CrateInfoData::StaticType(), &row);
        // Starts without any rolls or contents; these come from the other sheets below.
        const auto crate = Make<LootCrateData>();
        crate->m_ID = row.id;
        crate->m_displayName = row.displayname;
        crate->m_type = row.loottype;
        crate->m_keyPrice = row.keyprice;
        crate->m_cashPrice = row.cashprice;
        crate->m_goldPrice = row.goldprice;
        crate->m_tier = row.tier;
        crate->m_imageName = row.imagename;
        crate->m_purchasable = row.purchasable;
        crate->m_visibleInStore = row.visibleinstore;
        crate->m_availability = row.availability;
        asset.Data.Add(crate);
    }

    using T = LootCrateData;
    // Made after the loop, when each crate that a row can name is in the list.
    const Crates crates(tables, asset.Data);
    // Must stay the first call: Check measures the roll numbers of the later sheets against these
    // rolls.
    crates.Fill("Rolls", &T::m_rolls);
    crates.Fill("CarRoll", &T::m_carRolls);
    crates.Fill("CarCommon", &T::m_carCommonData);
    crates.Fill("CarUncommon", &T::m_carUncommonData);
    crates.Fill("CarRare", &T::m_carRareData);
    crates.Fill("CarEpic", &T::m_carEpicData);
    crates.Fill("CarLegendary", &T::m_carLegendaryData);
    crates.Fill("AugmentRoll", &T::m_augmentRolls);
    crates.Fill("AugmentCommon", &T::m_augmentCommonData);
    crates.Fill("AugmentUncommon", &T::m_augmentUncommonData);
    crates.Fill("AugmentRare", &T::m_augmentRareData);
    crates.Fill("AugmentEpic", &T::m_augmentEpicData);
    crates.Fill("AugmentLegendary", &T::m_augmentLegendaryData);
    crates.Fill("ResourceRoll", &T::m_resourceRolls);
    crates.Fill("ResourceCommon", &T::m_resourceCommon);
    crates.Fill("ResourceUncommon", &T::m_resourceUncommon);
    crates.Fill("ResourceRare", &T::m_resourceRare);
    crates.Fill("ResourceEpic", &T::m_resourceEpic);
    crates.Fill("ResourceLegendary", &T::m_resourceLegendary);
    crates.Fill("CashRoll", &T::m_cashRolls);
    crates.Fill("GoldRoll", &T::m_goldRolls);
    crates.Fill("XPRoll", &T::m_XPRolls);
    crates.Fill("BronzeKeysRoll", &T::m_bronzeKeysRolls);
    crates.Fill("SilverKeysRoll", &T::m_silverKeysRolls);
    crates.Fill("GoldKeysRoll", &T::m_goldKeysRolls);
    crates.Fill("ResourceKeysRoll", &T::m_resourceKeysRolls);
    crates.Fill("FusionKeysRoll", &T::m_fusionKeysRolls);
    crates.Fill("CustomisationCreditsRoll", &T::m_customisationCreditsRolls);
    crates.Fill("FusionCredits", &T::m_fusionCreditsData);
    crates.Fill("CustomisationItemsRoll", &T::m_customisationsRolls);
    // Changes the rolls stored above, so it has to follow Rolls. It must run only once, as each
    // run would shrink the other chances again.
    crates.AddLooks();
    crates.Fill("CustomisationItemsCommon", &T::m_customisationsCommon);
    crates.Fill("CustomisationItemsUncommon", &T::m_customisationsUncommon);
    crates.Fill("CustomisationItemsRare", &T::m_customisationsRare);
    crates.Fill("CustomisationItemsEpic", &T::m_customisationsEpic);
    crates.Fill("CustomisationItemsLegendary", &T::m_customisationsLegendary);
    return asset;
}

// DataJobs takes the files of the crate job from this list. Whoever adds a Fill to CratesOf must
// add its sheet here as well.
std::vector<std::string> SheetsOfCrates() {
    std::vector<std::string> sheets = LookKeys::Sheets();
    sheets.insert(sheets.end(),
                  {"CrateInfo", "Rolls", "FusionCredits", "Cars", "UpgradeAugments", "UpgradeResources"});
    // These kinds have a single sheet each, such as "CashRoll".
    for (const std::string kind : {"Cash", "Gold", "XP", "BronzeKeys", "SilverKeys", "GoldKeys",
                                   "ResourceKeys", "FusionKeys", "CustomisationCredits"})
        sheets.push_back(kind + "Roll");
    // These have a sheet for the roll and one for each of five rarities, from "CarRoll" to
    // "CustomisationItemsLegendary": 4 times 6, so 24 names.
    for (const std::string kind : {"Car", "Augment", "Resource", "CustomisationItems"})
        for (const char* part : {"Roll", "Common", "Uncommon", "Rare", "Epic", "Legendary"})
            sheets.push_back(kind + part);
    return sheets;
}

// ---------------------------------------------------------------- levels

void WriteLevels(Output& output, const std::string& tables) {
    // The last four are only looked up, to turn names into ids.
    const Sheet sheet(tables, "LevelsImport"), crates(tables, "CrateInfo"), cars(tables, "Cars"),
        augments(tables, "UpgradeAugments"), resources(tables, "UpgradeResources");
    LevellingAsset asset;
    const auto number = [&](size_t row, const std::string& column) { return sheet.Whole(row, column); };
    for (size_t row = 0; row < sheet.Rows(); ++row) {
        const auto level = Make<LevelData>();
        level->m_level = number(row, "level");
        // Row 0 must be level 1, so that the place in the list tells the level.
        if (level->m_level != static_cast<int32_t>(row) + 1)
            sheet.Refuse(row, "level", "levels stand in their order, from 1");
        level->m_XP = number(row, "xp");
        level->m_cash = number(row, "cash");
        level->m_gold = number(row, "gold");
        level->m_customisationCredits = number(row, "customisationcredits");
        level->m_bronzeKeys = number(row, "bronzekeys");
        level->m_silverKeys = number(row, "silverkeys");
        level->m_goldKeys = number(row, "goldkeys");
        level->m_resourceKeys = number(row, "resourcekeys");
        level->m_fusionKeys = number(row, "fusionkeys");
        level->m_lootCrateId = sheet.IdOf(row, "lootcrate", crates, "displayname");
        for (const char* place : {"1", "2", "3"}) {
            // The maker is read only where the amount is above 0, so an unused place needs no
            // valid one.
            const int32_t amount = number(row, std::string("fusioncredits") + place);
            const std::string maker = std::string("fusioncreditsmanufacturer") + place;
            if (amount > 0)
                level->m_fusionCredits.push_back({sheet.Choice<Manufacturer>(row, maker), amount});
        }
        for (const char* place : {"1", "2", "3", "4", "5"}) {
            // Cars are found by modelname and give their guid; augments and resources are found by
            // their display names.
            const Guid car = sheet.IdOf(row, std::string("car") + place, cars, "modelname", "guid"),
                       augment = sheet.IdOf(row, std::string("augment") + place, augments, "displayname"),
                       resource = sheet.IdOf(row, std::string("resource") + place, resources, "displayname");
            // A place without a valid id is left out, so the lists have no gaps: a level with only
            // car2 filled gets one car.
            if (car.IsValid()) level->m_cars.push_back(car);
            if (augment.IsValid()) level->m_augments.push_back(augment);
            // The amount of a resource is read only if there is one, so its cell doesn't matter
            // otherwise.
            if (resource.IsValid())
                level->m_resources.push_back(
                    {resource, number(row, std::string("resource") + place + "amount")});
        }
        asset.LevelsData.Add(level);
    }
    output.Write("data/Levelling.json", ToStoredJson(asset));

    CostToSkipDatabase costs;
    const Sheet skips(tables, "CostToSkip");
    for (size_t row = 0; row < skips.Rows(); ++row) {
        CostToSkipData cost;
        ReadCsvRow(skips.csv, row, skips.name, CostToSkipData::StaticType(), &cost);
        // Each wait must be longer than the one above it, and equal ones are refused too: 60, 300,
        // 300 fails at the third row. The test of the row comes first because the array is still
        // empty at row 0.
        if (row > 0 && cost.secondstoskip <= costs.SkipCostArray.back().secondstoskip)
            skips.Refuse(row, "secondstoskip", "longer waits stand below shorter ones");
        costs.SkipCostArray.push_back(cost);
    }
    output.Write("data/CostToSkipDatabase.json", ToStoredJson(costs));
    output.Say(std::to_string(asset.LevelsData.Count()) + " levels");
}

}  // namespace torvex::generator
