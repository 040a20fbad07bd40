// From the finish to the next scene. Each kind of race has its own way there.
#include "core/events/game_event_codes.h"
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

namespace {

using Key = LocalisationKeys;

// The event is over or gone, and nobody takes the result any more. Ladders and smash runs take results after their
// event's end, too.
bool IsTooLate(RaceEventType kind, const Shared<EventBase>& event) {
    return RaceEventTypeExtensions::IsSingleOpponentRace(kind) &&
           !(event && Game::ServerUtcDateTime() <= event->endDate);
}

float SecondsToReport(RaceEventType kind) {
    if (RaceEventTypeExtensions::IsSmashEvent(kind))
        return RaceController::kDelayedEndSmashRaceWithTokenDelay;
    return RaceEventTypeExtensions::IsSingleOpponentRace(kind)
               ? RaceController::kDelayedEndPvGRaceWithTokenDelay
               : RaceController::kDelayedEndRaceWithTokenDelay;
}

}  // namespace

void RaceController::PerformRaceEndedSceneChange() {
    const Shared<game::RaceEventPayload>& payload = RaceEventPayload();
    if (!payload) return;
    const RaceEventType kind = payload->RaceEventType();
    if (!payload->NetworkRaceToken.IsValid()) {
        Start("End race", DelayedEndRaceWithoutToken());
        return;
    }

    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(kind);
    if (manager) {
        const Shared<EventBase> event = manager->GetEventBaseForTierEvent(payload->TierEvent());
        if (IsTooLate(kind, event)) {
            const Key message = kind == RaceEventType::Milestone
                                    ? Key::MILESTONE_RACE_END_AFTER_EVENT_END_POPUP_MESSAGE
                                    : Key::PVG_RACE_END_AFTER_EVENT_END_POPUP_MESSAGE;
            const std::string name = event ? event->name.value_or("") : "";
            Start("End race", DelayedEndRaceAfterEventFinish(message, name));
            return;
        }
        manager->ResetNetworkResponseBools();
    } else {
        lastRequest = {};
    }
    Guard(this, "keeping the result",
          [&] { m_report = manager ? manager->NetworkRaceEnd(*this, payload) : NetworkRaceEnd(*this); });
    Start("End race", DelayedEndRace(SecondsToReport(kind)));
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
}

// The result screen waits for the answer and leads on. Whoever is killed before the report has gone finds his prize at
// the next start; only the recording of his drive is lost.
Routine RaceController::DelayedEndRace(float delay) {
    co_await Seconds(delay);
    Report();
}

void RaceController::Report() {
    if (const auto report = std::exchange(m_report, nullptr)) report();
}

// Who closes the game as soon as he has won finds his prize at the next start.
void RaceController::OnAppQuit() { Report(); }

void RaceController::PerformRaceExitSceneChange() { SplashScreenData::GoToHub(); }

// After the first race of all, somebody calls; he goes on when the step is done.
Routine RaceController::DelayedEndRaceWithoutToken() {
    if (IsTutorialOpen() && !IsPlayerAway()) {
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
    if (!eventName.empty()) {
        const auto isDismissed = std::make_shared<bool>(false);
        const auto data = Make<MessagePopupData>(LocaliseFormat(message, eventName), Key::BUTTON_OK,
                                                 [isDismissed] { *isDismissed = true; });
        EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::MessagePopup, data});
        while (!*isDismissed) co_await NextFrame();
    }
    BroadcastRaceEndAnalytics();
    AudioManager::StopSfx(RaceWon ? SFX::Music::WinSting : SFX::Music::LoseSting);
    EventRouter::Route(GameEventCode::Race_Quit, RaceEvent);  // no results follow that let events go on
    PerformRaceExitSceneChange();
}

}  // namespace torvex::game
