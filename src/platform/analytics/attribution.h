// How the install came about, and which link opened the app: from the attribution service to whoever listens.
#pragma once

#include "core/signal.h"
#include "engine/engine.h"
#include "platform/analytics/payload.h"

namespace torvex::game {

// Whether it succeeded, and the data. A failure carries only "error".
using AttributionSignal = Signal<bool, const ObjectPayload&>;

// Receives the service's four callbacks, each with a text of JSON or an error.
class VantorAnalyticsAppsFlyerEventBridge : public Component {
    REGISTERED(VantorAnalyticsAppsFlyerEventBridge)
public:
    static inline Ref<VantorAnalyticsAppsFlyerEventBridge> Instance;  // the enabled one

    // One kind of callback.
    struct Channel {
        AttributionSignal received;
        ObjectPayload data;                // of the last success
        std::optional<std::string> error;  // of the last callback, when it failed
        bool hasReceived = false;

        void Succeed(const std::string& json);
        void Fail(const std::string& text);
    };
    Channel Conversion, AppOpen;

    void onConversionDataSuccess(const std::string& text);
    void onConversionDataFail(const std::string& text);
    void onAppOpenAttribution(const std::string& text);
    void onAppOpenAttributionFailure(const std::string& text);

    void OnEnable() override { Instance = this; }
    void OnDisable() override { Instance = nullptr; }
};

// Hooks the bridge, and replays what arrived before that.
class AppsflyerAttributionProvider : public std::enable_shared_from_this<AppsflyerAttributionProvider> {
public:
    std::function<void(bool, const ObjectPayload&)> OnConversionDataReceived, OnAppOpenAttribution;
    bool ConversionReceived = false, AttributionReceived = false;

    void InitializeAttribution();
    void StartAttributionSession() {}  // the service starts with the analytics session
    static ObjectPayload GetConversionData();
    static ObjectPayload GetAttributionData();
};

// Reports each opening through a link as an event.
class LogDeepLink : public Component {
    REGISTERED(LogDeepLink)
public:
    std::function<ObjectPayload()> GetAdditionalEventProperties;

    void OnEnable() override;
    void OnDisable() override;

private:
    void OnAppOpenAttribution(bool succeeded, const ObjectPayload& data);

    std::string m_eventName = "DeepLink.Received";
    AttributionSignal::Token m_subscription = 0;
};

}  // namespace torvex::game
