// A player who touches, drags and presses "back" at random breaks nothing, and finds back to the hub.
#include "core/list.h"
#include "engine/object/scene.h"
#include "engine/uikit/screens/navigation.h"
#include "tools/scripted_player.h"
#include "ui/sample_game.h"
#include "usual_day.h"

namespace torvex::game {
namespace {

// Each test picks a place to start, either a booted sample game or the "Start" scene. Play then
// hands the game to the scripted player and turns the problems he noted into one failure.
class TouchesAtRandom : public SampleGame {
protected:
    void PlayAs(const std::string& sample) {
        Boot(sample);
        Show("CarScreen");
        Play();
    }
    // "./test --career" takes half an hour of the game's time; TORVEX_SEED names another game than the usual one.
    void Play() {
        // Without TORVEX_SEED the seed is 1, so a plain run repeats its random numbers. Text that
        // is no number becomes 0 through atoi.
        const char* seed = std::getenv("TORVEX_SEED");
        Random::Effects().Seed(seed ? static_cast<uint64_t>(std::atoi(seed)) : 1);
        const Ref<ScriptedPlayer> player = ScriptedPlayer::Create();
        player->secondsAtRandom = std::getenv("TORVEX_CAREER") ? 1800 : 150;
        EXPECT_TRUE(RunUntil([&] { return player->IsDone(); }, 100'000'000));
        if (player->Problems().empty()) return;
        ADD_FAILURE() << Join(player->Problems(), "\n");
        for (const std::string& line : CaughtLog::lines)
            if (line.find("The player") != line.npos) std::puts(line.c_str());
    }
};

TEST_F(TouchesAtRandom, LeadThroughTheTutorial) {
    Scenes::Load("Start");
    Play();
}
TEST_F(TouchesAtRandom, LeadBackToTheHubForANewcomer) { PlayAs("early"); }
TEST_F(TouchesAtRandom, LeadBackToTheHubForTheMidPlayer) { PlayAs("mid"); }
TEST_F(TouchesAtRandom, LeadBackToTheHubForTheVeteran) { PlayAs("veteran"); }

TEST_F(SampleGame, TheWayBackEndsInTheHub) {
    using enum ScreenNames;
    struct Case {
        const char* name;
        std::vector<ScreenNames> way;
    };
    const Case cases[] = {
        {"two screens that were opened from each other",
         {OptionsScreen, PrivacySettingsScreen, OptionsScreen}},
        {"again", {OptionsScreen, PrivacySettingsScreen, OptionsScreen, PrivacySettingsScreen}},
        {"a screen behind an empty one", {EmptyScreen, PrivacySettingsScreen}},
    };
    const UsualDay day;  // no sale is announced in the hub
    Boot("mid");
    Show("CarScreen");
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        for (const ScreenNames screen : c.way) {
            Navigation::GoToScreen(screen);
            // The next screen is asked for only once this one stands, so the history holds the
            // screens in the order of the way.
            ASSERT_TRUE(RunUntil([&] { return ScreenManager::Get()->IsCurrentScreen(screen); }));
            Run(1);
        }
        const auto isHome = [] { return ScreenManager::Get()->IsCurrentScreen(CarScreen); };
        // A way of three screens allows three presses at most, and the loop stops early on the
        // hub, so no press is spent there. All cases share one game: the next way starts where
        // these presses ended.
        for (size_t press = 0; press < c.way.size() && !isHome(); ++press) PressBack();
        EXPECT_TRUE(isHome());
    }
}

}  // namespace
}  // namespace torvex::game
