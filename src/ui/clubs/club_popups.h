// What clubs are, and what can be done with one.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "ui/clubs/badge.h"

namespace torvex::game {

class ClubIntroPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(ClubIntroPopup)
public:
    void OnHasTransitionedIn() override;
};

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

// After the player has joined one.
class ClubWelcomePopup : public BlurredPopupBase<ClubPopupData> {
    REGISTERED(ClubWelcomePopup)
public:
    static PopupNames Name();  // which content makes known
    void RefreshContent(const Value& payload) override;

private:
    Ref<ClubIconElement> m_badge;
    Ref<Label> m_name;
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

}  // namespace torvex::game
