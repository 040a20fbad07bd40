// One cell of the design's sheets is changed: the tables follow, or the build stops and says where.
#include <filesystem>

#include "core/files.h"
#include "core/stored_json.h"
#include "game/data/cars/car_data.h"
#include "generator/sheets/data_assets.h"
#include "generator/sheets/sheet.h"
#include "generator/sheets/texts.h"

namespace torvex::generator {
namespace {

namespace fs = std::filesystem;

// Gives a test a throwaway content folder of its own: copied tables, a link to the car
// descriptions and the language settings. Build changes one cell there, runs a single job and puts
// the sheet back; Made then reads what the job has written, which stays until TearDown.
class DesignSheets : public testing::Test {
protected:
    void SetUp() override {
        fs::create_directories(m_tables);
        fs::copy(kTables, m_tables);
        // The target is made absolute because a relative one would be looked up from the folder
        // that holds the link, not from where the test runs.
        fs::create_directory_symlink(fs::absolute(TORVEX_SOURCE "/content/cars"), m_folder + "/cars");
        fs::create_directories(m_folder + "/data");
        fs::copy(TORVEX_SOURCE "/content/data/LocalizationSettings.yaml", m_folder + "/data");
    }
    // remove_all deletes a symlink itself and doesn't follow it, so the real car descriptions
    // survive.
    void TearDown() override { fs::remove_all(m_folder); }

    // Runs the job with that cell changed; row counts as the designer sees it. What stopped it, if anything did.
    std::string Build(const std::string& job, const std::string& name, size_t row, const std::string& column,
                      const std::string& cell) const {
        Csv csv = Sheet(kTables, name).csv;
        // Row 1 is the line of column names, so row 2 is the first element of csv.rows. An unknown
        // column gives an index past the last cell, and at() throws instead of changing a wrong
        // one.
        csv.rows.at(row - 2).at(std::ranges::find(csv.columns, column) - csv.columns.begin()) = cell;
        csv.rows.insert(csv.rows.begin(), csv.columns);
        std::string text, fault;
        for (const auto& cells : csv.rows) {
            for (const std::string& one : cells) text += '"' + one + "\",";
            text.back() = '\n';
        }
        const std::string file = "/" + name + ".csv";
        ReplaceFile(m_tables + file, text);
        try {
            Output output(m_folder);
            const std::vector<Job> jobs = job == "Texts" ? TextJobs(m_folder) : DataJobs(m_tables);
            const Job& found = *std::ranges::find(jobs, job, &Job::name);
            // The job has to list the sheet among its descriptions, under exactly this path, or a
            // change in the sheet alone wouldn't rebuild the table.
            EXPECT_GT(std::ranges::count(found.descriptions, m_tables + file), 0)
                << job << " isn't made again for " << name;
            found.make(output);
        } catch (const ContentError& error) {
            fault = error.what();
        }
        // The next call in the same test must start from the original tables, or its fault would
        // mix with this one. The job's output isn't put back, so Made still shows the changed
        // cell.
        fs::copy(kTables + file, m_tables + file, fs::copy_options::overwrite_existing);
        return fault;
    }
    std::string Made(const std::string& name) const {
        return ReadFile(m_folder + "/data/" + name + ".json").value();
    }

