/*
 * Shows clubs as rows of a scrolling list and fills the card that a row, or another panel, uses
 * for one club. The list keeps the clubs; a row that gets an index finds the list among its
 * parents, asks it for the club and hands that to its card. A press runs the other way, from the
 * row's index to the club, and ends in a selection and an event that tells which club was chosen.
 */
#include "ui/clubs/club_list.h"

#include "engine/uikit/widgets/spinner_element.h"
#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "ui/clubs/badge.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ClubItem, Component) {
    FIELDS(m_clubName, m_clubDescription, m_clubDescriptionContainer, m_clubMemberAmount, m_clubIcon,
           m_clubPointsText);
}
DESCRIBE(ClubListScrollRect, VantorScrollRect) {}
DESCRIBE(ClubListScrollRectItem, VantorScrollerItem) {
    FIELDS(m_clubItem, m_clubItemContainer, m_loadingContainer, m_loadingSpinner, m_clubPointsContainer,
           m_background, m_unselectedBackgroundSprite, m_selectedBackgroundSprite, m_texts,
           m_textUnselectedColor, m_textSelectedColor);
    OPERATIONS(OnClicked);
}

void ClubItem::RefreshData(const Shared<TXClub>& club) {
    // Without a club the card keeps its former texts, so whoever calls this has to hide it.
    if (!club) return;
    const auto clubs = Game::ClubManager();
    const bool isOwn = clubs->IsUserInClub() && clubs->UserClub()->Club->clubId == club->clubId;
    // The player's own club is exempt, so its members still read its name when it is hidden. Icon,
    // member count and points are shown in either case.
    const bool isAnonymous = !isOwn && (club->hidden || clubs->Reporting().IsClubReported(club->clubId));
    const std::string description = isAnonymous ? "" : club->description.value_or("");

    SetText(m_clubName, isAnonymous ? club->clubId.ToString() : club->name.value_or(""));
    SetActive(m_clubDescriptionContainer, !description.empty());
    SetText(m_clubDescription, description);
    if (m_clubIcon) m_clubIcon->RefreshData(club);
    SetText(m_clubMemberAmount, Format("{0}/{1}", club->numMembers, clubs->MaxClubMemberLimit()));
    SetText(m_clubPointsText, FormatAmount(club->clubPointsTotal));
}

// ---------------------------------------------------------------- the list

void ClubListScrollRect::Init(Clubs clubs) {
    m_clubs = std::move(clubs);
    // The clubs are stored before this, since rows look them up by index.
    SetItemCount(static_cast<int>(m_clubs.size()));
    RefreshContent();
    SetSelectedIndex(-1);
}

Shared<TXClub> ClubListScrollRect::ClubAt(int index) const {
    // With 3 clubs, -1 and 3 give null, just like an entry that is being fetched.
    return index >= 0 && index < std::ssize(m_clubs) ? m_clubs[static_cast<size_t>(index)] : nullptr;
}

void ClubListScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<ClubListScrollRect>(Inactive::Too);
    if (!list) return;
    const Shared<TXClub> club = list->ClubAt(index);
    SetActive(m_clubItemContainer, club != nullptr);
    SetActive(m_loadingContainer, !club);
    if (m_loadingSpinner) club ? m_loadingSpinner->StopSpinner() : m_loadingSpinner->StartSpinner();
    SetActive(m_clubPointsContainer, Game::ClubManager()->SeasonLeaderboard()->SeasonActive());
    if (m_clubItem) m_clubItem->RefreshData(club);
    ShowSelection();
}

void ClubListScrollRectItem::Select(bool isSelected, bool fromScrollRect) {
    VantorScrollerItem::Select(isSelected, fromScrollRect);
    ShowSelection();
}

void ClubListScrollRectItem::ShowSelection() {
    if (m_background)
        m_background->SetSprite(IsSelected() ? m_selectedBackgroundSprite : m_unselectedBackgroundSprite);
    for (const Ref<Graphic>& text : m_texts)
        SetTint(text, IsSelected() ? m_textSelectedColor : m_textUnselectedColor);
}

void ClubListScrollRectItem::OnClicked() {
    const auto list = FindInParents<ClubListScrollRect>(Inactive::Too);
    const Shared<TXClub> club = list ? list->ClubAt(Index()) : nullptr;
    // A row that is still loading can't be chosen.
    if (!club) return;
    list->SetSelectedIndex(Index());
    EventRouter::Route(GameUIEventCode::FindClub_ClubSelected, club);
}

}  // namespace torvex::game
