/*
 * Delivers events to handlers subscribed to single codes, a whole enumeration, texts or
 * everything. The Subscribe methods add a handler and return a RouterSubscription, whose Dispose
 * calls the matching Remove method. Handlers may subscribe, unsubscribe and route further events
 * while they run: CallHandlers walks a copy of the list, RemoveDelegate queues removals while
 * m_handlingDepth is above zero, and EmptyRemovalList carries them out afterwards. Nothing here
 * locks, so calls from several threads would need ordering from outside.
 */
#include "core/events/event_router.h"

#include "core/debug.h"

namespace torvex {
namespace {

// Creates the list when its key is first used. Lists are held by shared pointer, so one that
// leaves the map lives on while a running CallHandlers or a queued removal holds it.
template <class Map, class Key>
auto& ListOf(Map& lists, const Key& key) {
    auto& list = lists[key];
    if (!list) list = std::make_shared<typename std::remove_reference_t<decltype(list)>::element_type>();
    return *list;
}

}  // namespace

std::string EventCode::ToString() const {
    const std::string* name = m_type->NameOf(m_value);
    return m_type->Name() + "." + (name ? *name : std::to_string(m_value));
}

// Handlers built separately from the same target and method are equal, so one can be used to
// remove the other. Without a target, only handlers that share one state are equal.
bool EventHandler::operator==(const EventHandler& other) const {
    return m_state == other.m_state || (m_state->target && m_state->target == other.m_state->target &&
                                        m_state->method == other.m_state->method);
}

// ---------------------------------------------------------------- routing

EventRouter& EventRouter::Global() {
    static EventRouter& router = *new EventRouter;  // outlives all that unsubscribe when the program ends
    return router;
}

// Handlers of the exact code run first, then those of its enumeration, then those for everything.
void EventRouter::RouteEvent(const EventCode& code, const Value& payload) {
    // The SharedList copy keeps the list alive, and the reference in CallHandlers valid, when a
    // handler changes the map.
    if (const auto list = m_valueHandlers.find(code); list != m_valueHandlers.end())
        CallHandlers(SharedList(list->second), code, payload);
    if (const auto list = m_typeHandlers.find(&code.Type()); list != m_typeHandlers.end())
        CallHandlers(SharedList(list->second), code, payload);
    CallHandlers(m_everythingHandler, code, payload);
}

void EventRouter::RouteEvent(const std::string& text, const Value& payload) {
    if (const auto list = m_stringHandlers.find(text); list != m_stringHandlers.end())
        CallHandlers(SharedList(list->second), text, payload);
    CallHandlers(m_everythingHandler, text, payload);
}

template <class Event>
void EventRouter::CallHandlers(const SharedList& list, const Event& event, const Value& payload) {
    // Above zero, RemoveDelegate queues instead of erasing. An event routed by a handler raises it
    // further.
    ++m_handlingDepth;
    const HandlerList handlers = *list;  // whoever subscribes meanwhile waits for the next event
    for (const EventHandler& handler : handlers) {
        // Handlers for everything meet both codes and texts, and may have a function for just one
        // of the two.
        const auto& call = handler.m_state->For(event);
        if (!call || !MayCall(handler, list)) continue;
        // A std::exception ends only this handler's turn: the others are still called, and the
        // depth is lowered again.
        try {
            call(event, payload);
        } catch (const std::exception& error) {
            Debug::LogException(error, "while {0} handled {1}", handler.m_state->name, event);
        }
    }
    --m_handlingDepth;
    // A nested call empties the queue too, while the outer one is still going. That one walks its
    // own copy, and MayCall no longer finds the handler in the list.
    EmptyRemovalList();
}

bool EventRouter::MayCall(const EventHandler& handler, const SharedList& list) const {
    // Where this check exists it decides alone, so a handler removed during the event can still
    // receive it.
    if (handler.m_state->isAlive) return handler.m_state->isAlive();
    // Nobody can tell whether what the function refers to still exists, so it must still be subscribed.
    const auto removals =
        std::count_if(m_removalList.begin(), m_removalList.end(), [&](const RemovalData& removal) {
            return removal.delegateList == list && removal.handlerToRemove == handler;
        });
    // A queued removal leaves 1 entry against 1 removal and a finished one 0 against 0, so neither
    // is called. Subscribed twice and removed once, the handler has 2 against 1 and still is.
    return std::count(list->begin(), list->end(), handler) > removals;
}

// ---------------------------------------------------------------- adding and removing

void EventRouter::AddHandlerForAll(EventHandler handler) {
    m_everythingHandler->push_back(std::move(handler));
}

void EventRouter::AddHandlerForType(const EnumDescription& type, EventHandler handler) {
    // The key is the description's address, so adding, routing and removing must all use the same
    // object.
    ListOf(m_typeHandlers, &type).push_back(std::move(handler));
}

void EventRouter::AddHandlerForValues(std::span<const EventCode> values, const EventHandler& handler) {
    // A value listed twice adds the handler twice, and it is called twice; removing it with the
    // same values takes both entries off.
    for (const EventCode& value : values) ListOf(m_valueHandlers, value).push_back(handler);
}

void EventRouter::AddHandlerForStrings(std::span<const std::string> texts, const EventHandler& handler) {
    for (const std::string& text : texts) ListOf(m_stringHandlers, text).push_back(handler);
}

void EventRouter::RemoveHandlerForAll(const EventHandler& handler) {
    RemoveDelegate(m_everythingHandler, handler);
}

void EventRouter::RemoveHandlerForType(const EnumDescription& type, const EventHandler& handler) {
    if (const auto list = m_typeHandlers.find(&type); list != m_typeHandlers.end())
        RemoveDelegate(list->second, handler);
}

void EventRouter::RemoveHandlerForValues(std::span<const EventCode> values, const EventHandler& handler) {
    for (const EventCode& value : values) {
        const auto list = m_valueHandlers.find(value);
        if (list == m_valueHandlers.end()) continue;
        RemoveDelegate(list->second, handler);
        // During an event the removal is only queued, so the entry stays, and EmptyRemovalList can
        // leave an empty list in the map for later subscribers.
        if (list->second->empty()) m_valueHandlers.erase(list);
    }
}

void EventRouter::RemoveHandlerForStrings(std::span<const std::string> texts, const EventHandler& handler) {
    for (const std::string& text : texts)
        if (const auto list = m_stringHandlers.find(text); list != m_stringHandlers.end())
            RemoveDelegate(list->second, handler);
}

void EventRouter::RemoveDelegate(const SharedList& list, const EventHandler& handler) {
    if (m_handlingDepth > 0) {
        m_removalList.push_back({handler, list});
        return;
    }
    // Takes off one entry, the first equal one. A handler that isn't listed is ignored.
    const auto found = std::find(list->begin(), list->end(), handler);
    if (found == list->end()) return;
    const EventHandler last = *found;  // freed after the list has changed: it may own a subscription itself
    list->erase(found);
}

void EventRouter::EmptyRemovalList() {
    while (!m_removalList.empty()) {
        // Leaves the queue before anything is erased: freeing a handler may dispose a subscription
        // that it owns and queue another removal, which this loop then picks up.
        const RemovalData removal = std::move(m_removalList.front());
        m_removalList.pop_front();
        const auto found =
            std::find(removal.delegateList->begin(), removal.delegateList->end(), removal.handlerToRemove);
        if (found != removal.delegateList->end()) removal.delegateList->erase(found);
    }
}

// ---------------------------------------------------------------- subscriptions

RouterSubscription EventRouter::Subscribe(EventHandler handler) {
    // Copied here and moved below, so that the subscription holds a handler equal to the listed
    // one.
    AddHandlerForAll(handler);
    return {*this, std::move(handler), RouterSubscription::SubscriptionType::All};
}

RouterSubscription EventRouter::SubscribeToType(EventHandler handler, const EnumDescription& type) {
    AddHandlerForType(type, handler);
    RouterSubscription subscription(*this, std::move(handler), RouterSubscription::SubscriptionType::Type);
    // Only the address is kept, so the description must outlive the subscription.
    subscription.m_type = &type;
    return subscription;
}

RouterSubscription EventRouter::Subscribe(EventHandler handler, std::vector<EventCode> values) {
    AddHandlerForValues(values, handler);
    RouterSubscription subscription(*this, std::move(handler), RouterSubscription::SubscriptionType::Values);
    subscription.m_values = std::move(values);
    return subscription;
}

RouterSubscription EventRouter::SubscribeToStrings(EventHandler handler, std::vector<std::string> texts) {
    AddHandlerForStrings(texts, handler);
    RouterSubscription subscription(*this, std::move(handler), RouterSubscription::SubscriptionType::String);
    subscription.m_strings = std::move(texts);
    return subscription;
}

// Swaps with a subscription that has nothing yet: m_router must start as null for the Dispose in
// the assignment to do nothing.
RouterSubscription::RouterSubscription(RouterSubscription&& other) noexcept { *this = std::move(other); }

RouterSubscription& RouterSubscription::operator=(RouterSubscription&& other) noexcept {
    std::swap(m_subscriptionType, other.m_subscriptionType);
    std::swap(m_router, other.m_router);
    std::swap(m_handler, other.m_handler);
    std::swap(m_type, other.m_type);
    std::swap(m_values, other.m_values);
    std::swap(m_strings, other.m_strings);
    // The other one now holds what this one had before, so that earlier subscription ends here.
    other.Dispose();
    return *this;
}

void RouterSubscription::Dispose() {
    // Cleared first, so that a second call, or one made while the handler is being removed, does
    // nothing. The router must still exist at the first.
    EventRouter* const router = std::exchange(m_router, nullptr);
    if (!router) return;
    switch (m_subscriptionType) {
        case SubscriptionType::All: router->RemoveHandlerForAll(m_handler); break;
        case SubscriptionType::Type: router->RemoveHandlerForType(*m_type, m_handler); break;
        case SubscriptionType::Values: router->RemoveHandlerForValues(m_values, m_handler); break;
        case SubscriptionType::String: router->RemoveHandlerForStrings(m_strings, m_handler); break;
    }
}

}  // namespace torvex
