// How the parts of the game tell each other what happened, without knowing one another. Whoever listens is
// called at once, before Route returns.
//
//     EventRouter::Route(GameEventCode::Race_Finished, result);
//
// Components listen as an EventSubscriber, plain objects as an EventSubscriberDisposable; everything else keeps
// the token that Subscribe returns. Main thread only.
#pragma once

#include <cstring>
#include <deque>

#include "core/events/event_codes.h"
#include "core/value.h"

namespace torvex {

// A value of any enumeration of events.
class EventCode {
public:
    template <DescribedEnum E>
    EventCode(E value) : m_type(&DescribeEnum(value)), m_value(static_cast<int32_t>(value)) {}

    const EnumDescription& Type() const { return *m_type; }
    // None when the event is of another enumeration.
    template <DescribedEnum E>
    std::optional<E> If() const {
        return m_type == &DescribeEnum(E{}) ? std::optional(static_cast<E>(m_value)) : std::nullopt;
    }
    std::string ToString() const;  // "GameEventCode.Race_Finished"

    friend bool operator==(const EventCode&, const EventCode&) = default;

private:
    friend struct std::hash<EventCode>;
    const EnumDescription* m_type;
    int32_t m_value;
};

}  // namespace torvex

template <>
struct std::hash<torvex::EventCode> {
    size_t operator()(const torvex::EventCode& code) const noexcept {
        return std::hash<const void*>{}(code.m_type) * 31 + static_cast<size_t>(code.m_value);
    }
};

namespace torvex {

// What the bus calls: a method or any other function that takes nothing, the event, the event and its payload,
// or only the payload; for events that are texts, the text instead of the event.
//
//     EventHandler(this, &Hud::OnRaceFinished)
//     EventHandler(this, [this](const Value& payload) { … })
//
// A handler whose target has died is skipped. Targets are scene objects or an EventSubscriberDisposable; of others
// nobody can tell whether they live, so they must keep the token of their subscription.
class EventHandler {
public:
    // Two handlers of the same method and target are equal.
    template <class T, class F>
    EventHandler(T* target, F function) {
        State state;
        state.name = TypeNameOf<T>();
        if constexpr (requires { AliveCheckOf(*target); }) state.isAlive = AliveCheckOf(*target);
        if constexpr (std::is_member_function_pointer_v<F>) {
            auto* const owner = static_cast<ClassOf<F>*>(target);
            static_assert(sizeof function <= sizeof state.method);
            std::memcpy(state.method.data(), &function, sizeof function);
            state.target = owner;
            state.name = TypeNameOf<ClassOf<F>>();
            state.Take([owner, function]<class... A>(
                           A&&... arguments) -> decltype((owner->*function)(std::forward<A>(arguments)...)) {
                return (owner->*function)(std::forward<A>(arguments)...);
            });
        } else {
            state.Take(std::move(function));
        }
        m_state = std::make_shared<State>(std::move(state));
    }
    // A function without a target is equal to its own copies only.
    template <class F>
    requires(!std::is_same_v<F, EventHandler>) EventHandler(F function) {
        State state;
        state.name = "a function";
        if (std::is_empty_v<F> || std::is_pointer_v<F>) state.isAlive = [] { return true; };
        state.Take(std::move(function));
        m_state = std::make_shared<State>(std::move(state));
    }

    bool operator==(const EventHandler& other) const;

private:
    friend class EventRouter;
    friend class RouterSubscription;
    EventHandler() = default;

    struct State {
        std::string_view name;  // whose handler it is, for the log
        std::function<void(const EventCode&, const Value&)> onEvent;
        std::function<void(const std::string&, const Value&)> onText;
        std::function<bool()> isAlive;  // none when nobody knows
        const void* target = nullptr;   // with the method
        std::array<char, 16> method{};

        const auto& For(const EventCode&) const { return onEvent; }
        const auto& For(const std::string&) const { return onText; }

