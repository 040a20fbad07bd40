// Races against the recorded drives of other players, for trophies. The player asks for opponents, picks one, waits for
// its recording, and races. Each player is ranked in a bucket of players.
#pragma once

#include "core/events/event_payload.h"
#include "game/data/wire/rewarded_ads.h"
#include "game/live_events/race_event_manager.h"
#include "game/player/race_opponents.h"

namespace torvex::game {

struct PvGRaceRestart;

// What a finished event has brought; the payload of PVG_ClaimedPrizes.
struct PvGClaim {
    Shared<PvGEvent> event;
    Shared<PvGEventPlayerData> player;
    int32_t score = 0, position = 0;
    Shared<Prizes> levelUpPrizes, prizes;
    Shared<Refunds> refunds;
    Shared<ContextLeaderboard> leaderboard;
    static constexpr std::tuple kItems{&PvGClaim::event,    &PvGClaim::player,        &PvGClaim::score,
                                       &PvGClaim::position, &PvGClaim::levelUpPrizes, &PvGClaim::prizes,
                                       &PvGClaim::refunds,  &PvGClaim::leaderboard};
};

// What matchmaking offers; the payload of PVG_MatchmakeSuccess.
struct PVGMatchmakeSucessData : Record {
    REGISTERED(PVGMatchmakeSucessData)
public:
    Guid m_race_token;
    float m_player_score = 0;
    List<Shared<PVGRaceOpponentData>> m_race_opponents;
};

class PVGEventManager : public IRaceEventManager {
    REGISTERED(PVGEventManager)
public:
    using Payment = TypedRewardedAd::RewardType;
    using Leaderboard = List<Shared<PvGLeaderboardEntry>>;
    using RaceHistory = List<Shared<PvGRaceHistoryEntry>>;

    static constexpr const char* kTestHappyHourUI = "TestHappyHourUIFlag";
    static constexpr int kNumOpponents = 3;

    PVGEventManager();

    Shared<PvGEvent> PVGEventForTierEvent(const Shared<TierEvent>& tierEvent) const {
        return GetEventBaseForTierEvent(tierEvent).As<PvGEvent>();
    }
    Shared<PvGEventPlayerData> PlayerDataForEvent(const Shared<EventBase>& event) const {
        return GetPlayerDataForEvent(event).As<PvGEventPlayerData>();
    }
    static bool InTimeWindowForPVGEvent(const Shared<PvGEvent>& event);
    static bool IsHappyHourActive();  // only a developer's page makes it so
    const Shared<game::PvGConfig>& PvGConfig() const { return m_config; }  // none before the first sync

    // ---- a race: matchmake, wait for PVG_MatchmakeSuccess, fetch the chosen ghost, wait until it has its config, hand
    // the race over, and load its track
    void NetworkRegister(const Shared<EventBase>& event, const Shared<UserCar>& car) override;
    void NetworkMatchmake(const Shared<PvGEvent>& event, const Shared<UserCar>& car);
    void NetworkRaceStart(const Shared<PvGEvent>& event, const Shared<PVGRaceOpponentData>& opponent);
    void SetRaceStartData(const Shared<PvGEvent>& event, const Shared<PVGRaceOpponentData>& opponent,
                          const Shared<RaceEventPayload>& payload);
    std::function<void()> NetworkRaceEnd(const CurrentRace& race,
                                         const Shared<RaceEventPayload>& payload) override;

    // ---- other ways. A retry leaves the running race, a rematch follows its result; both meet the same ghost.
    // Payment: Gold, or the advert PVGRematch.
    void NetworkRaceRetry(Payment payment, const Shared<PvGEvent>& event,
                          const Shared<PVGRaceOpponentData>& opponent);
    void NetworkRaceRematch(Payment payment, const Shared<PvGEvent>& event,
                            const Shared<PVGRaceOpponentData>& opponent);
    // Counts as a loss. The opponent may be unknown.
    void NetworkRaceQuit(const Shared<PvGEvent>& event, const Shared<PVGRaceOpponentData>& opponent,
                         bool isQuiet);
    void CheckForPreviouslyQuitRaces();  // after each sync
    void NetworkRefillTickets(const Shared<EventBase>& event) override;
    void NetworkAddTicket(Payment payment, const Shared<PvGEvent>& event);  // for the advert PVGTicket

