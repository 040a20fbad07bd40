// A new player's way through the real screens, by touch alone.
#include "core/list.h"
#include "engine/object/scene.h"
#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"
#include "tools/scripted_player.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

// "./test --career" and CI go on until the last boss of every class is beaten.
bool IsWholeCareer() { return std::getenv("TORVEX_CAREER") != nullptr; }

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
    constexpr int kFewRaces = 8, kMostRaces = 900;
    const Ref<ScriptedPlayer> player = BeginToPlay(IsWholeCareer() ? kMostRaces : kFewRaces);
    Scenes::Load("Start");
    PlayToTheEnd(player);
    for (const char* screen : {"FTUESteeringOverlay", "ShopScreen", "CarScreen", "WorldMapScreen",
                               "UpgradeScreen", "ResultScreen"})
        EXPECT_TRUE(player->ScreensSeen().contains(screen)) << screen;
    EXPECT_TRUE(Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction));
    if (!IsWholeCareer()) return;
    EXPECT_EQ(Join(ScriptedPlayer::BossesLeft(), ", "), "");
    EXPECT_EQ(player->Lacked(), "");
}

// He looks no further ahead than the game's own texts, pointers and glowing buttons do.
TEST_F(Career, IsWonByWhoeverTakesTheGamesAdvice) {
    if (!IsWholeCareer()) GTEST_SKIP() << "it takes a minute; ./test --career";
    // Four lead to the next race. A boss's words, a new level, the pass's prizes and half a tank may come together.
    // The second tier may have to wait for an off-road car.
    constexpr int kRaces = 36, kMostTouches = 10, kMostUnasked = 6;
    const Ref<ScriptedPlayer> player = BeginToPlay(kRaces);
    player->isAdvised = true;
    Scenes::Load("Start");
    PlayToTheEnd(player);
    EXPECT_TRUE(Game::UserTierManager()->IsUserTierUnlocked(CarClass::Road, 2));
    EXPECT_TRUE(Game::UserCarManager()->HasUserCarInTier(CarClass::Road, 2));

    // The lessons before it show how everything is done.
    const auto& ways = player->Ways();
    const auto firstBoss = std::ranges::find(ways, "Road D Boss 1", &ScriptedPlayer::Way::from);
    ASSERT_NE(firstBoss, ways.end());
    EXPECT_LE(firstBoss->unasked, kMostUnasked);
    for (const ScriptedPlayer::Way& way : ways)
        EXPECT_LE(way.touches.size(), kMostTouches)
            << "after " << way.from << ": " << Join(way.touches, ", ");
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
