/*
 * Fills the club's card, points, member count and season countdown from what the club screen
 * passes in. The countdown gets a callback into the panel, which then reads the season's state
 * afresh, so the containers can change without another RefreshData.
 */
#include "ui/clubs/club_panel.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "ui/clubs/club_list.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ClubPanel, Component) {
    FIELDS(m_clubItem, m_clubScoreContainer, m_clubScore, m_clubMemberAmount, m_seasonContainer,
           m_seasonNameText, m_seasonTimer);
}

void ClubPanel::RefreshData(const Shared<TXUserClub>& userClub, const Shared<ClubSeason>& season,
                            int64_t clubPoints, bool seasonActive, bool seasonInProgress) {
    ShowSeason(seasonActive, seasonInProgress);
    if (userClub) {
        if (m_clubItem) m_clubItem->RefreshData(userClub->Club);
        // Outside a running season the score keeps its old text, but ShowSeason has hidden its
        // container.
        if (seasonInProgress) SetText(m_clubScore, FormatAmount(clubPoints));
        SetText(m_clubMemberAmount,
                Format("{0}/{1}", userClub->ClubMembers.Count(), Game::ClubManager()->MaxClubMemberLimit()));
    }
    if (!season) return;
    SetText(m_seasonNameText, season->name.value_or(""));
    if (m_seasonTimer)
        m_seasonTimer->Show(season, [self = Ref<ClubPanel>(this)] {
            // The flags passed in may be out of date by now, and the panel may be gone, hence the
            // Ref.
            const auto seasons = Game::ClubManager()->SeasonLeaderboard();
            if (self) self->ShowSeason(seasons->SeasonActive(), seasons->SeasonInProgress());
        });
}

void ClubPanel::ShowSeason(bool isActive, bool isInProgress) {
    SetActive(m_seasonContainer, isActive);
    SetActive(m_clubScoreContainer, isInProgress);
}

void ClubPanel::StopUpdating() {
    if (m_seasonTimer) m_seasonTimer->StopUpdating();
}

}  // namespace torvex::game