    static constexpr const char* kTables = TORVEX_SOURCE "/content/tables";
    // A random name keeps tests that run at the same time out of each other's folders. m_tables is
    // built from m_folder and has to be declared after it.
    const std::string m_folder = fs::temp_directory_path() / ("torvex-" + Guid::Random().ToString()),
                      m_tables = m_folder + "/tables";
};

TEST_F(DesignSheets, ANewPriceReachesTheCatalogueAndItsHash) {
    // Row 2 of the sheet is the first car, AllCars[0]. A fault ends the test here, before it reads
    // a table that wasn't made.
    ASSERT_EQ(Build("CarDatabase", "Cars", 2, "cost", "4321"), "");
    EXPECT_EQ(ParseStoredJson<game::CarDatabaseAsset>(Made("CarDatabase"))->AllCars[0]->Cost, 4321);
    EXPECT_NE(Made("ContentVersion"), ReadFile(TORVEX_BUILD "/content/data/ContentVersion.json").value());
}

TEST_F(DesignSheets, ABadCellStopsTheBuildWithItsPlace) {
    const std::string nobody = "3f2504e0-4f89-11d3-9a0c-0305e82c3301";
    constexpr const char *cars = "CarDatabase", *races = "RaceEventsDatabase",
                         *looks = "CarCustomisationDatabase";
    struct Case {
        const char *job, *sheet;
        size_t row;
        std::string column, cell;
    };
    const Case cases[] = {
        {cars, "Cars", 3, "cost", "12x"},
        {cars, "Cars", 3, "mudfrictionmultiplierbase", "0,7"},
        {cars, "Cars", 3, "fusenextcarid", nobody},
        {cars, "Cars", 3, "modelname", "Halden_Coupe_1_Star"},
        {cars, "CarCommon", 2, "carid", nobody},
        {cars, "CashRoll", 2, "roll", "9"},
        {races, "TierImport", 2, "trackprefab", "Nowhere"},
        {races, "TierImport", 2, "trackscene", "BeachCoast"},
        {races, "TierImport", 2, "opponent2variant", "Halden_Coupe__Rival1"},
        {races, "TierImport", 2, "raceeventreward", ""},
        {races, "TierImport", 2, "raceevententrycriteria", "Red cars"},
        {races, "TierImport", 2, "raceeventwinconditionparam", "first"},
        {races, "RaceEventsImport", 2, "raceeventwinconditionparam", "7"},
        {races, "RaceEventsRewardsImport", 2, "rewardtype", "Cake"},
        {"CarUpgradesDatabase", "UpgradeAugments", 2, "torque", "0"},
        {"TierDatabase", "TierImport", 6, "difficulty", ""},
        {"TierDatabase", "TierImport", 12, "difficulty", "Easy"},
        {"Levelling", "LevelsImport", 4, "xp", "1.5"},
        {"SeasonGoals", "SeasonPassGoals", 2, "type", "Collide"},
        {looks, "CarDecals", 3, "colour", "Octarine"},
        {looks, "PaintColours", 3, "previewcolour", "F0A51"},
        {looks, "CarPaints", 3, "cashcost", "much"},
        {looks, "CarPaints", 3, "cashcost", "0"},     // for sale without a price
        {looks, "CarPaints", 21, "cashcost", "500"},  // beside its price in gold
    };
    for (const Case& c : cases) {
        const std::string place = c.sheet + (", row " + std::to_string(c.row)) + ", " + c.column + ": ";
        // Compares the place alone, such as "Cars, row 3, cost: "; the words after it are free to
        // change. A build that doesn't stop returns an empty text, which differs from the place
        // and fails too.
        EXPECT_EQ(Build(c.job, c.sheet, c.row, c.column, c.cell).substr(0, place.size()), place);
    }
}

TEST_F(DesignSheets, HoldOneTextForEachKeyInEachLanguageThatIsListed) {
    struct Case {
        const char *column, *cell, *fault;
    };
    // Row 2 holds ACCOUNT_DEL_IOS_BUTTON. Renaming its key leaves that text missing, and taking
    // over a key that is already in the sheet makes it a duplicate. An empty cell stops the build
    // in de but not in fr.
    const Case cases[] = {
        {"key", "BUTTON_MAYBE", "Localization: ACCOUNT_DEL_IOS_BUTTON has no text in the column en"},
        {"key", "BUTTON_YES", "Localization: BUTTON_YES stands there twice"},
        {"de", "", "Localization: ACCOUNT_DEL_IOS_BUTTON has no text in the column de"},
        {"de", "{0} löschen",
         "Localization: ACCOUNT_DEL_IOS_BUTTON has other placeholders in the column de than in en"},
        {"fr", "", ""},
    };
    for (const Case& c : cases) EXPECT_EQ(Build("Texts", "Localization", 2, c.column, c.cell), c.fault);
}

}  // namespace
}  // namespace torvex::generator
