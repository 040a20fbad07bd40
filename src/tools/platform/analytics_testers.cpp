/*
 * Lets a tester try out analytics by hand: send events and user properties, watch attribution data
 * arrive, cause failures and read remote values. The panels are separate components that work on
 * the shared VantorAnalytics, and a header shows one panel at a time. LogUserProperty keeps the
 * list of chosen providers, which ProviderButton changes and reads back for its colour.
 * Attribution data can come before or after its panel exists, so that panel either shows it at
 * once or waits for the signal.
 */
#include "tools/platform/analytics_testers.h"

#include <csignal>
#include <thread>

#include "core/letter_case.h"
#include "core/number_text.h"
#include "platform/device/vantor_core.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(AnalyticScreenHeader, Component) {
    FIELDS(m_analyticPanel, m_attributionPanel, m_crashReportingPanel, m_remoteConfigPanel);
    OPERATIONS(OnAnalyticsClicked, OnAttributionClicked, OnCrashReportingClicked, OnRemoteConfigClicked);
}

void AnalyticScreenHeader::OnStart() {
    // Show turns off only the panel it showed last, and at the start there is none, so the others
    // are turned off here.
    for (const Ref<Node>& panel : {m_attributionPanel, m_crashReportingPanel, m_remoteConfigPanel})
        SetActive(panel, false);
    Show(m_analyticPanel);
}

void AnalyticScreenHeader::Show(const Ref<Node>& panel) {
    // Off comes before on: if the panel is already the active one, it ends up shown. The other way
    // round it would vanish.
    SetActive(m_active, false);
    SetActive(panel, true);
    m_active = panel;
}

// ---------------------------------------------------------------- events

DESCRIBE(LogUserProperty, Component) {
    FIELDS(m_eventName, m_eventPropertyKey, m_eventPropertyValue, m_userId, m_userPropertyKey,
           m_userPropertyValue, m_isValueObject);
    FIELDS(m_providerButtonPrefab, m_providersRoot);
    OPERATIONS(OnLogEvent, SendTestAnalyticsEvent, LogUserProperties, SetUserId);
}

void LogUserProperty::OnCreate() {
    Debug::Log("Analytics scene awake");
    // The user is set before the session starts, so the session begins with the test user.
    VantorAnalytics::Get()->SetUserID("VPTestUser");
    VantorAnalytics::Get()->StartSession();
}

void LogUserProperty::OnStart() {
    // Filled before the buttons are made, because their colour depends on it; all of them start
    // green.
    m_activeProviders = VantorAnalytics::Get()->GetRegistrationNames();
    const std::vector<std::string> names = VantorAnalytics::Get()->GetActiveProviderNames();
    // The two lists are matched by index: the name at i is shown, while the registration name at i
    // is what goes into the mask.
    for (size_t i = 0; i < names.size(); ++i)
        InstantiateAs<ProviderButton>(m_providerButtonPrefab, m_providersRoot)
            ->Show(this, m_activeProviders[i], names[i]);
}

bool LogUserProperty::IsActive(const std::string& registrationName) const {
    return std::ranges::find(m_activeProviders, registrationName) != m_activeProviders.end();
}

void LogUserProperty::ToggleProvider(const std::string& registrationName) {
    // Nothing erased means the provider was off, so it is added at the end. Off and on again
    // therefore moves it to the back of the list.
    if (std::erase(m_activeProviders, registrationName) == 0) m_activeProviders.push_back(registrationName);
}

// An empty mask would choose all.
VantorAnalytics::Mask LogUserProperty::ChosenProviders() const {
    // This works as long as no provider is registered as "none".
    return m_activeProviders.empty() ? VantorAnalytics::Mask{"none"} : m_activeProviders;
}

void LogUserProperty::OnLogEvent() {
    const std::string name = m_eventName->GetText(), key = m_eventPropertyKey->GetText(),
                      value = m_eventPropertyValue->GetText();
    const Ref<VantorAnalytics> analytics = VantorAnalytics::Get();
    if (name.empty()) return VantorCore::LogError("Empty event name!");
    // A key without a value, or a value without a key, is left out and the event goes alone.
    if (key.empty() || value.empty())
        analytics->Log(name, ChosenProviders());
    else if (m_isValueObject->IsOn())
        analytics->Log(name, ObjectPayload{{key, Value(value)}}, ChosenProviders());
    else
        analytics->Log(name, TextPayload{{key, value}}, ChosenProviders());
}

