// The player's club in its season: place, points, what there is to win, and for how long.
#pragma once

#include "ui/clubs/badge.h"
#include "ui/clubs/season_timer.h"

namespace torvex::game {

class PvGEventPrizesContainer;
class RewardItem;

class ClubSeasonLeaderboardPanel : public Component {
    REGISTERED(ClubSeasonLeaderboardPanel)
public:
    // A position of 0 isn't known yet.
    void Refresh(const Shared<TXUserClub>& userClub, const Shared<ClubSeason>& season, int64_t clubPoints,
                 int32_t clubPosition, bool isSeasonInProgress);
    void StopUpdating();

private:
    void ShowStandings(bool areShown);  // only while the season runs

    Ref<Label> m_seasonNameText, m_seasonCounterText;
    Ref<ClubSeasonTimer> m_seasonTimer;
    Ref<Node> m_clubScoreContainer, m_userScoreContainer, m_clubPositionContainer;
    Ref<Label> m_clubScoreText, m_userScoreText, m_clubPositionText;
    Ref<ClubIconElement> m_clubIcon;
    Ref<RewardItem> m_topPrize;
};

// What the places of the season win.
class ClubSeasonLeaderboardPrizes : public Component {
    REGISTERED(ClubSeasonLeaderboardPrizes)
public:
    void RefreshContent(const Shared<ClubSeason>& season, int32_t clubPosition, bool isSeasonInProgress);

private:
    Ref<PvGEventPrizesContainer> m_prizesContainer;
};

}  // namespace torvex::game
