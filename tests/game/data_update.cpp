// Newer tables from the backend: when they are downloaded, when they count, and what a failure leaves behind.
#include "core/list.h"
#include "core/stored_json.h"
#include "engine/app/other_day.h"
#include "game/base/analytics.h"
#include "game/base/database_asset_manager.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"
#include "game/data/crates/loot_crate.h"
#include "game/data/data_source.h"
#include "platform/scripted_server.h"

namespace torvex::game {
namespace {

using Manager = DatabaseAssetManager;

// Runs the game against a backend in the same process. Publish and Kill change the backend's files
// and restart it, Script puts a prepared answer in place of its own for one path, and Boots or
// Updates then drive the game until it has reacted.
class DataUpdate : public ScriptedServer {
protected:
    ~DataUpdate() override {
        EndGame();
        // A static flag, which would otherwise tell the next test that an update is due.
        Manager::m_dataUpdateRequired = false;
        SetDataOverrides({});
    }

    // The backend starts again with a car table whose first car has this price. Gives the table's path.
    std::string Publish(int32_t cost, int copies = 1) {
        // Parsed afresh from the built-in text, so the new price doesn't touch the catalogue the
        // game is using.
        const auto cars =
            ParseStoredJson<CarDatabaseAsset>(*DatabaseAssetUtility::ReadResource("CarDatabase"));
        cars->AllCars[0]->Cost = cost;
        // The count is fixed before the loop because the list grows inside it: 100 cars with 5
        // copies get 400 more. One copy adds none.
        for (int i = 0, count = cars->AllCars.Count(); i < count * (copies - 1); ++i)
            cars->AllCars.Add(cars->AllCars[i]);
        const std::string text = ToStoredJson(*cars);
        ReplaceFile(DataFolder() + "/backend/published/CarDatabase.json", text);
        RestartBackend();
        // The path contains the hash of the text, so another price gives another path.
        return "tables/" + *ContentVersionOf(text, "")->carHash;
    }
    void Kill() {
        ReplaceFile(DataFolder() + "/backend/settings.json", R"({"killDynamicAssets":true})");
        RestartBackend();
    }
    void RestartBackend() {
        // The old backend must be gone before the new one opens the same folder; an assignment
        // alone would build the second while the first still lives.
        m_pipeline.reset();
        m_pipeline = std::make_unique<backend::Pipeline>(
            backend::Pipeline::Setup{DataFolder() + "/backend", TORVEX_SOURCE "/content/tables", true});
        m_pipeline->SetClock(OtherDay::SecondsAhead());
    }
    void StartGame() {
        EndGame();
        // Downloads() then lists the requests of this start alone.
        m_seen.clear();
        Game::StartBoot(BootModeType::DoServerLogin);
        CarDatabase::Count();  // in use before the update
    }
    bool Boots() {
        StartGame();
        return RunUntil([] { return Game::BootStage() == BootStageType::Done; });
    }
    bool Updates() {
        const RoutineHandle update = Game::StartDelegateCoroutine(Manager::RequestUpdatedData());
        RunUntil([&] { return !update.IsRunning(); });
        // Exactly one of the two flags must be set at the end, so an update that stops without a
        // verdict fails here.
        EXPECT_NE(Manager::DataUpdateSucceeded(), Manager::DataDownloadSaveFailed());
        return Manager::DataUpdateSucceeded();
    }
    std::vector<Seen> Downloads() const {
        return Filter(m_seen, [](const Seen& request) { return request.path.starts_with("tables/"); });
    }
    static int32_t Cost() { return CarDatabase::Get(0)->Cost; }
    static bool HasFile(const char* name) {
        return std::filesystem::exists(DataFolder() + "/databaseOverrides/" + name + ".json");
    }

