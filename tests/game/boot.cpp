/*
 * Starts the game on a fresh device and checks what state the player has once the boot is done,
 * and what of it is there again at the next start. The tests call Game::StartBoot, run until the
 * stage is Done and read Game::SyncResponse or a manager; EndGame and a second StartBoot play the
 * next launch. The network's state is a setting shared by the whole process, so a test that cuts
 * it gives it back with nullopt before it needs a login again.
 */
#include <filesystem>

#include "core/events/game_event_codes.h"
#include "engine/app/app.h"
#include "engine/object/lifecycle.h"
#include "engine/store/data_folder.h"
#include "full_disk.h"
#include "game/base/game.h"
#include "game/base/request.h"
#include "game/data/api/sync.h"
#include "game/data/cars/car_data.h"
#include "game/player/ftue_manager.h"
#include "platform/device/device.h"
#include "platform/fresh_device.h"

namespace torvex::game {
namespace {

class Boot : public FreshDevice {};

TEST_F(Boot, ANewPlayerGetsHisState) {
    std::vector<std::string> told;
    // The handler writes into told by reference, so the list is declared before the token and
    // outlives it.
    const auto note = [&](const EventCode& code, const Value&) { told.push_back(code.ToString()); };
    const auto token = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(note));
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    EXPECT_EQ(Game::SyncResponse()->user->cash(), 3000);
    EXPECT_EQ(Game::SyncResponse()->ftueProgress.Count(), 13);
    // The state comes in one row of 39 events; six of them are codes of clubs and the season pass.
    const auto first = std::find(told.begin(), told.end(), "GameEventCode.Network_ReceivedLiveConfigData");
    // Counting starts at the first event of the row, and 39 less the six of clubs and season pass
    // leaves 33. If that event never came, the search would end at the list's end and the count
    // would be 0.
    EXPECT_EQ(
        std::count_if(first, told.end(),
                      [](const std::string& code) { return code.starts_with("GameEventCode.Network_"); }),
        33);
    EXPECT_EQ(told.back(), "GameEventCode.Network_SyncSucceeded");

    // The id is copied, because the response belongs to the game that is about to end. The second
    // login must recognise the player instead of making a new one.
    const Guid player = Game::SyncResponse()->user->vantorId;
    EndGame();
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    EXPECT_EQ(Game::SyncResponse()->user->vantorId, player);
}

TEST_F(Boot, KeepsTheStepsOfTheTutorial) {
    using Story = FTUEStory;
    using Step = FTUEStep;
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    const Ref<FTUEManager> tutorial = Game::FTUEManager();
    EXPECT_FALSE(tutorial->IsFTUEStepStarted(Story::MainFTUE, Step::BoostTutorial));
    // The step isn't current as soon as the call returns, hence the wait before it is completed.
    tutorial->StartFTUEStep(Story::MainFTUE, Step::BoostTutorial, true);
    ASSERT_TRUE(
        RunUntil([&] { return tutorial->IsCurrentlyInFTUEStep(Story::MainFTUE, Step::BoostTutorial); }));
    bool isDone = false;
    tutorial->CompleteFTUEStep(
        Story::MainFTUE, Step::BoostTutorial, [&] { isDone = true; }, true);
    ASSERT_TRUE(RunUntil([&] { return isDone; }));
    EXPECT_TRUE(tutorial->IsFTUEStepCompleted(Story::MainFTUE, Step::BoostTutorial));

    // Completing a step without a network counts at once for the running game, but the server
    // never hears of it.
    Device::SetNetworkReachable(false);
    tutorial->CompleteFTUEStep(Story::MainFTUE, Step::FixerIntroduction);
    EXPECT_TRUE(tutorial->IsFTUEStepCompleted(Story::MainFTUE, Step::FixerIntroduction)) << "only here";
    Device::SetNetworkReachable(std::nullopt);

    EndGame();
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    // The manager is asked for again, as the earlier one belonged to the game that has ended. The
    // first step was confirmed and is back; the second is gone, which shows that the steps come
    // from the server at each start.
    EXPECT_TRUE(Game::FTUEManager()->IsFTUEStepCompleted(Story::MainFTUE, Step::BoostTutorial));
    EXPECT_FALSE(Game::FTUEManager()->IsFTUEStepCompleted(Story::MainFTUE, Step::FixerIntroduction));
}

// Ladders run by the calendar: the same week has the same ones.
TEST_F(Boot, BringsTheLaddersOfTheWeek) {
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    const Shared<SyncResponse>& state = Game::SyncResponse();
    ASSERT_TRUE(state->ladderEvents.Exists());
    for (const Shared<LadderEvent>& ladder : state->ladderEvents) {
        SCOPED_TRACE(*ladder->name);
        EXPECT_TRUE(ladder->id.IsValid());
        EXPECT_LT(ladder->startDate, ladder->endDate);
        // One reward for each rung of the ladder.
        EXPECT_EQ(ladder->rewards.Count(), ladder->totalRungs);
        // Must stop the test if it fails, since the next lines read the rung.
        ASSERT_TRUE(ladder->currentRung);
        EXPECT_GT(ladder->currentRung->opponents.Count(), 0);
        EXPECT_TRUE(CarDatabase::DoesGUIDExist(ladder->currentRung->opponents.First()->carId));
    }
    EXPECT_EQ(state->rewardedAdCashConfig->gameConfig[1]->rewardAmount.Count(), 3);
    EXPECT_GT(state->dailyGiftConfig->consecutiveDays.Count(), 0);
    EXPECT_TRUE(state->dailyGift->nextGift);
}

TEST_F(Boot, WaitsForARetryWithoutANetwork) {
    Device::SetNetworkReachable(false);
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::LoginFailed(); }));
    // A failed login keeps the boot at its stage instead of going on without a player. The retry
    // then continues this same boot, with no second StartBoot.
    EXPECT_EQ(Game::BootStage(), BootStageType::Login);
    EXPECT_FALSE(Request(Api::TimeSync, kQuiet).WasSent());
    Device::SetNetworkReachable(std::nullopt);
    Game::RetryLogin();
    EXPECT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
}

// Else the next start would be another player's.
TEST_F(Boot, WhoMadeRoomOnAFullDiskIsKnownFromThenOn) {
    {
        const FullDisk disk;
        VantorCore::Get();
    }
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    const std::string device = VantorCore::DeviceIdentifier();
    EndGame();
    VantorCore::Get();
    EXPECT_EQ(VantorCore::DeviceIdentifier(), device);
}

TEST_F(Boot, BenchmarkOfAFirstStart) {
    // Runs only on demand, since it measures and expects nothing beyond reaching Done. The two
    // figures differ in kind: the first includes waiting on the game's clock, the second is what
    // the stopwatch saw.
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    const double start = Clock::RealTime();
    const Stopwatch watch;
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    std::printf("from the start to Done: %.2f s on the game's clock, %.0f ms of work\n",
                Clock::RealTime() - start, watch.Seconds() * 1000);
}

}  // namespace
}  // namespace torvex::game
