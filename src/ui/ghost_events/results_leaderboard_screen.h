// After a ghost race: what it has changed on the leaderboard.
#pragma once

#include "engine/uikit/screens/blurred_background.h"

namespace torvex::game {

class LiveEventLogoElement;
class PvGEventLeaderboardScrollRect;

// Its data is whether the player has won.
class PvGEventResultsLeaderboardScreen : public BlurredScreenBase {
    REGISTERED(PvGEventResultsLeaderboardScreen)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionOut() override;
    void OnNextClicked();
    void OnBackButton() override { OnNextClicked(); }  // not to the results again

private:
    Ref<Label> m_topBarTitle;
    Ref<Graphic> m_topBarBackground;
    Ref<LiveEventLogoElement> m_topBarLogo;
    Ref<PvGEventLeaderboardScrollRect> m_leaderboard;
    bool m_raceWon = false;
};

}  // namespace torvex::game
