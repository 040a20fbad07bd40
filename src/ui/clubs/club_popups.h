// The small dialogs about a club: what clubs are, what can be done with one and with its members, and reports.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "engine/uikit/widgets/toggles.h"
#include "ui/clubs/badge.h"

namespace torvex::game {

class ClubIntroPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(ClubIntroPopup)
public:
    void OnHasTransitionedIn() override;
};

// ---------------------------------------------------------------- members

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

// ---------------------------------------------------------------- clubs

// One of the two: a club, or its place on the season's board.
struct ClubPopupData : VantorPopupData {
    REGISTERED(ClubPopupData)
public:
    ClubPopupData() = default;
    explicit ClubPopupData(Shared<TXClub> club) : m_club(std::move(club)) {}
    explicit ClubPopupData(Shared<TXGlobalLeaderboardClubEntry> entry)
        : m_leaderboardClubEntry(std::move(entry)) {}

    Guid ClubId() const;
    std::string ClubName() const;
    std::string ClubDescription() const;  // only a club has one
    Shared<game::ClubIcon> ClubIcon() const;

    Shared<TXClub> m_club;
    Shared<TXGlobalLeaderboardClubEntry> m_leaderboardClubEntry;
};

class ClubOptionsPopup : public BlurredPopupBase<ClubPopupData> {
    REGISTERED(ClubOptionsPopup)
public:
    using Data = ClubPopupData;

    void RefreshContent(const Value& payload) override;
    void OnEditClubPressed();
    void OnLeaveClubPressed();
    void OnShareClubPressed();
    void OnReportClubPressed();

private:
    Ref<Node> m_editClubButton, m_leaveClubButton, m_shareClubButton, m_reportClubButton;
    Ref<Label> m_clubName;
    Ref<ClubIconElement> m_clubIcon;
};

// ---------------------------------------------------------------- reports

class ClubReportOptionToggle : public Component {
    REGISTERED(ClubReportOptionToggle)
public:
    const Ref<VantorToggle>& Toggle() const { return m_toggle; }
    ClubReportType ReportType() const { return m_clubReportType; }
    bool IsOn() const { return m_toggle && m_toggle->IsOn(); }

private:
    Ref<VantorToggle> m_toggle;
    ClubReportType m_clubReportType = ClubReportType::None;
};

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
    ClubReportType m_selectedReportType = ClubReportType::None;
};

struct PlayerReportPopupData : VantorPopupData {
    REGISTERED(PlayerReportPopupData)
public:
    explicit PlayerReportPopupData(const Guid& playerId = {}) : m_playerId(playerId) {}

    Guid m_playerId;
};

class PlayerReportPopup : public BlurredPopupBase<PlayerReportPopupData> {
    REGISTERED(PlayerReportPopup)
public:
    using Data = PlayerReportPopupData;

    void OnWillTransitionIn() override;
    void OnReportPlayerNamePressed() { Report(PlayerReportType::Name); }
    void OnReportPlayerAvatarPressed() { Report(PlayerReportType::Avatar); }
    void OnReportPlayerOtherPressed() { Report(PlayerReportType::Other); }

private:
    void Report(PlayerReportType reason);
};

}  // namespace torvex::game
