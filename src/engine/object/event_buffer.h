// Queued events: delivered later in the frame, or to a routine that awaits them.
#pragma once

#include "engine/object/event_subscriber.h"

namespace torvex {

// Routes what it was given once the frame has come to that, in the order of arrival. For code that is in the middle
// of something that handlers could disturb.
class EventBuffer : public Component {
    REGISTERED(EventBuffer)
public:
    void BufferEvent(const EventCode& code, const Value& payload = {}) {
        m_eventQueue.push_back({code, payload});
    }
    void BufferEvent(const std::string& text, const Value& payload = {}) {
        m_eventQueue.push_back({text, payload});
    }

    void OnUpdate() override;
    void OnLateUpdate() override;

    bool routeOnUpdate = false, routeOnLateUpdate = true;

private:
    struct RoutedEvent {
        std::variant<EventCode, std::string> eventType;
        Value parameter;
    };
    void SendEvents();

    std::deque<RoutedEvent> m_eventQueue;
};

// Lets a routine wait for an event, and tells which one came.
//
//     const EventWaiter::Result result = co_await EventWaiter(GameEventCode::Race_Finished, GameEventCode::Race_Quit);
//     if (result.code == GameEventCode::Race_Quit) …
class EventWaiter {
public:
    struct Result {
        EventCode code;
        Value parameter;
    };

    template <DescribedEnum E, class... More>
    explicit EventWaiter(E code, More... more) {
        m_state->subscription =
            EventRouter::Global().Subscribe(React(), std::vector<EventCode>{code, more...});
    }
    template <DescribedEnum... E>
    static EventWaiter WaitForValues(E... codes) {
        return EventWaiter(codes...);
    }
    template <DescribedEnum E>
    static EventWaiter WaitForType() {  // any event of an enumeration
        EventWaiter waiter;
        waiter.m_state->subscription = EventRouter::Global().Subscribe<E>(waiter.React());
        return waiter;
    }

    bool await_ready() const noexcept { return false; }
    template <class Handle>
    void await_suspend(Handle handle) const {
        handle.promise().root->wait = {RoutinePhase::Frame,
                                       [state = m_state] { return state->result.has_value(); }, 0};
    }
    Result await_resume() const {
        m_state->subscription.Dispose();
        return *m_state->result;
    }

private:
    struct State {
        std::optional<Result> result;
        RouterSubscription subscription;
    };
    EventWaiter() = default;
    EventHandler React() const {
        return [state = m_state.get()](const EventCode& code, const Value& payload) {
            state->result = {code, payload};
        };
    }

    std::shared_ptr<State> m_state = std::make_shared<State>();
};

}  // namespace torvex
