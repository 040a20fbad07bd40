/*
 * Fills the rows of a club's member list and brings the player's own row into view. The list keeps
 * the club, its members and the player's id. A row item that gets a new index finds the list among
 * its parents and asks it for the member at that index, and the element then sets its texts, marks
 * and colours. Init has to come first, since the rows read what it stores.
 */
#include "ui/clubs/member_list.h"

#include "engine/uikit/screens/navigation.h"
#include "game/base/login_manager.h"
#include "ui/clubs/member_popup.h"
#include "ui/kit/profile.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ClubMemberElement, Component) {
    FIELDS(m_background, m_playerRowBG, m_nonPlayerRowBG, m_posLabel, m_profileNameLabel, m_profilePicture,
           m_onlineMark, m_awayMark, m_onlineColour, m_offlineColour, m_clubRoleBG, m_clubPointsContainer,
           m_clubPointsLabel, m_dots, m_playerTextColour, m_textColour);
    OPERATIONS(OnClubMemberPressed);
}
DESCRIBE(ClubMembersScrollRect, VantorScrollRect) {}
DESCRIBE(ClubMembersScrollRectItem, VantorScrollerItem) { FIELDS(m_clubMemberElement); }

// A row can be given another member later, so each mark and colour is set for both outcomes, not
// just switched on. Without a club or a member the row stays as it was.
void ClubMemberElement::RefreshData(int memberIndex, const Shared<Club>& club,
                                    const Shared<ClubMember>& clubMember, const Guid& playerVantorId,
                                    bool seasonActive) {
    if (!club || !clubMember) return;
    m_club = club;
    m_clubMember = clubMember;
    m_isPlayer = clubMember->vantorId == playerVantorId;
    // About the player, not about the member in this row: it is the same for all rows of a club.
    m_isOwner = club->ownerId == playerVantorId;

    if (m_background) m_background->SetSprite(m_isPlayer ? m_playerRowBG : m_nonPlayerRowBG);
    SetText(m_posLabel, std::to_string(memberIndex + 1));
    const std::string name = clubMember->displayName.value_or("");
    SetText(m_profileNameLabel, m_isPlayer ? PlayerSocialName() : NameOrUnknown(name));
    SetActive(m_clubPointsContainer, seasonActive);
    SetText(m_clubPointsLabel, FormatAmount(clubMember->clubPoints));
    for (const Ref<Label>& label : {m_posLabel, m_profileNameLabel, m_clubPointsLabel})
        SetTint(label, m_isPlayer ? m_playerTextColour : m_textColour);

    if (m_profilePicture && m_isPlayer) m_profilePicture->ShowOwn();
    // With kRowsWithPicture at 10, indexes 0 to 9 pass the member's social id and index 10 onwards
    // passes an empty one. The player's own row is exempt from this limit.
    if (m_profilePicture && !m_isPlayer)
        m_profilePicture->Show(memberIndex < kRowsWithPicture ? clubMember->socialId.value_or("") : "");
    // The player counts as online whatever state the member data holds.
    const bool isOnline = m_isPlayer || clubMember->onlineState == ClubMemberOnlineStateObject::Online;
    SetActive(m_onlineMark, isOnline);
    SetTint(m_onlineMark, m_onlineColour);
    SetActive(m_awayMark, !isOnline);
    SetTint(m_awayMark, m_offlineColour);
    SetActive(m_clubRoleBG, club->GetMemberRole(clubMember) == ClubMemberRole::Owner);
    // The same condition as in OnClubMemberPressed, so the dots show just where a press opens the
    // popup.
    SetActive(m_dots, m_isOwner && !m_isPlayer);
}

void ClubMemberElement::OnClubMemberPressed() {
    if (m_isOwner && !m_isPlayer)
        Navigation::OpenPopup(PopupNames::ClubMemberActionsPopup,
                              Make<ClubMemberActionsPopupData>(m_clubMember));
}

// ---------------------------------------------------------------- the list

void ClubMembersScrollRect::Init(const Shared<Club>& club, Members clubMembers, bool snapToPlayer,
                                 bool seasonActive) {
    m_club = club;
    m_clubMembers = std::move(clubMembers);
    m_seasonActive = seasonActive;
    m_playerVantorId = Guid::Parse(LoginManager::UserId()).value_or(Guid());
    // Comes after the members and the player's id are stored, because rows read both through
    // ShowMember, and before the check below, which needs the new count.
    SetItemCount(static_cast<int>(m_clubMembers.size()));
    if (const auto place = snapToPlayer && CanScrollToPlayersPosition() ? PlayersPlace() : std::nullopt)
        SnapNormalized(*place);
    RefreshContent();
}

bool ClubMembersScrollRect::CanScrollToPlayersPosition() const {
    return !m_clubMembers.empty() && ItemCount() >= std::ssize(Items());
}

// The index divided by the number of members: index 5 of 20 gives 0.25, and the last one gives
// 0.95, not 1. A player who isn't in the list has no place, and then nothing scrolls.
std::optional<float> ClubMembersScrollRect::PlayersPlace() const {
    const auto player = std::ranges::find(m_clubMembers, m_playerVantorId, &ClubMember::vantorId);
    if (player == m_clubMembers.end()) return std::nullopt;
    return static_cast<float>(player - m_clubMembers.begin()) / static_cast<float>(m_clubMembers.size());
}

void ClubMembersScrollRect::ScrollToPlayersPosition() {
    if (!CanScrollToPlayersPosition() || !m_playerVantorId.IsValid()) return;
    if (const auto place = PlayersPlace()) AutoScrollNormalized(*place);
}

void ClubMembersScrollRect::ShowMember(ClubMemberElement& row, int index) const {
    // An index outside the current members leaves the row untouched.
    if (index < 0 || index >= std::ssize(m_clubMembers)) return;
    row.RefreshData(index, m_club, m_clubMembers[static_cast<size_t>(index)], m_playerVantorId,
                    m_seasonActive);
}

void ClubMembersScrollRectItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<ClubMembersScrollRect>(Inactive::Too);
    if (list && m_clubMemberElement) list->ShowMember(*m_clubMemberElement, index);
}

}  // namespace torvex::game
