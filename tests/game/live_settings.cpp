// Yearly sale windows, and the live settings that bring them.
#include "game/base/game.h"
#include "game/base/game_live_config_manager.h"
#include "game/data/api/sync.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

// Checks how yearly sale windows are moved to the current year, first on SalePeriods alone and
// then in a game booted against a scripted server. Day and Window turn plain dates into the
// DateTime and JSON that SalePeriods takes, and Describe reduces its answer to two dates. The
// LiveSettings tests start after a finished boot, let time run, and look at the live manager or at
// the requests sent.
DateTime Day(const std::string& text) { return *DateTime::ParseIso(text); }
std::string Window(const char* start, const char* end) {
    return Format(R"({{"Start":"{0}","End":"{1}"}})", start, end);
}
std::string Describe(const SalePeriod& period) {
    return period.Start.ToIso().substr(0, 10) + " " + period.End.ToIso().substr(0, 10);
}

TEST(SaleWindows, MoveIntoTheYearOrAreLeftOut) {
    // What an unusable list reads as: a period is still returned, so the tests may dereference it.
    constexpr const char* kNoSale = "0001-01-01 0001-01-01";
    struct Case {
        std::string windows;
        const char *now, *expected;
        bool isActive;
        const char* logged;
    };
    // A window is placed so that it is running or still ahead. On 2024-01-02 the winter window
    // must begin in 2023, or the running sale would be lost. February 29 becomes the 28th in 2023,
    // and a first start in 2030 isn't pulled forward. A null entry is skipped alone, but
    // unreadable JSON costs the whole list.
    const Case cases[] = {
        {Window("2020-12-20", "2021-01-05"), "2023-12-25", "2023-12-20 2024-01-05", true, nullptr},
        {Window("2020-12-20", "2021-01-05"), "2024-01-02", "2023-12-20 2024-01-05", true, nullptr},
        {Window("2020-02-20", "2020-02-29"), "2023-01-01", "2023-02-20 2023-02-28", false, nullptr},
        {Window("2030-03-01", "2030-03-10"), "2023-06-01", "2030-03-01 2030-03-10", false, nullptr},
        {Window("2020-03-01", "2021-02-28"), "2023-06-01", "2023-03-01 2024-02-28", true, nullptr},
        {Window("2020-03-01", "2021-03-01"), "2023-06-01", kNoSale, false, "same day one year apart"},
        {Window("2020-03-01", "2021-04-01"), "2023-06-01", kNoSale, false, "more than one year"},
        {Window("2020-03-01", "2022-01-02"), "2023-06-01", kNoSale, false, "two or more years"},
        {Window("2020-03-02", "2020-03-01"), "2023-06-01", kNoSale, false, "is after end date"},
        {"null," + Window("2020-07-01", "2020-07-02"), "2023-06-01", "2023-07-01 2023-07-02", false,
         "null sale period"},
        {Window("2020-07-01", "2020-07-02") + ",{", "2023-06-01", kNoSale, false, "reading the sale periods"},
        {"", "2023-06-01", kNoSale, false, nullptr},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.windows);
        // Stands before the periods, so that lines logged by their constructor count as well as
        // those of Update.
        const CaughtLog log;
        SalePeriods periods("[" + c.windows + "]", Day(c.now));
        periods.Update(Day(c.now));
        EXPECT_EQ(Describe(*periods.ActiveOrNextSalePeriod()), c.expected);
        EXPECT_EQ(periods.ActiveOrNextSalePeriod()->IsActive(Day(c.now)), c.isActive);
        const std::string logged = testing::PrintToString(CaughtLog::lines);
        EXPECT_TRUE(c.logged ? logged.find(c.logged) != logged.npos : CaughtLog::lines.empty()) << logged;
    }
}