    // Read at construction, before any test publishes a price.
    const int32_t m_builtInCost = Cost();
};

TEST_F(DataUpdate, TheFirstDownloadCountsFromTheNextStartAndLaterOnesAtOnce) {
    ASSERT_TRUE(Boots());
    EXPECT_TRUE(Downloads().empty());

    Publish(111);
    ASSERT_TRUE(Boots());
    EXPECT_TRUE(HasFile("CarDatabase") && HasFile("LootCratesDatabase"));
    // Both files are saved by now, but the running game keeps the table it started with.
    EXPECT_EQ(Cost(), m_builtInCost);
    // Tables are fetched without a login or a version header; joining the two values checks both
    // at once.
    for (const Seen& download : Downloads())
        EXPECT_EQ(download.Header("authorization") + download.Header("vantor-hash-version"), "");

    ASSERT_TRUE(Boots());
    EXPECT_EQ(Cost(), 111);
    EXPECT_TRUE(Downloads().empty());
    EXPECT_NE(Manager::GlobalHash(), Manager::kGlobalHash());
    for (const Seen& request : m_seen)
        if (request.path != "api/game/login_v2")  // that one is the platform layer's
            EXPECT_EQ(request.Header("vantor-hash-version"), Manager::GlobalHash()) << request.path;

    // From here on the game already runs on downloaded tables, so the next update is applied
    // without a restart.
    Publish(222);
    const RoutineHandle time = Game::StartDelegateCoroutine(Game::DoDataUpdateAndSync(false));
    RunUntil([&] { return !time.IsRunning(); });
    EXPECT_TRUE(Manager::DataUpdateRequired()) << "any response tells of it";
    EXPECT_TRUE(Updates());
    EXPECT_EQ(Cost(), 222);
    EXPECT_EQ(Downloads().size(), 1u) << "the crates haven't changed";
    // One table of two was fetched, which leaves the progress at a half.
    EXPECT_EQ(Manager::DataDownloadProgress(), 0.5f);
    EXPECT_FALSE(Manager::DataUpdateRequired());
}

TEST_F(DataUpdate, ABrokenConnectionGetsThreeAttemptsAndThenARetry) {
    const std::string path = Publish(111);
    // Three hang-ups use up the first round of attempts and open the dialog. The other two fail
    // the first attempts after the retry, so the third one gets the table.
    for (int i = 0; i < 5; ++i) Script(path, kHangUp);
    const Stopwatch watch;
    StartGame();
    ASSERT_TRUE(RunUntil([] { return VantorCore::OpenDialog() != nullptr; }));
    const std::vector<Seen> attempts = Downloads();
    ASSERT_EQ(attempts.size(), 3u);
    EXPECT_NEAR(attempts[1].time - attempts[0].time, 0.4, 0.2);
    EXPECT_NEAR(attempts[2].time - attempts[1].time, 1.2, 0.2);
    // The least the two waits may take together: 0.2 and 1.0 seconds, the lower ends of the ranges
    // above.
    EXPECT_GT(watch.Seconds(), 1.2) << "a headless run waits too";
    EXPECT_EQ(Game::BootStage(), BootStageType::DataUpdate);
    EXPECT_EQ(Cost(), m_builtInCost);

    VantorCore::AlertButtonClicked(std::string(VantorCore::OpenDialog()->trueLabel));
    EXPECT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }))
        << "its third attempt works";
    EXPECT_TRUE(HasFile("CarDatabase"));
}

TEST_F(DataUpdate, WhatIsNoTableIsNeverSaved) {
    ASSERT_TRUE(Boots());
    const std::string cars = Publish(111), held = Manager::GlobalHash();
    const std::string crates =
        "tables/" +
        *ContentVersionOf("", *DatabaseAssetUtility::ReadResource("LootCratesDatabase"))->lootCratesHash;
    struct Case {
        std::string path;
        int status;
        const char *body, *logged;
    };
    // The order matters: the crates come last because by then a good car table is downloaded and
    // saved first, and a car file would spoil the checks of the earlier cases.
    const Case cases[] = {
        {"api/game/asset/sync", 409, "{}", ""},
        {"api/game/asset/sync", 200, "[", ""},
        {cars, 200, "", ""},
        {cars, 200, R"({"AllCars":[{)", "The old table stays"},
        {cars, 200, R"({"AllCars":[]})", "the catalogue has no cars"},
        {crates, 200, "{}", "no list of crates"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.path + " " + c.body);
        CaughtLog::lines.clear();
        Script(c.path, c.status, c.body);
        EXPECT_FALSE(Updates());
        EXPECT_EQ(HasFile("CarDatabase"), c.path == crates);
        EXPECT_FALSE(HasFile("LootCratesDatabase"));
        // Even when the cars were saved, a failure with the crates leaves the old hash, so half an
        // update is never taken for a whole one.
        EXPECT_EQ(Manager::GlobalHash(), held);
        EXPECT_GT(LinesWith(c.logged), 0);
    }
}

