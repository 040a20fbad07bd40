/*
 * Hosts the tabs of the player's club, keeps its socket alive and shows a panel that suits the
 * open tab. RefreshContent picks the first tab and connects; OnOverlaysRefreshed then opens that
 * tab, and OnOverlayOpened keeps m_currentOverlay in step when another is opened. Events about the
 * club, its points and the season lead to RefreshUserClubPanel, which reads the managers afresh.
 * What opening switches on, closing has to undo: reconnecting, the connecting overlay, the joined
 * channels, the hub controls and the panels' timers.
 */
#include "ui/clubs/club_screen.h"

#include "engine/uikit/widgets/screen_images.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/player/ftue_manager.h"
#include "game/popups/message_popup_data.h"
#include "ui/clubs/club_panel.h"
#include "ui/clubs/club_popups.h"
#include "ui/clubs/season_panel.h"
#include "ui/dialogs/socket_request_overlay.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/main/screen_manager.h"
#include "ui/rewards/rewards_popups.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

TXClubManager& Clubs() { return *Game::ClubManager(); }
ClubManagerSeasonLeaderboard& Season() { return *Clubs().SeasonLeaderboard(); }
ClubSocketConnection& Socket() { return *Clubs().Socket(); }

}  // namespace

DESCRIBE(ClubScreen, BlurredScreenBase) {
    FIELDS(m_clubName, m_clubDefaultPanel, m_clubLeaderboardPanel, m_defaultOverlay, m_overlayToggles,
           m_seasonLeaderboardIcon, m_seasonLeaderboardToggleSeasonCountLabel);
    OPERATIONS(OnClubSettingsButtonPressed);
}

void ClubScreen::RefreshContent(const Value& payload) {
    BlurredScreenBase::RefreshContent(payload);
    // OnWillTransitionOut sets the matching finish marker.
    ScreenImages::Get()->SetCachedEntriesMarkerStartDateTime();

    // A club that is new to the season sees at once what there is to win.
    const bool isNewToSeason =
        Clubs().IsUserInClub() && Clubs().UserClub()->Club->clubPointsTotal == 0 && Season().SeasonActive();
    const OverlayNames usual =
        isNewToSeason ? OverlayNames::ClubSeasonLeaderboardOverlay : m_defaultOverlay.Value();
    // Whatever the payload names wins over both: with data for another tab, even a club new to the
    // season starts there.
    const Shared<Data> data = Data::Of(payload);
    m_firstOverlayName = data ? data->m_overlayName : usual;
    m_firstOverlayParam = data ? data->m_overlayParam : Value();
    // Set before the panel is refreshed, which picks its layout by it.
    m_currentOverlay = m_firstOverlayName;
    RefreshUserClubPanel();
    Connect();

    Analytics::Payload club;
    if (Clubs().IsUserInClub())
        club = {{"Club.ID", Clubs().UserClub()->Club->clubId.ToString()},
                {"Club.Name", OrEmpty(Clubs().UserClub()->Club->name)}};
    Analytics::UI::ScreenOpen(NameText(), club);
}

// Until the backend has told the whole club, the screen is covered.
void ClubScreen::Connect() {
    // From here until OnWillTransitionOut a lost connection is taken up again.
    Socket().AutoReconnect = true;
    if (Clubs().UserClubSynced()) return;
    // If the socket can't connect now, say because it is already at it, the overlay still opens
    // and waits for the sync.
    if (Socket().ReadyToConnect()) Socket().OpenSocketConnection();
    OpenSocketRequestOverlay();
}

void ClubScreen::OpenSocketRequestOverlay() {
    // Connect() and the socket's attempt event can both ask for the overlay, so a second one is
    // held back.
    if (!ScreenManager::Exists() || ScreenManager::Get()->IsOverlayOpen(OverlayNames::SocketRequestOverlay))
        return;
    Navigation::OpenOverlay(OverlayNames::SocketRequestOverlay,
                            Make<SocketRequestOverlay::Payload>(GameSocketEndpoint::Club,
                                                                ClubEventCode::Network_ReceivedUserClubSync,
                                                                Localise(Key::CLUB_CONNECTING_TO_CLUB)));
}

