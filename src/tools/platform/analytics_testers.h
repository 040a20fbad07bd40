// The panels of the analytics screen: events, attribution, crash reports and remote values.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/dropdown.h"
#include "engine/uikit/input_field.h"
#include "engine/uikit/label.h"
#include "platform/analytics/vantor_analytics.h"

namespace torvex::game {

// Shows one of the four panels.
class AnalyticScreenHeader : public Component {
    REGISTERED(AnalyticScreenHeader)
public:
    void OnStart() override;
    void OnAnalyticsClicked() { Show(m_analyticPanel); }
    void OnAttributionClicked() { Show(m_attributionPanel); }
    void OnCrashReportingClicked() { Show(m_crashReportingPanel); }
    void OnRemoteConfigClicked() { Show(m_remoteConfigPanel); }

private:
    void Show(const Ref<Node>& panel);
    Ref<Node> m_analyticPanel, m_attributionPanel, m_crashReportingPanel, m_remoteConfigPanel, m_active;
};

// Sends events and user properties to the providers that are chosen, at first all.
class LogUserProperty : public Component {
    REGISTERED(LogUserProperty)
public:
    void OnCreate() override;  // starts the session of a test user
    void OnStart() override;

    void OnLogEvent();
    void SendTestAnalyticsEvent() { SendAnalyticEvent("TestEvent", {"EventPropertyTest"}); }
    // Keys and values in turn; a last key without a value is dropped.
    void SendAnalyticEvent(const std::string& eventName, const std::vector<Value>& properties);
    void LogUserProperties();
    void SetUserId();
    void ToggleProvider(const std::string& registrationName);
    bool IsActive(const std::string& registrationName) const;

private:
    Ref<InputField> m_eventName, m_eventPropertyKey, m_eventPropertyValue, m_userId, m_userPropertyKey,
        m_userPropertyValue;
    Ref<Toggle> m_isValueObject;
    std::string m_providerButtonPrefab = "TesterProvider";
    Ref<Node> m_providersRoot;
    VantorAnalytics::Mask ChosenProviders() const;

    VantorAnalytics::Mask m_activeProviders;
};

// One provider's name, green while it gets the events.
class ProviderButton : public Component {
    REGISTERED(ProviderButton)
public:
    void Show(const Ref<LogUserProperty>& owner, const std::string& registrationName,
              const std::string& name);
    void OnClick();

private:
    std::string m_registrationName;
    Ref<LogUserProperty> m_owner;
    Ref<Label> m_label;
};

// Shows how the install came about, now or once it is known.
class AttributionTester : public Component {
    REGISTERED(AttributionTester)
public:
    void OnCreate() override;
    void OnDestroy() override;
    void InitAttribution();  // for a start without it

private:
    void OnConversionDatReceived(bool success, const ObjectPayload& response);
    void OnAttributionDatReceived(bool success, const ObjectPayload& response);
    static void Show(const Ref<Label>& label, const std::string& what, bool success,
                     const ObjectPayload& response);

    Ref<Label> m_attributionData, m_conversionData;
    Ref<Node> m_startAttribution;  // the button
    AttributionSignal::Token m_conversion = 0, m_attribution = 0;
};

// Raises failures of several kinds for the crash reporter. The last one ends the program.
class CrashlyticsTester : public Component {
    REGISTERED(CrashlyticsTester)
public:
    void InvalidOperationException();
    void ThreadException();
    void ThrowNonFatalException();
    void NullReferenceException();
    void AccessViolation();

private:
    Ref<Node> m_unset;  // nobody sets it
};

// Reads a remote value of the chosen type.
class RemoteConfigTester : public Component {
    REGISTERED(RemoteConfigTester)
public:
    enum class ParameterType : int32_t { Integer, Float, String, Boolean };
    void OnCreate() override;
    void GetAndLogAttribute();

private:
    Ref<InputField> m_parameterName, m_defaultValue;
    Ref<Dropdown> m_parameterType;
    Ref<Label> m_output;
};

}  // namespace torvex::game
