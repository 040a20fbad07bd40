/*
 * Fills the pause popup from the pending payload and the live race, and lets the player drive on.
 * RefreshContent silences the race, then sets the buttons by the lessons done, the kind of race
 * and the state of the player's car. Resume ends in Close, as restarting and leaving do, and Close
 * unpauses the game. IsBusy bars the way back while a restart, a paid retry or a departure is
 * under way.
 */
#include "ui/race/pause_race_popup.h"

#include "game/audio/audio_manager.h"
#include "game/base/race_analytics.h"
#include "game/cars/car_controller.h"
#include "game/cars/tilt_controls.h"
#include "game/live_events/milestone_event_manager.h"
#include "game/live_events/pve_ladder_manager.h"
#include "game/race/race_controller.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"
#include "ui/race/lessons.h"
#include "ui/settings/options.h"

namespace torvex::game {

DESCRIBE(PauseRacePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_titleText, m_bodyText, m_quitButton, m_restartButton, m_advancedOptionsButton,
           m_restartButtonFuelCost, m_restartButtonFuelCostLabel, m_restartButtonTicketCostImage,
           m_restartButtonTicketCostLabel, m_pvgRetryButtons, m_optionToggles, m_tiltSensitivitySlider,
           m_raceNameElement, m_positionPanel, m_position, m_lap, m_lapPanel);
    OPERATIONS(Resume, Restart, Quit);
}

bool PauseRacePopup::IsRacing(const RaceController& race) {
    using eRaceState = CarController::eRaceState;
    // Without a player car the race counts as still in its intro, so it isn't taken for a running
    // one.
    const eRaceState state = race.PlayerCar ? race.PlayerCar->RaceState : eRaceState::Intro;
    return state == eRaceState::Racing || state == eRaceState::RestartingPosition;
}

// The races that teach can't be left or driven again.
bool PauseRacePopup::HasLearntToRace() {
    // A true result also promises a payload, and SetupRestartButtonTicketCosts dereferences it on
    // that ground.
    return RaceController::RaceEventPayload() && HasCompleted(FTUEStep::DriftingTutorial);
}

// A race that just begins again, or waits for the backend, takes no further wishes.
bool PauseRacePopup::IsBusy() const {
    // m_retryRequest holds restarts and the departure; the PvG buttons keep a request of their
    // own, and the race itself may be restarting without either.
    const Ref<RaceController>& race = RaceController::Get();
    return m_retryRequest.IsRunning() || (m_pvgRetryButtons && m_pvgRetryButtons->IsBusy()) ||
           (race && race->IsRaceRestarting());
}

// ---------------------------------------------------------------- opening and closing

void PauseRacePopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // A value left from the last opening would bring the sound back when the player quits.
    m_isResuming = false;
    SetActive(m_advancedOptionsButton, HasCompleted(FTUEStep::FirstBossRaceAvailable));
    Options::Show(m_optionToggles, m_tiltSensitivitySlider);
    if (m_raceNameElement) m_raceNameElement->Refresh(RaceController::RaceEventPayload());
    AudioManager::PauseRace(true);
    if (CanvasGroup()) CanvasGroup()->m_blocksRaycasts = true;
    const Ref<RaceController>& race = RaceController::Get();
    if (!race) return;

    // During the lessons leaving is open just to a test race that isn't played from its scene.
    if (m_quitButton)
        m_quitButton->SetInteractable(HasLearntToRace() || (race->IsTestRace && !race->IsPlayingFromScene));
    ShowRestartButton(*race);
    ShowPvgRetryButtons(*race);
    ShowRace(*race);
    if (!race->WillBroadcastAnalytics) return;
    const float time = IsRacing(*race) ? static_cast<float>(Clock::Time() - race->RaceStartTime) : 0;
    Analytics::Race::RacePause(
        {time, race->GetPlayerRacePosition(), race->NumWallCollisions, race->NumOpponentCollisions});
}

void PauseRacePopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::Option_Toggled,
                [](const Value& payload) { Options::OnToggled(payload, "PauseRacePopup"); });
}

void PauseRacePopup::Resume() {
    // The back button lands here too. A request in flight keeps the game paused, and a popup
    // already closed ignores a second press.
    if (IsBusy() || !IsOpen()) return;
    m_isResuming = true;
    Close();
}

