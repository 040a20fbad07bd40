// A new player's way through the real screens, by touch alone.
#include "core/list.h"
#include "engine/object/scene.h"
#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "tools/scripted_player.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

bool IsLong() { return std::getenv("TORVEX_CAREER") != nullptr; }  // "./test --career"

class Career : public SampleGame {
protected:
    Ref<ScriptedPlayer> BeginToPlay(int races) {
        const Ref<ScriptedPlayer> player = ScriptedPlayer::Create();
        player->racesToDrive = races;
        return player;
    }
    void PlayToTheEnd(const Ref<ScriptedPlayer>& player) {
        EXPECT_TRUE(RunUntil([&] { return player->IsDone(); }, 100'000'000));
        std::fputs(player->Report().c_str(), stdout);
        EXPECT_EQ(Join(player->Problems(), "\n"), "");
    }
};

TEST_F(Career, LeadsFromTheFirstStartThroughTheTutorial) {
    const Ref<ScriptedPlayer> player = BeginToPlay(IsLong() ? 60 : 8);
    Scenes::Load("Start");
    PlayToTheEnd(player);
    for (const char* screen : {"FTUESteeringOverlay", "ShopScreen", "CarScreen", "WorldMapScreen",
                               "UpgradeScreen", "ResultScreen"})
        EXPECT_TRUE(player->ScreensSeen().contains(screen)) << screen;
    EXPECT_TRUE(Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction));
}

TEST_F(Career, LeadsToTheStoreAndToAdverts) {
    Boot("mid");
    Show("CarScreen");
    const Ref<ScriptedPlayer> player = BeginToPlay(2);
    player->isPayer = true;
    PlayToTheEnd(player);
    EXPECT_EQ(player->Lacked(), "");
}

}  // namespace
}  // namespace torvex::game
