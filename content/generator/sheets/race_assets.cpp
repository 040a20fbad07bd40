/*
 * Builds the race database and the boss database from the design sheets and stores each as JSON.
 * For races, one asset collects rewards, entry rules, the races of TierImport and then the test
 * races. RaceSheets keeps the sheets open and makes one record per row: FromRow copies the plain
 * columns, then the private methods follow the names in the row to other sheets and check them. A
 * fault in a sheet throws, and since writing is the last step, a refused table leaves no half-made
 * database behind.
 */
#include "generator/sheets/race_assets.h"

#include "core/format.h"
#include "core/stored_json.h"
#include "game/data/races/boss_database.h"
#include "game/data/races/race_event_data.h"
#include "generator/sheets/car_assets.h"
#include "generator/sheets/race_rewards.h"
#include "generator/sheets/sheet_records.h"

namespace torvex::generator {

using namespace game;

namespace {

// Opens every sheet once, so that the lookups of each race need no further reading. The object
// doesn't change after construction; Race can be called for the rows in any order.
class RaceSheets {
public:
    // The pairs map a member to a column whose name isn't simply the member's in lower case.
    // SheetType throws when one of these columns is missing, but drops an unlisted member that has
    // no column.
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
        // AddOutcome finds the twin row by this ID, and Find stops at the first match, so two
        // races with one ID would be checked against the same row.
        m_races.RequireUnique("raceeventid");
        m_races.RequireUnique("raceeventname");
    }

    size_t Count() const { return m_races.Rows(); }

    // Makes the record of one row, which must be below Count(). The first fault throws, so a race
    // that is returned has passed every check here.
    Shared<RaceEventData> Race(size_t row) const {
        const auto race = FromRow<RaceEventData>(m_races, m_type, row);
        // The race's row names its tier by ID. The class and the tier number come from the
        // matching row of Tiers and replace whatever FromRow read.
        const size_t tier = Find(m_tiers, "tierid", row, "tierid");
        race->CarClass = m_tiers.Choice<CarClass>(tier, "carclass");
        race->Tier = m_tiers.Whole(tier, "tier");
        CheckTrack(*race, row);
        // The PP columns are read only for a race that overrides the thresholds; otherwise the
        // values stay as FromRow left them.
        if (race->ThresholdDifficultyOverride) AddThresholds(*race->ThresholdDifficultyOverrideValues, row);
        AddOutcome(*race, row);
        // An empty playermodel is allowed and leaves the GUID untouched. CarOf would refuse it,
        // since it demands a known model.
        if (!m_races.Cell(row, "playermodel").empty()) race->PlayerCarVariantDataGuid = CarOf(row, "player");
        AddOpponents(*race, row);
        return race;
    }

private:
    // The row of another sheet that a cell of the race names.
    size_t Find(const Sheet& other, const std::string& key, size_t row, const std::string& column) const {
        // The race sheet is passed as the asker, so a refusal points to the race's own cell and
        // not to the sheet that was searched.
        return other.Find(key, m_races.Cell(row, column), m_races, row, column);
    }

    // The layout lies in the scene, and its name is the key of a text.
    void CheckTrack(const RaceEventData& race, size_t row) const {
        const std::string& scenes =
            m_tracks.Cell(Find(m_tracks, "trackprefab", row, "trackprefab"), "trackscenes");
        // Semicolons around both strings make the search match whole names. With the scenes
        // "Docks;Harbour" the text ";Harbour;" is found, but ";Harb;" is not.
        if ((";" + scenes + ";").find(";" + race.TrackScene + ";") == std::string::npos)
            m_races.Refuse(row, "trackscene", race.TrackPrefab + " lies in " + scenes);
        // The row isn't needed. The call is there for its refusal when Localization has no such
        // key.
        Find(m_texts, "key", row, "trackprefab");
    }

