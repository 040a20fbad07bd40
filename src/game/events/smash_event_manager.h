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
    // The points that each star asks for, rising; the usual ones without an event.
    static std::vector<int32_t> GetPointStepsForSmashEvent(const Shared<SmashEvent>& event);
    static int GetNumStarsForSmashEvent(const Shared<SmashEvent>& event, int32_t score);

    float SmashThrottleMultiplier = 0.5f;  // the player needs time to aim

protected:
    void Subscribe() override;
};

}  // namespace torvex::game
