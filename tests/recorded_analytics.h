// Analytics services that record their calls, in place of the local ones for as long as this lives.
#pragma once

#include <mutex>

#include "platform/analytics/services.h"

namespace torvex::game {

class RecordedAnalytics {
public:
    struct Call {
        std::string provider, call, name;
        ObjectPayload payload;

        std::string Text(const std::string& key) const;  // "(no key)" when it is missing
        std::string Entries() const;                     // "a=1 b=2"
    };

    // Without a file of remote values, the game's own.
    explicit RecordedAnalytics(const std::string& remoteValuesPath = "");
    ~RecordedAnalytics();

    std::vector<Call> Calls(const std::string& provider = "") const;
    void Clear();

    // ---- events, as product analytics gets them
    std::vector<std::string> Names(const std::string& prefix = "") const;
    int Count(const std::string& name) const;
    Call Last(const std::string& prefix) const;  // an empty one when there is none

    std::string failingProvider;  // its service throws

private:
    class Service;
    mutable std::mutex m_mutex;
    std::vector<Call> m_calls;
    std::shared_ptr<RecordedAnalytics*> m_self = std::make_shared<RecordedAnalytics*>(this);
};

}  // namespace torvex::game
