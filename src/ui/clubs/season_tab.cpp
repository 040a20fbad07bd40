/*
 * Runs the season tab by a single state, which decides whether the list, a spinner, an error or
 * the wait for prizes is on screen. Opening the tab checks the season and then requests a
 * leaderboard or shows the one the manager has. Later events about points, reports, the season or
 * a new leaderboard go through the same methods. A leaderboard reaches the list by way of
 * ShowLeaderboard and a routine that waits for the end of the frame. While the tab is open,
 * OnUpdate asks again at intervals and notices when the season is over.
 */
#include "ui/clubs/season_tab.h"

#include "engine/uikit/widgets/spinner_element.h"
#include "engine/uikit/widgets/vantor_button.h"
#include "game/base/game.h"
#include "ui/clubs/club_screen.h"
#include "ui/clubs/season_leaderboard.h"
#include "ui/clubs/season_panel.h"
#include "ui/dialogs/request_overlay.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using State = ClubSeasonLeaderboardOverlay::LeaderboardState;

TXClubManager& Clubs() { return *Game::ClubManager(); }
ClubManagerSeasonLeaderboard& Season() { return *Clubs().SeasonLeaderboard(); }

void JoinChannels() { ClubScreen::JoinChannels({ClubSocketChannel::ClubLeaderboard}); }

bool HasEntries(const GlobalClubLeaderboardsResponse& leaderboard) {
    return !leaderboard.top.IsEmpty() || !leaderboard.entries.IsEmpty();
}

}  // namespace

DESCRIBE(ClubSeasonLeaderboardOverlay, VantorScreenBase) {
    FIELDS(m_seasonPendingContainer, m_leaderboardContainer, m_leaderboardScrollRect,
           m_leaderboardScrollRectParent, m_leaderboardSpinnerElement, m_leaderboardInternetElement,
           m_leaderboardNotAvailableErrorMessage, m_leaderboardEmptyErrorMessage,
           m_leaderboardCalculatingPrizesContainer, m_leaderboardCalculatingPrizesSpinnerElement,
           m_leaderboardCalculatingPrizesInternetElement, m_seasonPrizes, m_focusOnClubButton);
    OPERATIONS(OnFocusOnClubPressed);
}

// ---------------------------------------------------------------- opening and closing

void ClubSeasonLeaderboardOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    ShowSeason();
}

void ClubSeasonLeaderboardOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    using enum ClubEventCode;
    SubscribeTo(ClubReportingEventCode::Club_Reported, [this](const Value& payload) {
        // HasSettled keeps a report from sending a request while another is under way.
        if (payload.If<bool>().value_or(false) && HasSettled() && Clubs().IsUserInClub())
            RequestLeaderboard();
    });
    SubscribeTo(Club_UserClubPointsUpdated, [this] { OnPointsUpdated(); });
    // Rows read the player's club whenever they are drawn, so a redraw is enough and no request is
    // needed.
    SubscribeTo(Club_UserClubReceived, [this] {
        if (m_leaderboardState == State::Received && Clubs().IsUserInClub())
            m_leaderboardScrollRect->RefreshContent();
    });
    // The tab may open before the socket does, or the socket may open again later; either way the
    // channel has to be joined then. The usual join is in OnHasTransitionedIn.
    SubscribeTo(Network_ClubSocketOpen, [] { JoinChannels(); });
    // Only a synced club has a spinner.
    SubscribeTo(Network_ReceivedUserClubSync, [this] { SetLeaderboardState(m_leaderboardState); });
    SubscribeTo(ClubSeasonLeaderboardEventCode::Club_SeasonUpdated, [this] { OnSeasonUpdated(); });
    SubscribeTo(ClubSeasonLeaderboardEventCode::Club_SeasonLeaderboardUpdated,
                &ClubSeasonLeaderboardOverlay::OnLeaderboardUpdated);
    // Comes after the subscriptions, so that an answer to a request made here finds its handler.
    CheckAvailability();
}

void ClubSeasonLeaderboardOverlay::OnHasTransitionedIn() {
    VantorScreenBase::OnHasTransitionedIn();
    JoinChannels();
}

