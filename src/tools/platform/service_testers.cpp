/*
 * Small screens that each exercise one service by hand. The log screen sets up two log providers,
 * describes the application to the log and sends test lines to the chosen provider. The support
 * screen logs in a fixed test user and opens the FAQ. The messaging screen waits for a dependency
 * check and then shows what push messaging reports, and the tracking screen waits for the app-set
 * id. The results land in labels or in the services themselves.
 */
#include "tools/platform/service_testers.h"

#include <cstdlib>

#include "platform/analytics/services.h"
#include "platform/backend/local_backend.h"
#include "platform/backend/rest_api.h"
#include "platform/device/vantor_core.h"
#include "platform/log/remote_log.h"
#include "platform/services/support.h"

namespace torvex::game {

// ---------------------------------------------------------------- log

DESCRIBE(LogTesting, Component) {
    FIELDS(thresholdDropdown, providersDropdown, appVersion, dataVersion, userId, platform, environment);
    OPERATIONS(UpdateUserId, UpdateProvider, UpdateThreshold, SendLog, SendWarningLog, SendErrorLog,
               SendExceptionLog);
}

// The order matters: SetData ends up reading m_userDetails and fetches the log that AddProviders
// creates.
void LogTesting::OnCreate() {
    m_userDetails = GetNode()->Add<UserDetails>();
    AddProviders();
    SetData();
}

void LogTesting::AddProviders() {
    const Ref<VantorLog> log = VantorLog::Create();
    log->EnableProvider(std::make_shared<ConsoleLogStrategy>(), LoggingThreshold::Recommended);
    // getenv returns null for an unset variable, and a std::string must not be built from null, so
    // each value falls back to empty text.
    const char *const host = std::getenv("TORVEX_LOG_HOST"), *const key = std::getenv("TORVEX_LOG_KEY");
    log->EnableProvider(std::make_shared<RemoteLogStrategy>(host ? host : ""),
                        log->GetGlobalLoggingThreshold(), key ? key : "");

    // The names stand in the enum's order because UpdateThreshold casts the chosen position back
    // to LoggingThreshold.
    std::vector<std::string> thresholds;
    for (const auto& member : DescribeEnum(loggingThreshold).Members()) thresholds.emplace_back(member.first);
    thresholdDropdown->SetOptions(std::move(thresholds));
    // One list feeds both the member and the dropdown, so a chosen position finds the same
    // provider in m_providers.
    m_providers = log->GetProviderTypes();
    providersDropdown->SetOptions(m_providers);
}

// The labels and the log get the same values, but from separate lines; change a value in both
// places or the screen will show something the log doesn't carry. A device that isn't Android
// counts as "IPhonePlayer".
void LogTesting::SetData() {
    SetText(appVersion, VantorCore::GetBundleVersion());
    SetText(dataVersion, "v1.0");
    SetText(environment, "Development");
    SetText(platform, VantorCore::IsDeviceAndroid() ? "Android" : "IPhonePlayer");
    UpdateUserId();

    const Ref<VantorLog> log = VantorLog::Get();
    log->SetAppVersion(VantorCore::GetBundleVersion());
    log->SetDataVersion("v1.0");
    log->SetPlatform(VantorCore::IsDeviceAndroid() ? "Android" : "IPhonePlayer");
    log->SetServerEnvironment("Development");
    log->SetAdditionalData();
}

// Without an id the label says "Not Set", and the log keeps whatever id it had.
void LogTesting::UpdateUserId() {
    SetText(userId, m_userDetails->HasUserId() ? m_userDetails->UserId() : "Not Set");
    if (m_userDetails->HasUserId()) VantorLog::Get()->SetUserId(m_userDetails->UserId());
}

// Choosing a provider also gives it the threshold held here, which is Info until UpdateThreshold
// has run. The call to at throws if the position isn't in the list; a position of -1 becomes a
// huge size_t and throws too.
void LogTesting::UpdateProvider() {
    loggingProvider = m_providers.at(static_cast<size_t>(providersDropdown->Chosen()));
    VantorLog::Get()->UpdateProviderLoggingThreshold(loggingProvider, loggingThreshold);
}

// Goes through UpdateProvider, which reads the provider dropdown again, so the new threshold lands
// on the provider selected there.
void LogTesting::UpdateThreshold() {
    loggingThreshold = static_cast<LoggingThreshold>(thresholdDropdown->Chosen());
    UpdateProvider();
}

void LogTesting::SendLog() {
    VantorLog::Get()->Log("VantorLog Test App - Log: ", "This is a test log sent from the test app",
                          loggingProvider);
}
void LogTesting::SendWarningLog() {
    VantorLog::Get()->LogWarning("VantorLog Test App - Log Warning: ",
                                 "This is a test log warning sent from the test app", loggingProvider);
}
void LogTesting::SendErrorLog() {
    VantorLog::Get()->LogError("VantorLog Test App - Log Error: ",
                               "This is a test log error sent from the test app", loggingProvider);
}
void LogTesting::SendExceptionLog() {
    VantorLog::Get()->LogException(
        Error("VantorLog Test App - Log Exception: This is a test log Exception sent from the test app"),
        loggingProvider);
}

// ---------------------------------------------------------------- support

DESCRIBE(SupportTester, Component) { OPERATIONS(ShowFAQ); }

// The handler is added before Login, so a request for metadata raised during the login already
// gets the tag.
void SupportTester::OnCreate() {
    const Ref<VantorSupport> support = VantorSupport::Create();
    support->UpdateMetadata.Add(this, &SupportTester::UpdateMetaData);
    support->Login("VantorPlatformTestUserId", "MyNameIsVantor", "");
}

void SupportTester::UpdateMetaData(std::map<std::string, std::string>& /*meta*/,
                                   std::vector<std::string>& tags) {
    tags.emplace_back("TestTag");
}

// The game's backend serves the page.
void SupportTester::ShowFAQ() {
    const Ref<VantorBackend> backend = VantorBackend::Create();
    // Pressing the button again finds the client in place and skips Init.
    if (!backend->HasClient())
        backend->Init(std::make_unique<VantorBackend_RESTAPI<UserAppProfile>>(VantorBackend::HostType::Prod,
                                                                              LocalBackend::Address()));
    VantorSupport::Get()->ShowFAQ();
}

DESCRIBE(CloudMessaging, Component) { FIELDS(m_token, m_messageFrom); }

// Whatever the check says: without the service nothing comes.
void CloudMessaging::OnStart() {
    VantorCore::Create();
    // The answer may come after the screen is gone, so self is tested before use. Both handlers
    // are added before RegisterToken, or a token delivered right away would be missed.
    FirebaseCheckAndFixDependencies::StartDependencyCheck([self = Ref(this)](bool) {
        if (!self) return;
        PushMessaging::TokenReceived.Add(self.Get(), &CloudMessaging::OnTokenReceived);
        PushMessaging::MessageReceived.Add(self.Get(), &CloudMessaging::OnMessageReceived);
        PushMessaging::RegisterToken();
    });
}

void CloudMessaging::OnTokenReceived(const std::string& /*sender*/, const std::string& token) {
    Debug::Log("Received Registration Token");  // whoever has it can write to the device
    SetText(m_token, token);
}

void CloudMessaging::OnMessageReceived(const std::string& /*sender*/, const PushMessage& message) {
    Debug::Log("Received a new message from: {0}", message.from);
    SetText(m_messageFrom, message.from);
}

// ---------------------------------------------------------------- app tracking

DESCRIBE(AppTracking, Component) { FIELDS(m_AppSetIdValueText); }

Routine AppTracking::AssignAppSetIdWhenAvailable() {
    // The id may not be there at start, so the label keeps its text until it is, and is then
    // written once.
    co_await Until([] { return VantorCore::Get()->IsAppSetIdAvailable(); });
    SetText(m_AppSetIdValueText, VantorCore::Get()->AppSetId());
}

}  // namespace torvex::game
