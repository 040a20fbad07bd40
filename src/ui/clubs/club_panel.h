// The player's club beside the list of its members: who it is, and how long the season goes on.
#pragma once

#include "game/clubs/user_club.h"
#include "ui/clubs/season_timer.h"

namespace torvex::game {

class ClubItem;

class ClubPanel : public Component {
    REGISTERED(ClubPanel)
public:
    void RefreshData(const Shared<TXUserClub>& userClub, const Shared<ClubSeason>& season, int64_t clubPoints,
                     bool seasonActive, bool seasonInProgress);
    void StopUpdating();

private:
    void ShowSeason(bool isActive, bool isInProgress);

    Ref<ClubItem> m_clubItem;
    Ref<Node> m_clubScoreContainer;  // while points count
    Ref<Label> m_clubScore, m_clubMemberAmount;
    Ref<Node> m_seasonContainer;
    Ref<Label> m_seasonNameText;
    Ref<ClubSeasonTimer> m_seasonTimer;
};

}  // namespace torvex::game
