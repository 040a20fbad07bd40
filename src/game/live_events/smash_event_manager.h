// Runs against the clock through things that break; points bring stars, and each star a crate. The first run is free.
#pragma once

#include "game/data/events/smash_event.h"
#include "game/live_events/race_event_manager.h"

namespace torvex::game {

class SmashEventManager : public IRaceEventManager {
    REGISTERED(SmashEventManager)
public:
    static constexpr const char* kOldSmashEventScene = "SmashEvent1Env";
    static constexpr int32_t kUsualPointSteps[] = {140, 220, 280};
    // What the device keeps of test runs.
    static constexpr const char *kTestSmashHitTopScoreKey = "TestSmashBestScore",
                                *kTestSmashHitSeedOverrideKey = "TestSmashHitSeedOverride",
                                *kTestSmashHitSeedRecordKey = "TestSmashHitSeedRecord",
                                *kTestSmashHitObstacleRecordKey = "TestSmashHitObstacleRecord";

    SmashEventManager();

    Shared<SmashEvent> SmashEventForTierEvent(const Shared<TierEvent>& tierEvent) const {
        return GetEventBaseForTierEvent(tierEvent).As<SmashEvent>();
    }
    Shared<SmashEvent> SmashEventById(const Guid& eventId) const {
        return GetEvent(eventId).As<SmashEvent>();
    }
    Shared<SmashEventPlayerData> PlayerDataForEvent(const Shared<EventBase>& event) const {
        return GetPlayerDataForEvent(event).As<SmashEventPlayerData>();
    }
    bool IsEventCompleted(const Shared<SmashEvent>& event) const;  // all its crates are won
    // The store's product that pays a run; empty when there is none.
    std::string IapIdForSmashEvent(const Shared<SmashEvent>& event) const;
    static Guid RaceTokenOf(
        const JsonObject& storeResponse);  // empty when the purchase was for something else

    // The points that each star asks for; the usual ones without an event.
    static std::vector<int32_t> GetPointStepsForSmashEvent(const Shared<SmashEvent>& event);
    static int GetNumStarsForSmashEvent(const Shared<SmashEvent>& event, int32_t points);

    // ---- requests
    void NetworkStartFreeRace(const Shared<TierEvent>& tierEvent);
    std::function<void()> NetworkRaceEnd(const CurrentRace& race,
                                         const Shared<RaceEventPayload>& payload) override;
    void NetworkCompleteEvent(const Shared<SmashEvent>& event);  // after its end
    void NetworkDebugSkipPurchase(const Shared<TierEvent>& tierEvent);

    // ---- runs without an event; the device keeps what the backend would. Obstacles' numbers rise.
    static Shared<RaceEventData> GetTestSmashEvent(int32_t smashSeed, int32_t raceTimeout);
    static std::vector<int32_t> GetAlreadyHitObstacles(int32_t smashSeed);  // only the last seed's are kept
    static void RegisterHitObstacles(const std::vector<int32_t>& hit, const std::vector<int32_t>& alreadyHit,
                                     int32_t smashSeed);
    static int32_t GetEventBestScore();
    static void SetEventBestScore(int32_t bestScore);  // a lower one changes nothing

    void DebugUnregister(const Shared<EventBase>& event) override;

    bool HasRegistrationPeriod() const override { return false; }
    Ending HasEventEndedOrCompleted(const Shared<EventBase>& event) const override;

    float SmashThrottleMultiplier = 0.5f;  // the player needs time to aim

protected:
    void Subscribe() override;
    Shared<LiveEventRace> NextRace(const EventBase&) const override { return nullptr; }
    std::vector<Shared<RaceEventReward>> CreateRewards(const EventBase&) const override { return {}; }
    Shared<RaceEventData> CreateRaceEventData(const EventBase& event, const Placed& placed) override;
    bool IsActive(const EventBase&, bool isOpen, bool) const override { return isOpen; }

private:
    static int32_t CreatePlayerSeedForSmashEvent(int32_t seed);
    static void ReportCrate(const Shared<SmashEvent>& event, const LootCratePrizes& prizes,
                            const Shared<Refunds>& refunds);

    std::vector<std::string> m_smashEventIapIdByTier{
        "torvex_racing_smash_event_tier_1", "torvex_racing_smash_event_tier_2",
        "torvex_racing_smash_event_tier_3", "torvex_racing_smash_event_tier_4",
        "torvex_racing_smash_event_tier_5"};
};

}  // namespace torvex::game
