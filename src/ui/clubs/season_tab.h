// The tab with the season's leaderboard of all clubs, and what its places win.
#pragma once

#include "engine/uikit/screens/screen_base.h"
#include "game/data/api/clubs.h"

namespace torvex {
class SpinnerElement;
class VantorButton;
}  // namespace torvex

namespace torvex::game {

class ClubSeasonLeaderboardPrizes;
class ClubSeasonLeaderboardScrollRect;
class InternetElement;

class ClubSeasonLeaderboardOverlay : public VantorScreenBase {
    REGISTERED(ClubSeasonLeaderboardOverlay)
public:
    // Finished: the season is over, and its prizes aren't known yet.
    NESTED_ENUM(LeaderboardState, int32_t, None = -1, Waiting, Received, NotAvailable, Finished, Empty)
    static constexpr float kLeaderboardRefreshTime = 120;  // seconds

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnUpdate() override;
    void OnFocusOnClubPressed();

private:
    void ShowSeason();
    void CheckAvailability();
    void RequestLeaderboard();
    void ShowLeaderboard(const Shared<GlobalClubLeaderboardsResponse>& leaderboard);
    Routine FillLeaderboard(Shared<GlobalClubLeaderboardsResponse> leaderboard);
    void SetLeaderboardState(LeaderboardState state);
    void OnSeasonUpdated();
    void OnLeaderboardUpdated(const Value& payload);
    void OnPointsUpdated();
    bool HasSettled() const;  // no request is on its way

    Ref<Node> m_seasonPendingContainer, m_leaderboardContainer;  // between two seasons, and during one
    Ref<ClubSeasonLeaderboardScrollRect> m_leaderboardScrollRect;
    Ref<Node> m_leaderboardScrollRectParent;
    Ref<SpinnerElement> m_leaderboardSpinnerElement, m_leaderboardCalculatingPrizesSpinnerElement;
    Ref<InternetElement> m_leaderboardInternetElement, m_leaderboardCalculatingPrizesInternetElement;
    Ref<Node> m_leaderboardNotAvailableErrorMessage, m_leaderboardEmptyErrorMessage;
    Ref<Node> m_leaderboardCalculatingPrizesContainer;
    Ref<ClubSeasonLeaderboardPrizes> m_seasonPrizes;
    Ref<VantorButton> m_focusOnClubButton;

    LeaderboardState m_leaderboardState = LeaderboardState::None;
    double m_lastLeaderboardRefreshTime = 0;  // real time of the last request
};

}  // namespace torvex::game
