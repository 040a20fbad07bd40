// The members of the player's club.
#pragma once

#include "engine/uikit/label.h"
#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/wire/clubs.h"

namespace torvex::game {

class ProfilePicture;

class ClubMemberElement : public Component {
    REGISTERED(ClubMemberElement)
public:
    void RefreshData(int memberIndex, const Shared<Club>& club, const Shared<ClubMember>& clubMember,
                     const Guid& playerVantorId, bool seasonActive);
    void OnClubMemberPressed();  // offers the owner what he can do with a member

private:
    static constexpr int kRowsWithPicture = 10;

    Ref<Image> m_background;
    Asset<Sprite> m_playerRowBG, m_nonPlayerRowBG;
    Ref<Label> m_posLabel, m_profileNameLabel;
    Ref<ProfilePicture> m_profilePicture;
    Ref<Graphic> m_onlineMark, m_awayMark;  // a dot, a ring
    Colour m_onlineColour, m_offlineColour;
    Ref<Node> m_clubRoleBG;  // marks the owner
    Ref<Node> m_clubPointsContainer;
    Ref<Label> m_clubPointsLabel;
    Ref<Node> m_dots;  // a press does something
    Colour m_playerTextColour, m_textColour;

    Shared<Club> m_club;
    Shared<ClubMember> m_clubMember;
    bool m_isPlayer = false;
    bool m_isOwner = false;  // the player owns the club
};

class ClubMembersScrollRect : public VantorScrollRect {
    REGISTERED(ClubMembersScrollRect)
public:
    using Members = std::vector<Shared<ClubMember>>;
    void Init(const Shared<Club>& club, Members clubMembers, bool snapToPlayer, bool seasonActive);
    bool CanScrollToPlayersPosition() const;  // false while all rows fit
    void ScrollToPlayersPosition();

    void ShowMember(ClubMemberElement& row, int index) const;

private:
    std::optional<float> PlayersPlace() const;  // as a share of the list

    Shared<Club> m_club;
    Members m_clubMembers;
    bool m_seasonActive = false;
    Guid m_playerVantorId;
};

class ClubMembersScrollRectItem : public VantorScrollerItem {
    REGISTERED(ClubMembersScrollRectItem)
protected:
    void OnIndexChanged(int index) override;

private:
    Ref<ClubMemberElement> m_clubMemberElement;
};

}  // namespace torvex::game
