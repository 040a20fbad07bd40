// From the finish to the next scene. Each kind of race has its own way there.
#include "core/letter_case.h"
#include "engine/uikit/localisation/keys.h"
#include "engine/uikit/screens/names.h"
#include "game/audio/audio_manager.h"
#include "game/cars/car_controller.h"
#include "game/main/game.h"
#include "game/main/main.h"
#include "game/popups/ftue_step_data.h"
#include "game/popups/message_popup_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {

using Event = LiveEventRaces::Kind;
using Key = LocalisationKeys;

void RaceController::PerformRaceEndedSceneChange() {
    using Kinds = RaceEventTypeExtensions;
    if (!g_payload) return;
    const RaceEventType kind = g_payload->RaceEventType();
    if (!g_payload->NetworkRaceToken.IsValid()) {
        Start("End race", DelayedEndRaceWithoutToken());
        return;
    }

    if (Kinds::IsLiveLadderEvent(kind)) {
        if (EndsWithoutReport(Event::Ladder, Key::None)) return;
        Start("End race", DelayedEndPVELadderRace());
    } else if (Kinds::IsSmashEvent(kind)) {
        if (EndsWithoutReport(Event::Smash, Key::None)) return;
        Start("End race", DelayedEndSmashRace());
    } else if (Kinds::IsPvGEvent(kind)) {
        if (EndsWithoutReport(Event::PvG, Key::PVG_RACE_END_AFTER_EVENT_END_POPUP_MESSAGE)) return;
        Start("End race", DelayedEndPVGEventRace());
    } else if (Kinds::IsMilestoneEvent(kind)) {
        if (EndsWithoutReport(Event::Milestone, Key::MILESTONE_RACE_END_AFTER_EVENT_END_POPUP_MESSAGE))
            return;
        Start("End race", DelayedEndMilestoneRace());
    } else {
        Start("End race", DelayedEndRace());
    }
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::ResultScreen);
}

// True when nobody takes the result any more; the way to the hub has then begun. Kinds without a message for it take
// results after their event's end, too.
bool RaceController::EndsWithoutReport(Event kind, Key tooLate) {
    const LiveEventRaces* manager = LiveEventRaces::Of(kind);
    const auto event = manager ? manager->EventFor(g_payload->TierEvent()) : std::nullopt;
    if (manager && (tooLate == Key::None || (event && Game::ServerUtcDateTime() <= event->endDate)))
        return false;
    Start("End race", DelayedEndRaceAfterEventFinish(tooLate, event ? ToUpper(event->name) : ""));
    return true;
}

Routine RaceController::DelayedEndPVELadderRace() {
    return ReportToEvent(Event::Ladder, kDelayedEndRaceWithTokenDelay);
}
Routine RaceController::DelayedEndSmashRace() {
    return ReportToEvent(Event::Smash, kDelayedEndSmashRaceWithTokenDelay);
}
Routine RaceController::DelayedEndPVGEventRace() {
    return ReportToEvent(Event::PvG, kDelayedEndPvGRaceWithTokenDelay);
}
Routine RaceController::DelayedEndMilestoneRace() {
    return ReportToEvent(Event::Milestone, kDelayedEndPvGRaceWithTokenDelay);
}

Routine RaceController::ReportToEvent(Event kind, float delay) {
    LiveEventRaces::Of(kind)->ResetNetworkResponseBools();
    co_await Seconds(delay);
    if (PlayerCar->IsRecordingGhost) PlayerCar->CreateGhost();
    if (LiveEventRaces* manager = LiveEventRaces::Of(kind)) manager->NetworkRaceEnd(*this, *g_payload);
}

void RaceController::PerformRaceExitSceneChange() { Main::GoToHub(); }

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