    // The sheet gives them in PP; the opponents' PP is the middle one.
    void AddThresholds(DifficultyThresholdOverride& thresholds, size_t row) const {
        // The thresholds are stored as ratios to this number. With 400, 500 and 600 PP for easy,
        // medium and hard they become 0.8, 1 and 1.2.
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
        // The reward must be found, so an empty cell is searched for like any other name. An empty
        // entry rule passes through IdOf instead and gives an ID that isn't valid, which the race
        // list reads as no rule.
        race.RewardID = m_rewards.Id(Find(m_rewards, "name", row, "raceeventreward"), "id");
        race.EntryCriteriaID = m_races.IdOf(row, "raceevententrycriteria", m_rules, "name");

        // The two rows are compared as raw text and not as values, so "1" against "01" is refused
        // although both are the same number.
        const size_t twin = Find(m_outcomes, "raceid", row, "raceeventid");
        for (const char* column : {"raceeventwinconditiontype", "raceeventwinconditionparam",
                                   "raceeventreward", "raceevententrycriteria"})
            if (m_outcomes.Cell(twin, column) != m_races.Cell(row, column))
                m_outcomes.Refuse(twin, column, "TierImport says \"" + m_races.Cell(row, column) + "\"");
    }

    // The car of "player" or "opponent3"; the variant beside it must be one of its own.
    Guid CarOf(size_t row, const std::string& driver) const {
        // The driver is the prefix of two columns: "opponent3" reads opponent3model and
        // opponent3variant. An empty model isn't skipped here, so callers test for it first.
        const size_t car = Find(m_cars, "modelname", row, driver + "model");
        const std::string& variant = m_races.Cell(row, driver + "variant");
        // Nine names are accepted: the factory variant and the opponent variants 0 to 7 of this
        // car.
        bool isKnown = variant == VariantOf(m_cars, car, m_variants, "factoryvariant");
        for (int i = 0; i < 8; ++i)
            isKnown |= variant == VariantOf(m_cars, car, m_variants, "opponentvariant" + std::to_string(i));
        // The empty variant has its own test, so that it is refused even if it equals an empty
        // name among those nine.
        if (variant.empty() || !isKnown)
            m_races.Refuse(row, driver + "variant",
                           m_cars.Cell(car, "modelname") + " has no variant \"" + variant + "\"");
        return m_cars.Id(car, "guid");
    }

    // Fills three lists that run side by side: the same index in each belongs to the same
    // opponent. Empty places are skipped, so opponents 1, 2 and 5 end up at the indexes 0, 1 and
    // 2.
    void AddOpponents(RaceEventData& race, size_t row) const {
        // New lists replace what FromRow may have read, so nothing stands before the first
        // opponent.
        for (auto* names : {&race.OpponentCarModels, &race.OpponentCarVariants, &race.OpponentCarParams})
            *names = List<std::string>::New();
        for (int i = 1; i <= 8; ++i) {
            const std::string driver = "opponent" + std::to_string(i);
            if (m_races.Cell(row, driver + "model").empty()) continue;
            // Called for its checks alone; the race stores the model and the variant by name and
            // has no use for the GUID here.
            CarOf(row, driver);
            race.OpponentCarModels.Add(m_races.Cell(row, driver + "model"));
            race.OpponentCarVariants.Add(m_races.Cell(row, driver + "variant"));
            // Added even when the cell is empty, or the params of later opponents would move to
            // the wrong car.
            race.OpponentCarParams.Add(m_races.Cell(row, driver + "params"));
        }
        race.NumOpponentCarVariantsInUse = race.OpponentCarModels.Count();
        if (race.OpponentCarModels.IsEmpty())
            m_races.Refuse(row, "opponent1model", "the race has no opponent");
        // More places than opponents are fine, fewer are not: three opponents with five slots
        // pass, with two they are refused.
        if (race.OpponentGridSlotsInUse.Count() < race.OpponentCarModels.Count())
            m_races.Refuse(row, "opponentgridslots", "there are fewer places than opponents");
    }