    // ---- standings. They are fetched at most every two minutes, beside any other request; PVG_ReceivedLeaderboard and
    // PVG_ReceivedRaceHistory bring the event and its entries, or none after a failure.
    void NetworkRefreshLeaderboard(const Shared<PvGEvent>& event);
    bool CanRefreshLeaderboardForEvent(const Shared<PvGEvent>& event) const;
    bool IsFetchingLeaderboard(const Shared<PvGEvent>& event) const;
    Leaderboard LeaderboardForEvent(const Shared<PvGEvent>& event) const;  // may be none
    struct RankedEntry {
        Shared<PvGLeaderboardEntry> entry;  // none for a player without one
        int32_t position = std::numeric_limits<int32_t>::min();
    };
    RankedEntry GetPlayerLeaderboardEntry(const Shared<PvGEvent>& event) const;
    void NetworkRefreshRaceHistoryList(const Shared<PvGEvent>& event);
    bool CanRefreshRaceHistory(const Shared<PvGEvent>& event) const;
    bool IsFetchingRaceHistory(const Shared<PvGEvent>& event) const;
    RaceHistory RaceHistoryForEvent(const Shared<PvGEvent>& event) const;

    // ---- trophy bands, from 0, and what they win
    int32_t CalculateTrophyBandIndex(int32_t trophies) const {  // 0 without bands
        return LiveEventUtil::TrophyBandIndex(m_config, trophies);
    }
    static std::string GetTrophyBandName(int32_t trophyBandIndex);
    Shared<PvGEventRewardTrophyGroup> RewardTrophyGroupForTrophies(const Shared<PvGEvent>& event,
                                                                   int32_t trophies) const;
    // Which of the group's tiers a place wins; one past the last for the default tier, -1 without tiers.
    static int32_t PvGEventRewardTierIndexForPosition(const Shared<PvGEventRewardTrophyGroup>& group,
                                                      int32_t position) {
        return LiveEventUtil::RewardTierIndex(group, position);
    }
    static Shared<LiveEventRewardTier> PvGEventRewardTierForPosition(
        const Shared<PvGEventRewardTrophyGroup>& group, int32_t position) {
        return LiveEventUtil::RewardTier(group, position);
    }
    void AggregateAllRewardBands(const Shared<PvGEvent>& event, const RewardItemData::Items& rewards,
                                 const RewardAggregatorSettings& settings) const {
        m_rewardAggregator.AggregateAllBands(event, rewards, settings);
    }
    // Claims the prizes once prizesReady is set. PVG_ClaimedPrizes brings them.
    void NetworkCompleteEvent(const Shared<PvGEvent>& event);

    void DebugRefillTickets(const Shared<EventBase>& event) override;
    void DebugLeaderboardUpdate(const Shared<PvGEvent>& event, int32_t trophiesDelta);

    const IEventRewardAggregator* RewardAggregator() const override { return &m_rewardAggregator; }

protected:
    void Subscribe() override;
    Shared<LiveEventRace> NextRace(const EventBase& event) const override;
    std::vector<Shared<RaceEventReward>> CreateRewards(const EventBase& event) const override;
    Shared<RaceEventData> CreateRaceEventData(const EventBase& event, const Placed& placed) override;
    bool IsActive(const EventBase& event, bool isOpen, bool includeCompletedEvents) const override;
    void OnForgotten(const Guid& eventId) override;

private:
    // One list of an event, and when it was last asked for or received.
    template <class T>
    struct Fetched {
        T entries;
        double time = 0;
        RequestHandle request = {};
    };

    List<Shared<PVGRaceOpponentData>> CreateRaceOpponentData(
        const List<Shared<PvGMatchmakeOpponent>>& opponents) const;
    void TakeRestart(const PvGRaceRestart& response, const Shared<PVGRaceOpponentData>& opponent);
    void ReceivePVGNetworkResponse(const Shared<PvGEvent>& event,
                                   const Shared<PvGEventPlayerData>& playerData,
                                   const Leaderboard& leaderboard);
    void ReceivePVGEventLeaderboardEntries(const Shared<PvGEvent>& event, const Leaderboard& entries);
    void ReceivePVGRaceHistoryEntries(const Shared<PvGEvent>& event, const RaceHistory& entries);

    double m_min_leaderboard_refresh_frequency = 120;  // seconds
    PVGEventRewardAggregator m_rewardAggregator;
    Shared<game::PvGConfig> m_config;
    std::unordered_map<Guid, Fetched<Leaderboard>> m_leaderboards;  // by event
    std::unordered_map<Guid, Fetched<RaceHistory>> m_raceHistories;
};

}  // namespace torvex::game
