// From the finish to the next scene. Each kind of race has its own way there.
#include "engine/uikit/localisation/keys.h"
#include "engine/uikit/screens/names.h"
#include "game/audio/audio_manager.h"
#include "game/main/main.h"
#include "game/race/race_controller.h"

namespace torvex::game {

void RaceController::PerformRaceEndedSceneChange() {
    if (!g_payload) return;
    if (!g_payload->NetworkRaceToken.IsValid()) {
        Start("End race", DelayedEndRaceWithoutToken());
    } else if (RaceEventTypeExtensions::IsLiveEvent(g_payload->RaceEventType())) {
        Start("End race",
              DelayedEndRaceAfterEventFinish());  // no live event is known that could take the result
    } else {
        Start("End race", DelayedEndRace());
        EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
    }
}

void RaceController::PerformRaceExitSceneChange() { Main::GoToHub(); }

// The result screen waits for the answer and leads on.
Routine RaceController::DelayedEndRace() {
    ReceivedNetworkResponse = WaitingForNetworkResponse = false;
    co_await Seconds(kDelayedEndRaceWithTokenDelay);
    AudioManager::StartMusic();
    NetworkRaceEnd();
}

// After the first race of all, somebody calls; he goes on when the step is done.
Routine RaceController::DelayedEndRaceWithoutToken() {
    using Key = LocalisationKeys;
    if (IsTutorialOpen() && !IsPlayerAway() && CanShow(OverlayNames::FTUEDialoguePhoneOverlay)) {
        EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
        EventRouter::Route(
            VantorUIEventCode::OpenOverlay,
            List<Value>{OverlayNames::FTUEDialoguePhoneOverlay,
                        List<Value>{FTUEStory::MainFTUE, FTUEStep::FixerIntroduction,
                                    List<Key>{Key::FTUE_PHONE_DIALOGUE_1, Key::FTUE_PHONE_DIALOGUE_2,
                                              Key::FTUE_PHONE_DIALOGUE_3, Key::FTUE_PHONE_DIALOGUE_4}}});
        co_await Until([this] { return !IsTutorialOpen(); });
    } else {
        co_await Seconds(kDelayedEndRaceWithoutTokenDelay);
    }
    PerformRaceExitSceneChange();
}

// Nobody counts a race of an event that is over.
Routine RaceController::DelayedEndRaceAfterEventFinish() {
    co_await Seconds(kDelayedEndRaceWithoutTokenDelay);
    PerformRaceExitSceneChange();
}

}  // namespace torvex::game
