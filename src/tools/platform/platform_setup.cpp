/*
 * Prepares the test application in two steps. Boot reads its toggles, asks for tracking permission
 * where that is needed, starts analytics with the chosen providers and loads the next scene.
 * PlatformSetup then lets the tester set a user id and a data usage decision. Its labels are
 * filled once from what is stored and afterwards by the events of the two services, while verdicts
 * go to DebugMessaging after comparing the wanted value with the stored one.
 */
#include "tools/platform/platform_setup.h"

#include "platform/analytics/vantor_analytics.h"
#include "platform/device/vantor_core.h"
#include "platform/store/vantor_store.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

// ---------------------------------------------------------------- the user

DESCRIBE(PlatformSetup, Component) {
    FIELDS(m_dataUsageOptions, m_dataUsageDecision, m_currentUserId, m_userIdInput);
    OPERATIONS(OnDataUsageDecisionUpdated, OnSetUserId);
}

void PlatformSetup::OnCreate() { VantorCore::Create(); }

void PlatformSetup::OnStart() {
    std::vector<std::string> options;
    // The dropdown lists the enum's members in their declared order, and
    // OnDataUsageDecisionUpdated casts the chosen position straight back to CCPADecision. This
    // holds as long as the enum's values count up from 0 in that order.
    for (const auto& member : DescribeEnum(CCPADecision::None).Members()) options.emplace_back(member.first);
    m_dataUsageOptions->SetOptions(std::move(options));

    m_ccpaComponent = GetNode()->Add<CCPAConsent>();
    // A stored decision is shown by a direct call before the handler is added; without one the
    // label keeps its text. The user id below is treated the same way.
    if (CCPAConsent::HasCCPADecision()) DisplayUsersDataUsageDecision(CCPAConsent::UserCCPADecision());
    m_ccpaComponent->CCPAConsentUpdated.Add(this, &PlatformSetup::DisplayUsersDataUsageDecision);
    m_userDetails = GetNode()->Add<UserDetails>();
    if (m_userDetails->HasUserId()) DisplayUserID(m_userDetails->UserId());
    m_userDetails->OnUserIdUpdated.Add(this, &PlatformSetup::DisplayUserID);
}

// Nothing is drawn here. The label and the verdict follow when OnUserIdUpdated calls
// DisplayUserID.
void PlatformSetup::OnSetUserId() { UserDetails::SetId(m_userIdInput->GetText()); }

void PlatformSetup::DisplayUserID(const std::string& userId) {
    // The id handed in must be the one that UserDetails holds, and not empty. If "abc" arrives
    // while "abd" is stored, the label reads "Invalid user id" and the verdict is Fail, with "abc"
    // in its text.
    const bool isKept = !userId.empty() && userId == m_userDetails->UserId();
    SetText(m_currentUserId, isKept ? userId : "Invalid user id");
    DebugMessaging::Log(
        "\nUserID: " + userId +
            (isKept ? "\n\nPlease validate in Firebase / Amplitude"
                    : "\n\nNo UserID found / set or ID stored does not match what User has entered"),
        isKept ? DebugMessaging::TestResult::RequiresAction : DebugMessaging::TestResult::Fail);
}

void PlatformSetup::DisplayUsersDataUsageDecision(CCPADecision decision) {
    SetText(m_dataUsageDecision, std::string(NameOf(decision)));
}

// Writes the decision and then judges by reading it back, not by trusting the write. For None
// neither branch runs, so the verdict is Pass if None is what is stored and Fail if, say,
// LimitedDataUse is.
void PlatformSetup::SetDataUsageDecision(CCPADecision decision) {
    if (decision == CCPADecision::DontLimitDataUse) CCPAConsent::DontLimitDataUse();
    if (decision == CCPADecision::LimitedDataUse) CCPAConsent::LimitDataUse();

    const CCPADecision kept = CCPAConsent::UserCCPADecision();
    if (kept == decision)
        DebugMessaging::Log(
            Format(
                "\nDecision: {0}\nPrevious Decision: {1}\n\nNo further action is required, change has been "
                "verified\n\nListeners are Game based, so long as value has changed to reflect decision, "
                "no further action is required",
                std::string(NameOf(decision)), std::string(NameOf(kept))),
            DebugMessaging::TestResult::Pass);
    else
        DebugMessaging::Log("\n\nUser decision does not match what is saved.",
                            DebugMessaging::TestResult::Fail);
}