        template <class F>
        void Take(F function) {
            // An event converts to a payload, never the other way: so the payload is tried first.
            if constexpr (std::is_invocable_v<F>) {
                onEvent = [function](const EventCode&, const Value&) mutable { function(); };
                onText = [function](const std::string&, const Value&) mutable { function(); };
            } else if constexpr (std::is_invocable_v<F, const Value&>) {
                onEvent = [function](const EventCode&, const Value& payload) mutable { function(payload); };
            } else if constexpr (std::is_invocable_v<F, const EventCode&>) {
                onEvent = [function](const EventCode& code, const Value&) mutable { function(code); };
            } else if constexpr (std::is_invocable_v<F, const EventCode&, const Value&>) {
                onEvent = std::move(function);
            } else if constexpr (std::is_invocable_v<F, const std::string&>) {
                onText = [function](const std::string& text, const Value&) mutable { function(text); };
            } else {
                onText = std::move(function);
            }
        }
    };
    template <class C, class M>
    static C* ClassOfMethod(M C::*);
    template <class F>
    using ClassOf = std::remove_pointer_t<decltype(ClassOfMethod(std::declval<F>()))>;

    std::shared_ptr<const State> m_state;
};

class EventRouter;

// A subscription, or none. It ends when it is disposed or destroyed.
class [[nodiscard("the subscription ends with it")]] RouterSubscription {
public:
    RouterSubscription() = default;
    RouterSubscription(RouterSubscription && other) noexcept;
    RouterSubscription& operator=(RouterSubscription&& other) noexcept;
    ~RouterSubscription() { Dispose(); }
    void Dispose();

private:
    friend class EventRouter;
    enum class SubscriptionType : uint8_t { All, Type, Values, String };
    RouterSubscription(EventRouter & router, EventHandler handler, SubscriptionType type)
        : m_subscriptionType(type), m_router(&router), m_handler(std::move(handler)) {}

    SubscriptionType m_subscriptionType = SubscriptionType::All;
    EventRouter* m_router = nullptr;
    EventHandler m_handler;
    const EnumDescription* m_type = nullptr;
    std::vector<EventCode> m_values;
    std::vector<std::string> m_strings;
};

class EventRouter {
public:
    static EventRouter& Global();  // the game's one bus

    // Calls the handlers of the event, then those of its enumeration, then those of everything. One that fails
    // is logged and stops nobody.
    static void Route(const EventCode& code, const Value& payload = {}) {
        Global().RouteEvent(code, payload);
    }
    void RouteEvent(const EventCode& code, const Value& payload = {});
    void RouteEvent(const std::string& text, const Value& payload = {});

    RouterSubscription Subscribe(EventHandler handler);  // to everything
    RouterSubscription Subscribe(EventHandler handler, std::vector<EventCode> values);
    RouterSubscription SubscribeToStrings(EventHandler handler, std::vector<std::string> texts);
    template <DescribedEnum E>
    RouterSubscription Subscribe(EventHandler handler) {  // to all events of an enumeration
        return SubscribeToType(std::move(handler), DescribeEnum(E{}));
    }
    RouterSubscription SubscribeToType(EventHandler handler, const EnumDescription& type);

    // The same without a token. A handler that is added twice is called twice, and each removal takes one out.
    // Whoever is removed while a list is being called is still called this time, unless its target is dead or
    // nobody can tell.
    void AddHandlerForAll(EventHandler handler);
    void RemoveHandlerForAll(const EventHandler& handler);
    void AddHandlerForType(const EnumDescription& type, EventHandler handler);
    void RemoveHandlerForType(const EnumDescription& type, const EventHandler& handler);
    void AddHandlerForValues(std::span<const EventCode> values, const EventHandler& handler);
    void RemoveHandlerForValues(std::span<const EventCode> values, const EventHandler& handler);
    void AddHandlerForStrings(std::span<const std::string> texts, const EventHandler& handler);
    void RemoveHandlerForStrings(std::span<const std::string> texts, const EventHandler& handler);

private:
    using HandlerList = std::vector<EventHandler>;
    using SharedList = std::shared_ptr<HandlerList>;
    struct RemovalData {
        EventHandler handlerToRemove;
        SharedList delegateList;
    };

    template <class Event>
    void CallHandlers(const SharedList& list, const Event& event, const Value& payload);
    bool MayCall(const EventHandler& handler, const SharedList& list) const;
    void RemoveDelegate(const SharedList& list, const EventHandler& handler);
    void EmptyRemovalList();

    std::unordered_map<const EnumDescription*, SharedList> m_typeHandlers;
    std::unordered_map<EventCode, SharedList> m_valueHandlers;
    TextMap<SharedList> m_stringHandlers;
    SharedList m_everythingHandler = std::make_shared<HandlerList>();
    int m_handlingDepth = 0;                // walks in progress, one inside the other
    std::deque<RemovalData> m_removalList;  // asked for during a walk
};

}  // namespace torvex
