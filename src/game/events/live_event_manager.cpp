/*
 * Keeps what the live-event managers have in common: the known events, the player's entries in
 * them, and the links from tier events to event ids. The Take overloads replace what is stored
 * under the same event id, and the finders join the lists by that id. Race tokens aren't kept here
 * but on the race controller's pending payload, where TakeRace writes them and PendingRaceToken
 * reads them.
 */
#include "game/events/live_event_manager.h"

#include "core/letter_case.h"
#include "core/list.h"
#include "game/events/milestone_event_manager.h"
#include "game/events/pve_ladder_manager.h"
#include "game/events/pvg_event_manager.h"
#include "game/events/smash_event_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/message_popup_data.h"
#include "game/race/race_controller.h"

namespace torvex::game {

DESCRIBE(LiveEventManager, EventSubscriber) {}

// None for kinds outside these four groups, so the result has to be checked.
Ref<LiveEventManager> LiveEventManager::Of(RaceEventType type) {
    if (RaceEventTypeExtensions::IsLiveLadderEvent(type)) return Game::PVELadderManager();
    if (RaceEventTypeExtensions::IsPvGEvent(type)) return Game::PVGEventManager();
    if (RaceEventTypeExtensions::IsSmashEvent(type)) return Game::SmashEventManager();
    if (RaceEventTypeExtensions::IsMilestoneEvent(type)) return Game::MilestoneEventManager();
    return nullptr;
}

std::vector<Shared<EventBase>> LiveEventManager::GetUnlockedActiveEvents(RaceEventType type) const {
    const DateTime now = Game::ServerUtcDateTime();
    return Filter(m_events, [&](const Shared<EventBase>& event) {
        const auto isOf = [&](const auto& races) { return races.second == event->id; };
        // The null check comes first, as isOf reads the event's id. An event without a linked tier
        // event is left out, and both the start and the end moment still count as active.
        return event && std::ranges::any_of(m_tierEvents, isOf) && event->startDate <= now &&
               now <= event->endDate &&
               UserTierManager::GetEventState(event->carClass, event->tier, type, event->slotIndex,
                                              event->id) == RaceEventState::Unlocked;
    });
}

void LiveEventManager::AddTierEvent(const Shared<TierEvent>& tierEvent, const Guid& eventId) {
    // A tier event links to one event at a time, so an older link is removed first. Several tier
    // events may still share an id.
    std::erase_if(m_tierEvents, [&](const auto& known) { return known.first == tierEvent; });
    m_tierEvents.emplace_back(tierEvent, eventId);
}

Shared<EventBase> LiveEventManager::FindEvent(const Shared<TierEvent>& tierEvent) const {
    for (const auto& [races, id] : m_tierEvents)
        for (const Shared<EventBase>& event : m_events)
            if (races == tierEvent && event && event->id == id) return event;
    return nullptr;
}

Shared<EventPlayerDataBase> LiveEventManager::FindPlayerData(const Shared<EventBase>& event) const {
    for (const Shared<EventPlayerDataBase>& data : m_playerData)
        if (event && data && data->eventId == event->id) return data;
    return nullptr;
}

void LiveEventManager::Inherit(const Shared<EventBase>& event,
                               const std::vector<Shared<EventBase>>& older) const {
    for (const Shared<EventBase>& old : older)
        if (event && old && old->id == event->id) CarryOver(*old, *event);
}

void LiveEventManager::Take(const Shared<EventBase>& event) {
    if (!event) return;
    // Must run before the erase below, which removes the old event that CarryOver reads from.
    Inherit(event, m_events);
    std::erase_if(m_events, [&](const auto& old) { return !old || old->id == event->id; });
    m_events.push_back(event);
}

void LiveEventManager::Take(const Shared<EventPlayerDataBase>& playerData) {
    if (!playerData) return;
    // Player data is replaced whole, with nothing carried over from the old entry; empty entries
    // go as well.
    std::erase_if(m_playerData, [&](const auto& old) { return !old || old->eventId == playerData->eventId; });
    m_playerData.push_back(playerData);
}

void LiveEventManager::TakeRace(const Guid& raceToken, const Shared<Fuel>& fuel) {
    // Without a pending race the token is dropped, but the fuel is still passed on.
    if (const auto& payload = RaceController::RaceEventPayload()) payload->NetworkRaceToken = raceToken;
    if (fuel) EventRouter::Route(GameEventCode::Network_ReceivedFuel, fuel);
}

Guid LiveEventManager::PendingRaceToken() {
    const auto& payload = RaceController::RaceEventPayload();
    return payload ? payload->NetworkRaceToken : Guid();
}

void LiveEventManager::OpenEventHasEndedPopup(const EventBase& event, LocalisationKeys message) {
    // An event without a name puts an empty text into the message.
    const auto data = Make<MessagePopupData>(LocaliseFormat(message, ToUpper(event.name.value_or(""))),
                                             LocalisationKeys::BUTTON_OK, nullptr);
    EventRouter::Route(VantorUIEventCode::OpenPopup, List<Value>{PopupNames::MessagePopup, data});
}

}  // namespace torvex::game
