/*
 * Fills the summary of a club's season and the list of what its places win. The caller passes in
 * season, place and points on each refresh, while the player's own points are read from the club
 * manager. Both components get their prizes through TiersOf. The season timer can show or hide the
 * standings later through its callback, without another Refresh.
 */
#include "ui/clubs/season_panel.h"

#include "game/base/game.h"
#include "game/clubs/club_manager.h"
#include "ui/ghost_events/prizes.h"
#include "ui/kit/widgets.h"
#include "ui/rewards/reward_item.h"

namespace torvex::game {
namespace {

// Only the first reward group counts. The default tier goes last, behind the ranked ones, and is
// added even if it is null, so users of the result must check each tier.
std::vector<Shared<LiveEventRewardTier>> TiersOf(const ClubSeason& season) {
    if (season.rewardTrophyGroups.IsEmpty()) return {};
    const ClubSeasonRewardGroup& group = *season.rewardTrophyGroups[0];
    std::vector<Shared<LiveEventRewardTier>> tiers(group.tiers.begin(), group.tiers.end());
    tiers.push_back(group.defaultTier);
    return tiers;
}

// A car of the best places that win anything, or else their first reward.
Shared<RewardItemData> TopPrizeOf(const ClubSeason& season) {
    // The first tier with rewards decides. If it holds only gold and the next one a car, the gold
    // is shown.
    for (const auto& tier : TiersOf(season)) {
        if (!tier || tier->rewards.IsEmpty()) continue;
        const auto car = std::ranges::find(tier->rewards, RewardType::Car,
                                           [](const auto& reward) { return reward->rewardType; });
        return RewardItemData::GetDataFromLiveReward(car == tier->rewards.end() ? *tier->rewards[0] : **car);
    }
    return nullptr;
}

}  // namespace

DESCRIBE(ClubSeasonLeaderboardPanel, Component) {
    FIELDS(m_seasonNameText, m_seasonTimer, m_seasonCounterText, m_clubScoreContainer, m_clubScoreText,
           m_userScoreContainer, m_userScoreText, m_clubPositionContainer, m_clubPositionText, m_clubIcon,
           m_topPrize);
}
DESCRIBE(ClubSeasonLeaderboardPrizes, Component) { FIELDS(m_prizesContainer); }

void ClubSeasonLeaderboardPanel::Refresh(const Shared<TXUserClub>& userClub, const Shared<ClubSeason>& season,
                                         int64_t clubPoints, int32_t clubPosition, bool isSeasonInProgress) {
    ShowStandings(isSeasonInProgress);
    // Places start at 1; zero and anything below show a dash.
    SetText(m_clubPositionText, clubPosition > 0 ? "#" + FormatAmount(clubPosition) : "–");
    if (season) {
        SetText(m_seasonNameText, OrEmpty(season->name));
        SetText(m_seasonCounterText, std::to_string(season->seasonNumber));
        if (m_topPrize) m_topPrize->RefreshData(TopPrizeOf(*season));
        if (m_seasonTimer)
            m_seasonTimer->Show(season, [this] {
                // Asks the manager again, because isSeasonInProgress only tells how things stood
                // at the refresh.
                ShowStandings(Game::ClubManager()->SeasonLeaderboard()->SeasonInProgress());
            });
    }
    // Without a club the old scores and icon stay as they are.
    if (userClub && userClub->Club) {
        const auto player = Game::ClubManager()->UserClubMemberData();
        SetText(m_clubScoreText, FormatAmount(clubPoints));
        // The member data can be missing, which counts as 0 points.
        SetText(m_userScoreText, FormatAmount(player ? player->clubPoints : 0));
        if (m_clubIcon) m_clubIcon->RefreshData(userClub->Club);
    }
}

void ClubSeasonLeaderboardPanel::ShowStandings(bool areShown) {
    for (const Ref<Node>& part : {m_clubScoreContainer, m_userScoreContainer, m_clubPositionContainer})
        SetActive(part, areShown);
}

void ClubSeasonLeaderboardPanel::StopUpdating() {
    if (m_seasonTimer) m_seasonTimer->StopUpdating();
}

void ClubSeasonLeaderboardPrizes::RefreshContent(const Shared<ClubSeason>& season, int32_t clubPosition,
                                                 bool isSeasonInProgress) {
    // Without a season the prizes shown before are kept.
    if (season && m_prizesContainer)
        m_prizesContainer->Init(TiersOf(*season), isSeasonInProgress, clubPosition);
}

}  // namespace torvex::game
