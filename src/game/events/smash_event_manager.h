// Runs against the clock through things that break; points bring stars.
#pragma once

#include "game/data/events/smash_event.h"
#include "game/events/live_event_manager.h"

namespace torvex::game {

class SmashEventManager : public LiveEventManager {
    REGISTERED(SmashEventManager)
public:
    Shared<SmashEvent> SmashEventForTierEvent(const Shared<TierEvent>& tierEvent) const {
        return FindEvent(tierEvent).As<SmashEvent>();
    }
    Shared<SmashEventPlayerData> PlayerDataForEvent(const Shared<SmashEvent>& event) const {
        return FindPlayerData(event).As<SmashEventPlayerData>();
    }
    bool IsEventCompleted(const Shared<SmashEvent>& event) const;  // all prizes are won
    // The product that buys one run; none for an unknown tier.
    std::string IapIdForSmashEvent(const Shared<SmashEvent>& event) const;
    // The points that each star asks for, rising; the usual ones without an event.
    static std::vector<int32_t> GetPointStepsForSmashEvent(const Shared<SmashEvent>& event);
    static int GetNumStarsForSmashEvent(const Shared<SmashEvent>& event, int32_t score);

    // ---- runs without an event; the device keeps what the backend would. Obstacles' numbers rise.
    static Shared<RaceEventData> GetTestSmashEvent(int32_t smashSeed, int32_t raceTimeout);
    static std::vector<int32_t> GetAlreadyHitObstacles(int32_t smashSeed);  // only the last seed's are kept
    static void RegisterHitObstacles(const std::vector<int32_t>& hit, const std::vector<int32_t>& alreadyHit,
                                     int32_t smashSeed);
    static int32_t GetEventBestScore();
    static void SetEventBestScore(int32_t bestScore);  // a lower one changes nothing

    float SmashThrottleMultiplier = 0.5f;  // the player needs time to aim

protected:
    void Subscribe() override;
};

}  // namespace torvex::game
