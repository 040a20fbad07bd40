/*
 * Shows one club member by name and offers to report or kick him. RefreshContent takes the member
 * from the popup's data and keeps him for both buttons. Each button closes the popup first, then
 * goes on to the report form, a confirmation or a message that says why it can't be done.
 */
#include "ui/clubs/member_popup.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/clubs/report_popups.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

TXClubManager& Clubs() { return *Game::ClubManager(); }

}  // namespace

DESCRIBE(ClubMemberActionsPopupData, VantorPopupData) {}
DESCRIBE(ClubMemberActionsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_clubMemberNameLabel, m_reportButton, m_kickButton);
    OPERATIONS(OnReportPressed, OnKickPressed);
}

void ClubMemberActionsPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // it isn't being opened
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData || !m_popupData->ClubMember) return;
    m_clubMember = m_popupData->ClubMember;
    SetText(m_clubMemberNameLabel, OrEmpty(m_clubMember->displayName));
    // The check for a club comes first because the role is read from the player's club. Anyone but
    // the owner sees no kick button.
    SetActive(m_kickButton, Clubs().IsUserInClub() && Clubs().UserClub()->Role() == ClubMemberRole::Owner);
}

void ClubMemberActionsPopup::OnReportPressed() {
    Close();
    // A player who can't be reported again gets a message in place of the form.
    if (Clubs().Reporting().CanReportPlayer(m_clubMember->vantorId))
        Navigation::OpenPopup(PopupNames::PlayerReportPopup,
                              Make<PlayerReportPopupData>(m_clubMember->vantorId));
    else
        ShowMessage(Key::PLAYER_REPORT_REPEAT);
}

void ClubMemberActionsPopup::OnKickPressed() {
    Close();
    const auto season = Clubs().SeasonLeaderboard();
    // Both season checks run at the press, not when the popup opens, so a popup left open into the
    // blocked time still refuses the kick. The first message includes a countdown, the second
    // covers the wait for the prizes.
    if (season->InSeasonEndKickPreventionTime())
        return ShowMessage(
            LocaliseFormat(Key::CLUB_KICK_DISABLED_BEFORE_SEASON_END,
                           FormatCountdown(Duration::FromSeconds(Clubs().SeasonEndKickDisableTime()))));
    if (season->WaitingForSeasonRewards()) return ShowMessage(Key::CLUB_KICK_DISABLED_CALCULATING_PRIZES);

    // The kick is sent after the player confirms. The callback holds its own reference to the
    // member, so it doesn't depend on this popup, which is closed by then.
    AskToConfirm(Key::CONFIRM_KICK_CLUB_MEMBER_TITLE, Key::CONFIRM_KICK_CLUB_MEMBER,
                 [member = m_clubMember] { Clubs().NetworkKickMember(member); });
}

namespace {

const ScreenSample kMember({.name = PopupNames::ClubMemberActionsPopup, .data = [] {
                                const auto member = Make<ClubMember>();
                                member->displayName = "Rosa";
                                return Make<ClubMemberActionsPopupData>(member);
                            }});

}  // namespace

}  // namespace torvex::game