TEST_F(DataUpdate, AnEmptyAddressSkipsItsTableAndNoVersionChangesNothing) {
    ASSERT_TRUE(Boots());
    // The answer names a hash for the cars but no address to fetch them from. The table is
    // skipped, yet the update succeeds and its global hash is taken over.
    Script(
        "api/game/asset/sync", 200,
        R"({"serverTime":"2030-01-01T00:00:00.000Z","currentContentVersion":{"globalHash":"new","carHash":"a"}})");
    EXPECT_TRUE(Updates());
    EXPECT_TRUE(Downloads().empty());
    EXPECT_EQ(Manager::GlobalHash(), "new");

    Manager::Init();
    // Without a content version there is nothing to compare, which counts as success and leaves
    // the hash as it was.
    Script("api/game/asset/sync", 200, R"({"serverTime":"2030-01-01T00:00:00.000Z"})");
    EXPECT_TRUE(Updates());
    EXPECT_EQ(Manager::GlobalHash(), "new");
}

TEST_F(DataUpdate, NobodyLoggedInIsAFailure) {
    // The game exists but never booted, so there is no login; the update must end as failed and
    // not wait for one.
    Game::Create();
    EXPECT_FALSE(Updates());
    Manager::Init();
}

TEST_F(DataUpdate, TheKillOrderGoesBackToTheBuiltInTables) {
    for (const bool isReachable : {true, false}) {
        SCOPED_TRACE(isReachable);
        // The first round leaves its kill order here. It has to go before Publish restarts the
        // backend, or the second round would start with overrides forbidden.
        std::filesystem::remove(DataFolder() + "/backend/settings.json");
        Publish(111);
        // The first start downloads the table and the second one uses it.
        ASSERT_TRUE(Boots() && Boots());
        ASSERT_EQ(Cost(), 111);

        Kill();
        // Any answer can carry the order, so a plain time request is enough to have the override
        // files deleted.
        const RequestHandle request = Request(Api::TimeSync, kQuiet);
        RunUntil([&] { return !request.IsWaiting(); });
        EXPECT_FALSE(HasFile("CarDatabase") || HasFile("LootCratesDatabase"));
        // With the sync refused the update fails, but the game must still return to its built-in
        // cars, as that needs nothing from the backend.
        if (!isReachable) Script("api/game/asset/sync", 409);
        EXPECT_EQ(Updates(), isReachable);
        EXPECT_EQ(Cost(), m_builtInCost);

        const RequestHandle later = Request(Api::TimeSync, kQuiet);
        RunUntil([&] { return !later.IsWaiting(); });
        // After a failure the update stays due, so that it can be tried again.
        EXPECT_EQ(Manager::DataUpdateRequired(), !isReachable) << "it is told once";
        EXPECT_EQ(Cost(), m_builtInCost);
    }
}

using DataUpdateBenchmark = DataUpdate;

TEST_F(DataUpdateBenchmark, ALargeTable) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    Publish(111);
    // Two starts, since a first download wouldn't be applied while the game runs and the cost of
    // swapping tables would go unmeasured.
    ASSERT_TRUE(Boots() && Boots());
    Publish(222, 5);
    const RoutineHandle update = Game::StartDelegateCoroutine(Manager::RequestUpdatedData());
    double longest = 0;
    // AfterFrame runs in the loop's step, outside the stopwatch's life, so its work doesn't count
    // towards the longest frame.
    for (; update.IsRunning(); AfterFrame()) {
        const Stopwatch frame;
        App::RunFrame();
        longest = std::max(longest, frame.Seconds());
    }
    EXPECT_EQ(Cost(), 222);
    std::printf(
        "longest frame while %.1f MB of cars arrive %6.1f ms, waiting for real time included   (aim: under "
        "50 ms)\n",
        static_cast<double>(ToStoredJson(*CarDatabase::Asset()).size()) / 1e6, longest * 1e3);
}

}  // namespace
}  // namespace torvex::game
