// The running event that the samples of its popups show.
#pragma once

#include "game/entry/race_entry_data.h"
#include "game/entry/race_facts.h"
#include "game/garage/user_car_manager.h"
#include "game/live_events/live_events_manager.h"
#include "ui/kit/screen_sample.h"

namespace torvex::game {

// The first one that the player has entered, or could enter; else any other. None when there is no event.
inline Value SampleOfEvent(LiveEventType type, bool isEntered) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(type);
    IRaceEventManager::Events events = manager->GetUnlockedActiveEvents(true);
    std::ranges::stable_partition(events, [&](const Shared<EventBase>& event) {
        return LiveEventUtil::EvaluateEntryCriteria(manager->PreEntryCriteriaIDForEvent(event), true).isMet;
    });
    std::ranges::stable_partition(events, [&](const Shared<EventBase>& event) {
        return manager->IsRegisteredForEvent(event) == isEntered;
    });
    for (const Shared<EventBase>& event : events) {
        const auto entry = manager->GetPlayerDataForEvent(event);
        const auto race = Make<RaceEventPayload>(
            event->carClass, event->tier, LiveEventsManager::GetRaceEventType(event), event->slotIndex,
            event->id, manager->GetTierEventForEvent(event),
            Game::UserCarManager()->CalculateSelectedUserCarPP(), RaceEventOpenContext::WorldMap, false);
        return Make<LiveEventRacePopupData>(race, event, entry);
    }
    return {};
}

// With the best car for it; nothing for who has entered already.
inline Routine EnterSampleEvent(Shared<EventBase> event) {
    const Ref<IRaceEventManager> manager = LiveEventsManager::GetEventManager(event);
    if (manager->IsRegisteredForEvent(event)) co_return;
    const Guid criteria = manager->PreEntryCriteriaIDForEvent(event);
    manager->NetworkRegister(event, LiveEventUtil::EvaluateEntryCriteria(criteria, true).car);
    co_await Until([manager] { return !manager->WaitingForNetworkResponse(); });
}

}  // namespace torvex::game