void PauseRacePopup::Close() {
    BlurredPopupBase::Close();
    // Runs for restarts and departures as well; the sound returns just for Resume, which has set
    // the flag beforehand.
    Game::PauseGame(false);
    if (m_isResuming) AudioManager::PauseRace(false);
}

// ---------------------------------------------------------------- the race

void PauseRacePopup::ShowRace(const RaceController& race) {
    SetActive(m_positionPanel, race.RaceNumOpponents() > 0);
    SetText(m_position, Format("{0}/{1}", race.GetPlayerRacePosition(), race.RaceNumOpponents() + 1));
    // At least 1, as std::clamp needs an upper bound no lower than its lower one. With 3 laps, a
    // lap index of 0 reads 1/3, and an index of 3 is held at 3/3.
    const int laps = std::max(race.TotalLapCount(), 1);
    SetActive(m_lapPanel, laps > 1);
    SetText(m_lap, Format("{0}/{1}", std::clamp(race.GetPlayerRaceLap() + 1, 1, laps), laps));
}

void PauseRacePopup::ShowRestartButton(const RaceController& race) {
    const Payload& payload = RaceController::RaceEventPayload();
    const RaceEventType kind = payload ? payload->RaceEventType() : RaceEventType::None;
    SetActive(m_restartButton,
              !RaceEventTypeExtensions::IsPvGEvent(kind) && !RaceEventTypeExtensions::IsSmashEvent(kind));
    // After the lessons the race must be under way and allow a restart; before that, being a test
    // race is enough.
    if (m_restartButton)
        m_restartButton->SetInteractable(HasLearntToRace() ? IsRacing(race) && race.EnableRestart()
                                                           : race.IsTestRace);

    const Shared<RaceEventData> event = payload ? payload->RaceEvent() : nullptr;
    const int cost = event ? event->FuelCost : 0;
    SetText(m_restartButtonFuelCostLabel, std::to_string(cost));
    // A cost above 0 proves that payload isn't null. Without a valid token DelayedRestart goes
    // ahead without the backend, so no price is shown.
    SetActive(m_restartButtonFuelCost, cost > 0 && payload->NetworkRaceToken.IsValid());
    SetupRestartButtonTicketCosts();
}

void PauseRacePopup::ShowPvgRetryButtons(const RaceController& race) {
    const Payload& payload = RaceController::RaceEventPayload();
    if (!m_pvgRetryButtons) return;
    if (!payload || !RaceEventTypeExtensions::IsPvGEvent(payload->RaceEventType()) || !IsRacing(race))
        return m_pvgRetryButtons->Hide();
    // The buttons can't see this popup's own routine, so they get a way to ask for it, and a way
    // to load the track once their request succeeds.
    m_pvgRetryButtons->Show(
        PvGRetryButtons::Way::Retry, [this] { return m_retryRequest.IsRunning(); },
        [this] { LoadTrackAgain(); });
}

void PauseRacePopup::SetupRestartButtonTicketCosts() {
    Shared<LiveEventRace> paid;
    // paid stays null, and the tag and its number hidden, during the lessons, for other kinds of
    // race and where no rung or level is found.
    if (HasLearntToRace()) {
        const RaceEventPayload& payload = *RaceController::RaceEventPayload();
        const Ref<MilestoneEventManager> milestones = Game::MilestoneEventManager();
        if (RaceEventTypeExtensions::IsLiveLadderEvent(payload.RaceEventType())) {
            if (const auto ladder = Game::PVELadderManager()->LadderEventForTierEvent(payload.TierEvent()))
                paid = ladder->currentRung;
        } else if (payload.RaceEventType() == RaceEventType::Milestone) {
            paid = milestones->GetCurrentLevel(milestones->GetMilestoneEvent(payload.TierEvent()));
        }
    }
    SetActive(m_restartButtonTicketCostImage, static_cast<bool>(paid));
    SetActive(m_restartButtonTicketCostLabel, static_cast<bool>(paid));
    if (paid) SetText(m_restartButtonTicketCostLabel, std::to_string(paid->ticketCost));
}

namespace {

const ScreenSample kPauseSample({.name = PopupNames::PauseRacePopup,
                                 .stage = ScreenSample::Stage::Race,
                                 .over = ScreenNames::HUD,
                                 .open = [] {
                                     // The popup is opened by a message to the current screen,
                                     // which is the HUD named above.
                                     ScreenManager::Get()->CurrentScreen()->GetNode()->Send("OnPauseClicked");
                                 }});

}  // namespace

}  // namespace torvex::game
