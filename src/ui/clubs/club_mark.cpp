/*
 * Passes a badge to its icon and switches the highlight by comparing club ids.
 */
#include "ui/clubs/club_mark.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "ui/clubs/badge.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ClubMark, Component) { FIELDS(m_badge, m_sameClubPanel); }

void ClubMark::Show(const Guid& clubId, const Shared<PvGClubBadge>& badge) {
    GetNode()->SetActive(badge != nullptr);
    if (m_badge) m_badge->RefreshData(badge);
    const TXClubManager& clubs = *Game::ClubManager();
    // Membership is tested first, so UserClub() isn't read for a player without a club.
    SetActive(m_sameClubPanel, clubs.IsUserInClub() && clubs.UserClub()->Club->clubId == clubId);
}

}  // namespace torvex::game
