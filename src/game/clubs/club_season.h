// The club season: when it runs, how the clubs stand, and the prizes that wait for the player.
#pragma once

#include "game/base/request.h"
#include "game/data/api/clubs.h"

namespace torvex::game {

// Routes these of ClubSeasonLeaderboardEventCode:
//   Club_SeasonUpdated             the season, or none
//   Club_SeasonRewardUpdated       nothing
//   Club_SeasonLeaderboardUpdated  GlobalClubLeaderboardsResponse, or nothing when the board couldn't be fetched
//   Club_UserClubRankUpdated       int32_t, 0 for a club that isn't on the board
//   Club_SeasonClaimReward         ClubSeasonClaimRewardsResponse, or nothing when the claim failed
class ClubManagerSeasonLeaderboard : public EventSubscriber {
    REGISTERED(ClubManagerSeasonLeaderboard)
public:
    static constexpr double kMinLeaderboardRefreshFrequency = 30;  // seconds
    static constexpr int32_t kLeaderboardRange = 50;

    // ---- where the season is
    const Shared<game::ClubSeason>& ClubSeason() const { return m_clubSeason; }  // may be none
    bool SeasonActive() const;             // begun, its prizes not worked out yet
    bool WaitingForSeasonRewards() const;  // over, and its prizes are being worked out
    bool SeasonInProgress() const { return SeasonActive() && !WaitingForSeasonRewards(); }
    bool SeasonFinished() const;
    ClubSeasonState SeasonState() const;  // None without a season
    Guid SeasonId() const;
    // From then on until the season's end nobody can be removed from a club.
    DateTime GetSeasonEndKickPreventionTime() const;
    bool InSeasonEndKickPreventionTime() const;

    // ---- how the clubs stand
    const Shared<GlobalClubLeaderboardsResponse>& GetSeasonLeaderboard() const {
        return m_seasonLeaderboardData;
    }
    bool CanRefreshLeaderboard() const;  // whoever asks for the board looks at this first
    void NetworkGetSeasonLeaderboard(const Guid& clubId);
    void NetworkGetClubRank(const Guid& clubId);
    int32_t UserClubRank() const { return m_userClubRank; }  // from 1; 0 while unknown
    int64_t UserClubPoints() const { return m_userClubPoints; }

    // ---- prizes
    bool HasSeasonRewards() const { return !m_clubSeasonRewardList.empty(); }
    Shared<ClubSeasonReward> GetFirstSeasonReward() const;  // may be none
    void NetworkClaimReward(const Guid& seasonId);
    // Which of the group's tiers a place (from 1) wins; one past the last for the places behind them, -1 without tiers.
    static int32_t GetRewardTierIndexForPosition(const Shared<ClubSeasonRewardGroup>& group,
                                                 int32_t position);

    void DebugSetClubPoints(const Guid& seasonId, const Guid& clubId, int64_t score, DateTime expiry);
    bool IsWaitingForLeaderboard() const { return m_leaderboardRequest.IsWaiting(); }
    bool IsWaitingForDebugClubPoints() const { return m_debugPointsRequest.IsWaiting(); }

protected:
    void Subscribe() override;

private:
    using Entries = List<Shared<TXGlobalLeaderboardClubEntry>>;

    void ReceiveLeaderboard(const Shared<GlobalClubLeaderboardsResponse>& leaderboard);
    void ReceiveClaim(const Guid& seasonId, const Shared<ClubSeasonClaimRewardsResponse>& response);
    void ReportClaim(const Guid& seasonId, const ClubSeasonClaimRewardsResponse& response) const;
    void ForgetLeaderboard();  // that of the season before
    void CorrectUserClubPoints();
    void UpdateUserClubStats();

    Shared<game::ClubSeason> m_clubSeason;
    Shared<GlobalClubLeaderboardsResponse> m_seasonLeaderboardData;
    std::vector<Shared<ClubSeasonReward>> m_clubSeasonRewardList;  // not claimed yet
    int32_t m_userClubRank = 0;
    int64_t m_userClubPoints = 0;
    std::optional<double> m_lastLeaderboardRefreshTime;  // real time
    RequestHandle m_leaderboardRequest, m_debugPointsRequest;
};

}  // namespace torvex::game
