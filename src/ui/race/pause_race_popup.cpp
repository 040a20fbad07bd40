#include "ui/race/pause_race_popup.h"

#include "engine/uikit/localisation/texts.h"
#include "game/analytics/analytics.h"
#include "game/audio/audio_manager.h"
#include "game/cars/car_controller.h"
#include "game/main/ftue_manager.h"
#include "game/main/game.h"
#include "game/player/fuel_manager.h"
#include "game/race/race_controller.h"
#include "ui/popups/confirmation_popup.h"
#include "ui/widgets.h"

namespace torvex::game {
namespace {

// The first race of all can't be left or driven again.
bool IsInTutorial(const Shared<RaceEventPayload>& payload) {
    return payload && payload->RaceEventType() == RaceEventType::FTUE &&
           !Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::DriftingTutorial);
}

bool IsRacing(const RaceController& race) {
    using eRaceState = CarController::eRaceState;
    const eRaceState state = race.PlayerCar ? race.PlayerCar->RaceState : eRaceState::Intro;
    return state == eRaceState::Racing || state == eRaceState::RestartingPosition;
}

// Races that the backend has let start cost their fuel once more.
bool IsPaid(const Shared<RaceEventPayload>& payload) {
    return payload && payload->RaceEvent() && payload->NetworkRaceToken.IsValid();
}

}  // namespace

DESCRIBE(PauseRacePopup, VantorScreenBase) {
    FIELDS(m_titleText, m_bodyText, m_quitButton, m_restartButton, m_restartButtonFuelCost,
           m_restartButtonFuelCostLabel, m_raceName, m_position, m_lap, m_lapPanel);
    OPERATIONS(Resume, Restart, Quit);
}

void PauseRacePopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    m_isResuming = true;
    const Ref<RaceController>& race = RaceController::Get();
    if (!race) return;
    const Shared<RaceEventPayload>& event = RaceController::RaceEventPayload();
    const RaceEventType kind = event ? event->RaceEventType() : RaceEventType::None;
    const bool canRestart = IsRacing(*race) && !(event && event->IsAttemptingSuperBoostBossRace() &&
                                                 !event->CouldRestartSuperBoostRace());

    if (m_quitButton) m_quitButton->SetInteractable(!IsInTutorial(event));
    SetActive(m_restartButton,
              !RaceEventTypeExtensions::IsPvGEvent(kind) && !RaceEventTypeExtensions::IsSmashEvent(kind));
    if (m_restartButton) m_restartButton->SetInteractable(canRestart && !IsInTutorial(event));
    const int cost = IsPaid(event) ? event->RaceEvent()->FuelCost : 0;
    SetActive(m_restartButtonFuelCost, cost > 0);
    SetText(m_restartButtonFuelCostLabel, std::to_string(cost));

    const auto track = TryParse<LocalisationKeys>(race->RaceEvent ? race->RaceEvent->TrackPrefab : "");
    SetText(m_raceName, track ? Localise(*track) : "");
    SetText(m_position, Format("{0}/{1}", race->GetPlayerRacePosition(), race->RaceNumOpponents() + 1));
    SetActive(m_lapPanel, race->TotalLapCount() > 1);
    const int lap = race->PlayerCar ? race->PlayerCar->CurrentLap + 1 : 1;
    SetText(m_lap,
            Format("{0}/{1}", std::clamp(lap, 1, std::max(race->TotalLapCount(), 1)), race->TotalLapCount()));
}

void PauseRacePopup::Close() {
    VantorPopupBase::Close();
    Game::PauseGame(false);
    if (m_isResuming) AudioManager::PauseRace(false);
}

// A race that just begins again takes no further wishes.
bool PauseRacePopup::IsBusy() const {
    const Ref<RaceController>& race = RaceController::Get();
    return m_restart.IsRunning() || (race && race->RaceRestarting);
}

void PauseRacePopup::Resume() {
    if (!IsBusy()) Close();
}

// ---------------------------------------------------------------- once more

void PauseRacePopup::Restart() {
    if (!IsBusy()) m_restart = Start("Restart", DelayedRestart());
}

// Without fuel, or without the backend's consent, the race stays as it is.
Routine PauseRacePopup::DelayedRestart() {
    const Shared<RaceEventPayload> payload = RaceController::RaceEventPayload();
    if (IsPaid(payload)) {
        const Ref<FuelManager> fuel = Game::FuelManager();
        const int cost = payload->RaceEvent()->FuelCost;
        if (!fuel->CanSpendFuel(cost)) {
            Analytics::FuelOut::Error(fuel->FuelRemaining(), cost);
            EventRouter::Route(VantorUIEventCode::OpenPopup, PopupNames::OutOfFuelPopup);
            co_return;
        }
        RaceController::NetworkRaceRetry(payload->RaceEvent());
        co_await Until([] { return !RaceController::WaitingForNetworkResponse; });
        if (!RaceController::ReceivedNetworkResponse) co_return;
    }
    co_await DoRestart();
    Close();
}

Routine PauseRacePopup::DoRestart() {
    Game::PauseGame(false);
    if (const Ref<RaceController> race = RaceController::Get()) race->Restart();
    co_await Seconds(0.1);
}

// ---------------------------------------------------------------- away

void PauseRacePopup::Quit() {
    if (IsBusy()) return;
    const auto data =
        Make<ConfirmationPopup::Data>("Torvex Racing", LocalisationKeys::QUIT_CONFIRMATION_MESSAGE);
    data->m_confirmButtonLabel = LocalisationKeys::BUTTON_YES;
    data->m_cancelButtonLabel = LocalisationKeys::BUTTON_NO;
    data->m_showCloseButton = true;
    data->m_confirmCallback = [popup = Ref(this)] {
        if (popup) popup->DoQuit();
    };
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::ConfirmationPopup, data});
}

// The race ends and the screen changes before the popup closes, or the display would take that for driving on.
void PauseRacePopup::DoQuit() {
    m_isResuming = false;
    if (const Ref<RaceController> race = RaceController::Get()) {
        race->Quit();
        race->PerformRaceExitSceneChange();
    }
    Close();
}

}  // namespace torvex::game
