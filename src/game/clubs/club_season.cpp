/*
 * Holds the current club season, its leaderboard, the standing of the player's club and the
 * rewards still to be claimed. Season and rewards come in as events, the board as the answer to a
 * request. A new board is stored, brought up to date with the club's own points and then searched
 * for rank and score, before Club_SeasonLeaderboardUpdated goes out. The same correction and
 * search run again when the club's points change. The board belongs to one season, so a change of
 * season id discards it.
 */
#include "game/clubs/club_season.h"

#include "game/base/analytics.h"
#include "game/clubs/club_manager.h"
#include "game/data/events/live_event_util.h"
#include "game/data/wire/prizes.h"
#include "game/player/season_goals.h"

namespace torvex::game {
namespace {

// Searches from the front and skips empty entries; -1 means the club isn't on the list.
int IndexOf(const List<Shared<TXGlobalLeaderboardClubEntry>>& entries, const Guid& clubId) {
    for (int i = 0; i < entries.Count(); ++i)
        if (entries[i] && entries[i]->clubId == clubId) return i;
    return -1;
}

// The socket brings the club's points sooner than the board. Returns whether the club is on the list.
bool CorrectPoints(List<Shared<TXGlobalLeaderboardClubEntry>>& entries, const TXUserClub& club) {
    const int index = IndexOf(entries, club.Club->clubId);
    // Scores are only ever raised: a board that is level with or ahead of the club's own total
    // stays as it is. The club still counts as found then, which keeps CorrectUserClubPoints from
    // searching the second list.
    if (index < 0 || entries[index]->score >= club.TotalClubPoints) return index >= 0;
    entries[index]->score = club.TotalClubPoints;
    // The order is changed in a copy, so that whoever still holds the earlier list doesn't see it
    // move. The score above, however, is written to the entry itself.
    entries = entries.Clone();
    // Highest score first, with empty entries counting as 0. Being stable, the sort keeps ties in
    // their former order: in 900, 700, 650 a club raised from 650 to 700 stays third.
    std::ranges::stable_sort(entries, std::greater(),
                             [](const auto& entry) { return entry ? entry->score : 0; });
    return true;
}

}  // namespace

DESCRIBE(ClubManagerSeasonLeaderboard, EventSubscriber) {}

void ClubManagerSeasonLeaderboard::Subscribe() {
    using enum ClubSeasonLeaderboardEventCode;
    SubscribeTo(Network_ReceivedClubSeason, [this](const Value& payload) {
        // The old id has to be read before the season is replaced. An update of the same season,
        // such as a new state, keeps the board; another season, or none, drops it.
        const Guid before = SeasonId();
        m_clubSeason = payload.If<Shared<game::ClubSeason>>().value_or(nullptr);
        if (SeasonId() != before) ForgetLeaderboard();
        EventRouter::Route(Club_SeasonUpdated, m_clubSeason);
    });
    SubscribeTo(Network_ReceivedClubSeasonReward, [this](const Value& payload) {
        // A list that exists replaces all waiting rewards, even when it is empty; a payload
        // without one leaves them as they are. Club_SeasonRewardUpdated goes out either way.
        if (const auto rewards = payload.If<List<Shared<ClubSeasonReward>>>(); rewards && rewards->Exists())
            m_clubSeasonRewardList.assign(rewards->begin(), rewards->end());
        EventRouter::Route(Club_SeasonRewardUpdated);
    });
    SubscribeTo(ClubEventCode::Club_UserClubReceived, [this] { UpdateUserClubStats(); });
    SubscribeTo(ClubEventCode::Club_UserClubPointsUpdated, [this] {
        // The order matters: correcting may re-sort the board, and the rank is read from the
        // club's place in it.
        CorrectUserClubPoints();
        UpdateUserClubStats();
        EventRouter::Route(Club_SeasonLeaderboardUpdated, m_seasonLeaderboardData);
    });
    SubscribeTo(ClubEventCode::Club_UserClubLeft, [this] {
        m_userClubRank = 0;
        m_userClubPoints = 0;
    });
}

// ---------------------------------------------------------------- where the season is

bool ClubManagerSeasonLeaderboard::SeasonFinished() const {
    return m_clubSeason && (m_clubSeason->state == ClubSeasonState::Awarded ||
                            m_clubSeason->state == ClubSeasonState::Finished);
}

bool ClubManagerSeasonLeaderboard::SeasonActive() const {
    // Doesn't look at the end date: a season past its end stays active until its state becomes
    // Awarded or Finished. SeasonInProgress is the check that also ends with the date.
    return m_clubSeason && !SeasonFinished() && Game::ServerUtcDateTime() >= m_clubSeason->startDate;
}

bool ClubManagerSeasonLeaderboard::WaitingForSeasonRewards() const {
    // Strictly later than the end, so at the exact end date the season still counts as in
    // progress.
    return m_clubSeason && !SeasonFinished() && Game::ServerUtcDateTime() > m_clubSeason->endDate;
}

ClubSeasonState ClubManagerSeasonLeaderboard::SeasonState() const {
    return m_clubSeason ? m_clubSeason->state : ClubSeasonState::None;
}

Guid ClubManagerSeasonLeaderboard::SeasonId() const { return m_clubSeason ? m_clubSeason->id : Guid(); }

DateTime ClubManagerSeasonLeaderboard::GetSeasonEndKickPreventionTime() const {
    if (!m_clubSeason) return Clock::UtcNow();
    // Counts back from the end: with 3600 seconds and an end at 12:00 the time is 11:00.
    return m_clubSeason->endDate.AddSeconds(-Game::ClubManager()->SeasonEndKickDisableTime());
}

bool ClubManagerSeasonLeaderboard::InSeasonEndKickPreventionTime() const {
    return SeasonInProgress() && Game::ServerUtcDateTime() >= GetSeasonEndKickPreventionTime();
}

// ---------------------------------------------------------------- how the clubs stand

bool ClubManagerSeasonLeaderboard::CanRefreshLeaderboard() const {
    // No time means that no board has been received for this season, so one may be fetched at
    // once. Otherwise 30 seconds must have passed: 29.9 is too soon, 30 is enough.
    return !m_lastLeaderboardRefreshTime ||
           Clock::RealTime() - *m_lastLeaderboardRefreshTime >= kMinLeaderboardRefreshFrequency;
}

void ClubManagerSeasonLeaderboard::NetworkGetSeasonLeaderboard(const Guid& clubId) {
    // Without a season there is no board to ask for; nothing is sent and no event follows.
    if (!SeasonId().IsValid()) return;
    m_leaderboardRequest =
        Request(Api::GetClubLeaderboard, {SeasonId(), clubId, kLeaderboardRange}, kQuiet)
            .OnSuccess(this,
                       [this](GlobalClubLeaderboardsResponse& response) {
                           ReceiveLeaderboard(Shared<GlobalClubLeaderboardsResponse>(&response));
                       })
            .OnFailure(this, [this](const RequestFailure&) { ReceiveLeaderboard(nullptr); });
}

void ClubManagerSeasonLeaderboard::ReceiveLeaderboard(
    const Shared<GlobalClubLeaderboardsResponse>& leaderboard) {
    using enum ClubSeasonLeaderboardEventCode;
    // Goes out before the correction below, so listeners of this event are told before the club's
    // newer points are worked in.
    EventRouter::Route(Network_ReceivedClubGlobalLeaderboard, leaderboard);
    // After a failed fetch the previous board, rank and refresh time stay, so
    // CanRefreshLeaderboard doesn't make the player wait because of the failure. The events still
    // go out, without a board.
    if (leaderboard) {
        m_seasonLeaderboardData = leaderboard;
        CorrectUserClubPoints();
        UpdateUserClubStats();
        m_lastLeaderboardRefreshTime = Clock::RealTime();
    }
    EventRouter::Route(Club_SeasonLeaderboardUpdated, leaderboard ? Value(leaderboard) : Value());
}

void ClubManagerSeasonLeaderboard::ForgetLeaderboard() {
    m_seasonLeaderboardData = nullptr;
    // Lets the new season's board be fetched without waiting out the 30 seconds of the old one.
    m_lastLeaderboardRefreshTime.reset();
    UpdateUserClubStats();
}

void ClubManagerSeasonLeaderboard::CorrectUserClubPoints() {
    if (!m_seasonLeaderboardData || !Game::ClubManager()->IsUserInClub()) return;
    const TXUserClub& club = *Game::ClubManager()->UserClub();
    // The club may stand in the top list or in the entries that start at firstEntryRank. The
    // second is corrected only if the first doesn't have it, in the same order as
    // UpdateUserClubStats searches them.
    if (!CorrectPoints(m_seasonLeaderboardData->top, club))
        CorrectPoints(m_seasonLeaderboardData->entries, club);
}

void ClubManagerSeasonLeaderboard::UpdateUserClubStats() {
    // Reset first, so that a club missing from both lists doesn't keep its old standing. Without a
    // board or a club it ends at 0 with no event.
    m_userClubRank = 0;
    m_userClubPoints = 0;
    if (!m_seasonLeaderboardData || !Game::ClubManager()->IsUserInClub()) return;

    const Guid& clubId = Game::ClubManager()->UserClub()->Club->clubId;
    const auto take = [&](const Entries& entries, int firstRank) {
        const int index = IndexOf(entries, clubId);
        if (index < 0) return false;
        // The rank follows from the place in the list: index 3 in entries whose firstEntryRank is
        // 41 gives 44, and index 0 in the top list gives 1.
        m_userClubRank = firstRank + index;
        m_userClubPoints = entries[index]->score;
        return true;
    };
    if (!take(m_seasonLeaderboardData->top, 1))
        take(m_seasonLeaderboardData->entries, m_seasonLeaderboardData->firstEntryRank);
    EventRouter::Route(ClubSeasonLeaderboardEventCode::Club_UserClubRankUpdated, m_userClubRank);
}

void ClubManagerSeasonLeaderboard::NetworkGetClubRank(const Guid& clubId) {
    if (!SeasonId().IsValid()) return;
    // Only passes the answer on as an event; the rank kept for the player's own club isn't
    // touched.
    Request(Api::GetClubRank, {SeasonId(), clubId})
        .OnSuccess([](GlobalClubLeaderboardsRankResponse& response) {
            EventRouter::Route(ClubSeasonLeaderboardEventCode::Network_ReceivedClubGlobalLeaderboardRank,
                               Shared<GlobalClubLeaderboardsRankResponse>(&response));
        });
}

// ---------------------------------------------------------------- prizes

Shared<ClubSeasonReward> ClubManagerSeasonLeaderboard::GetFirstSeasonReward() const {
    return m_clubSeasonRewardList.empty() ? nullptr : m_clubSeasonRewardList.front();
}

int32_t ClubManagerSeasonLeaderboard::GetRewardTierIndexForPosition(
    const Shared<ClubSeasonRewardGroup>& group, int32_t position) {
    return group ? LiveEventUtil::RewardTierIndex(group->tiers, position) : -1;
}

void ClubManagerSeasonLeaderboard::NetworkClaimReward(const Guid& seasonId) {
    // Set before the request goes out, so the context is in place by the time the answer's prizes
    // are broadcast.
    Analytics::SetCurrencyContext(Analytics::CurrencyContextSource::Club,
                                  Analytics::CurrencyContextCategory::ClubSeasonPrize, "",
                                  seasonId.ToString());
    const bool hasGoals = IsGoalTypeActive({GoalTypeEnum::Earn, GoalTypeEnum::Hold, GoalTypeEnum::AttainCar});
    Request(Api::ClaimClubSeasonRewards, {seasonId, hasGoals})
        .OnSuccess(this,
                   [=, this](ClubSeasonClaimRewardsResponse& response) {
                       ReceiveClaim(seasonId, Shared<ClubSeasonClaimRewardsResponse>(&response));
                   })
        .OnFailure(this, [](const RequestFailure&) {
            // The reward stays on the waiting list after a failure, so it can be claimed again.
            EventRouter::Route(ClubSeasonLeaderboardEventCode::Club_SeasonClaimReward);
        });
}

void ClubManagerSeasonLeaderboard::ReceiveClaim(const Guid& seasonId,
                                                const Shared<ClubSeasonClaimRewardsResponse>& response) {
    // Taken off the list even if the server says it was already claimed; otherwise
    // HasSeasonRewards would go on offering it. A season that isn't on the list is simply passed
    // over.
    const auto reward = std::ranges::find(m_clubSeasonRewardList, seasonId,
                                          [](const auto& waiting) { return waiting->eventId; });
    if (reward != m_clubSeasonRewardList.end()) m_clubSeasonRewardList.erase(reward);

    // Prizes of an earlier claim are neither broadcast nor reported a second time, but the claim
    // event below still follows.
    if (!response->alreadyClaimed) {
        for (const Shared<Prizes>& prizes : {response->eventRewards, response->levelUpRewards})
            if (prizes) prizes->BroadcastNetworkReceivedEvents();
        ReportClaim(seasonId, *response);
    }
    EventRouter::Route(ClubSeasonLeaderboardEventCode::Club_SeasonClaimReward, response);
    if (m_clubSeason) {
        m_clubSeason->state = ClubSeasonState::Finished;
        EventRouter::Route(ClubSeasonLeaderboardEventCode::Club_SeasonUpdated, m_clubSeason);
    }
}

void ClubManagerSeasonLeaderboard::ReportClaim(const Guid& seasonId,
                                               const ClubSeasonClaimRewardsResponse& response) const {
    const bool isCurrent = SeasonId() == seasonId;
    // The response counts places from 0 and the tiers from 1: a finalPosition of 0 is place 1.
    const int position = response.finalPosition + 1;
    // Only the current season's reward groups are held here, so a claim for another season is
    // reported with tier -1. The check for an empty list protects the access to the first group.
    const int tier = isCurrent && !m_clubSeason->rewardTrophyGroups.IsEmpty()
                         ? GetRewardTierIndexForPosition(m_clubSeason->rewardTrophyGroups[0], position)
                         : -1;
    // The player may be without a club when claiming; the report then carries none.
    const auto& club = Game::ClubManager()->UserClub();
    Analytics::Clubs::SeasonRewards(club ? club->Club : nullptr, response.finalScore, position,
                                    response.points, static_cast<int64_t>(response.rank), seasonId,
                                    isCurrent ? m_clubSeason : nullptr, tier, response.eventRewards,
                                    response.refunds);
}

// ---------------------------------------------------------------- for developers

void ClubManagerSeasonLeaderboard::DebugSetClubPoints(const Guid& seasonId, const Guid& clubId, int64_t score,
                                                      DateTime expiry) {
    m_debugPointsRequest = Request(Api::DebugSetClubScore, {seasonId, clubId, score, expiry}, kQuiet)
                               .OnSuccess(this, [=, this](GlobalClubLeaderboardsUpdateResponse&) {
                                   // Fetches the board again once the score is set, as the answer
                                   // to the request isn't used to change it.
                                   NetworkGetSeasonLeaderboard(clubId);
                               });
}

}  // namespace torvex::game
