// The end of a club season: where the club stands, and the player's prizes.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "game/data/api/clubs.h"
#include "ui/clubs/season_leaderboard.h"

namespace torvex::game {

struct ClubSeasonResultsPopupData : VantorPopupData {
    REGISTERED(ClubSeasonResultsPopupData)
public:
    explicit ClubSeasonResultsPopupData(bool isTest = false) : m_testPopup(isTest) {}

    bool m_testPopup = false;  // shows made-up results and claims nothing
};

// It claims the first prize that waits as soon as it is open, and closes when there is none.
class ClubSeasonResultsPopup : public BlurredPopupBase<ClubSeasonResultsPopupData> {
    REGISTERED(ClubSeasonResultsPopup)
public:
    using Data = ClubSeasonResultsPopupData;

    // As many clubs as fit, with that one in the middle as far as possible. Those around it count only where they are
    // far from the top.
    struct Window {
        ClubSeasonEntries entries;
        int firstRank;
    };
    static Window WindowAround(const Guid& clubId, const SeasonContextLeaderboard& leaderboard, int size);

    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override { OnClaimReward(); }
    void OnClaimReward();

private:
    void ReceiveClaim(const Shared<ClubSeasonClaimRewardsResponse>& response);
    void RefreshLeaderboard(const Shared<SeasonContextLeaderboard>& leaderboard);

    Ref<Label> m_seasonCountText;
    Ref<ClubSeasonLeaderboardSmall> m_clubSeasonLeaderboardSmall;
    Ref<SpinnerElement> m_waiting;  // until the prizes are here
    Ref<Node> m_claimButton;        // from then on
    Shared<ClubSeasonClaimRewardsResponse> m_claimRewardResponse;
};

}  // namespace torvex::game
