/*
 * Introduces clubs, welcomes the player to one and offers what can be done with one. The welcome
 * and the options read a data object that wraps either a club or a leaderboard entry, so they can
 * ask for name and icon without knowing which. The options popup closes itself before it goes on
 * to the editor, a question, a message or the report popup. The samples at the end open popups
 * with an invented club.
 */
#include "ui/clubs/club_popups.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/player/ftue_manager.h"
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

DESCRIBE(ClubIntroPopup, VantorScreenBase) { FIELDS(m_blurredImage); }
DESCRIBE(ClubPopupData, VantorPopupData) {}
DESCRIBE(ClubWelcomePopup, VantorScreenBase) { FIELDS(m_blurredImage, m_badge, m_name); }
DESCRIBE(ClubOptionsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_editClubButton, m_leaveClubButton, m_shareClubButton, m_reportClubButton,
           m_clubName, m_clubIcon);
    OPERATIONS(OnEditClubPressed, OnLeaveClubPressed, OnShareClubPressed, OnReportClubPressed);
}

void ClubIntroPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    // The step is completed at the first showing and skipped at later ones.
    if (!Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::Clubs, FTUEStep::ClubsIntroduction))
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::Clubs, FTUEStep::ClubsIntroduction, nullptr, true);
}

// The entry wins if both are set; with neither, the id is the default Guid.
Guid ClubPopupData::ClubId() const {
    return m_leaderboardClubEntry ? m_leaderboardClubEntry->clubId : m_club ? m_club->clubId : Guid();
}

std::string ClubPopupData::ClubName() const {
    return m_leaderboardClubEntry ? OrEmpty(m_leaderboardClubEntry->clubName)
           : m_club               ? OrEmpty(m_club->name)
                                  : "";
}

std::string ClubPopupData::ClubDescription() const { return m_club ? OrEmpty(m_club->description) : ""; }

Shared<ClubIcon> ClubPopupData::ClubIcon() const {
    // The type is written with its namespace because this method has the same name and hides it.
    if (m_leaderboardClubEntry) return Make<game::ClubIcon>(m_leaderboardClubEntry);
    return m_club ? Make<game::ClubIcon>(m_club) : nullptr;
}

PopupNames ClubWelcomePopup::Name() {
    // A name that can't be parsed becomes None.
    return TryParse<PopupNames>("ClubWelcomePopup").value_or(PopupNames::None);
}

void ClubWelcomePopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    m_badge->RefreshData(m_popupData->ClubIcon());
    SetText(m_name, m_popupData->ClubName());
}

void ClubOptionsPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // it isn't being opened
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    const auto& entry = m_popupData->m_leaderboardClubEntry;
    m_clubIcon->RefreshData(m_popupData->ClubIcon());
    SetText(m_clubName, entry && entry->hidden ? entry->clubId.ToString() : m_popupData->ClubName());

    // A leaderboard entry leaves m_club null, so isOwn is false and reporting is all that is
    // offered, whichever club it is.
    const bool isOwn = m_popupData->m_club && Clubs().IsUserInClub() &&
                       Clubs().UserClub()->Club->clubId == m_popupData->m_club->clubId;
    const bool isOwner = isOwn && Clubs().UserClub()->Role() == ClubMemberRole::Owner;
    SetActive(m_editClubButton, isOwner);
    SetActive(m_leaveClubButton, isOwn);
    SetActive(m_shareClubButton, isOwn);
    // A member who isn't the owner can leave, share and report his club; the owner can do all but
    // report.
    SetActive(m_reportClubButton, !isOwner);
}

void ClubOptionsPopup::OnEditClubPressed() {
    Close();
    Navigation::GoToScreen(ScreenNames::ClubEditorScreen);
}

void ClubOptionsPopup::OnLeaveClubPressed() {
    Close();
    // Leaving is refused while the season's prizes are being worked out.
    if (Clubs().SeasonLeaderboard()->WaitingForSeasonRewards())
        return ShowMessage(Key::CLUB_LEAVE_DISABLED_CALCULATING_PRIZES);
    // The request goes out once the player has confirmed; ClubScreen reacts to the event that he
    // has left.
    AskToConfirm(Key::CLUB_LEAVE_CONFIRMATION_TITLE, Key::CLUB_LEAVE_CONFIRMATION,
                 [] { Clubs().NetworkLeaveClub(); });
}

void ClubOptionsPopup::OnShareClubPressed() {
    if (!m_popupData || !m_popupData->m_club) return;
    Close();
    Clubs().ShareClub(m_popupData->m_club);
    ShowMessage(Key::OPTIONS_USER_ID_COPIED);  // there is no share sheet: the invitation is in the clipboard
}

void ClubOptionsPopup::OnReportClubPressed() {
    Close();
    ClubReportPopup::OpenFor(m_popupData);
}

namespace {

Shared<TXClub> SampleClub() {
    // Cloned, because the next lines would otherwise rename the player's real club in memory.
    const Shared<TXClub> club = Clubs().IsUserInClub() ? Clubs().UserClub()->Club.Clone() : Clubs().NewClub();
    club->name = "Night Shift";
    club->description = "We race when the harbour sleeps. Everybody is welcome, nobody has to talk.";
    return club;
}

const ScreenSample kOptions({.name = PopupNames::ClubOptionsPopup,
                             .data = [] { return Make<ClubPopupData>(SampleClub()); }});
// Given as a function since the name comes from Name(), which parses it, and not from a constant
// as with the others.
const ScreenSample kWelcome([] {
    return ScreenSample::Setup{.name = ClubWelcomePopup::Name(),
                               .data = [] { return Make<ClubPopupData>(SampleClub()); }};
});
const ScreenSample kClubReport({.name = PopupNames::ClubReportPopup,
                                .data = [] { return Make<ClubPopupData>(SampleClub()); }});

}  // namespace

}  // namespace torvex::game
