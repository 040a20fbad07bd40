// From the finish to the next scene. Each kind of race has its own way there.
#include "core/letter_case.h"
#include "engine/uikit/localisation/keys.h"
#include "engine/uikit/screens/names.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/cars/car_controller.h"
#include "game/live_events/live_events_manager.h"
#include "game/popups/ftue_step_data.h"
#include "game/popups/message_popup_data.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {

using Key = LocalisationKeys;

void RaceController::PerformRaceEndedSceneChange() {
    using Kinds = RaceEventTypeExtensions;
    if (!g_payload) return;
    const RaceEventType kind = g_payload->RaceEventType();
    if (!g_payload->NetworkRaceToken.IsValid()) {
        Start("End race", DelayedEndRaceWithoutToken());
        return;
    }

    if (const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(kind)) {
        if (EndsWithoutReport(*manager)) return;
        const bool isShort = Kinds::IsLiveLadderEvent(kind);
        const float delay = isShort                     ? kDelayedEndRaceWithTokenDelay
                            : Kinds::IsSmashEvent(kind) ? kDelayedEndSmashRaceWithTokenDelay
                                                        : kDelayedEndPvGRaceWithTokenDelay;
        Start("End race", ReportToEvent(manager, delay));
    } else {
        Start("End race", DelayedEndRace());
    }
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
}

// True when the event is over or gone, and nobody takes the result any more; the way to the hub has then begun. Ladders
// and smash runs take results after their event's end, too.
bool RaceController::EndsWithoutReport(const IRaceEventManager& manager) {
    const RaceEventType kind = g_payload->RaceEventType();
    if (!RaceEventTypeExtensions::IsSingleOpponentRace(kind)) return false;
    const Shared<EventBase> event = manager.GetEventBaseForTierEvent(g_payload->TierEvent());
    if (event && Game::ServerUtcDateTime() <= event->endDate) return false;
    const Key tooLate = kind == RaceEventType::Milestone
                            ? Key::MILESTONE_RACE_END_AFTER_EVENT_END_POPUP_MESSAGE
                            : Key::PVG_RACE_END_AFTER_EVENT_END_POPUP_MESSAGE;
    Start("End race",
          DelayedEndRaceAfterEventFinish(tooLate, event ? ToUpper(event->name.value_or("")) : ""));
    return true;
}

Routine RaceController::ReportToEvent(Ref<IRaceEventManager> manager, float delay) {
    manager->ResetNetworkResponseBools();
    co_await Seconds(delay);
    if (PlayerCar->IsRecordingGhost) PlayerCar->CreateGhost();
    manager->NetworkRaceEnd(*this, g_payload);
}

void RaceController::PerformRaceExitSceneChange() { SplashScreenData::GoToHub(); }

// The result screen waits for the answer and leads on.
Routine RaceController::DelayedEndRace() {
    ReceivedNetworkResponse = WaitingForNetworkResponse = false;
    co_await Seconds(kDelayedEndRaceWithTokenDelay);
    NetworkRaceEnd();
}

// After the first race of all, somebody calls; he goes on when the step is done.
Routine RaceController::DelayedEndRaceWithoutToken() {
    if (IsTutorialOpen() && !IsPlayerAway() && CanShow(OverlayNames::FTUEDialoguePhoneOverlay)) {
        EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
        const std::vector lines{Key::FTUE_PHONE_DIALOGUE_1, Key::FTUE_PHONE_DIALOGUE_2,
                                Key::FTUE_PHONE_DIALOGUE_3, Key::FTUE_PHONE_DIALOGUE_4};
        Navigation::OpenOverlay(
            OverlayNames::FTUEDialoguePhoneOverlay,
            Make<FTUEPhoneStepData>(FTUEStory::MainFTUE, FTUEStep::FixerIntroduction, lines));
        co_await Until([this] { return !IsTutorialOpen(); });
    } else {
        co_await Seconds(kDelayedEndRaceWithoutTokenDelay);
    }
    BroadcastRaceEndAnalytics();
    PerformRaceExitSceneChange();
}

// Nobody counts a race of an event that is over.
Routine RaceController::DelayedEndRaceAfterEventFinish(Key message, std::string eventName) {
    if (!eventName.empty()) EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
    co_await Seconds(kDelayedEndRaceWithoutTokenDelay);
    if (!eventName.empty() && CanShow(PopupNames::MessagePopup)) {
        const auto isDismissed = std::make_shared<bool>(false);
        const auto data = Make<MessagePopupData>(LocaliseFormat(message, eventName), Key::BUTTON_OK,
                                                 [isDismissed] { *isDismissed = true; });
        EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::MessagePopup, data});
        while (!*isDismissed) co_await NextFrame();
    }
    BroadcastRaceEndAnalytics();
    AudioManager::StopSfx(RaceWon ? SFX::Music::WinSting : SFX::Music::LoseSting);
    PerformRaceExitSceneChange();
}

}  // namespace torvex::game