// ---------------------------------------------------------------- the start

DESCRIBE(Boot, Component) {
    FIELDS(m_enableAmplitude, m_enableAppsflyerAnalytics, m_enableFirebaseAnalytics,
           m_enableFirebaseCrashlytics, m_enableLogger, m_enableVantorSupport, m_enableAppsflyerAttribution);
    FIELDS(m_enableAutoAttribution, m_enableLogStoreAnalytics, m_enableLogAdRev);
    OPERATIONS(OnStartClicked);
}

// Both switches are set before VantorCore::Create, so whatever reads them while starting finds the
// values meant for this run. InitializeVantorAnalytics then runs either at once or from the
// permission callback. That callback holds a bare this, so the Boot component has to live until
// the answer arrives.
void Boot::OnStartClicked() {
    VantorCore::StartedByTool = false;      // the services are those of a phone
    VantorStore::UseEditorStrategy = true;  // but nobody is signed in who could get what he buys
    VantorCore::Create();
    const Ref<Node> services = Node::Make("Services");
    if (!AppTrackingAuthorization::IsAppTrackingPermissionRequired()) return InitializeVantorAnalytics();
    Debug::Log("apptracking requested");
    services->Add<AppTrackingAuthorization>()->RequestAppTrackingAuthorization(
        [this](AppTrackingAuthorization::Status status) { OnAppTrackingRequestComplete(status); });
}

// The answer is logged and decides nothing: analytics start whether tracking was granted or
// refused.
void Boot::OnAppTrackingRequestComplete(AppTrackingAuthorization::Status status) {
    Debug::Log("App Tracking status = {0}", std::string(NameOf(status)));
    InitializeVantorAnalytics();
}

// The toggles are read here, after the permission step, so a change made while the request was
// open still counts. With all provider toggles off, Init gets an empty list.
void Boot::InitializeVantorAnalytics() {
    const Ref<VantorAnalytics> analytics = VantorAnalytics::Create();
    std::vector<AnalyticsProvider> providers;
    if (m_enableAmplitude->IsOn()) providers.push_back(AmplitudeAnalyticsProvider());
    if (m_enableAppsflyerAnalytics->IsOn()) providers.push_back(AppsflyerAnalyticsProvider());
    if (m_enableFirebaseAnalytics->IsOn()) providers.push_back(FirebaseAnalyticsProvider());
    if (m_enableFirebaseCrashlytics->IsOn()) providers.push_back(FirebaseCrashlyticsProvider());
    if (m_enableLogger->IsOn()) providers.push_back(EditorAnalyticsProvider());
    if (m_enableVantorSupport->IsOn()) providers.push_back(VantorSupportAnalyticsProvider());

    AnalyticsConfigurationBuilder builder;
    // Attribution has its own toggle and is independent of the Appsflyer analytics provider above,
    // so either can run without the other. The builder keeps this provider for the chain below,
    // whose result is what Init receives.
    if (m_enableAppsflyerAttribution->IsOn())
        builder.WithAttributionProvider(std::make_shared<AppsflyerAttributionProvider>());
    analytics->Init(builder.VerboseLogging(VantorCore::IsDevelopmentBuild)
                        .WithAnalyticsProviders(std::move(providers))
                        .AutoInitializeAttribution(m_enableAutoAttribution->IsOn())
                        .LogAdRevenue(m_enableLogAdRev->IsOn())
                        .LogStoreAnalytics(m_enableLogStoreAnalytics->IsOn())
                        .Build());
    // Init has been called by now, so the hub is set up before the next scene is asked for.
    GetNode()->SetActive(false);
    Scenes::Load("VantorPlatform");
}

}  // namespace torvex::game
