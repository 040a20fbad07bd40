// Base of components that subscribe to events, from their creation to their destruction.
#pragma once

#include "core/events/event_router.h"
#include "engine/object/component.h"

namespace torvex {

//     class Hud : public EventSubscriber {
//         REGISTERED(Hud)
//         void Subscribe() override {
//             SubscribeTo(GameEventCode::Race_Finished, &Hud::OnRaceFinished);
//             SubscribeTo(GameEventCode::Race_Quit, [this](const Value& payload) { … });
//         }
//     };
//
// A class with an OnCreate or OnDestroy of its own calls the one of EventSubscriber in it.
class EventSubscriber : public Component {
    REGISTERED(EventSubscriber)
public:
    void OnCreate() override { Subscribe(); }
    void OnDestroy() override { Unsubscribe(); }

protected:
    virtual void Subscribe() {}
    // A method of the component, or any other function that lives as long as it does. It takes nothing, the
    // event, the event and its payload, or only the payload.
    template <class F>
    void SubscribeTo(const EventCode& code, F function) {
        m_eventSubscriptions.push_back(
            EventRouter::Global().Subscribe({this, std::move(function)}, std::vector{code}));
    }
    void Unsubscribe() { m_eventSubscriptions.clear(); }

private:
    std::vector<RouterSubscription> m_eventSubscriptions;
};

}  // namespace torvex
