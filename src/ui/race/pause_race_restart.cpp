// Starting again and leaving. A race that the backend knows is paid anew; without its consent the race stays as it is.
#include "game/entry/race_gate.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/popups/splash_screen_data.h"
#include "game/race/race_controller.h"
#include "ui/dialogs/confirmation_popup.h"
#include "ui/race/pause_race_popup.h"

namespace torvex::game {

using Kinds = RaceEventTypeExtensions;

// ---------------------------------------------------------------- once more

void PauseRacePopup::Restart() {
    // The handle makes IsBusy true until the routine ends, so a second press can't start, or pay
    // for, another.
    if (!IsBusy()) m_retryRequest = Start(DelayedRestart());
}

Routine PauseRacePopup::DelayedRestart() {
    // A copy of the Shared, not a reference, keeps this payload alive through the waits below.
    const Payload payload = RaceController::RaceEventPayload();
    // Without a valid token there is nothing to settle with the backend, so the race restarts at
    // once.
    if (!payload || !payload->RaceEvent() || !payload->NetworkRaceToken.IsValid()) {
        co_await DoRestart();
    } else if (!HasEnoughFuel(payload->RaceEvent()->FuelCost)) {
        // Short of fuel: the routine ends and the popup stays over the paused race.
        co_return;
    } else if (Kinds::IsLiveLadderEvent(payload->RaceEventType())) {
        co_await DoLiveLadderRestart(payload);
    } else if (payload->RaceEventType() == RaceEventType::Milestone) {
        co_await DoMilestoneRestart(payload);
    } else if (!Kinds::IsPvGEvent(payload->RaceEventType()) &&
               RaceController::NetworkRaceRetry(payload->RaceEvent())) {
        // Waits just when NetworkRaceRetry has returned true. On false, or after a failed answer,
        // the routine ends without touching the race.
        co_await Until([] { return !RaceController::WaitingForNetworkResponse(); });
        if (RaceController::ReceivedNetworkResponse()) co_await DoRestart();
    }
}

Routine PauseRacePopup::DoLiveLadderRestart(Payload payload) {
    const Ref<PVELadderManager> ladders = Game::PVELadderManager();
    const Shared<LadderEvent> ladder = ladders->LadderEventForTierEvent(payload->TierEvent());
    if (!ladder || ladders->OpenedEventHasEndedPopup(payload)) co_return;
    // These checks stand before the request, so a player who fails them asks nothing of the
    // backend.
    if (!ladders->IsRegisteredForEvent(ladder) || !HasEnoughTickets(*payload)) co_return;
    ladders->NetworkRaceRetry(payload->TierEvent());
    co_await Until([&] { return !ladders->WaitingForNetworkResponse(); });
    if (ladders->ReceivedNetworkResponse()) co_await DoRestart();
}

Routine PauseRacePopup::DoMilestoneRestart(Payload payload) {
    const Ref<MilestoneEventManager> milestones = Game::MilestoneEventManager();
    const Shared<MilestoneEvent> event = milestones->GetMilestoneEvent(payload->TierEvent());
    if (!event || milestones->OpenedEventHasEndedPopup(payload)) co_return;
    if (!milestones->GetCurrentLevel(event) || !HasEnoughTickets(*payload)) co_return;
    milestones->NetworkRetryRace(event, payload->NetworkRaceToken);
    co_await Until([&] { return !milestones->WaitingForNetworkResponse(); });
    // Unlike a ladder race, this one loads its track anew instead of calling Restart on the live
    // race.
    if (milestones->ReceivedNetworkResponse()) LoadTrackAgain();
}

Routine PauseRacePopup::DoRestart() {
    // The game is unpaused before the race restarts, and the popup goes 0.1 seconds later. The
    // calling routine still runs in between, so IsBusy refuses presses meanwhile.
    Game::PauseGame(false);
    if (const Ref<RaceController> race = RaceController::Get()) race->Restart();
    co_await Seconds(0.1);
    Close();
}

// A ghost can't be put back on the grid.
void PauseRacePopup::LoadTrackAgain() {
    // The live race is prepared before the scene change is asked for. Needs a pending payload with
    // a race event, whose track is loaded.
    if (const Ref<RaceController> race = RaceController::Get()) race->PrepareForPausedRaceRetry();
    SplashScreenData::GoToScene(RaceController::RaceEventPayload()->RaceEvent()->TrackScene,
                                SplashScreenData::RevealImageType::Daytime);
    Close();
}

// ---------------------------------------------------------------- away

namespace {

// What leaving costs besides the way that was driven; empty for nothing.
std::string LossOf(const Shared<RaceEventPayload>& payload) {
    if (!payload) return "";
    // The order decides: a PvG race that is also a last try names the used try. A
    // TimePeriodMaxRaces of 3 ends here, while 0 goes on to the PvG test. The space in front joins
    // the text to the question.
    const bool isLastTry =
        payload->IsAttemptingSuperBoostBossRace() && !payload->CouldRestartSuperBoostRace();
    if (isLastTry || (payload->RaceEvent() && payload->RaceEvent()->TimePeriodMaxRaces > 0))
        return " " + Localise(Parse<LocalisationKeys>("QUIT_CONFIRMATION_TRY_USED"));
    if (Kinds::IsPvGEvent(payload->RaceEventType()))
        return " " + Localise(Parse<LocalisationKeys>("QUIT_CONFIRMATION_DUEL_LOST"));
    return "";
}

}  // namespace

void PauseRacePopup::Quit() {
    if (IsBusy()) return;
    const auto data = Make<ConfirmationPopup::Data>(
        "Torvex Racing", Localise(LocalisationKeys::QUIT_CONFIRMATION_MESSAGE) +
                             LossOf(RaceController::RaceEventPayload()));
    data->m_confirmButtonLabel = LocalisationKeys::BUTTON_YES;
    data->m_cancelButtonLabel = LocalisationKeys::BUTTON_NO;
    data->m_showCloseButton = true;
    // The departure goes into the same handle as a restart, so Resume and Restart refuse while the
    // backend is being told. The Ref is tested, as the popup may be gone when the answer comes.
    data->m_confirmCallback = [popup = Ref(this)] {
        if (popup) popup->m_retryRequest = popup->Start(popup->DelayedQuit());
    };
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::ConfirmationPopup, data});
}

// Who leaves a ghost has lost to it, and the backend hears of that first. He leaves whatever it answers.
Routine PauseRacePopup::DelayedQuit() {
    const Payload payload = RaceController::RaceEventPayload();
    const Ref<PVGEventManager> events = Game::PVGEventManager();
    // A race without a valid token, or of another kind, goes straight to DoQuit; so does one
    // without an opponent or a registration.
    if (payload && payload->NetworkRaceToken.IsValid() && Kinds::IsPvGEvent(payload->RaceEventType())) {
        const Shared<PvGEvent> event = events->PVGEventForTierEvent(payload->TierEvent());
        if (events->IsRegisteredForEvent(event) && !payload->PVGRaceOpponents.empty()) {
            events->NetworkRaceQuit(event, payload->PVGRaceOpponents.front(), false);
            co_await Until([&] { return !events->WaitingForNetworkResponse(); });
        }
    }
    DoQuit();
}

// The race ends and the screen changes before the popup closes, or the display would take that for driving on.
void PauseRacePopup::DoQuit() {
    if (const Ref<RaceController> race = RaceController::Get()) {
        race->Quit();
        race->PerformRaceExitSceneChange();
    }
    // m_isResuming is false on this path, so Close unpauses the game but leaves the race silent.
    Close();
}

}  // namespace torvex::game
