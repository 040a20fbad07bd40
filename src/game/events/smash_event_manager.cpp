#include "game/events/smash_event_manager.h"

namespace torvex::game {

DESCRIBE(SmashEventManager, LiveEventManager) {}

void SmashEventManager::Subscribe() {
    Follow<SmashEvent, SmashEventPlayerData>(GameEventCode::Network_ReceivedSmashEvents,
                                             GameEventCode::Network_ReceivedSmashEventsPlayerData);
}

std::vector<int32_t> SmashEventManager::GetPointStepsForSmashEvent(const Shared<SmashEvent>& event) {
    if (!event || !event->prizePoints.Exists()) return {140, 220, 280};
    std::vector<int32_t> steps(event->prizePoints.begin(), event->prizePoints.end());
    std::ranges::sort(steps);
    return steps;
}

int SmashEventManager::GetNumStarsForSmashEvent(const Shared<SmashEvent>& event, int32_t score) {
    const std::vector<int32_t> steps = GetPointStepsForSmashEvent(event);
    return static_cast<int>(std::ranges::upper_bound(steps, score) - steps.begin());
}

}  // namespace torvex::game
