// The leaderboard of a ghost event. Lists may have a gap: the best first, then those around the player.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/events/pvg_event.h"
#include "ui/ghost_events/people.h"

namespace torvex::game {

class ClubMark;

std::string ScoreText(int64_t score);  // never below the least that boards show

// What a race has just changed; the opponent's id is empty outside of a result.
struct PvGRaceOutcome {
    Guid opponentVantorId;
    int32_t playerTrophiesForWin = 0, playerTrophiesForLose = 0;
    int32_t opponentTrophiesForWin = 0, opponentTrophiesForLose = 0;
    bool won = false;
};

class PvGEventLeaderboardElement : public Component {
    REGISTERED(PvGEventLeaderboardElement)
public:
    void RefreshData(int position, const Shared<PvGLeaderboardEntry>& leaderboardEntry,
                     const Shared<PvGEventRewardTrophyGroup>& rewardTrophyGroup, const Guid& playerVantorId,
                     const PvGRaceOutcome& outcome, bool topBorderActive, bool bottomBorderActive);
    static Colour GetColourForPosition(int position);
    static Colour GetColourForPrizeBandIndex(int prizeBandIndex);

private:
    static constexpr int kLastPositionWithPicture = 10;
    void ShowDelta(const PvGRaceOutcome& outcome, bool isPlayer, bool isOpponent);

    Colour m_playerBackgroundColour = Colour::kWhite, m_playerTextColour{0.25f, 0.25f, 0.25f};
    Colour m_textColour = Colour::kWhite;
    Ref<Image> m_background, m_posBackground;
    Ref<Label> m_posLabel, m_profileNameLabel, m_pointsLabel, m_pointsDeltaLabel;
    Ref<ProfilePicture> m_profilePicture;
    Ref<ClubMark> m_clubMark;
    Ref<Image> m_pointsDeltaBackground;
    Colour m_pointsDeltaWonColor{0, 1, 0}, m_pointsDeltaLostColor{1, 0, 0};
    Ref<Image> m_topBorderImage, m_bottomBorderImage;  // where positions are left out
};

class PvGEventLeaderboardScrollRect : public NestedVantorScrollRect {
    REGISTERED(PvGEventLeaderboardScrollRect)
public:
    using Entries = List<Shared<PvGLeaderboardEntry>>;
    // The break is the index of the first entry behind a gap, and that entry's real position; -1 for none.
    void Init(const Entries& leaderboardEntries, const Shared<PvGEventRewardTrophyGroup>& rewardTrophyGroup,
              const PvGRaceOutcome& outcome, int positionBreakIndex = -1, int positionBreakValue = -1);
    void Init(const Entries& leaderboardEntries, const Shared<PvGEventRewardTrophyGroup>& rewardTrophyGroup,
              int positionBreakIndex = -1, int positionBreakValue = -1) {
        Init(leaderboardEntries, rewardTrophyGroup, {}, positionBreakIndex, positionBreakValue);
    }
    bool CanScrollToPlayersPosition() const;  // false while all rows fit
    void ScrollToPlayersPosition();

    void ShowEntry(PvGEventLeaderboardElement& row, int index) const;

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    std::optional<float> PlayersPlace() const;  // as a share of the list

    Entries m_leaderboardEntries;
    Shared<PvGEventRewardTrophyGroup> m_rewardTrophyGroup;
    PvGRaceOutcome m_outcome;
    Guid m_playerVantorId;
    int m_positionBreakIndex = -1, m_positionBreakValue = -1;
};

class PvGEventLeaderboardScrollRectItem : public VantorScrollerItem {
    REGISTERED(PvGEventLeaderboardScrollRectItem)
public:
    void Init(const Ref<PvGEventLeaderboardScrollRect>& list) { m_list = list; }

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<PvGEventLeaderboardElement> m_leaderboardElement;
    Ref<PvGEventLeaderboardScrollRect> m_list;
};

}  // namespace torvex::game
