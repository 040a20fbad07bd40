// Test races in a file, and the car resolver's command line.
#include "tools/test_races/test_race_settings.h"

#include "caught_log.h"
#include "core/files.h"
#include "engine/store/data_folder.h"
#include "game/data/races/race_database.h"
#include "platform/fresh_device.h"
#include "tools/test_races/car_resolver.h"
#include "tools/test_races/car_resolver_local_opponents_runner.h"

namespace torvex::game {
namespace {

// The tests share one path, the loader's default file in the data folder. They either save a
// payload there and load it back, or put a text there to see how much of it the loader accepts.
class TestRaceSettings : public FreshDevice {
protected:
    static std::string Path() { return DataFolder() + "/" + TestRaceDataLoader::kDefaultFileName; }
    // Replaces the file, so nothing is left of an earlier text. The result is null if the loader
    // can make no payload of it.
    static Shared<TestRacePayload> Load(const std::string& text) {
        ReplaceFile(Path(), text);
        return TestRaceDataLoader::LoadData(Path());
    }
};

TEST_F(TestRaceSettings, ComeBackFromTheirFile) {
    const auto test = Make<TestRacePayload>();
    test->SetCarData(CarDatabase::GetByModel("Halden_Coupe_3_Star"));
    test->CarVariant = CarVariant::Load("Halden_Coupe__Rival1");
    test->RaceEventData = RaceEventsDatabase::GetRaceEventByName("Road D Ladder 1");
    // Level 4 of the boost shows up as the 5 in "111511" below, since the digits count from 1.
    test->CarDebugUpgradeLevels.SetUpgradeLevel(CarUpgradeType::Boost, 4);
    const auto augment = CarUpgradesDatabase::GetAugments(CarUpgradeType::Intake, Manufacturer::None).First();
    test->CarDebugUpgradeLevels.SetAugmentLevel(CarUpgradeType::Intake, 0, augment);
    test->TrackName = "OffRoad";
    // A new payload has this on, so only false proves that the value came from the file.
    test->GhostModeMatchUpgrades = false;
    test->SmashRace = true;
    // Place 2 is filled and place 1 stays empty: the file has to keep the positions, and not just
    // list the opponents there are.
    test->RaceOpponents[2] = Make<TestRacePayload::OpponentData>();
    test->RaceOpponents[2]->CarData = test->CarData();
    test->RaceOpponents[2]->GridSlot = 5;
    ASSERT_TRUE(TestRaceDataLoader::SaveData(test, Path()));

    const auto loaded = TestRaceDataLoader::LoadData(Path());
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->CarData(), test->CarData());
    EXPECT_EQ(loaded->CarVariant->Name, "Halden_Coupe__Rival1");
    EXPECT_EQ(loaded->RaceEventData, test->RaceEventData);
    EXPECT_EQ(loaded->CarDebugUpgradeLevels.GetUpgradesString(), "111511");
    EXPECT_EQ(loaded->CarDebugUpgradeLevels.GetAugmentIds(), std::vector{augment->id});
    EXPECT_EQ(loaded->TrackName, "OffRoad");
    EXPECT_FALSE(loaded->GhostModeMatchUpgrades);
    EXPECT_TRUE(loaded->SmashRace);
    EXPECT_FALSE(loaded->RaceOpponents[1]);
    EXPECT_EQ(loaded->RaceOpponents[2]->CarData, test->CarData());
    EXPECT_EQ(loaded->RaceOpponents[2]->GridSlot, 5);
}

TEST_F(TestRaceSettings, WriteWhatWasNotChosenAsNull) {
    TestRaceDataLoader::SaveData(Make<TestRacePayload>(), Path());
    // Compares the whole text, so the names, the order of the fields and the defaults are all
    // fixed. Whoever adds a field to the payload's file has to extend it here.
    EXPECT_EQ(
        ReadFile(Path()),
        R"({"m_carDataGuid":null,"m_ghostCarDataGuid":null,"m_carVariantName":null,"m_raceEventGuid":null,)"
        R"("m_carUpgradeLevelsPerType":[0,0,0,0,0,0],"m_carUpgradeAugmentPerType":[[],[],[],[],[],[]],)"
        R"("m_ghostCarUpgradeLevelsPerType":[0,0,0,0,0,0],"m_ghostCarUpgradeAugmentPerType":[[],[],[],[],[],[]],)"
        R"("m_trackName":null,"m_trackPrefab":null,"m_playerControlled":false,"m_oneVersusOne":false,)"
        R"("m_fullRace":false,"m_showHUD":false,"m_useFastestRacingLine":false,"m_ghostMode":false,)"
        R"("m_ghostModeMatchUpgrades":true,"m_matchPlayerUpgrades":false,"m_forceFactoryWheelColor":false,)"
        R"("m_pickSplineSide":false,"m_isSuperBoostBossEvent":false,"m_seeRaceStartCameras":false,)"
        R"("m_simulateStartlineGhostOffset":false,"m_seeRaceFinish":false,"m_playerSuperBoostModeActive":false,)"
        R"("m_smashRace":false,"m_race_opponents":[null,null,null,null,null,null,null,null]})");
}

TEST_F(TestRaceSettings, ABrokenFileGivesWhatStandsBeforeTheFault) {
    const std::string car = CarDatabase::Get(0)->Guid.ToString();
    struct Case {
        const char* name;
        std::string text;
        const char* loaded;  // car, mode, match
        int errors;
    };
    // Values read before a fault stay, and those after it keep their defaults: in "no levels" the
    // car is there but not the smash race. Ghost matching tells the two outcomes apart. It is on
    // in a new payload, stays on after a fault, and is off when the text was read to its end
    // without naming it, as with "{}".
    const Case cases[] = {
        {"nothing chosen", "{}", "- - -", 0},
        {"an empty file", "", "- - match", 1},
        {"an array", "[1]", "none", 1},
        {"no JSON", "car", "none", 1},
        {"no levels",
         R"({"m_carDataGuid":")" + car + R"(","m_carUpgradeLevelsPerType":null,"m_smashRace":true})",
         "car - match", 1},
        {"too many levels", R"({"m_carUpgradeLevelsPerType":[1,1,1,1,1,1,1],"m_smashRace":true})",
         "- - match", 1},
        {"no id", R"({"m_carDataGuid":"coupe","m_smashRace":true})", "- - match", 1},
        {"more opponents than places",
         R"({"m_smashRace":true,"m_race_opponents":[null,null,null,null,null,null,null,)"
         R"(null,null]})",
         "- smash -", 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Made anew for each case, so the count of errors starts at 0.
        const CaughtLog log;
        const auto test = Load(c.text);
        // Sums up the payload in three words, or in "none" if there is no payload at all, so one
        // comparison covers a case.
        const std::string loaded =
            !test ? "none"
                  : Format("{0} {1} {2}", test->CarData() ? "car" : "-", test->SmashRace ? "smash" : "-",
                           test->GhostModeMatchUpgrades ? "match" : "-");
        EXPECT_EQ(loaded, c.loaded);
        EXPECT_EQ(log.errors, c.errors);
    }
    // A missing file gives null, unlike an empty one, which gives a payload with its defaults.
    EXPECT_FALSE(TestRaceDataLoader::LoadData(Path() + ".missing"));
}

// Checked while compiling, so Calculate has to stay constexpr. A higher argument gives a lower
// result: from 20 to 30 it falls by 150.
static_assert(CarResolverPPCalculator::Calculate(20) == 490 && CarResolverPPCalculator::Calculate(30) == 340);

TEST_F(TestRaceSettings, TheCarResolverRefusesWhatMakesNoSense) {
    const std::string car = CarDatabase::Get(0)->Guid.ToString();
    const std::string race = RaceEventsDatabase::GetRaceEventByName("Road D Ladder 1")->ID.ToString();
    const std::string track = "-scene BeachCoast_Day -track Tier1_1_CliffBeach ";
    struct Case {
        const char* name;
        std::string arguments, complaint;  // no complaint: it drives
    };
    // Words the resolver doesn't know are passed over, even in front or at the end. In "a race"
    // the --scene with two dashes doesn't clash with the event, as a -scene would. "no such scene"
    // has a wrong layout as well, and the complaint about the scene comes first.
    const Case cases[] = {
        {"a car", track + "-time_scale 10 -car_id " + car, ""},
        {"a race", "--headless --scene CarResolver -time_scale 1 -race_event_id " + race, ""},
        {"an unknown word in front", "-verbose " + track + "-time_scale 1 -car_id " + car + " -last", ""},
        {"no time scale", track + "-car_id " + car, "No time scale provided!"},
        {"no whole number", track + "-time_scale fast -car_id " + car,
         "-time_scale fast can't be understood."},
        {"no car", track + "-time_scale 1", "No car or race event guid provided!"},
        {"race and track", track + "-time_scale 1 -race_event_id " + race,
         "Race event guid provided along with car, track or scene!"},
        {"no such layout", "-scene BeachCoast_Day -track Nowhere -time_scale 1 -car_id " + car,
         "Could not find track with name Nowhere in track list BeachCoast_Day!"},
        {"no such scene", "-scene Moon -track Nowhere -time_scale 1 -car_id " + car,
         "No scene for scene name Moon!"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // The first word stands in the place of the program's name, as on a real command line.
        std::istringstream words("game " + c.arguments);
        // Splits at white space, so no argument in the table can contain a blank.
        const std::vector<std::string> arguments{std::istream_iterator<std::string>(words), {}};
        // A new resolver for each case keeps the parameters of the one before from filling a gap.
        CarResolver resolver;
        resolver.CollectParameters(arguments);
        // Starts after the parameters have been collected, so the first line caught comes from
        // Validate.
        const CaughtLog log;
        EXPECT_EQ(resolver.Validate(), c.complaint.empty());
        const std::string first = log.lines.empty() ? "" : log.lines.front();
        // Compares only the end, which leaves room for a prefix in the log line. An empty
        // complaint matches any text, so for the cases that drive it is the result of Validate
        // that counts.
        EXPECT_TRUE(first.ends_with(c.complaint)) << first;
    }
}

}  // namespace
}  // namespace torvex::game
