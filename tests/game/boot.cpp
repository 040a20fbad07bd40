#include <filesystem>

#include "engine/app/app.h"
#include "engine/object/life.h"
#include "engine/store/data_folder.h"
#include "game/main/game.h"
#include "platform/device/device.h"

namespace torvex::game {
namespace {

class Boot : public testing::Test {
protected:
    void SetUp() override {
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
    }
    void TearDown() override {
        EndGame();
        std::filesystem::remove_all(DataFolder());
        Device::SetNetworkReachable(std::nullopt);
    }
    static void EndGame() {
        Life::DestroyChildren(Life::KeptRoot());
        Life::EndFrame();
    }
    static bool RunUntil(const std::function<bool()>& isDone, int frames = 2000) {
        for (; frames > 0 && !isDone(); --frames) App::RunFrame();
        return isDone();
    }
};

TEST_F(Boot, ANewPlayerGetsHisState) {
    std::vector<std::string> told;
    const auto note = [&](const EventCode& code, const Value&) { told.push_back(code.ToString()); };
    const auto token = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(note));
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    EXPECT_EQ(Game::SyncResponse()->user->cash(), 3000);
    EXPECT_EQ(Game::SyncResponse()->ftueProgress.Count(), 13);
    ASSERT_GT(told.size(), 3u);
    EXPECT_EQ(told.front(), "GameEventCode.Network_SyncStarted");
    EXPECT_EQ(told.back(), "GameEventCode.Network_SyncSucceeded");

    const Guid player = Game::SyncResponse()->user->vantorId;
    EndGame();
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
    EXPECT_EQ(Game::SyncResponse()->user->vantorId, player);
}

TEST_F(Boot, WaitsForARetryWithoutANetwork) {
    Device::SetNetworkReachable(false);
    Game::StartBoot(BootModeType::DoServerLogin);
    ASSERT_TRUE(RunUntil([] { return Game::LoginFailed(); }));
    EXPECT_EQ(Game::BootStage(), BootStageType::Login);
    EXPECT_FALSE(
        Game::NetworkRequest<TimeSyncResponse>("api/user/timesync", nullptr, nullptr, nullptr, true));
    Device::SetNetworkReachable(std::nullopt);
    Game::RetryLogin();
    EXPECT_TRUE(RunUntil([] { return Game::BootStage() == BootStageType::Done; }));
}

}  // namespace
}  // namespace torvex::game
