// Reports: a club for one of its reasons, or a player.
#pragma once

#include "engine/uikit/widgets/toggles.h"
#include "ui/clubs/club_popups.h"

namespace torvex::game {

// Ties a toggle to the reason it stands for, so the form can search its toggles and read the
// reason from the one that is on.
class ClubReportOptionToggle : public Component {
    REGISTERED(ClubReportOptionToggle)
public:
    const Ref<VantorToggle>& Toggle() const { return m_toggle; }
    ClubReportType ReportType() const { return m_clubReportType; }
    // A reason without a toggle counts as not chosen.
    bool IsOn() const { return m_toggle && m_toggle->IsOn(); }

private:
    Ref<VantorToggle> m_toggle;
    ClubReportType m_clubReportType = ClubReportType::None;
};

// The reason is never set directly: OnClubReportTypeSelected derives it from the toggles, and has
// to run after they change.
class ClubReportPopup : public BlurredPopupBase<ClubPopupData> {
    REGISTERED(ClubReportPopup)
public:
    using Data = ClubPopupData;

    // The form, or the message that the player has reported the club already.
    static void OpenFor(const Shared<ClubPopupData>& club);

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnClubReportTypeSelected();
    void OnReportPressed();

private:
    Ref<Label> m_clubName, m_clubDescription;
    Ref<Node> m_clubDescriptionContainer;
    Ref<Node> m_clubDescriptionOptionContainer;  // the reason that only a club with a description has
    Ref<ClubIconElement> m_clubIcon;
    std::vector<Ref<ClubReportOptionToggle>> m_reportTypeToggleArray;
    Ref<Control> m_confirmReportButton;
    // None means no choice yet; OnReportPressed sends nothing then.
    ClubReportType m_selectedReportType = ClubReportType::None;
};

// Carries just the id of the player to report; the form shows no name.
struct PlayerReportPopupData : VantorPopupData {
    REGISTERED(PlayerReportPopupData)
public:
    explicit PlayerReportPopupData(const Guid& playerId = {}) : m_playerId(playerId) {}

    Guid m_playerId;
};

// Each reason has its own button, so there is no selection to keep between presses.
class PlayerReportPopup : public BlurredPopupBase<PlayerReportPopupData> {
    REGISTERED(PlayerReportPopup)
public:
    using Data = PlayerReportPopupData;

    void OnWillTransitionIn() override;
    void OnReportPlayerNamePressed() { Report(PlayerReportType::Name); }
    void OnReportPlayerAvatarPressed() { Report(PlayerReportType::Avatar); }
    void OnReportPlayerOtherPressed() { Report(PlayerReportType::Other); }

private:
    // Sends at once, without asking to confirm. The popup stays open until Player_Reported
    // arrives.
    void Report(PlayerReportType reason);
};

}  // namespace torvex::game
