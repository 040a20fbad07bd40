// Milestones: stages of levels, each against a recorded drive, for tickets. Each completed stage pays at the event's end.
#pragma once

#include "core/events/event_payload.h"
#include "game/live_events/race_event_manager.h"
#include "game/player/race_opponents.h"

namespace torvex::game {

struct MilestoneEventClaimPrizesResponse;

// A finished event, and what it has brought; the payload of Milestone_Completed.
struct MilestoneClaim {
    Shared<MilestoneEvent> event;
    Shared<MilestoneEventClaimPrizesResponse> response;
    bool hasFinished = false;  // all its stages
    static constexpr std::tuple kItems{&MilestoneClaim::event, &MilestoneClaim::response,
                                       &MilestoneClaim::hasFinished};
};

class MilestoneEventManager : public IRaceEventManager {
    REGISTERED(MilestoneEventManager)
public:
    using Event = Shared<MilestoneEvent>;

    MilestoneEventManager();

    // ---- the event's time
    static bool HasStarted(const Event& event);
    static bool HasFinished(const Event& event);
    static bool IsEventRunning(const Event& event) { return HasStarted(event) && !HasFinished(event); }
    static bool HasRegistrationStarted(const Event& event, DateTime now);
    static bool HasRegistrationFinished(const Event& event, DateTime now);
    static bool WithinRegistrationPeriod(const Event& event);

    // ---- how far the player is; none and 0 where there is nothing
    bool HasPlayerFinished(const Event& event) const;
    Shared<MilestoneEventPlayerData> GetPlayerData(const Shared<EventBase>& event) const {
        return GetPlayerDataForEvent(event).As<MilestoneEventPlayerData>();
    }
    Event GetMilestoneEvent(const Shared<TierEvent>& tierEvent) const {
        return GetEventBaseForTierEvent(tierEvent).As<MilestoneEvent>();
    }
    Event GetMilestoneEvent(const Guid& eventId) const { return GetEvent(eventId).As<MilestoneEvent>(); }
    static Shared<MilestoneStage> GetCurrentStage(const Event& event,
                                                  const Shared<MilestoneEventPlayerData>& playerData);
    Shared<MilestoneStage> GetCurrentStage(const Event& event) const {
        return GetCurrentStage(event, GetPlayerData(event));
    }
    Shared<MilestoneLevel> GetCurrentLevel(const Event& event) const;
    static Shared<MilestoneLevel> GetFirstLevel(const Event& event);
    Shared<MilestoneLevel> GetPlayerLevelOrFirstLevel(const Event& event) const;
    // "10 of 12", counted over all stages.
    static int32_t GetCurrentRaceNumber(const Event& event,
                                        const Shared<MilestoneEventPlayerData>& playerData);
    static int32_t GetTotalNumberOfRaces(const Event& event);

    // ---- rewards, as new lists
    RewardItemData::Items GetAccruedMilestoneStageRewards(const Event& event,
                                                          const RewardAggregatorSettings& settings) const;
    RewardItemData::Items GetMilestoneStageRewards(const Shared<MilestoneStage>& stage,
                                                   const RewardAggregatorSettings& settings) const;
    Shared<RaceEventReward> GetPreviousRaceEventReward(const Event& event) const;  // of the race just run

    // True when the race's event is over; the player has then been told.
    bool OpenedEventHasEndedPopup(const Shared<RaceEventPayload>& payload) const;

    // ---- requests. A start shows the request overlay until the ghost has come, too; then StartRace loads the track.
    void NetworkRegister(const Shared<EventBase>& event, const Shared<UserCar>& car) override;
    void NetworkStartRace(const Event& event, const Shared<UserCar>& car,
                          const Shared<RaceEventPayload>& payload, bool isRetry);
    void StartRace(const Guid& eventId, const Shared<RaceEventPayload>& payload);
    void NetworkRetryRace(const Event& event, const Guid& raceToken);  // the running race, from the pause
    void NetworkRaceRematchForAd(const Shared<TierEvent>& tierEvent, const Shared<UserCar>& car);
    std::function<void()> NetworkRaceEnd(const CurrentRace& race,
                                         const Shared<RaceEventPayload>& payload) override;
    void NetworkRefillTickets(const Shared<EventBase>& event) override;
    // The first event whose prizes the player can claim; none when there is none.
    Event CanClaimMilestoneEventPrize() const;
    // Milestone_Completed brings them.
    void NetworkClaimPrize(const Event& event);

    void DebugUnregister(const Shared<EventBase>& event) override;
    void DebugRefillTickets(const Shared<EventBase>& event) override;
    void DebugChangeProgress(const Shared<EventBase>& event, bool forward) override;
    Routine DebugSkipToFinalLevel(Event event);
    static bool IsOnFinalLevel(const MilestoneEvent& event, const MilestoneEventPlayerData& playerData);

    const IEventRewardAggregator* RewardAggregator() const override { return &m_rewardAggregator; }
    Ending HasEventEndedOrCompleted(const Shared<EventBase>& event) const override;

protected:
    void Subscribe() override;
    Shared<LiveEventRace> NextRace(const EventBase& event) const override;
    std::vector<Shared<RaceEventReward>> CreateRewards(const EventBase& event) const override;
    Shared<RaceEventData> CreateRaceEventData(const EventBase& event, const Placed& placed) override;
    bool IsActive(const EventBase& event, bool isOpen, bool includeCompletedEvents) const override;
    bool HasPlayerFinished(const EventBase& event) const override;

private:
    bool SetStartRaceData(const Guid& eventId, const Shared<RaceEventPayload>& payload);
    void TakeRestart(const Shared<MilestoneEventPlayerData>& playerData, const Guid& raceToken,
                     const Shared<Fuel>& fuel, const char* asker);

    MilestoneEventRewardAggregator m_rewardAggregator;
};

}  // namespace torvex::game
