/*
 * Runs the two report forms, one for clubs and one for players. The club form needs a chosen
 * reason and a confirmation before it sends; the player form sends as soon as a reason is pressed.
 * Neither closes on sending: each waits for its event from the reporting service, then closes and
 * tells whether the report was accepted.
 */
#include "ui/clubs/report_popups.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

TXClubManager& Clubs() { return *Game::ClubManager(); }

Key LabelOf(ClubReportType reason) {
    switch (reason) {
        case ClubReportType::Name: return Key::CLUB_REPORT_BUTTON_NAME;
        case ClubReportType::Description: return Key::CLUB_REPORT_BUTTON_DESCRIPTION;
        // Other ends up here. None would too, but OnReportPressed returns before asking for its
        // label.
        default: return Key::CLUB_REPORT_BUTTON_OTHER;
    }
}

}  // namespace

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

// Does nothing without a club or a valid id. The caller's data is handed on as the popup's own.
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
    // Without a description there is nothing to report about it, so that reason goes along with
    // the text.
    SetActive(m_clubDescriptionOptionContainer, !description.empty());
    m_clubIcon->RefreshData(m_popupData->ClubIcon());

    // A reopened form must not keep the last choice. The toggles are cleared quietly, and the call
    // below then brings the stored reason and the button up to date once.
    for (const Ref<ClubReportOptionToggle>& reason : m_reportTypeToggleArray)
        reason->Toggle()->SetOnQuietly(false);
    OnClubReportTypeSelected();
}

void ClubReportPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(ClubReportingEventCode::Club_Reported, [this](const Value& payload) {
        Close();
        // An event whose payload isn't a bool closes the form without a message.
        if (const auto isAccepted = payload.If<bool>())
            ShowMessage(*isAccepted ? Key::CLUB_REPORT_SUCCESSFUL : Key::CLUB_REPORT_FAILED);
    });
}

// Reads the choice back from the toggles: the first one that is on, in array order, gives the
// reason. If all are off the reason is None, which disables the confirm button.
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
    // Club and reason are copied at the press, so the confirmed report is the one named in the
    // message, whatever the form holds by then.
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

namespace {

const ScreenSample kPlayerReport({.name = PopupNames::PlayerReportPopup,
                                  .data = [] { return Make<PlayerReportPopupData>(Guid()); }});

}  // namespace

}  // namespace torvex::game
