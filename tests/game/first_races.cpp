// A new player's way: from nothing to his first result, and on to the next race.
#include <filesystem>

#include "engine/app/app.h"
#include "engine/object/life.h"
#include "engine/object/scene.h"
#include "engine/store/data_folder.h"
#include "game/cars/car_controller.h"
#include "game/main/game.h"
#include "game/race/race_controller.h"

namespace torvex::game {
namespace {

class FirstRaces : public testing::Test {
protected:
    void SetUp() override {
        SetDataFolder(
            (std::filesystem::temp_directory_path() / ("torvex-" + Guid::Random().ToString())).string());
    }
    void TearDown() override {
        Life::DestroyChildren(Life::SceneRoot());
        Life::DestroyChildren(Life::KeptRoot());
        Life::EndFrame();
        std::filesystem::remove_all(DataFolder());
    }
    static bool RunUntil(const std::function<bool()>& isDone, int frames = 6000) {
        for (; frames > 0 && !isDone(); --frames) App::RunFrame();
        return isDone();
    }
    static std::string RaceOnTrack() {
        const auto race = RaceController::Get();
        return race && race->RaceEvent ? race->RaceEvent->Name : "";
    }
};

TEST_F(FirstRaces, LeadFromOneToTheNext) {
    Scenes::Load("Start");
    ASSERT_TRUE(RunUntil([] { return RaceOnTrack() == "Road D Easy Money Easy 1"; }));
    EXPECT_EQ(RaceController::Get()->OpponentCars.size(), 7u);
    ASSERT_TRUE(RunUntil([] { return RaceController::Get()->RacePlayerFinishPosition > 0; }));
    ASSERT_TRUE(RaceController::Get()->RaceWon);

    bool isRewarded = false;
    const auto note = [&](const EventCode& code, const Value&) {
        isRewarded |= code.ToString() == "GameEventCode.RaceEnd_ReceivedRewardsBreakdown";
    };
    const auto token = EventRouter::Global().Subscribe<GameEventCode>(EventHandler(note));
    const JsonObject seconds{{"seconds", static_cast<double>(RaceController::Get()->RaceDuration)}};
    Game::NetworkRequest<TimeSyncResponse>("debug/backend/clock", seconds, nullptr, nullptr, true);
    ASSERT_TRUE(RunUntil([&] { return isRewarded; }));
    RaceController::Get()->PerformRaceExitSceneChange();  // "Next"
    EXPECT_TRUE(RunUntil([] { return RaceOnTrack() == "Road D Easy Money Easy 2"; }));
}

}  // namespace
}  // namespace torvex::game