    // Members are initialised in the order of their declaration. The type reads the columns of
    // m_races, so it has to stay behind the sheets.
    Sheet m_races, m_outcomes, m_rewards, m_rules, m_tiers, m_tracks, m_texts, m_cars, m_variants;
    Type m_type;
};

// Those of the developers. Who sets up such a test chooses its track, and may choose other opponents.
void AddTestRaces(RaceEventsDatabaseAsset& asset, const std::string& tables) {
    const Sheet races(tables, "TestRaces");
    // The other members take columns of their own lower-case names where the sheet has them,
    // opponent lists included. None of the checks of RaceSheets apply to these rows.
    const Type type = SheetType<RaceEventData>(races, {{"ID", "raceeventid"}, {"Name", "raceeventname"}});
    races.RequireUnique("raceeventid");
    for (size_t row = 0; row < races.Rows(); ++row) {
        const auto race = FromRow<RaceEventData>(races, type, row);
        // Every test race is won by position 1; this replaces any condition read from the row.
        race->WinCondition = Make<RaceEventWinCondition>(RaceEventWinConditionType::Position, 1);
        // A list that doesn't exist after reading becomes an empty one, because Count is asked of
        // it next.
        for (auto* names : {&race->OpponentCarModels, &race->OpponentCarVariants, &race->OpponentCarParams})
            if (!names->Exists()) *names = List<std::string>::New();
        race->NumOpponentCarVariantsInUse = race->OpponentCarModels.Count();
        asset.RaceEvents.Add(race);
    }
}

}  // namespace

void WriteRaces(Output& output, const std::string& tables) {
    RaceEventsDatabaseAsset asset;
    AddRewards(asset, tables);
    AddEntryCriteria(asset, tables);
    const RaceSheets races(tables);
    // These come before the test races, in the order of the sheet.
    for (size_t row = 0; row < races.Count(); ++row) asset.RaceEvents.Add(races.Race(row));
    AddTestRaces(asset, tables);
    output.Write("data/RaceEventsDatabase.json", ToStoredJson(asset));
    output.Say(Format("{0} races, {1} rewards, {2} entry rules", asset.RaceEvents.Count(),
                      asset.RaceEventsRewards.Count(), asset.RaceEventsEntryCriteria.Count()));
}

// Groups consecutive rows of one class and tier, so the sheet must keep a tier's bosses together
// and in order.
void WriteBosses(Output& output, const std::string& tables) {
    const Sheet bosses(tables, "Bosses");
    const Type type = SheetType<BossData>(bosses, {});
    BossDatabaseAsset asset;
    for (size_t row = 0; row < bosses.Rows(); ++row) {
        const auto carClass = bosses.Choice<CarClass>(row, "carclass");
        const int tier = bosses.Whole(row, "tier");
        // Only the last group is compared. A tier whose rows resume after another tier would open
        // a second group.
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
        // The count is taken before the boss is added, so the first row of a group must say 1 and
        // the next 2. A gap, a repeat or a tier that resumes with boss 3 is refused.
        if (bosses.Whole(row, "boss") != group->Bosses.Count() + 1)
            bosses.Refuse(row, "boss", "the bosses of a tier don't follow each other from 1");
        const auto boss = FromRow<BossData>(bosses, type, row);
        // In each of the three lists index 0 is the plain quote and index 1 the one for
        // superboost, so the order of the cells matters.
        boss->RaceQuotes = {bosses.Cell(row, "racequote"), bosses.Cell(row, "superboostracequote")};
        boss->WonRaceQuotes = {bosses.Cell(row, "wonracequote"), bosses.Cell(row, "superboostwonracequote")};
        boss->LostRaceQuotes = {bosses.Cell(row, "lostracequote"),
                                bosses.Cell(row, "superboostlostracequote")};
        group->Bosses.Add(boss);
    }
    output.Write("data/BossDatabase.json", ToStoredJson(asset));
}

}  // namespace torvex::generator