void LogUserProperty::SendAnalyticEvent(const std::string& eventName, const std::vector<Value>& properties) {
    if (properties.empty()) return VantorAnalytics::Get()->Log(eventName, ChosenProviders());
    TextPayload payload;
    // The bound i + 1 keeps the value's index in range. Three properties give one pair; a single
    // one gives none, and the event goes with an empty payload.
    for (size_t i = 0; i + 1 < properties.size(); i += 2)
        payload.Set(PayloadText(properties[i]), PayloadText(properties[i + 1]));
    VantorAnalytics::Get()->Log(eventName, payload, ChosenProviders());
}

void LogUserProperty::LogUserProperties() {
    VantorAnalytics::Get()->LogUserUpdate(
        TextPayload{{m_userPropertyKey->GetText(), m_userPropertyValue->GetText()}}, ChosenProviders());
}

void LogUserProperty::SetUserId() { VantorAnalytics::Get()->SetUserID(m_userId->GetText()); }

DESCRIBE(ProviderButton, Component) {
    FIELDS(m_label);
    OPERATIONS(OnClick);
}

// Serves for the first showing and for the refresh after a click. OnClick passes the button's own
// fields back in, so the assignments may be to themselves.
void ProviderButton::Show(const Ref<LogUserProperty>& owner, const std::string& registrationName,
                          const std::string& name) {
    m_owner = owner;
    m_registrationName = registrationName;
    SetText(m_label, name);
    SetTint(m_label, owner->IsActive(registrationName) ? Colour{0, 1, 0, 1} : Colour::kRed);
}

void ProviderButton::OnClick() {
    // Toggled before Show, which asks the owner for the new state to pick the colour.
    m_owner->ToggleProvider(m_registrationName);
    Show(m_owner, m_registrationName, m_label->GetText());
}

// ---------------------------------------------------------------- attribution

DESCRIBE(AttributionTester, Component) {
    FIELDS(m_attributionData, m_conversionData, m_startAttribution);
    OPERATIONS(InitAttribution);
}

void AttributionTester::OnCreate() {
    const auto& provider = VantorAnalytics::Get()->Attribution();
    // Data that has already come is shown now, since its signal may not fire again. With no
    // provider yet, the panel subscribes and waits.
    if (provider && provider->ConversionReceived)
        OnConversionDatReceived(true, AppsflyerAttributionProvider::GetConversionData());
    else
        m_conversion =
            VantorAnalytics::OnConversionDataReceived.Add(this, &AttributionTester::OnConversionDatReceived);
    if (provider && provider->AttributionReceived)
        OnAttributionDatReceived(true, AppsflyerAttributionProvider::GetAttributionData());
    else
        m_attribution =
            VantorAnalytics::OnAppOpenAttribution.Add(this, &AttributionTester::OnAttributionDatReceived);
    SetActive(m_startAttribution, VantorAnalytics::Get()->CanInitAttribution());
}

void AttributionTester::OnDestroy() {
    // The signals are static and outlast this panel, so its handlers have to go with it. A token
    // is still 0 if OnCreate showed the data without subscribing.
    VantorAnalytics::OnConversionDataReceived.Remove(m_conversion);
    VantorAnalytics::OnAppOpenAttribution.Remove(m_attribution);
}

void AttributionTester::InitAttribution() {
    VantorAnalytics::Get()->InitAttribution();
    VantorAnalytics::Get()->StartAttributionSession();
    // The button goes away so that attribution isn't started a second time from here.
    SetActive(m_startAttribution, false);
}

void AttributionTester::OnConversionDatReceived(bool success, const ObjectPayload& response) {
    Show(m_conversionData, "Appsflyer Conversion response successful: ", success, response);
}
void AttributionTester::OnAttributionDatReceived(bool success, const ObjectPayload& response) {
    Show(m_attributionData, "Appsflyer attribution response successful: ", success, response);
}

