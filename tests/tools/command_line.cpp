// Tools end by themselves, and a script learns from their exit code whether they did their work.
#include <filesystem>

#include "core/files.h"
#include "engine/app/clock.h"
#include "game/data/cars/car_data.h"

namespace torvex {
namespace {

namespace fs = std::filesystem;

// Starts the built game as a process of its own and checks its exit code and what it printed. A
// test has a random folder, for which '@' stands in the arguments; SetUp makes it and TearDown
// deletes it with all that the runs wrote. Run leaves the output in m_log, where the next run
// replaces it.
class CommandLine : public testing::Test {
protected:
    void SetUp() override { fs::create_directories(m_folder); }
    void TearDown() override { fs::remove_all(m_folder); }

    // The exit code; 124 for a run that doesn't end.
    int Run(std::string arguments) {
        // The search begins anew after each replacement, so it ends only if the folder's own path
        // holds no '@'.
        for (size_t at; (at = arguments.find('@')) != arguments.npos;) arguments.replace(at, 1, m_folder);
        // The log is opened before stderr is pointed at the same place; the other way round,
        // errors would miss it. The shell reads this line, so an argument with a space needs
        // quotes, as 'All Tests' has.
        const std::string command = "timeout 100 " TORVEX_BUILD "/torvex-racing --headless " + arguments +
                                    " >" + m_folder + "/log 2>&1";
        const int status = std::system(command.c_str());
        m_log = ReadFile(m_folder + "/log").value_or("");
        // The status from std::system also tells how the process ended; the macro takes the exit
        // code out of it.
        return WEXITSTATUS(status);
    }

    const std::string m_folder = fs::temp_directory_path() / ("torvex-" + Guid::Random().ToString());
    std::string m_log;
};

TEST_F(CommandLine, ToolsEndAndTellWhatIsWrong) {
    // The row is complete but for a car that doesn't exist, so the run gets as far as looking for
    // the car.
    const std::string trials =
        "racename,modelname,upgrades,opponentupgrademin,opponentupgrademax,opponentgridspacing,seed,"
        "reactiontime,"
        "tolerance,boosts,opponents,place,laps\n"
        "Road D Easy Money Easy 1,Nobody_1_Star,0,0,0,5,1,0.3,12,TRUE,,1,1\n";
    ASSERT_TRUE(ReplaceFile(m_folder + "/trials.csv", trials));
    const std::string times =
        "trackprefab,modelname,stock,half,full\nTier1_1_CliffBeach,Halden_Coupe_1_Star,1,2,3\n";
    ASSERT_TRUE(ReplaceFile(m_folder + "/LapTimes.csv", times));
    // A folder takes the place of the results file, so writing fails whatever rights the user has.
    fs::create_directories(m_folder + "/full/TestResults.json");
    struct Case {
        const char* arguments;
        int code;
        const char* says;
    };
    // The cases share @/save, so a later run finds what an earlier one stored there. A name close
    // to a real one is answered with a proposal, as Halden_Cupe with Halden_Coupe; Nobody is close
    // to none.
    const Case cases[] = {
        {"--help", 0, "--data FOLDER"},
        {"--data", 1, "--data lacks its value: --data FOLDER"},
        {"--data @/save --content @/nowhere", 1, "/nowhere is missing"},
        {"--data @/save --scene Gallery --page Language --for 1", 0,
         ""},  // an open page stops the game's time
        {"--data @/save --scene RaceTrials", 1, "--trials names no file"},
        {"--data @/save --scene RaceTrials --trials @/trials.csv", 1, "no car is called Nobody_1_Star"},
        {"--data @/save --scene LapTimes --into @ --only Nobody", 1, "no track or car is called like Nobody"},
        {"--data @/save --scene GhostDrives --into @ --only Nobody", 1,
         "No event's track is called like Nobody"},
        {"--data @/save --scene TestDrive --car Halden_Cupe", 1,
         "no car is called Halden_Cupe; Halden_Coupe?"},
        {"--data @/save --scene Showroom --car Nobody", 1, "no car is called Nobody"},
        {"--data @/save --scene TestDrive --car Halden_Coupe --for 1", 0, ""},
        {"--screens @ --only Shpo", 1, "there is no screen whose name holds Shpo"},
        {"--screens @ --screen ShopScreen", 1, "--screens takes --only"},
        {"--screens @ --at 3", 1, "--at does nothing"},
        {"--screen OutOfFuelPopu", 1, "OutOfFuelPopup?"},
        {"--screen ShopCarsSelectOverlay", 1, "ShopCarsSelectOverlay shows nothing on its own"},
        {"--screen OutOfFuelPopup", 0, ""},
        {"--screen HUD --player new", 1, "the player has no car for a race"},
        {"--screen EmptyScreen.offers", 0, ""},  // over the screen, not in it
        {"--data @/save --scene TestRunner --suite 'All Tests'", 0,
         "Total tests: 5 -- Passed: 5 -- Failed: 0"},
        {"--data @/full --scene TestRunner --suite Ads", 1, "TestResults.json"},  // it can't be written
        {"--data @/save --scene TestRunner --suite Nobody", 1, "there is no suite"},
        {"--data @/save --scene TrackSheet --sheet @/sheet.png --only CliffBeach", 1,
         ""},  // it needs a window
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.arguments);
        // The message is put together after a failed comparison, when m_log already holds this
        // run's output.
        EXPECT_EQ(Run(c.arguments), c.code) << m_log;
        EXPECT_NE(m_log.find(c.says), m_log.npos) << m_log;
    }
    // One case sent LapTimes into this folder with a name that fits nothing; the table that lay
    // there must have survived it.
    EXPECT_EQ(ReadFile(m_folder + "/LapTimes.csv"), times);
}

TEST_F(CommandLine, CarResolverBenchmark) {
    // Setting the variable is enough, whatever its value, as getenv gives null only for one that
    // isn't set.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    // The command wants the car's id, so the model is looked up here, before the clock starts.
    const std::string car = game::CarDatabase::GetByModel("Halden_Coupe_1_Star")->Guid.ToString();
    const Stopwatch whole;
    EXPECT_EQ(Run("--data @/save --scene CarResolver -scene BeachCoast_Day -track Tier1_1_CliffBeach "
                  "-time_scale 10 -car_id " +
                  car),
              0)
        << m_log;
    // The time is printed and not checked against the aim; a run beyond the 100 s of the timeout
    // fails above.
    std::printf("two races of one car by command, with the start %.1f s   (aim: 20 s)\n", whole.Seconds());
}

}  // namespace
}  // namespace torvex
