// A new player's way through the real screens, by touch alone.
#include "core/list.h"
#include "engine/object/scene.h"
#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "tools/scripted_player.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

class Career : public SampleGame {
protected:
    Ref<ScriptedPlayer> Play(int races, double secondsAtRandom = 0) {
        const Ref<ScriptedPlayer> player = ScriptedPlayer::Create();
        player->racesToDrive = races;
        player->secondsAtRandom = secondsAtRandom;
        Scenes::Load("Start");
        EXPECT_TRUE(RunUntil([&] { return player->IsDone(); }, 10'000'000));
        std::fputs(player->Report().c_str(), stdout);
        EXPECT_EQ(Join(player->Problems(), "\n"), "");
        return player;
    }
};

TEST_F(Career, LeadsFromTheFirstStartThroughTheTutorial) {
    const Ref<ScriptedPlayer> player = Play(std::getenv("TORVEX_CAREER") ? 30 : 8);
    for (const char* screen : {"FTUESteeringOverlay", "ShopScreen", "CarScreen", "WorldMapScreen",
                               "UpgradeScreen", "ResultScreen"})
        EXPECT_TRUE(player->ScreensSeen().contains(screen)) << screen;
    EXPECT_TRUE(Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction));
}

TEST_F(Career, GoesOnAfterTouchesAtRandom) {
    Random::Effects().Seed(1);
    Play(1, std::getenv("TORVEX_CAREER") ? 1800 : 600);
}

}  // namespace
}  // namespace torvex::game
