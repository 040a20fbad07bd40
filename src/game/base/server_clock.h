// The server's time. Each response brings it anew; in between it runs on with this device's real time, which the player
// can't set.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class ServerClock {
public:
    static DateTime ServerUtcDateTime();  // the device's until the first response
    DateTime CalculateServerUtcDateTime() const;
    bool HasServerTime() const { return m_serverUtcDateTimeReceived.has_value(); }

    void StoreLatestServerUtcDateTime(const std::string& text);  // of a response
    static Routine DoTimeSync();                                 // after a long pause

private:
    bool m_waitingForTimeSync = false;
    std::optional<double> m_serverUtcDateTimeReceived;  // real time at which the latest one came
    DateTime m_latestServerUtcDateTime;
};

}  // namespace torvex::game
