#include "ui/clubs/club_popups.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

TXClubManager& Clubs() { return *Game::ClubManager(); }

bool IsOwner() { return Clubs().IsUserInClub() && Clubs().UserClub()->Role() == ClubMemberRole::Owner; }

template <class Body>
void ShowMessage(const Body& body) {
    Navigation::OpenPopup(PopupNames::MessagePopup, Make<MessagePopupData>(body));
}

template <class Body>
void AskToConfirm(Key title, const Body& body, std::function<void()> onConfirmed) {
    const auto data = Make<ConfirmationPopupData>(title, body, std::move(onConfirmed));
    data->m_confirmButtonLabel = Key::BUTTON_CONFIRM;
    data->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, data);
}

Key LabelOf(ClubReportType reason) {
    switch (reason) {
        case ClubReportType::Name: return Key::CLUB_REPORT_BUTTON_NAME;
        case ClubReportType::Description: return Key::CLUB_REPORT_BUTTON_DESCRIPTION;
        default: return Key::CLUB_REPORT_BUTTON_OTHER;
    }
}

}  // namespace

DESCRIBE(ClubIntroPopup, VantorScreenBase) { FIELDS(m_blurredImage); }
DESCRIBE(ClubMemberActionsPopupData, VantorPopupData) {}
DESCRIBE(ClubMemberActionsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_clubMemberNameLabel, m_reportButton, m_kickButton);
    OPERATIONS(OnReportPressed, OnKickPressed);
}
DESCRIBE(ClubPopupData, VantorPopupData) {}
DESCRIBE(ClubOptionsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_editClubButton, m_leaveClubButton, m_shareClubButton, m_reportClubButton,
           m_clubName, m_clubIcon);
    OPERATIONS(OnEditClubPressed, OnLeaveClubPressed, OnShareClubPressed, OnReportClubPressed);
}
DESCRIBE(ClubReportOptionToggle, Component) { FIELDS(m_toggle, m_clubReportType); }
DESCRIBE(ClubReportPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_clubName, m_clubDescription, m_clubDescriptionContainer,
           m_clubDescriptionOptionContainer, m_clubIcon, m_reportTypeToggleArray, m_confirmReportButton);
    OPERATIONS(OnClubReportTypeSelected, OnReportPressed);
}
DESCRIBE(PlayerReportPopupData, VantorPopupData) {}
DESCRIBE(PlayerReportPopup, VantorScreenBase) {
    FIELDS(m_blurredImage);
    OPERATIONS(OnReportPlayerNamePressed, OnReportPlayerAvatarPressed, OnReportPlayerOtherPressed);
}

// ---------------------------------------------------------------- what clubs are

void ClubIntroPopup::OnHasTransitionedIn() {
    BlurredPopupBase::OnHasTransitionedIn();
    if (!Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::Clubs, FTUEStep::ClubsIntroduction))
        Game::FTUEManager()->CompleteFTUEStep(FTUEStory::Clubs, FTUEStep::ClubsIntroduction, nullptr, true);
}

// ---------------------------------------------------------------- members

void ClubMemberActionsPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // it isn't being opened
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData || !m_popupData->ClubMember) return;
    m_clubMember = m_popupData->ClubMember;
    SetText(m_clubMemberNameLabel, OrEmpty(m_clubMember->displayName));
    SetActive(m_kickButton, IsOwner());
}

void ClubMemberActionsPopup::OnReportPressed() {
    Close();
    if (Clubs().Reporting().CanReportPlayer(m_clubMember->vantorId))
        Navigation::OpenPopup(PopupNames::PlayerReportPopup,
                              Make<PlayerReportPopupData>(m_clubMember->vantorId));
    else
        ShowMessage(Key::PLAYER_REPORT_REPEAT);
}

void ClubMemberActionsPopup::OnKickPressed() {
    Close();
    const auto season = Clubs().SeasonLeaderboard();
    if (season->InSeasonEndKickPreventionTime())
        return ShowMessage(
            LocaliseFormat(Key::CLUB_KICK_DISABLED_BEFORE_SEASON_END,
                           FormatCountdown(Duration::FromSeconds(Clubs().SeasonEndKickDisableTime()))));
    if (season->WaitingForSeasonRewards()) return ShowMessage(Key::CLUB_KICK_DISABLED_CALCULATING_PRIZES);

    AskToConfirm(Key::CONFIRM_KICK_CLUB_MEMBER_TITLE, Key::CONFIRM_KICK_CLUB_MEMBER,
                 [member = m_clubMember] { Clubs().NetworkKickMember(member); });
}

// ---------------------------------------------------------------- clubs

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
    if (m_leaderboardClubEntry) return Make<game::ClubIcon>(m_leaderboardClubEntry);
    return m_club ? Make<game::ClubIcon>(m_club) : nullptr;
}

void ClubOptionsPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // it isn't being opened
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    const auto& entry = m_popupData->m_leaderboardClubEntry;
    m_clubIcon->RefreshData(m_popupData->ClubIcon());
    SetText(m_clubName, entry && entry->hidden ? entry->clubId.ToString() : m_popupData->ClubName());

    const bool isOwn = m_popupData->m_club && Clubs().IsUserInClub() &&
                       Clubs().UserClub()->Club->clubId == m_popupData->m_club->clubId;
    const bool isOwner = isOwn && IsOwner();
    SetActive(m_editClubButton, isOwner);
    SetActive(m_leaveClubButton, isOwn);
    SetActive(m_shareClubButton, isOwn);
    SetActive(m_reportClubButton, !isOwner);
}

void ClubOptionsPopup::OnEditClubPressed() {
    Close();
    Navigation::GoToScreen(ScreenNames::ClubEditorScreen);
}

void ClubOptionsPopup::OnLeaveClubPressed() {
    Close();
    if (Clubs().SeasonLeaderboard()->WaitingForSeasonRewards())
        return ShowMessage(Key::CLUB_LEAVE_DISABLED_CALCULATING_PRIZES);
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

// ---------------------------------------------------------------- reports

void ClubReportPopup::OpenFor(const Shared<ClubPopupData>& club) {
    if (!club || !club->ClubId().IsValid()) return;
    if (Clubs().Reporting().CanReportClub(club->ClubId()))
        Navigation::OpenPopup(PopupNames::ClubReportPopup, club);
    else
        ShowMessage(Key::CLUB_REPORT_REPEAT);
}

void ClubReportPopup::RefreshContent(const Value& payload) {
    if (!payload.Is<List<Value>>()) return;  // it isn't being opened
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    const std::string description = m_popupData->ClubDescription();
    SetText(m_clubName, m_popupData->ClubName());
    SetText(m_clubDescription, description);
    SetActive(m_clubDescriptionContainer, !description.empty());
    SetActive(m_clubDescriptionOptionContainer, !description.empty());
    m_clubIcon->RefreshData(m_popupData->ClubIcon());

    for (const Ref<ClubReportOptionToggle>& reason : m_reportTypeToggleArray)
        reason->Toggle()->SetOnQuietly(false);
    OnClubReportTypeSelected();
}

void ClubReportPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(ClubReportingEventCode::Club_Reported, [this](const Value& payload) {
        Close();
        if (const auto isAccepted = payload.If<bool>())
            ShowMessage(*isAccepted ? Key::CLUB_REPORT_SUCCESSFUL : Key::CLUB_REPORT_FAILED);
    });
}

void ClubReportPopup::OnClubReportTypeSelected() {
    const auto chosen = std::ranges::find_if(
        m_reportTypeToggleArray, &ClubReportOptionToggle::IsOn,
        [](const auto& reason) -> auto& { return *reason; });
    m_selectedReportType =
        chosen == m_reportTypeToggleArray.end() ? ClubReportType::None : (*chosen)->ReportType();
    SetInteractable(m_confirmReportButton, m_selectedReportType != ClubReportType::None);
}

void ClubReportPopup::OnReportPressed() {
    if (!m_popupData || m_selectedReportType == ClubReportType::None) return;
    AskToConfirm(Key::CLUB_REPORT_TITLE,
                 LocaliseFormat(Key::CLUB_REPORT_CONFIRM_MESSAGE, Localise(LabelOf(m_selectedReportType))),
                 [club = m_popupData->ClubId(), reason = m_selectedReportType] {
                     Clubs().Reporting().ReportClub(club, reason);
                 });
}

void PlayerReportPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(ClubReportingEventCode::Player_Reported, [this](const Value& payload) {
        Close();
        if (const auto isAccepted = payload.If<bool>())
            ShowMessage(*isAccepted ? Key::PLAYER_REPORT_SUCCESSFUL : Key::PLAYER_REPORT_FAILED);
    });
}

void PlayerReportPopup::Report(PlayerReportType reason) {
    if (m_popupData) Clubs().Reporting().ReportPlayer(m_popupData->m_playerId, reason);
}

// ---------------------------------------------------------------- samples

namespace {

Shared<TXClub> SampleClub() {
    const Shared<TXClub> club = Clubs().IsUserInClub() ? Clubs().UserClub()->Club.Clone() : Clubs().NewClub();
    club->name = "Night Shift";
    club->description = "We race when the harbour sleeps. Everybody is welcome, nobody has to talk.";
    return club;
}

const ScreenSample kOptions({.name = PopupNames::ClubOptionsPopup,
                             .data = [] { return Make<ClubPopupData>(SampleClub()); }});
const ScreenSample kMember({.name = PopupNames::ClubMemberActionsPopup, .data = [] {
                                const auto member = Make<ClubMember>();
                                member->displayName = "Rosa";
                                return Make<ClubMemberActionsPopupData>(member);
                            }});
const ScreenSample kClubReport({.name = PopupNames::ClubReportPopup,
                                .data = [] { return Make<ClubPopupData>(SampleClub()); }});
const ScreenSample kPlayerReport({.name = PopupNames::PlayerReportPopup,
                                  .data = [] { return Make<PlayerReportPopupData>(Guid()); }});

}  // namespace

}  // namespace torvex::game