void ClubSeasonLeaderboardOverlay::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    // Stops the spinners and connection checks, and keeps OnUpdate idle since None doesn't count
    // as settled.
    SetLeaderboardState(State::None);
}

void ClubSeasonLeaderboardOverlay::ShowSeason() {
    SetActive(m_seasonPendingContainer, !Season().SeasonActive());
    // The board stays visible as long as the season is active, but RequestLeaderboard asks for a
    // new one only while the season is in progress.
    SetActive(m_leaderboardContainer, Season().SeasonActive());
    if (m_seasonPrizes)
        m_seasonPrizes->RefreshContent(Season().ClubSeason(), Season().UserClubRank(),
                                       Season().SeasonInProgress());
}

// ---------------------------------------------------------------- where the leaderboard comes from

void ClubSeasonLeaderboardOverlay::CheckAvailability() {
    // Checked first, so waiting for rewards wins whether or not the season still counts as active.
    if (Season().WaitingForSeasonRewards()) return SetLeaderboardState(State::Finished);
    if (!Season().SeasonActive()) return SetLeaderboardState(State::None);

    SetLeaderboardState(State::Waiting);
    if (Season().CanRefreshLeaderboard()) return RequestLeaderboard();
    ShowLeaderboard(Season().GetSeasonLeaderboard());
}

void ClubSeasonLeaderboardOverlay::RequestLeaderboard() {
    if (!Season().SeasonInProgress() || !Clubs().IsUserInClub()) return;
    // The interval in OnUpdate counts from the sending of a request, not from its answer.
    m_lastLeaderboardRefreshTime = Clock::RealTime();
    // Waiting isn't settled, so OnUpdate sends nothing more until the answer has changed the
    // state.
    SetLeaderboardState(State::Waiting);
    Season().NetworkGetSeasonLeaderboard(Clubs().UserClub()->Club->clubId);
}

void ClubSeasonLeaderboardOverlay::OnLeaderboardUpdated(const Value& payload) {
    // An answer that arrives after the season's end is dropped; otherwise it would replace the
    // Finished state.
    if (!Season().SeasonActive() || Season().WaitingForSeasonRewards()) return;
    const auto leaderboard = payload.If<Shared<GlobalClubLeaderboardsResponse>>();
    // An empty payload is an expected failure and isn't logged, unlike one of the wrong type. Both
    // end as NotAvailable.
    if (!leaderboard && !payload.IsNothing())
        Debug::LogError(
            "ClubSeasonLeaderboardOverlay:OnReceivedLeaderboard expected to receive "
            "GlobalClubLeaderboardsResponse");
    ShowLeaderboard(leaderboard.value_or(nullptr));
}

void ClubSeasonLeaderboardOverlay::ShowLeaderboard(
    const Shared<GlobalClubLeaderboardsResponse>& leaderboard) {
    if (!leaderboard) return SetLeaderboardState(State::NotAvailable);
    if (!HasEntries(*leaderboard)) return SetLeaderboardState(State::Empty);
    Start(FillLeaderboard(leaderboard));
}

// By then the list has its size.
Routine ClubSeasonLeaderboardOverlay::FillLeaderboard(Shared<GlobalClubLeaderboardsResponse> leaderboard) {
    // The leaderboard is passed by value, so the routine keeps it alive across this wait.
    co_await EndOfFrame();
    // The tab can close during the wait. Going on would undo the None state set by
    // OnWillTransitionOut.
    if (!IsOpen()) co_return;
    const Shared<ClubSeason>& season = Season().ClubSeason();
    // The leaderboard may be of another season, whose places don't match the current prizes. The
    // first entry of either part is enough to tell.
    const auto isOfSeason = [&](const auto& entries) {
        return !entries.IsEmpty() && entries.First()->seasonId == Season().SeasonId();
    };
    const bool hasPrizes =
        Season().SeasonActive() && (isOfSeason(leaderboard->top) || isOfSeason(leaderboard->entries));
    // Received switches on the list's parent, so it has to come before Init scrolls and fills the
    // rows.
    SetLeaderboardState(State::Received);
    m_leaderboardScrollRect->Init(hasPrizes ? season->rewardTrophyGroups : nullptr, leaderboard->top,
                                  leaderboard->entries, leaderboard->firstEntryRank);
}

