/*
 * Takes the attribution service's callbacks, keeps the latest outcome of each kind in a channel
 * and passes it on by signal. A provider that hooks in later first gets the stored outcome
 * replayed and then follows the signal, but the bridge must be enabled by the time it does so.
 * Separately, LogDeepLink listens to the analytics signal for link openings and turns the data
 * into an event.
 */
#include "platform/analytics/attribution.h"

#include "core/json.h"
#include "platform/analytics/vantor_analytics.h"

namespace torvex::game {

using Bridge = VantorAnalyticsAppsFlyerEventBridge;

DESCRIBE(VantorAnalyticsAppsFlyerEventBridge, Component) {
    OPERATIONS(onConversionDataSuccess, onConversionDataFail, onAppOpenAttribution,
               onAppOpenAttributionFailure);
}

void Bridge::onConversionDataSuccess(const std::string& text) {
    Debug::Log("didReceiveConversionData{0}", text);
    Conversion.Succeed(text);
}
void Bridge::onConversionDataFail(const std::string& text) {
    Debug::Log("didReceiveConversionDataWithError{0}", text);
    Conversion.Fail(text);
}
void Bridge::onAppOpenAttribution(const std::string& text) {
    Debug::Log("onAppOpenAttribution{0}", text);
    AppOpen.Succeed(text);
}
void Bridge::onAppOpenAttributionFailure(const std::string& text) {
    Debug::Log(Topic::VantorAnalytics, "onAppOpenAttributionFailure{0}", text);
    AppOpen.Fail(text);
}

void Bridge::Channel::Succeed(const std::string& json) {
    try {
        // Text that can't be read as a JSON object throws before the assignment, so the earlier
        // data stays, and the whole text is passed on as the error.
        data = ParseAnyJson(json).As<JsonObject>().All();
    } catch (const Error&) {
        return Fail(json);
    }
    // The state is updated before the signal, so a listener that looks at the channel sees the new
    // outcome.
    hasReceived = true;
    error.reset();
    received(true, data);
}

void Bridge::Channel::Fail(const std::string& text) {
    hasReceived = true;
    // The data of the last success is left alone, so GetConversionData and GetAttributionData can
    // still return it after a failure.
    error = text;
    received(false, {{"error", text}});
}

// ---------------------------------------------------------------- the provider

void AppsflyerAttributionProvider::InitializeAttribution() {
    // Nothing is hooked in this case, and a bridge enabled later isn't picked up unless this is
    // called again.
    if (!Bridge::Instance) return Debug::Log("Attribution is left out: its service was not started.");

    using Self = AppsflyerAttributionProvider;
    const auto hook = [self = weak_from_this()](Bridge::Channel& channel, bool Self::*hasReceived,
                                                auto callback) {
        // Copies what it needs, because the signal keeps it after this method returns. Once the
        // provider is gone it does nothing. The flag records that an answer came, even a failure
        // or one with no callback set.
        const auto relay = [=](bool succeeded, const ObjectPayload& data) {
            const auto provider = self.lock();
            if (!provider) return;
            (*provider).*hasReceived = true;
            if ((*provider).*callback) ((*provider).*callback)(succeeded, data);
        };
        // The error is checked first because hasReceived is also true after a failure. After a
        // success and then a failure, the failure is replayed, not the older data.
        if (channel.error)
            relay(false, {{"error", *channel.error}});
        else if (channel.hasReceived)
            relay(true, channel.data);
        // Each call adds another relay, so hooking the same provider twice would deliver every
        // later outcome twice.
        channel.received.Add(relay);
    };
    hook(Bridge::Instance->Conversion, &Self::ConversionReceived, &Self::OnConversionDataReceived);
    hook(Bridge::Instance->AppOpen, &Self::AttributionReceived, &Self::OnAppOpenAttribution);
}

ObjectPayload AppsflyerAttributionProvider::GetConversionData() {
    return Bridge::Instance ? Bridge::Instance->Conversion.data : ObjectPayload();
}
ObjectPayload AppsflyerAttributionProvider::GetAttributionData() {
    return Bridge::Instance ? Bridge::Instance->AppOpen.data : ObjectPayload();
}

// ---------------------------------------------------------------- deep links

DESCRIBE(LogDeepLink, Component) { FIELDS(m_eventName); }

void LogDeepLink::OnEnable() {
    m_subscription = VantorAnalytics::OnAppOpenAttribution.Add(this, &LogDeepLink::OnAppOpenAttribution);
}
void LogDeepLink::OnDisable() { VantorAnalytics::OnAppOpenAttribution.Remove(m_subscription); }

void LogDeepLink::OnAppOpenAttribution(bool, const ObjectPayload& data) {
    constexpr int kSubscriberParameters = 5;
    ObjectPayload properties;
    const auto copy = [&](const std::string& key, const std::string& property) {
        // A key that the link doesn't carry leaves its property out.
        if (const Value* value = data.Find(key)) properties.Set(property, *value);
    };
    copy("c", "Campaign");
    copy("media_source", "MediaSource");
    // Runs from af_sub0, sent as "SubscriberParameter 0", to af_sub4.
    for (int n = 0; n < kSubscriberParameters; ++n)
        copy(Format("af_sub{0}", n), Format("SubscriberParameter {0}", n));
    copy("deep_link_value", "DeepLinkValue");
    copy("deep_link_sub1", "DeepLinkSubscriberParam");

    if (GetAdditionalEventProperties)
        for (const auto& [key, value] : GetAdditionalEventProperties()) properties.Set(key, value);
    if (VantorAnalytics::Exists()) VantorAnalytics::Get()->Log(m_eventName, properties);
}

}  // namespace torvex::game
