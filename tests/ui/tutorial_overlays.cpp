// The tutorial's overlays for a new player.
#include "core/events/game_event_codes.h"
#include "game/audio/audio_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/ftue_step_data.h"
#include "ui/sample_game.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Each test boots the "new" profile, opens an overlay with a payload, and checks what the overlay
// does to the pause, the sound and the record of completed steps.
class TutorialOverlays : public SampleGame {
protected:
    void SetUp() override {
        SampleGame::SetUp();
        Boot("new");
    }
    static bool IsOpen(OverlayNames name) { return ScreenManager::Get()->IsOverlayOpen(name); }
    static bool HasCompleted(FTUEStep step) {
        return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, step);
    }
    // A step for the HUD overlay, where place picks the control it points at: 0 shows Boost, and
    // 99 belongs to none. With the default None it has no completion to wait for.
    static Shared<FTUEStepData> Step(int32_t place, FTUEStep step = FTUEStep::None) {
        const auto data =
            Make<FTUEStepData>(place, 0.0f, std::vector<FTUEStepMessageData>{Key::FTUE_BOOST_MESSAGE});
        data->m_story = FTUEStory::MainFTUE;
        data->m_step = step;
        // Both are set so that tests can see the freeze and, more importantly, its release.
        data->m_freezeTime = data->m_pauseRaceAudio = true;
        return data;
    }
    void Open(OverlayNames name, const Value& payload) {
        Navigation::OpenOverlay(name, payload);
        // Lets the overlay finish opening, so that taps and checks find it in place.
        Run(1);
    }
    void EnterMenus() { Await(m_preview->Prepare({.name = ScreenNames::EmptyScreen})); }
};

TEST_F(TutorialOverlays, TheSteeringLessonHoldsTheGameUntilATap) {
    EnterMenus();
    // A bare 7 where the story and its step belong.
    Open(OverlayNames::FTUESteeringOverlay, List<Value>{7});
    EXPECT_FALSE(Game::IsGamePaused()) << "a wrong payload pauses nothing";
    Tap("FTUESteeringOverlay/Tap");
    // The payload names the step that the tap will record as completed, which is checked at the
    // end.
    Open(OverlayNames::FTUESteeringOverlay, List<Value>{FTUEStory::MainFTUE, FTUEStep::SteeringTutorial});
    EXPECT_TRUE(Game::IsGamePaused());
    Tap("FTUESteeringOverlay/Tap");
    EXPECT_FALSE(Game::IsGamePaused());
    EXPECT_TRUE(HasCompleted(FTUEStep::SteeringTutorial));
}

TEST_F(TutorialOverlays, APointingStepGoesOnWithItsOwnCompletionOnly) {
    EnterMenus();
    // The step at place 99 comes first, so the overlay has to skip it to reach Boost.
    Open(OverlayNames::FTUEHudOverlay,
         List<Shared<FTUEStepData>>{Step(99), Step(0, FTUEStep::BoostTutorial)});
    EXPECT_TRUE(IsShown("FTUEHudOverlay/Boost")) << "the unknown place is passed over";
    // The same story but another step: the overlay must compare the step as well, or any
    // completion would close it.
    EventRouter::Route(GameEventCode::FTUE_StepCompleted,
                       List<Value>{FTUEStory::MainFTUE, FTUEStep::SteeringTutorial});
    EXPECT_TRUE(IsOpen(OverlayNames::FTUEHudOverlay));
    // The last step is done now, so the overlay has to close and lift its pause at once; no frame
    // runs before the checks.
    EventRouter::Route(GameEventCode::FTUE_StepCompleted,
                       List<Value>{FTUEStory::MainFTUE, FTUEStep::BoostTutorial});
    EXPECT_FALSE(IsOpen(OverlayNames::FTUEHudOverlay));
    EXPECT_FALSE(Game::IsGamePaused());
}

TEST_F(TutorialOverlays, AChangeOfSceneUnfreezesTheGameAndItsSound) {
    EnterMenus();
    Open(OverlayNames::FTUEHudOverlay, List<Shared<FTUEStepData>>{Step(0)});
    ASSERT_TRUE(Game::IsGamePaused());
    // The overlay is torn down without its step being completed. It has to give back the pause and
    // the sound on this path too, or the next scene would start frozen and silent.
    EventRouter::Route(VantorUIEventCode::DestroyAllOverlays);
    Run(0.1);
    EXPECT_FALSE(Game::IsGamePaused());
    EXPECT_FALSE(AudioManager::RacePaused);
}

TEST_F(TutorialOverlays, ThePhoneSaysItsLinesBeforeItCanBeClosed) {
    EnterMenus();
    // Two lines for an overlay that has room for a third.
    Open(OverlayNames::FTUEDialoguePhoneOverlay,
         Make<FTUEPhoneStepData>(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction,
                                 std::vector{Key::FTUE_PHONE_DIALOGUE_1, Key::FTUE_PHONE_DIALOGUE_2}));
    Tap("FTUEDialoguePhoneOverlay/Answer");
    // Right after the answer the lines are still to come, so the player can't skip them.
    EXPECT_FALSE(IsShown("FTUEDialoguePhoneOverlay/Close"));
    // Long enough for both lines to appear, and with them the way to close.
    Run(2);
    EXPECT_EQ(TextAt("FTUEDialoguePhoneOverlay/Second"), Localise(Key::FTUE_PHONE_DIALOGUE_2));
    // The unused third place stays hidden and doesn't show an empty bubble.
    EXPECT_FALSE(IsShown("FTUEDialoguePhoneOverlay/Third"));
    Tap("FTUEDialoguePhoneOverlay/Close");
    EXPECT_TRUE(HasCompleted(FTUEStep::FixerIntroduction));
}

TEST_F(TutorialOverlays, ATalkEndsWithTheTapOnItsLastLine) {
    ASSERT_TRUE(Show("FTUEDialogueTracksAndLapsOverlay"));
    // Three lines take three taps. The check before each tap fails if the talk ends early, and the
    // one after the loop fails if it needs a fourth.
    for (int line = 0; line < 3; ++line) {
        EXPECT_TRUE(IsOpen(OverlayNames::FTUEDialogueTracksAndLapsOverlay));
        Tap("FTUEDialogueTracksAndLapsOverlay/Meeting/Tap");
    }
    EXPECT_FALSE(IsOpen(OverlayNames::FTUEDialogueTracksAndLapsOverlay));
}

}  // namespace
}  // namespace torvex::game