// ---------------------------------------------------------------- what is shown

void ClubSeasonLeaderboardOverlay::SetLeaderboardState(LeaderboardState state) {
    // Don't return early when the state is unchanged: the handler for a synced club passes the
    // current state just to have the spinner judged anew.
    m_leaderboardState = state;
    const auto run = [](const auto& spinner, const auto& connection, bool runs) {
        if (spinner) runs ? spinner->StartSpinner() : spinner->StopSpinner();
        if (connection) runs ? connection->StartDetecting() : connection->StopDetecting();
    };
    SetActive(m_leaderboardScrollRectParent, state == State::Received);
    run(m_leaderboardSpinnerElement, m_leaderboardInternetElement,
        state == State::Waiting && Clubs().UserClubSynced() && Clubs().Socket()->SocketConnected());
    SetActive(m_leaderboardNotAvailableErrorMessage, state == State::NotAvailable);
    SetActive(m_leaderboardEmptyErrorMessage, state == State::Empty);

    // A negative rank means there is no place to go to, so the button is hidden.
    const bool canFocus =
        (state == State::Waiting || state == State::Received) && Season().UserClubRank() >= 0;
    SetActive(m_focusOnClubButton, canFocus);
    SetInteractable(m_focusOnClubButton, canFocus);

    SetActive(m_leaderboardCalculatingPrizesContainer, state == State::Finished);
    run(m_leaderboardCalculatingPrizesSpinnerElement, m_leaderboardCalculatingPrizesInternetElement,
        state == State::Finished);
    ShowSeason();
}

void ClubSeasonLeaderboardOverlay::OnFocusOnClubPressed() {
    m_leaderboardScrollRect->ScrollToPlayersClubPosition();
}

// ---------------------------------------------------------------- what changes meanwhile

void ClubSeasonLeaderboardOverlay::OnSeasonUpdated() {
    ShowSeason();
    // Only a tab with nothing to show starts over here. In the other states the leaderboard stays,
    // and OnUpdate takes care of the season's end.
    if (m_leaderboardState == State::None) CheckAvailability();
}

// Points come in bursts, so the next request waits a while.
void ClubSeasonLeaderboardOverlay::OnPointsUpdated() {
    if (!Season().SeasonActive()) return;
    if (Season().CanRefreshLeaderboard()) return RequestLeaderboard();
    constexpr float kDelay = 30;
    // Moves the last refresh back so that the next one is due in 30 seconds. An update at 1000
    // makes it due at 1030; one at 1010 would make it 1040, but the min keeps 1030, so a burst
    // can't put the request off again and again.
    m_lastLeaderboardRefreshTime =
        std::min(m_lastLeaderboardRefreshTime, Clock::RealTime() - kLeaderboardRefreshTime + kDelay);
}

bool ClubSeasonLeaderboardOverlay::HasSettled() const {
    // Empty, NotAvailable and Finished count as settled too, so OnUpdate tries again after a
    // failure or when a season is running again.
    return m_leaderboardState != State::None && m_leaderboardState != State::Waiting;
}

void ClubSeasonLeaderboardOverlay::OnUpdate() {
    if (!IsOpen() || !HasSettled() || !Clubs().IsUserInClub() || !Clubs().Socket()->SocketConnected()) return;
    if (Season().SeasonInProgress()) {
        // Both must hold: the tab's own interval has passed, and the manager allows a refresh.
        if (Clock::RealTime() - m_lastLeaderboardRefreshTime >= kLeaderboardRefreshTime &&
            Season().CanRefreshLeaderboard())
            RequestLeaderboard();
    } else if (Season().WaitingForSeasonRewards() && m_leaderboardState != State::Finished) {
        // The state check above lets this happen once, instead of starting the spinner anew on
        // every update.
        SetLeaderboardState(State::Finished);
    }
}

}  // namespace torvex::game