// Builds one text for both the log and the label, with a line of "key: value" for each entry of
// the response.
void AttributionTester::Show(const Ref<Label>& label, const std::string& what, bool success,
                             const ObjectPayload& response) {
    std::string text = Format("{0}{1}. Data: \n", what, success);
    for (const auto& [key, value] : response) text += key + ": " + PayloadText(value) + "\n";
    Debug::Log("{0}", text);
    SetText(label, text);
}

// ---------------------------------------------------------------- crash reports

DESCRIBE(CrashlyticsTester, Component) {
    OPERATIONS(InvalidOperationException, ThreadException, ThrowNonFatalException, NullReferenceException,
               AccessViolation);
}

namespace {

void TellCrashReporter(const std::string& event) {
    // The mask names one provider, so the others don't get these events. Callers log first,
    // because nothing after the failure would run.
    VantorAnalytics::Get()->Log(event, {FirebaseCrashlyticsProvider::Name});
}

}  // namespace

void CrashlyticsTester::InvalidOperationException() {
    TellCrashReporter("Invalid Operation triggered from test App");
    // A standard exception rather than the Error that ThrowNonFatalException throws; nothing in
    // this method catches it.
    throw std::logic_error("Uncaught exception created from UI.");
}

void CrashlyticsTester::ThreadException() {
    TellCrashReporter("Thread Exception triggered from test App");
    // An exception that leaves a thread's function ends the program, so the throw happens inside
    // Guard. The thread is detached because destroying one that is still joinable would end the
    // program too.
    std::thread([] { Guard(nullptr, "a thread", [] { throw Error("Exception on a thread :/"); }); }).detach();
}

void CrashlyticsTester::ThrowNonFatalException() {
    TellCrashReporter("Non-fatal triggered from test App");
    throw Error("Test Exception");
}

void CrashlyticsTester::NullReferenceException() {
    TellCrashReporter("Null Reference triggered from test App");
    // The call goes through m_unset, which is null.
    m_unset->SetPosition(Vector3(0));
}

void CrashlyticsTester::AccessViolation() {
    TellCrashReporter("AccessViolation triggered from test App");
    // A signal is no exception, so no catch block sees it; by default it ends the process.
    std::raise(SIGSEGV);
}

// ---------------------------------------------------------------- remote values

DESCRIBE(RemoteConfigTester, Component) {
    FIELDS(m_parameterName, m_defaultValue, m_parameterType, m_output);
    OPERATIONS(GetAndLogAttribute);
}

void RemoteConfigTester::OnCreate() {
    // The order must be that of ParameterType, as the chosen index is cast to it: 0 is Integer and
    // 3 is Boolean.
    m_parameterType->SetOptions({"Integer", "Float", "String", "Boolean"});
}

// A default that doesn't read as the type ends it quietly.
void RemoteConfigTester::GetAndLogAttribute() {
    const std::string name = m_parameterName->GetText(), text = m_defaultValue->GetText();
    if (name.empty()) return Debug::LogError("Invalid parameter name.");
    switch (static_cast<ParameterType>(m_parameterType->Chosen())) {
        case ParameterType::Integer:
            // The default is parsed before the value is asked for. If it can't be read, the output
            // keeps its old text.
            if (const auto otherwise = TryParseNumber<int>(text))
                SetText(m_output, Format("{0}", VantorAnalytics::GetABTestAttributeInt(name, *otherwise)));
            return;
        case ParameterType::Float:
            if (const auto otherwise = TryParseNumber<float>(text))
                SetText(m_output, Format("{0}", VantorAnalytics::GetABTestAttributeFloat(name, *otherwise)));
            return;
        case ParameterType::String:
            // Text needs no parsing, so an empty default is passed on too.
            return SetText(m_output, VantorAnalytics::GetABTestAttributeString(name, text));
        case ParameterType::Boolean: {
            // Case doesn't matter: "TRUE" is accepted, while "yes" or "1" leaves the output alone.
            const std::string word = ToLower(text);
            if (word == "true" || word == "false")
                SetText(m_output,
                        Format("{0}", VantorAnalytics::GetABTestAttributeBool(name, word == "true")));
            return;
        }
    }
    // Reached only with an index outside the four types, such as -1, since the cases all return.
    Debug::Assert(false, "Unknown attribute type {0}", m_parameterType->Chosen());
}

}  // namespace torvex::game
