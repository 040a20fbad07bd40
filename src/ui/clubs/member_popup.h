// What can be done with a member of the player's club.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/data/wire/clubs.h"

namespace torvex::game {

struct ClubMemberActionsPopupData : VantorPopupData {
    REGISTERED(ClubMemberActionsPopupData)
public:
    explicit ClubMemberActionsPopupData(Shared<game::ClubMember> member = nullptr)
        : ClubMember(std::move(member)) {}

    Shared<game::ClubMember> ClubMember;  // of the player's own club
};

class ClubMemberActionsPopup : public BlurredPopupBase<ClubMemberActionsPopupData> {
    REGISTERED(ClubMemberActionsPopup)
public:
    using Data = ClubMemberActionsPopupData;

    void RefreshContent(const Value& payload) override;
    void OnReportPressed();
    void OnKickPressed();

private:
    Ref<Label> m_clubMemberNameLabel;
    Ref<Node> m_reportButton, m_kickButton;
    Shared<ClubMember> m_clubMember;
};

}  // namespace torvex::game
