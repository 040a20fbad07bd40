// How the clubs stand in their season. Boards may have a gap: the best first, then those around the player's club.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "ui/clubs/badge.h"

namespace torvex::game {

using ClubSeasonEntries = List<Shared<TXGlobalLeaderboardClubEntry>>;
using ClubSeasonRewardGroups = List<Shared<ClubSeasonRewardGroup>>;  // the first one counts

class ClubSeasonLeaderboardElement : public Component {
    REGISTERED(ClubSeasonLeaderboardElement)
public:
    void RefreshData(int position, const ClubSeasonRewardGroups& rewardGroups,
                     const Shared<TXGlobalLeaderboardClubEntry>& entry, bool topBorderActive = false,
                     bool bottomBorderActive = false);
    void OnElementPressed();  // reports another club

private:
    static std::string NameOf(const TXGlobalLeaderboardClubEntry& entry, bool isPlayersClub);

    Colour m_playerBackgroundColour = Colour::kWhite, m_playerTextColour{0.25f, 0.25f, 0.25f};
    Colour m_textColour = Colour::kWhite;
    Ref<Image> m_background, m_posBackground;
    Ref<Label> m_posLabel, m_clubNameLabel, m_clubPointsLabel;
    Ref<ClubIconElement> m_clubIconElement;
    Ref<Node> m_optionEllipsis;
    Ref<Image> m_topBorderImage, m_bottomBorderImage;  // where positions are left out

    Shared<TXGlobalLeaderboardClubEntry> m_leaderboardEntry;
    bool m_isPlayersClub = false;
};

class ClubSeasonLeaderboardScrollRect : public NestedVantorScrollRect {
    REGISTERED(ClubSeasonLeaderboardScrollRect)
public:
    // The rank is that of the first club around the player's.
    void Init(const ClubSeasonRewardGroups& rewardGroups, const ClubSeasonEntries& top,
              const ClubSeasonEntries& playerZone, int playerZoneStart);
    bool CanScrollToPlayersPosition() const;  // false while all rows fit
    void ScrollToPlayersClubPosition();

    void ShowEntry(ClubSeasonLeaderboardElement& row, int index) const;

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    std::optional<float> PlayersPlace() const;  // as a share of the list

    ClubSeasonRewardGroups m_leaderboardRewardGroups;
    ClubSeasonEntries m_leaderboardEntries;
    int m_breakIndex = -1, m_breakRank = 0;  // of the first entry behind the gap; the index is -1 without one
};

class ClubSeasonLeaderboardScrollRectItem : public VantorScrollerItem {
    REGISTERED(ClubSeasonLeaderboardScrollRectItem)
public:
    void Init(const Ref<ClubSeasonLeaderboardScrollRect>& list) { m_list = list; }

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<ClubSeasonLeaderboardElement> m_leaderboardElement;
    Ref<ClubSeasonLeaderboardScrollRect> m_list;
};

// A few rows without scrolling.
class ClubSeasonLeaderboardSmall : public Component {
    REGISTERED(ClubSeasonLeaderboardSmall)
public:
    void Refresh(const ClubSeasonRewardGroups& rewardGroups, const ClubSeasonEntries& entries, int firstRank);
    int Size() const { return static_cast<int>(m_clubSeasonLeaderboardArray.size()); }

private:
    std::vector<Ref<ClubSeasonLeaderboardElement>> m_clubSeasonLeaderboardArray;
};

}  // namespace torvex::game
