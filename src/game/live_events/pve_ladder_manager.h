// Ladders: one race after the other against computer drivers, for tickets. Each win leads to the next rung.
#pragma once

#include "game/live_events/race_event_manager.h"

namespace torvex::game {

struct ILadderStartRaceResponse;

class PVELadderManager : public IRaceEventManager {
    REGISTERED(PVELadderManager)
public:
    PVELadderManager();

    Shared<LadderEvent> LadderEventForTierEvent(const Shared<TierEvent>& tierEvent) const {
        return GetEventBaseForTierEvent(tierEvent).As<LadderEvent>();
    }
    Shared<LadderEventPlayerData> PlayerDataForEvent(const Shared<EventBase>& event) const {
        return GetPlayerDataForEvent(event).As<LadderEventPlayerData>();
    }
    bool IsEventCompleted(const Shared<LadderEvent>& event) const;
    // By rung. One that can't be built is none.
    std::vector<Shared<RaceEventReward>> RaceEventRewardsForLadderEvent(
        const Shared<LadderEvent>& event) const;
    // Of whom the player has to beat on his rung; 0 when that is nobody.
    static float OpponentPPForLadderEvent(const Shared<LadderEvent>& event) {
        return event && event->currentRung ? event->currentRung->OpponentPP() : 0;
    }
    // True when the race's ladder is over or climbed; the player has then been told.
    bool OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const;

    // ---- requests. The pending race gets the token of a start, retry or rematch.
    void NetworkRegister(const Shared<EventBase>& event, const Shared<UserCar>& car) override;
    void NetworkRaceStart(const Shared<TierEvent>& tierEvent, const Shared<UserCar>& car);
    void NetworkRaceRematchForAd(const Shared<TierEvent>& tierEvent, const Shared<UserCar>& car);
    void NetworkRaceRetry(const Shared<TierEvent>& tierEvent);
    std::function<void()> NetworkRaceEnd(const CurrentRace& race,
                                         const Shared<RaceEventPayload>& payload) override;
    void NetworkRefillTickets(const Shared<EventBase>& event) override;
    void NetworkCompleteLadder(const Shared<LadderEventPlayerData>& playerData);

    void DebugUnregister(const Shared<EventBase>& event) override;
    void DebugRefillTickets(const Shared<EventBase>& event) override;
    void DebugChangeProgress(const Shared<EventBase>& event, bool forward) override;

    const IEventRewardAggregator* RewardAggregator() const override { return &m_rewardAggregator; }
    DateTime GetEventEndDate(const Shared<EventBase>& event) const override;
    Ending HasEventEndedOrCompleted(const Shared<EventBase>& event) const override;

protected:
    void Subscribe() override;
    Shared<LiveEventRace> NextRace(const EventBase& event) const override;
    std::vector<Shared<RaceEventReward>> CreateRewards(const EventBase& event) const override;
    Shared<RaceEventData> CreateRaceEventData(const EventBase& event, const Placed& placed) override;
    bool IsActive(const EventBase& event, bool isOpen, bool includeCompletedEvents) const override;
    void CarryOver(const EventBase& older, EventBase& newer) const override;

private:
    int32_t RungOf(const EventBase& event) const;  // that the player races next, from 0
    void TakeStart(const ILadderStartRaceResponse& response);

    PVELadderRewardAggregator m_rewardAggregator;
};

}  // namespace torvex::game
