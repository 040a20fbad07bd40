/*
 * Drains a component's queue of events into the global router, during update, late update or both,
 * as its two flags say.
 */
#include "engine/object/event_buffer.h"

namespace torvex {

DESCRIBE(EventBuffer, Component) { FIELDS(routeOnUpdate, routeOnLateUpdate); }

void EventBuffer::OnUpdate() {
    if (routeOnUpdate) SendEvents();
}
void EventBuffer::OnLateUpdate() {
    if (routeOnLateUpdate) SendEvents();
}

// What handlers add meanwhile is sent, too.
void EventBuffer::SendEvents() {
    while (!m_eventQueue.empty()) {
        // Taken off the queue before routing, so an event whose routing throws isn't sent again.
        const RoutedEvent event = std::move(m_eventQueue.front());
        m_eventQueue.pop_front();
        const auto route = [&](const auto& type) { EventRouter::Global().RouteEvent(type, event.parameter); };
        std::visit(route, event.eventType);
    }
}

}  // namespace torvex