void ClubScreen::RefreshUserClubPanel() {
    if (!Clubs().IsUserInClub()) return;
    const Shared<TXUserClub>& userClub = Clubs().UserClub();
    const Shared<ClubSeason>& season = Season().ClubSeason();
    // The two totals can differ for a while, so the higher is shown: 1200 from the club and 1250
    // from the season give 1250.
    const int64_t points = std::max(userClub->TotalClubPoints, Season().UserClubPoints());
    const bool isActive = Season().SeasonActive();
    const bool showsSeason = isActive && m_currentOverlay == OverlayNames::ClubSeasonLeaderboardOverlay;

    SetText(m_clubName, userClub->Club->name.value_or(""));
    SetActive(m_clubDefaultPanel, !showsSeason);
    SetActive(m_clubLeaderboardPanel, showsSeason);
    // One panel is filled, the one on show; the other catches up when the tab changes.
    if (!showsSeason && m_clubDefaultPanel)
        m_clubDefaultPanel->RefreshData(userClub, season, points, isActive, Season().SeasonInProgress());
    if (showsSeason && m_clubLeaderboardPanel)
        m_clubLeaderboardPanel->Refresh(userClub, season, points, Season().UserClubRank(),
                                        Season().SeasonInProgress());

    SetActive(m_seasonLeaderboardIcon, isActive);
    SetActive(m_seasonLeaderboardToggleSeasonCountLabel, isActive);
    // The season is read without a test, so an active one must have its ClubSeason. With none
    // active it may be null, which ClubPanel allows for.
    if (isActive) SetText(m_seasonLeaderboardToggleSeasonCountLabel, std::to_string(season->seasonNumber));
}

void ClubScreen::OnWillTransitionIn() {
    BlurredScreenBase::OnWillTransitionIn();
    SetHubControlsEnabled(false);
    SubscribeTo(VantorUIEventCode::PopupClosed, &ClubScreen::OnPopupClosed);
    SubscribeTo(VantorUIEventCode::OverlayOpened, &ClubScreen::OnOverlayOpened);

    using Event = ClubEventCode;
    for (const Event code :
         {Event::Club_UserClubReceived, Event::Club_MembersReceived, Event::Club_UserClubPointsUpdated})
        SubscribeTo(code, [this] { RefreshUserClubPanel(); });
    SubscribeTo(Event::Club_UserClubLeft, &ClubScreen::OnUserClubLeft);
    // When the socket tries to connect again, the screen is covered once more.
    SubscribeTo(Event::Network_ClubSocketAttemptingConnection, [this] { OpenSocketRequestOverlay(); });

    using SeasonEvent = ClubSeasonLeaderboardEventCode;
    for (const SeasonEvent code : {SeasonEvent::Club_SeasonUpdated, SeasonEvent::Club_UserClubRankUpdated})
        SubscribeTo(code, [this] { RefreshUserClubPanel(); });
    SubscribeTo(SeasonEvent::Club_SeasonRewardUpdated, [] {
        if (Season().HasSeasonRewards()) Navigation::OpenPopup(PopupNames::ClubSeasonResultsPopup);
    });
}

void ClubScreen::OnHasTransitionedIn() {
    BlurredScreenBase::OnHasTransitionedIn();
    if (!Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::Clubs, FTUEStep::ClubsIntroduction))
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::Clubs, FTUEStep::ClubsIntroduction);
}

void ClubScreen::OnWillTransitionOut() {
    BlurredScreenBase::OnWillTransitionOut();
    ScreenImages::Get()->SetCachedEntriesMarkerFinishDateTime();
    // Switched off first, so that the socket isn't reconnected for a screen that is going.
    Socket().AutoReconnect = false;
    Navigation::CloseOverlay(OverlayNames::SocketRequestOverlay);  // nobody waits for the club any more
    // The channels are left, but the connection itself isn't closed here.
    if (Socket().SocketConnected() && !Socket().ActiveChannels().empty())
        Socket().LeaveChannel(Socket().ActiveChannels());
    SetHubControlsEnabled(true);
}

