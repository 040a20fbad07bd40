// Base of plain objects that listen to events. Scene objects use EventSubscriber.
#pragma once

#include "core/events/event_router.h"

namespace torvex {

//     class PassManager : public EventSubscriberDisposable {
//         void Subscribe() override { SubscribeTo(GameEventCode::Race_Finished, &PassManager::OnRaceFinished); }
//         …
//     };
//     std::unique_ptr<PassManager> pass = MakeSubscriber<PassManager>();
class EventSubscriberDisposable {
public:
    EventSubscriberDisposable() = default;
    EventSubscriberDisposable(const EventSubscriberDisposable&) = delete;
    EventSubscriberDisposable& operator=(const EventSubscriberDisposable&) = delete;
    virtual ~EventSubscriberDisposable() { Unsubscribe(); }
    virtual void Dispose() { Unsubscribe(); }

protected:
    virtual void Subscribe() {}
    // A method of the object, or any other function that lives as long as it does.
    template <class F>
    void SubscribeTo(const EventCode& code, F function) {
        m_eventSubscriptions.push_back(
            EventRouter::Global().Subscribe({this, std::move(function)}, std::vector{code}));
    }
    void Unsubscribe() { m_eventSubscriptions.clear(); }

private:
    template <class T, class... A>
    friend std::unique_ptr<T> MakeSubscriber(A&&... arguments);
    friend std::function<bool()> AliveCheckOf(const EventSubscriberDisposable& subscriber) {
        return [life = std::weak_ptr(subscriber.m_life)] { return !life.expired(); };
    }

    std::vector<RouterSubscription> m_eventSubscriptions;
    std::shared_ptr<char> m_life = std::make_shared<char>();
};

// Makes the object first and then lets it subscribe: a constructor can't reach what a derived class overrides.
template <class T, class... A>
std::unique_ptr<T> MakeSubscriber(A&&... arguments) {
    auto subscriber = std::make_unique<T>(std::forward<A>(arguments)...);
    static_cast<EventSubscriberDisposable&>(*subscriber).Subscribe();
    return subscriber;
}

}  // namespace torvex
