// The tab with the members of the player's club, those with the most points first.
#pragma once

#include "engine/uikit/screens/screen_base.h"

namespace torvex::game {

class ClubMembersScrollRect;

class ClubMembersOverlay : public VantorScreenBase {
    REGISTERED(ClubMembersOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnWillTransitionOut() override;
    void OnLateUpdate() override;

private:
    void RefreshMembers();
    void RefreshSeasonEnd();
    Routine WaitForSeasonEnd();

    Ref<Node> m_headerClubPointsLabelContainer;  // while points count
    Ref<ClubMembersScrollRect> m_clubMembersScrollRect;
    Ref<Node> m_seasonEndedBar;  // the season is over, and its prizes aren't known yet

    bool m_refreshClubMembersList = false;  // late in this frame, however much has changed
    bool m_firstRefresh = true;
    RoutineHandle m_seasonEndRoutine;
};

}  // namespace torvex::game
