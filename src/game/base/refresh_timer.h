// When a manager fetches its part of the player's state again: a quarter of an hour after the last time, and half a
// minute after it when somebody asks. Only in the hub, as nothing may change under a race.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RefreshTimer {
public:
    static constexpr int kInterval = 900, kMinimumGap = 30;  // seconds

    explicit RefreshTimer(const int& interval = kInterval, const int& minimumGap = kMinimumGap)
        : m_interval(interval), m_minimumGap(minimumGap) {}

    void Subscribe();  // it is allowed from the first sync on, which also restarts it

    bool IsAllowed() const { return m_isAllowed; }
    bool IsDue() const { return m_isAllowed && SecondsLeft() <= 0; }
    double SecondsLeft() const { return std::max(m_lastTime + m_interval - Clock::RealTime(), 0.0); }

    void FetchIn(double seconds) { m_lastTime = Clock::RealTime() + seconds - m_interval; }
    void Restart() { FetchIn(m_interval); }
    void FetchWhenAllowed();  // brings it forward, but keeps the minimum gap

    void RenderDebugPanel(bool isFetching);

private:
    std::vector<RouterSubscription> m_subscriptions;
    const int &m_interval, &m_minimumGap;  // fields of the manager, which a scene may set
    double m_lastTime = 0;                 // real time
    bool m_isAllowed = false;
};

}  // namespace torvex::game
