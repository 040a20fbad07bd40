/*
 * Fills the rewards and the entry rules of the race database. Plain columns are copied by
 * SheetType and FromRow; what needs another sheet is added afterwards, by AddPrizes for a reward
 * and by Condition for each of a rule's three conditions. Names in cells become the GUIDs of the
 * things they name, and a name that isn't found is refused at the cell that holds it. The two
 * public functions share no state but the asset, and write to different lists of it, so either may
 * run first.
 */
#include "generator/sheets/race_rewards.h"

#include "core/format.h"
#include "generator/sheets/looks.h"
#include "generator/sheets/sheet_records.h"

namespace torvex::generator {

using namespace game;

namespace {

// What rewards can name.
struct Things {
    // Made once by AddRewards and passed to each row, so that these sheets aren't read again for
    // every reward.
    explicit Things(const std::string& tables)
        : cars(tables, "Cars"),
          resources(tables, "UpgradeResources"),
          augments(tables, "UpgradeAugments"),
          crates(tables, "CrateInfo"),
          looks(tables) {}
    // AddPrizes unpacks the members by position. The four sheets have one type, so changing their
    // order would still compile and would search the wrong sheet.
    Sheet cars, resources, augments, crates;
    LookKeys looks;
};

// Things beside money, and what the race may add. An empty kind or chance makes none.
void AddPrizes(RaceEventReward& reward, const Sheet& sheet, size_t row, const Things& things) {
    const auto& [cars, resources, augments, crates, looks] = things;
    // The first place has no number: its columns are rewardtype and additionalrewardname, those of
    // the second rewardtype2 and additionalrewardname2.
    for (const char* place : {"", "2", "3", "4", "5"}) {
        const std::string kind = std::string("rewardtype") + place,
                          name = std::string("additionalrewardname") + place;
        RaceEventReward::AdditionalRewardItem item;
        item.m_additionalRewardType = sheet.Choice<RewardType>(row, kind);
        // Read before the kind is looked at, so an amount that is no whole number is refused even
        // where the kind is None.
        item.m_additionalRewardAmount = sheet.Whole(row, std::string("additionalrewardamount") + place);
        switch (item.m_additionalRewardType) {
            // This continues the loop and not the switch, so the push_back below is skipped and no
            // empty prize is stored.
            case RewardType::None: continue;
            case RewardType::Car:
                // Cars are found by modelname and keep their ID in the column guid; the other
                // sheets use displayname and the default column id.
                item.m_additionalRewardId = sheet.IdOf(row, name, cars, "modelname", "guid");
                break;
            case RewardType::Resource:
                item.m_additionalRewardId = sheet.IdOf(row, name, resources, "displayname");
                break;
            case RewardType::Augment:
                item.m_additionalRewardId = sheet.IdOf(row, name, augments, "displayname");
                break;
            // Here the name cell holds a manufacturer and not a thing of some sheet, so there is
            // no ID to look up.
            case RewardType::FusionCredits:
                item.m_additionalRewardManufacturer = sheet.Choice<Manufacturer>(row, name);
                break;
            case RewardType::Customisation:
                item.m_additionalRewardStringId = looks.Named(sheet, row, name);
                break;
            // Other kinds need no more than kind and amount. They are still stored, and their name
            // cell isn't read.
            default: break;
        }
        reward.m_additionalRewardArray.push_back(item);
    }

    // Filled aside and attached at the end, once it is known whether there is anything to win.
    const auto bonus = Make<RaceEventReward::BonusRewards>();
    // The order gives the index: win2resourceschance lands at 2. The second name really has no s
    // before "chance"; Cell throws on a name that differs from the sheet's.
    for (const char* draw :
         {"win0resourceschance", "win1resourcechance", "win2resourceschance", "win3resourceschance"})
        bonus->m_nResourcesChance.push_back(sheet.Number(row, draw));
    bonus->m_lootCrateChance = sheet.Number(row, "winlootcratechance");
    for (const char* place : {"1", "2", "3", "4", "5"}) {
        const std::string resource = std::string("resource") + place;
        // Name and amount are looked at only when the chance is above 0, so a place can be
        // switched off by its chance while its other cells stay filled.
        if (const float chance = sheet.Number(row, resource + "chance"); chance > 0)
            bonus->m_possibleResources.push_back(
                {chance, sheet.IdOf(row, resource + "name", resources, "displayname"),
                 sheet.Whole(row, resource + "amount")});
    }
    for (const char* place : {"1", "2", "3"}) {
        const std::string crate = std::string("lootcrate") + place;
        // Built like the resources above, but crates have no amount column, so the amount is fixed
        // at 1.
        if (const float chance = sheet.Number(row, crate + "chance"); chance > 0)
            bonus->m_possibleLootCrates.push_back(
                {chance, sheet.IdOf(row, crate + "name", crates, "displayname"), 1});
    }
    // Chances alone don't count. A row with winlootcratechance set but no resource and no crate to
    // draw gets no bonus.
    if (!bonus->m_possibleResources.empty() || !bonus->m_possibleLootCrates.empty())
        reward.m_bonusRewards = bonus;
}

// Makes the condition that a rule's cell names. The rule refers to it by name, and its content
// stands in a row of the conditions sheet.
Shared<EntryCriteriaCondition> Condition(const Sheet& rules, size_t rule, const std::string& column,
                                         const Sheet& sheet, const Sheet& cars) {
    const auto condition = Make<EntryCriteriaCondition>();
    const std::string& name = rules.Cell(rule, column);
    // An unused condition is still an object, not null, and it returns before the check at the end
    // that would refuse an empty one.
    if (name.empty()) return condition;
    // An unknown name is refused at the rule's cell. From here on refusals point to the row of the
    // condition, where the wrong value stands.
    const size_t row = sheet.Find("entrycriterianame", name, rules, rule, column);
    condition->m_name = name;
    condition->m_type = sheet.Choice<EntryCriteriaConditionType>(row, "entrycriteriaconditiontype");
    condition->m_manufacturer = sheet.Choice<Manufacturer>(row, "manufacturer");
    condition->m_carClass = sheet.Choice<CarClass>(row, "carclass");
    // The sheet has a single cell for it, so a tier of 3 is stored as the tier and as the range 3
    // to 3. The star rating below is treated the same way.
    condition->m_tier = condition->m_minTier = condition->m_maxTier = sheet.Whole(row, "tier");
    condition->m_starRating = condition->m_minStarRating = condition->m_maxStarRating =
        sheet.Whole(row, "starrating");
    condition->m_fuelType = sheet.Cell(row, "fueltype");
    condition->m_modelType = sheet.Cell(row, "modeltype");
    condition->m_driveType = sheet.Cell(row, "drivetype");
    condition->m_carDataFamilyName = sheet.Cell(row, "carfamily");
    // The ID is dropped, since a family can have several cars. The call refuses a family that no
    // car belongs to; an empty cell passes.
    sheet.IdOf(row, "carfamily", cars, "familyname", "guid");
    condition->m_carDataModelName = sheet.Cell(row, "carmodel");
    condition->m_carDataPrefabName = sheet.Cell(row, "carprefab");
    // The model goes before the prefab: when both are given, the prefab's name is stored but not
    // looked up. With both empty the ID isn't valid.
    condition->m_carDataId = condition->m_carDataModelName.empty()
                                 ? sheet.IdOf(row, "carprefab", cars, "prefabname", "guid")
                                 : sheet.IdOf(row, "carmodel", cars, "modelname", "guid");
    condition->m_upgradeStageGlobal = sheet.Whole(row, "upgradestageglobal");
    // Stored by position, from intake at 0 to tyres at 5. Moving one of these cells would give its
    // stage to another component.
    condition->m_upgradeStageComponent = {
        sheet.Whole(row, "upgradestageintake"),  sheet.Whole(row, "upgradestageexhaust"),
        sheet.Whole(row, "upgradestageengine"),  sheet.Whole(row, "upgradestageboost"),
        sheet.Whole(row, "upgradestagegearbox"), sheet.Whole(row, "upgradestagetyres")};
    // Comes last because it judges the filled condition. A rule that names a condition must get
    // one that says something.
    if (!condition->IsValid()) sheet.Refuse(row, "entrycriteriaconditiontype", "the rule says nothing");
    return condition;
}

}  // namespace

void AddEntryCriteria(RaceEventsDatabaseAsset& asset, const std::string& tables) {
    using Criteria = RaceEventEntryCriteria;
    using Operator = Criteria::EntryCriteriaOperator;
    const Sheet rules(tables, "RaceEventsEntryCriteriaImport"),
        conditions(tables, "EntryCriteriaConditionsImport"), cars(tables, "Cars"),
        crates(tables, "CrateInfo");
    // Conditions, upsell name and upsell ID are missing from the pairs, because the loop sets them
    // with the help of the other sheets.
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
        // Each of the three cells may be empty; Condition then gives an empty condition for that
        // place.
        rule->m_conditionA = Condition(rules, row, "conditiona", conditions, cars);
        rule->m_conditionB = Condition(rules, row, "conditionb", conditions, cars);
        rule->m_conditionC = Condition(rules, row, "conditionc", conditions, cars);
        // Just this order is refused. And followed by Or passes.
        if (rule->m_operatorAB == Operator::Or && rule->m_operatorBC == Operator::And)
            rules.Refuse(row, "operator2", "\"A or B and C\" admits no car");
        // Every kind but Car reads the crate column, a rule without an upsell too. An empty cell
        // there gives an empty name and an ID that isn't valid.
        const bool isCar = rule->m_upsellType == Criteria::UpsellType::Car;
        rule->m_upsellName = rules.Cell(row, isCar ? "upsellcarname" : "upselllootcratename");
        rule->m_upsellId = isCar ? rules.IdOf(row, "upsellcarname", cars, "modelname", "guid")
                                 : rules.IdOf(row, "upselllootcratename", crates, "displayname");
        asset.RaceEventsEntryCriteria.Add(rule);
    }
}

void AddRewards(RaceEventsDatabaseAsset& asset, const std::string& tables) {
    const Sheet rewards(tables, "RaceEventsRewardsImport");
    // Each pair is a member and its column. A column listed here must exist, or SheetType throws,
    // so renaming one in the sheet means changing it here.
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
    // Races store the ID of their reward and not its name, so two rewards with one ID couldn't be
    // told apart.
    rewards.RequireUnique("id");
    const Things things(tables);
    for (size_t row = 0; row < rewards.Rows(); ++row) {
        const auto reward = FromRow<RaceEventReward>(rewards, rewardType, row);
        // Needs the record that FromRow made, as it adds the prizes and the bonus to it.
        AddPrizes(*reward, rewards, row, things);
        asset.RaceEventsRewards.Add(reward);
    }
}

}  // namespace torvex::generator