void ClubScreen::OnHasTransitionedOut() {
    BlurredScreenBase::OnHasTransitionedOut();
    // Stopped after the transition, so the countdown runs as long as it can be seen.
    if (m_clubDefaultPanel) m_clubDefaultPanel->StopUpdating();
    if (m_clubLeaderboardPanel) m_clubLeaderboardPanel->StopUpdating();
}

// ---------------------------------------------------------------- tabs

void ClubScreen::JoinChannels(std::vector<ClubSocketChannel> channels) {
    if (!Socket().SocketConnected()) return;
    // Tabs may ask for the same channel twice; one that is active or being joined is dropped, and
    // if none is left no request is sent.
    std::erase_if(channels, [](ClubSocketChannel channel) {
        return Socket().IsChannelActive(channel) || Socket().IsJoiningChannel(channel);
    });
    if (!channels.empty()) Socket().JoinChannel(channels);
}

void ClubScreen::OnOverlaysRefreshed() {
    BlurredScreenBase::OnOverlaysRefreshed();
    // Relies on RefreshContent having stored the name and parameter first.
    OpenFirstTab(m_overlayToggles, m_firstOverlayName, m_firstOverlayParam);
}

void ClubScreen::OnOverlayOpened(const Value& payload) {
    const Ref<VantorScreenBase> overlay = payload.If<Ref<VantorScreenBase>>().value_or(nullptr);
    // Other overlays report here too, such as the one that waits for the socket. If they counted,
    // m_currentOverlay would lose the season tab and the default panel would come back.
    if (!overlay || std::ranges::none_of(m_overlayToggles, [&](const auto& tab) {
            return tab->OverlayName() == overlay->OverlayName();
        }))
        return;
    m_currentOverlay = overlay->OverlayName();
    RefreshUserClubPanel();
}

// ---------------------------------------------------------------- presses and events

void ClubScreen::OnClubSettingsButtonPressed() {
    Navigation::OpenPopup(PopupNames::ClubOptionsPopup,
                          Make<ClubPopupData>(Clubs().IsUserInClub() ? Clubs().UserClub()->Club : nullptr));
}

// Not to the search or the editor that the player came from.
void ClubScreen::OnBackButton() { Navigation::GoToScreen(ScreenNames::CarScreen); }

void ClubScreen::OnUserClubLeft(const Value& payload) {
    // FindClubScreen shows a pending message when it opens, so without this the player would be
    // told twice.
    Clubs().ClearPendingLeaveMessage();
    const ClubLeaveReason reason = payload.If<ClubLeaveReason>().value_or(ClubLeaveReason::None);
    // Without a reason there is nothing to explain. A payload of another type is treated alike.
    if (reason == ClubLeaveReason::None) return OnBackButton();
    Navigation::CloseOverlay(OverlayNames::SocketRequestOverlay);  // it would wait for the club for ever
    Navigation::OpenPopup(
        PopupNames::MessagePopup,
        Make<MessagePopupData>(LeaveMessage(reason), Key::BUTTON_OK, [self = Ref<ClubScreen>(this)] {
            // The popup may be answered after the player has gone elsewhere; then he isn't pulled
            // to another screen.
            if (self && self->IsOpen()) self->OnBackButton();
        }));
}

LocalisationKeys ClubScreen::LeaveMessage(ClubLeaveReason reason) {
    return reason == ClubLeaveReason::Kicked ? Key::CLUB_LEAVE_REASON_KICKED
                                             : Key::CLUB_LEAVE_REASON_DISBANDED;
}

void ClubScreen::OnPopupClosed(const Value& payload) {
    const auto rewards = payload.If<Ref<VantorScreenBase>>().value_or(nullptr).As<RewardsPopup>();
    // Other popups, and rewards without a car, are ignored here.
    if (!rewards || !rewards->HasCarReward()) return;
    Navigation::CloseAllPopups();
    GoToCarDelivery(PendingCarsToReveal::PrizeCars);
}

namespace {

// The payload is a bare overlay name, which the screen accepts in place of its data.
const ScreenSample kSeason({.name = ScreenNames::ClubScreen, .variant = "season", .data = [] {
                                return OverlayNames::ClubSeasonLeaderboardOverlay;
                            }});

}  // namespace

}  // namespace torvex::game
