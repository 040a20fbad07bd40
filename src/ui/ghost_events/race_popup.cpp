/*
 * Runs the popup of a ghost event: prizes, a timer and the entry button before the player has
 * registered, and tabs with leaderboard, race history and prizes after. UpdateUI picks between the
 * two and starts both lists, which show what the manager knows, wait for the network or say that
 * there is nothing. Answers arrive as game events, are checked against the event on display, and
 * fill their list at the end of the frame. Starting a race asks for opponents, and success closes
 * the popup and opens the screen to choose one. Samples at the end open the popup and steer it
 * into set states.
 */
#include "ui/ghost_events/race_popup.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/pvg_event_manager.h"
#include "game/player/user_profile_manager.h"
#include "ui/dialogs/request_overlay.h"
#include "ui/fuel/fuel_popups.h"
#include "ui/ghost_events/leaderboard.h"
#include "ui/ghost_events/opponent_select_screen.h"
#include "ui/ghost_events/prizes.h"
#include "ui/ghost_events/race_history.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_samples.h"
#include "ui/live_events/event_top_bar.h"

namespace torvex::game {
namespace {

using ListState = FetchedListElement::State;

}  // namespace

DESCRIBE(FetchedListElement, Component) {
    FIELDS(m_list, m_errorMessage, m_spinnerElement, m_internetElement);
}
DESCRIBE(PvGEventRacePopup, LiveEventRacePopup) {
    FIELDS(m_prizes, m_pvgEventTimer, m_pvgEventTimerPanel, m_pvgEventTimerBackground, m_leaderboard_parent,
           m_leaderboardPanel, m_raceHistoryPanel, m_prizesPanel, m_leaderboard, m_raceHistory,
           m_leaderboard_scroll_rect, m_raceHistoryScrollRect, m_focus_on_player_button, m_tabImages,
           m_tabLabels, m_tabOn, m_tabOff, m_darkTextColour, m_lightTextColour);
    OPERATIONS(OnLeaderBoardPressed, OnRaceHistoryPressed, OnPrizesPressed, OnFocusOnPlayerClicked);
}

// ---------------------------------------------------------------- a list on its way

void FetchedListElement::Show(State state) {
    // Kept because OnUpdate and SelectTab decide by it what to do with the list later.
    m_state = state;
    // While waiting, both the list and the message are hidden, which leaves the spinner.
    SetActive(m_list, state == State::Received);
    SetActive(m_errorMessage, state == State::NotAvailable);
    if (state != State::Waiting) return Stop();
    if (m_internetElement) m_internetElement->StartDetecting();
    if (m_spinnerElement) m_spinnerElement->StartSpinner();
}

void FetchedListElement::ShowNone(LocalisationKeys why) {
    // Show alone leaves the message with whatever text it had; this adds the reason.
    Show(State::NotAvailable);
    if (m_errorMessage) m_errorMessage->SetLocalisationKey(why);
}

// Leaves m_state alone. A list stopped while waiting still counts as waiting, so SelectTab can
// start its spinner again.
void FetchedListElement::Stop() {
    if (m_internetElement) m_internetElement->StopDetecting();
    if (m_spinnerElement) m_spinnerElement->StopSpinner();
}

// ---------------------------------------------------------------- opening and closing

void PvGEventRacePopup::OnWillTransitionIn() {
    LiveEventRacePopup::OnWillTransitionIn();
    FollowEvent(GameEventCode::PVG_RegisteredForEvent, GameEventCode::PVG_RefilledTicketsForEvent,
                GameEventCode::PVG_EventEnded);
    SubscribeTo(GameEventCode::PVG_MatchmakeSuccess, &PvGEventRacePopup::OnMatchmakeSuccess);
    SubscribeTo(GameEventCode::PVG_ReceivedLeaderboard, &PvGEventRacePopup::OnReceivedLeaderboard);
    SubscribeTo(GameEventCode::PVG_ReceivedRaceHistory, &PvGEventRacePopup::OnReceivedRaceHistory);
}

void PvGEventRacePopup::OnHasTransitionedIn() {
    LiveEventRacePopup::OnHasTransitionedIn();
    // The offer of fuel waits until the popup has fully come in, and is left out if there is no
    // data.
    if (m_popupData) OfferFuelAtHalfTank();
}

void PvGEventRacePopup::OnWillTransitionOut() {
    LiveEventRacePopup::OnWillTransitionOut();
    // The next opening starts on the leaderboard again. UpdateUI by itself keeps the chosen tab.
    m_selectedTab = Tab::Leaderboard;
    for (const auto& list : {m_leaderboard, m_raceHistory})
        if (list) list->Stop();
    if (m_pvgEventTimer) m_pvgEventTimer->StopUpdating();
}

void PvGEventRacePopup::ReportOpened(const Shared<UserCar>& car) const {
    Analytics::PvGEvents::Opened(GhostEvent(), car);
}
void PvGEventRacePopup::ReportUnableToRegister(const Shared<UserCar>& car, UnableToRegisterType type) const {
    Analytics::PvGEvents::UnableToRegister(GhostEvent(), car, type);
}

// ---------------------------------------------------------------- what it shows

void PvGEventRacePopup::UpdateUI() {
    LiveEventRacePopup::UpdateUI();
    // Filled whether or not the player has registered, since prizes can be seen in both states.
    if (Prizes()) Prizes()->RefreshContent(GhostEvent(), m_popupData->m_playerData.As<PvGEventPlayerData>());
    SetActive(m_leaderboard_parent, IsRegistered());
    SetActive(m_prizes, !IsRegistered());
    SetActive(m_entry_criteria_parent, !IsRegistered() && HasEntryCriteria());
    SetActive(m_pvgEventTimerPanel, !IsRegistered());
    SetActive(m_pvgEventTimerBackground, Game::HalloweenAssetsEnabled());
    // Before registration neither list is requested; the timer and the entry button are all that
    // is left to bring up to date.
    if (!IsRegistered()) {
        if (m_pvgEventTimer) m_pvgEventTimer->Refresh(GhostEvent());
        return UpdateEntryButton();
    }
    if (m_pvgEventTimer) m_pvgEventTimer->StopUpdating();
    EnableRaceButtons(false);
    // Comes before the two updates so that the chosen panel is active by the time they may start
    // its spinner.
    SelectTab(m_selectedTab);
    UpdateLeaderboard();
    UpdateRaceHistory();
}

// Fetched anew when the manager thinks it is time, else as it is known.
void PvGEventRacePopup::UpdateLeaderboard() {
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    const auto known = manager->LeaderboardForEvent(GhostEvent());
    // Tested before the known list, so a leaderboard that is due for renewal gives way to the
    // spinner instead of being shown once more.
    if (manager->CanRefreshLeaderboardForEvent(GhostEvent())) {
        // Leaving the Received state also keeps OnUpdate from asking again in each frame until the
        // answer is there.
        ShowNoLeaderboard(ListState::Waiting);
        manager->NetworkRefreshLeaderboard(GhostEvent());
    } else if (known.Exists() && !known.IsEmpty()) {
        Start(AtEndOfFrame(&PvGEventRacePopup::ShowLeaderboard));
    } else {
        // The event hub may have asked for it a moment ago.
        ShowNoLeaderboard(manager->IsFetchingLeaderboard(GhostEvent()) ? ListState::Waiting
                                                                       : ListState::NotAvailable);
    }
}

void PvGEventRacePopup::UpdateRaceHistory() {
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    const auto known = manager->RaceHistoryForEvent(GhostEvent());
    // The same order as for the leaderboard: fetch if due, else show what is known, else wait for
    // a request already on its way.
    if (manager->CanRefreshRaceHistory(GhostEvent())) {
        m_raceHistory->Show(ListState::Waiting);
        manager->NetworkRefreshRaceHistoryList(GhostEvent());
    } else if (known.Exists() && !known.IsEmpty()) {
        Start(AtEndOfFrame(&PvGEventRacePopup::ShowRaceHistory));
    } else if (manager->IsFetchingRaceHistory(GhostEvent())) {
        m_raceHistory->Show(ListState::Waiting);
    } else {
        // A list that exists but is empty means no races yet; a missing one is reported as an
        // error.
        ShowNoRaceHistory(known.Exists());
    }
}

// A list can only be filled once it has its size.
Routine PvGEventRacePopup::AtEndOfFrame(void (PvGEventRacePopup::*show)()) {
    co_await EndOfFrame();
    // The popup may have lost its data or event during the wait, and the show methods need both.
    if (m_popupData && GhostEvent()) (this->*show)();
}

void PvGEventRacePopup::ShowLeaderboard() {
    // Makes the list active before Init fills it.
    m_leaderboard->Show(ListState::Received);
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    // Read from the manager again and not handed over, so a list that changed during the wait is
    // shown in its latest form. The trophy group is the one for the player's current trophies.
    m_leaderboard_scroll_rect->Init(
        manager->LeaderboardForEvent(GhostEvent()),
        manager->RewardTrophyGroupForTrophies(GhostEvent(), Game::UserProfileManager()->Trophies()));
    SetInteractable(m_focus_on_player_button, m_leaderboard_scroll_rect->CanScrollToPlayersPosition());
}

void PvGEventRacePopup::ShowNoLeaderboard(ListState state) {
    // Serves both for waiting and for no result. In either case there is no list to scroll, so the
    // button goes off.
    m_leaderboard->Show(state);
    SetInteractable(m_focus_on_player_button, false);
}

void PvGEventRacePopup::ShowRaceHistory() {
    m_raceHistory->Show(ListState::Received);
    // Takes the list from the manager, not from the event's payload, so the manager must hold it
    // by the time the event's frame ends.
    m_raceHistoryScrollRect->Init(Game::PVGEventManager()->RaceHistoryForEvent(GhostEvent()));
}

void PvGEventRacePopup::ShowNoRaceHistory(bool isKnown) {
    m_raceHistory->ShowNone(isKnown ? LocalisationKeys::PVG_RACE_HISTORY_EMPTY_MESSAGE
                                    : LocalisationKeys::PVG_LEADERBOARD_ERROR_MESSAGE);
}

void PvGEventRacePopup::OnUpdate() {
    LiveEventRacePopup::OnUpdate();
    // The lists belong to the registered state, and every check below needs the event.
    if (!IsOpen() || !IsRegistered() || !GhostEvent()) return;
    const Ref<PVGEventManager> manager = Game::PVGEventManager();
    // Only a list on display is renewed. A waiting one has its request under way, and one without
    // a result stays so until UpdateUI runs or an answer arrives.
    if (m_leaderboard->CurrentState() == ListState::Received &&
        manager->CanRefreshLeaderboardForEvent(GhostEvent()))
        UpdateLeaderboard();
    if (m_raceHistory->CurrentState() == ListState::Received && manager->CanRefreshRaceHistory(GhostEvent()))
        UpdateRaceHistory();
}

void PvGEventRacePopup::SelectTab(Tab selected) {
    m_selectedTab = selected;
    SetActive(m_leaderboardPanel, selected == Tab::Leaderboard);
    SetActive(m_raceHistoryPanel, selected == Tab::RaceHistory);
    SetActive(m_prizesPanel, selected == Tab::Prizes);
    // The position in the array is the value of the Tab, so images and labels must follow the
    // order of that enum, with at least as many labels as images.
    for (size_t tab = 0; tab < m_tabImages.size(); ++tab) {
        const bool isSelected = tab == static_cast<size_t>(selected);
        SetSprite(m_tabImages[tab], isSelected ? m_tabOn.Get() : m_tabOff.Get());
        SetTint(m_tabLabels[tab], isSelected ? m_darkTextColour : m_lightTextColour);
    }
    // Now its spinner can turn.
    for (const Ref<FetchedListElement>& list : {m_leaderboard, m_raceHistory})
        if (list->GetNode()->IsActive() && list->CurrentState() == ListState::Waiting)
            list->Show(ListState::Waiting);
}

void PvGEventRacePopup::OnFocusOnPlayerClicked() { m_leaderboard_scroll_rect->ScrollToPlayersPosition(); }

// ---------------------------------------------------------------- the backend's answers

bool PvGEventRacePopup::IsAboutThisEvent(const Value& payload) const {
    // A payload of another type becomes a missing list and so ends in the error below.
    const auto values = payload.If<List<Value>>().value_or(nullptr);
    if (!values.Exists() || values.Count() != 2) {
        Debug::LogError("{0} expected to receive an event and a list of entries.", NameText());
        return false;
    }
    const auto event = values[0].As<Shared<PvGEvent>>();
    // Compares ids, so a different object for the same event still matches. An answer for another
    // event is ignored without an error.
    return m_popupData && Event() && event && event->id == Event()->id;
}

void PvGEventRacePopup::OnReceivedLeaderboard(const Value& payload) {
    if (!IsAboutThisEvent(payload)) return;
    // Reading element 1 relies on IsAboutThisEvent having found exactly two values.
    if (!payload.As<List<Value>>()[1].As<PVGEventManager::Leaderboard>().Exists())
        return ShowNoLeaderboard(ListState::NotAvailable);
    Start(AtEndOfFrame(&PvGEventRacePopup::ShowLeaderboard));
    // The marks on the prize rows don't depend on the list's layout, so they needn't wait for the
    // end of the frame.
    if (Prizes())
        Prizes()->UpdatePlayerPosition(
            Game::PVGEventManager()->GetPlayerLeaderboardEntry(GhostEvent()).position);
}

void PvGEventRacePopup::OnReceivedRaceHistory(const Value& payload) {
    if (!IsAboutThisEvent(payload)) return;
    const auto history = payload.As<List<Value>>()[1].As<PVGEventManager::RaceHistory>();
    // Passes on whether the list exists, which chooses between the message for no races and the
    // one for an error.
    if (!history.Exists() || history.IsEmpty()) return ShowNoRaceHistory(history.Exists());
    Start(AtEndOfFrame(&PvGEventRacePopup::ShowRaceHistory));
}

// ---------------------------------------------------------------- racing

void PvGEventRacePopup::StartRace() {
    // Set before the request goes out. The opponents come back through OnMatchmakeSuccess.
    m_waitingForRaceToStart = true;
    PlaySound(SoundClipNames::SearchingForOpponent);
    Game::PVGEventManager()->NetworkMatchmake(GhostEvent(), Game::UserCarManager()->SelectedUserCar());
}

void PvGEventRacePopup::OnMatchmakeSuccess(const Value& payload) {
    const auto matches = payload.If<Shared<PVGMatchmakeSucessData>>().value_or(nullptr);
    // With a payload of the wrong type the popup stays open and no screen is opened.
    if (!matches)
        return Debug::LogError(
            "PvGEventRacePopup:OnMatchmakeSuccess expected to receive a "
            "PVGEventManager.PVGMatchmakeSucessData.");
    // Everything the next screen needs from this popup is gathered before Close().
    const auto choice = Make<PvGEventOpponentSelectScreenData>();
    choice->Event = GhostEvent();
    choice->EventPlayerData = m_popupData->m_playerData.As<PvGEventPlayerData>();
    choice->RaceEventPayload = Race();
    choice->MatchmakeSucessData = matches;
    Close();
    Navigation::GoToScreen(ScreenNames::PvGEventOpponentSelectScreen, choice);
}

namespace {

Routine EnterAndShowPrizes() {
    const auto popup = First<PvGEventRacePopup>();
    if (!popup) co_return;
    popup->OnEnterClicked();
    // The tabs are set up once the player is registered, so the press has to wait for the answer
    // to entering.
    co_await Until([] { return !Game::PVGEventManager()->WaitingForNetworkResponse(); });
    // Checked again because the popup may have gone during the wait.
    if (popup) popup->OnPrizesPressed();
}

// One race of each kind. The first is a win by 71.25 - 69.75 = 1.5 seconds, 600 seconds or 10
// minutes ago. The second was run against the player's ghost and lost by 1.25 seconds, 30,000
// seconds ago, which reads as 8 hours.
List<Shared<PvGRaceHistoryEntry>> SampleHistory() {
    const auto races = List<Shared<PvGRaceHistoryEntry>>::New();
    for (const bool wasAway : {false, true}) {
        const auto race = Make<PvGRaceHistoryEntry>();
        race->opponentName = wasAway ? "Casimir T." : "Sunniva K.";
        race->opponentSocialId = wasAway ? "driver_41" : "driver_12";
        race->opponentFinishTime = 71.25;
        race->playerFinishTime = wasAway ? 72.5 : 69.75;
        race->raceTrack = "Tier1_3_CrossTown";
        race->timestamp = Game::ServerUtcDateTime().AddSeconds(wasAway ? -30'000 : -600);
        race->trophiesEarned = wasAway ? -2 : 14;
        race->wasAway = wasAway;
        race->win = !wasAway;
        races.Add(race);
    }
    return races;
}

Routine EnterAndShowRaces() {
    const auto popup = First<PvGEventRacePopup>();
    if (!popup) co_return;
    popup->OnEnterClicked();
    co_await Until([] { return !Game::PVGEventManager()->WaitingForNetworkResponse(); });
    if (!popup) co_return;
    popup->OnRaceHistoryPressed();
    co_await RealSeconds(0.3);  // the real list, which is empty, comes first
    // Looks among inactive nodes too, because an empty history hides the list behind its message.
    const auto list = First<PvGEventRaceHistoryScrollRect>(Inactive::Too);
    if (!list) co_return;
    // Shows the list, then waits for the end of the frame before filling it, as AtEndOfFrame does
    // for real entries.
    list->FindInParents<FetchedListElement>(Inactive::Too)->Show(FetchedListElement::State::Received);
    co_await EndOfFrame();
    // Goes straight to the list and past the manager, so a later refresh of the history would
    // replace these races.
    list->Init(SampleHistory());
}

// The "entry" sample presses nothing after opening. The others enter the event, and "races" and
// "prizes" then go on to their tab in a routine that the game runs, since it has to wait for the
// network.
const ScreenSample kSamples[] = {
    ScreenSample({.name = PopupNames::PvGEventRacePopup,
                  .variant = "races",
                  .data = [] { return SampleOfEvent(LiveEventType::PvG, true); },
                  .then = [] { Game::Get()->Start(EnterAndShowRaces()); }}),
    ScreenSample({.name = PopupNames::PvGEventRacePopup,
                  .data = [] { return SampleOfEvent(LiveEventType::PvG, true); },
                  .then =
                      [] {
                          if (const auto popup = First<PvGEventRacePopup>()) popup->OnEnterClicked();
                      }}),
    ScreenSample({.name = PopupNames::PvGEventRacePopup,
                  .variant = "prizes",
                  .data = [] { return SampleOfEvent(LiveEventType::PvG, true); },
                  .then = [] { Game::Get()->Start(EnterAndShowPrizes()); }}),
    ScreenSample({.name = PopupNames::PvGEventRacePopup, .variant = "entry", .data = [] {
                      return SampleOfEvent(LiveEventType::PvG, false);
                  }})};

}  // namespace

}  // namespace torvex::game
