// The home of a player who is in a club. Its tabs are overlays: members_tab.h and season_tab.h.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/screens/blurred_background.h"
#include "game/clubs/club_manager.h"
#include "ui/kit/option_toggle.h"

namespace torvex::game {

class ClubPanel;
class ClubSeasonLeaderboardPanel;

// May be opened with its data, or only the name of a tab's overlay. While it is open, the club's socket stays connected.
class ClubScreen : public BlurredScreenBase {
    REGISTERED(ClubScreen)
public:
    using Data = TabScreenData;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnClubSettingsButtonPressed();

    static LocalisationKeys LeaveMessage(ClubLeaveReason reason);  // kicked or disbanded
    // What a tab needs to hear from the backend. Nothing while the socket isn't connected.
    static void JoinChannels(std::vector<ClubSocketChannel> channels);

protected:
    void OnOverlaysRefreshed() override;
    void OnBackButton() override;

private:
    void Connect();
    void OpenSocketRequestOverlay();
    void RefreshUserClubPanel();
    void OnOverlayOpened(const Value& payload);
    void OnUserClubLeft(const Value& payload);
    void OnPopupClosed(const Value& payload);

    Ref<Label> m_clubName;
    Ref<ClubPanel> m_clubDefaultPanel;
    Ref<ClubSeasonLeaderboardPanel> m_clubLeaderboardPanel;  // in its place beside the season's leaderboard
    OverlayNamesClass m_defaultOverlay;
    std::vector<Ref<OverlayToggle>> m_overlayToggles;
    Ref<Node> m_seasonLeaderboardIcon;  // on its tab, during a season, like the season's number
    Ref<Label> m_seasonLeaderboardToggleSeasonCountLabel;

    OverlayNames m_currentOverlay = OverlayNames::None, m_firstOverlayName = OverlayNames::None;
    Value m_firstOverlayParam;
};

}  // namespace torvex::game