TEST(SaleWindows, TakeTurns) {
    SalePeriods periods(
        "[" + Window("2020-03-01", "2020-03-10") + "," + Window("2020-11-20", "2020-12-01") + "]",
        Day("2023-06-01"));
    // One object goes through the steps in time order. March is over on 2023-06-01, so November is
    // next; once that ends, March comes again in the following year.
    const std::tuple<const char*, const char*, bool> steps[] = {
        {"2023-06-01", "2023-11-20 2023-12-01", false},
        {"2023-11-25", "2023-11-20 2023-12-01", true},
        {"2023-12-02", "2024-03-01 2024-03-10", false},
        {"2024-03-11", "2024-11-20 2024-12-01", false}};
    for (const auto& [now, expected, isActive] : steps) {
        periods.Update(Day(now));
        EXPECT_EQ(Describe(*periods.ActiveOrNextSalePeriod()), expected) << now;
        EXPECT_EQ(periods.ActiveOrNextSalePeriod()->IsActive(Day(now)), isActive) << now;
    }
}

class LiveSettings : public ScriptedServer {
protected:
    void SetUp() override {
        Game::StartBoot(BootModeType::DoServerLogin);
        ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
        // The result is dropped: the requests of the boot would otherwise turn up in the first
        // Paths() of a test.
        Paths();
    }
};

TEST_F(LiveSettings, TheGoldSaleFollowsTheServersClock) {
    const Ref<GameLiveConfigManager> live = Game::LiveConfigManager();
    EXPECT_EQ(Game::LiveConfigVars()->CostPerFuelInt(), 2);
    const auto moveTo = [&](DateTime time) {
        const RequestHandle request =
            Request(Api::DebugMoveClock, {(time - Game::ServerUtcDateTime()).TotalSeconds()}, kQuiet);
        ASSERT_TRUE(RunUntil([&] { return request.HasSucceeded(); }));
        Run(0.1);
    };
    // A token can be refreshed for a month, so the way to the next sale is taken in steps.
    const auto approach = [&](DateTime time) {
        // A failed request ends only moveTo, not the test, so without HasFailure this loop would
        // repeat it forever. A goal 60 days off takes two steps of 25 days and one to five seconds
        // before it.
        while ((time - Game::ServerUtcDateTime()).TotalSeconds() > 10 && !HasFailure())
            moveTo(std::min(time.AddSeconds(-5), Game::ServerUtcDateTime().AddSeconds(25 * 86'400)));
    };
    if (live->IsGoldOnSale()) approach(live->GoldSalePeriod()->End.AddSeconds(60));
    // A copy, since the manager's own period has moved on to the next sale by the last line.
    const SalePeriod sale = *live->GoldSalePeriod();
    approach(sale.Start);
    EXPECT_FALSE(live->IsGoldOnSale());
    Run(10);
    EXPECT_TRUE(live->IsGoldOnSale());
    approach(sale.End);
    EXPECT_TRUE(live->IsGoldOnSale());
    Run(10);
    EXPECT_FALSE(live->IsGoldOnSale());
    EXPECT_GT(live->GoldSalePeriod()->Start, sale.End);
}

TEST_F(LiveSettings, TheFirstPollComesAQuarterOfAnHourAfterTheSync) {
    const double start = Clock::RealTime();
    // Shortly before midnight the season pass asks, too.
    const auto hasPolled = [&] {
        return std::ranges::find(m_seen, "api/game/synclivedata", &Seen::path) != m_seen.end();
    };
    ASSERT_TRUE(RunUntil(hasPolled, 60'000));
    EXPECT_NEAR(Clock::RealTime() - start, 900, 2);
}

TEST_F(LiveSettings, AnEarlyPollKeepsItsMinimumInterval) {
    Script("api/game/synclivedata", 200,
           R"({"serverTime":"2030-01-01T00:00:00.000Z","configVars":{"CostPerFuel":" 7 "}})");
    Run(10);
    Game::LiveConfigManager()->SyncWhenAllowed();
    // Ten seconds and 18 make 28 without a request, and four more bring exactly one: the early
    // poll is put off, not dropped.
    Run(18);
    EXPECT_EQ(Paths(), "");
    Run(4);
    EXPECT_EQ(Paths(), "api/game/synclivedata");
    EXPECT_EQ(Game::LiveConfigVars()->CostPerFuelInt(), 7);
}

}  // namespace
}  // namespace torvex::game
