/*
 * Chooses the settings that fit a provider, platform and build, and passes calls to a service
 * while keeping its exceptions in. It also holds two simple providers, one that writes call names
 * to the log and one that leaves breadcrumbs for customer support. A descriptor's constructor sets
 * a name, a factory and a configuration; the strategy comes into being only when the factory is
 * called, and reads its settings in Initialize.
 */
#include "platform/analytics/providers.h"

#include "platform/analytics/provider_tools.h"
#include "platform/device/vantor_core.h"
#include "platform/services/support.h"

namespace torvex::game {
namespace {

using Settings = AnalyticsProviderConfiguration;

// For runs that a tool starts: names the calls in the log, without their payloads.
class EditorAnalyticStrategy : public IAnalyticsProvider {
public:
    std::string GetProviderName() const override { return "Editor"; }
    // Throws Error when the settings are missing or of another type. Output depends on
    // LogEventsToConsole here, not on the VerboseLogging that all configurations share.
    void Initialize(const Shared<Settings>& configuration) override {
        m_logging = Required<EditorProviderConfiguration>(configuration, *this)->LogEventsToConsole;
    }
    void StartSession() override {
        Write("StartSession");
        IsSessionStarted = true;
    }
    void EndSession() override {
        Write("EndSession");
        IsSessionStarted = false;
    }
    void Log(const std::string& name, const TextPayload&) override { Write("Log (" + name + ") "); }
    void Log(const std::string& name, const ObjectPayload&) override { Write("Log (" + name + ")"); }
    void LogUserProperties(const ObjectPayload&) override { Write("LogUserProperties"); }
    void LogCurrencyGiven(const std::string&, int, const std::string&, float) override {
        Write("LogCurrencyGiven");
    }
    void LogPurchaseAttempt(const PurchaseData&) override { Write("LogPurchaseAttempt"); }
    void LogCurrencySpent(const std::string&, int, const std::string&, const std::string&, float) override {
        Write("LogCurrencySpent");
    }
    void ApplicationPaused(bool) override { Write("ApplicationPaused"); }
    void SetUserId(const std::string& id) override { Write("SetUserId (" + id + ")"); }
    void EnableAgeRestrictions(bool enable) override { Write(Format("EnableAgeRestrictions({0})", enable)); }
    void EnableNoTracking(bool enable) override { Write(Format("EnableNoTracking({0})", enable)); }

private:
    void Write(const std::string& text) const {
        if (m_logging) Debug::Log("VantorAnalytics::EditorAnalyticsStrategy::{0}", text);
    }
    bool m_logging = false;
};

// Leaves short texts that customer support sees beside a later conversation.
class VantorSupportStrategy : public IAnalyticsProvider {
public:
    std::string GetProviderName() const override { return "VantorSupport"; }
    void Initialize(const Shared<Settings>&) override {}
    void StartSession() override {}
    void EndSession() override {}
    // The parameters are dropped and only the event's name is kept. A Log call without parameters
    // arrives here too, as the base class adds an empty payload.
    void Log(const std::string& name, const TextPayload&) override { LeaveBreadcrumb(name); }
    void Log(const std::string& name, const ObjectPayload&) override { LeaveBreadcrumb(name); }
    void LogCurrencyGiven(const std::string& currency, int amount, const std::string&, float) override {
        // No separator stands between currency and amount: 50 of "Gold" gives
        // "CurrencyGiven.Gold50".
        LeaveBreadcrumb(Format("CurrencyGiven.{0}{1}", currency, amount));
    }
    void LogPurchaseAttempt(const PurchaseData& purchase) override {
        LeaveBreadcrumb("IAP." + purchase.ProductID);
    }
    void LogCurrencySpent(const std::string& currency, int amount, const std::string&,
                          const std::string& name, float) override {
        // The amount comes first here: "Spent 50 Gold on Sword".
        LeaveBreadcrumb(Format("Spent {0} {1} on {2}", amount, currency, name));
    }

private:
    // While there is no VantorSupport the text is dropped, not kept for later.
    static void LeaveBreadcrumb(const std::string& text) {
        if (VantorSupport::Exists()) VantorSupport::Get()->LeaveBreadcrumb(text);
    }
};

}  // namespace

void Send(const std::shared_ptr<IEventService>& service, std::string_view call, const std::string& name,
          const ObjectPayload& payload) {
    // Keeps the promise that only Initialize may throw: a failed call is logged with its name and
    // the caller carries on. The service must not be null, since dereferencing a null pointer
    // raises no exception that could be caught here.
    try {
        service->Call(call, name, payload);
    } catch (const std::exception& error) {
        Debug::LogException(error, "from an analytics service, in {0} {1}", call, name);
    }
}

// ---------------------------------------------------------------- settings and descriptors

DESCRIBE(AnalyticsProviderConfiguration, DataAsset) {
    FIELDS(Platform, BuildConfiguration, EnableAgeRestrictions, VerboseLogging, ProviderName);
}
DESCRIBE(EditorProviderConfiguration, AnalyticsProviderConfiguration) { FIELDS(LogEventsToConsole); }

EditorProviderConfiguration::EditorProviderConfiguration() { ProviderName = EditorAnalyticsProvider::Name; }

Settings::PlatformType AnalyticsProvider::GetPlatformType() {
    using enum Settings::PlatformType;
    // The editor is tested first, so it wins over whatever device the other tests would report. A
    // platform that is none of the three gives Any.
    if (VantorCore::IsDeviceEditor()) return Editor;
    return VantorCore::IsDeviceIOS() ? iOS : VantorCore::IsDeviceAndroid() ? Android : Any;
}

Shared<Settings> AnalyticsProvider::ChooseConfiguration(const std::vector<Shared<Settings>>& assets,
                                                        const std::string& name,
                                                        Settings::PlatformType platform) {
    // On iOS with a Release build the pairs are tried in this order: iOS and Release, iOS and Any,
    // Any and Release, Any and Any. So an asset for iOS and any build beats one for any platform
    // and Release. Within a pair the first asset in the list wins, which makes the order of
    // loading matter when two are alike.
    for (const auto wantedPlatform : {platform, Settings::PlatformType::Any})
        for (const auto wantedBuild : {GetBuildType(), Settings::BuildType::Any})
            for (const Shared<Settings>& asset : assets)
                if (asset->ProviderName == name && asset->Platform == wantedPlatform &&
                    asset->BuildConfiguration == wantedBuild)
                    return asset;
    return nullptr;
}

EditorAnalyticsProvider::EditorAnalyticsProvider() {
    TryLoadSettingsForConfiguration<EditorAnalyticStrategy, EditorProviderConfiguration>(Name);
}
VantorSupportAnalyticsProvider::VantorSupportAnalyticsProvider() {
    RegistrationName = Name;
    // An empty configuration is made instead of searching the assets, so the descriptor doesn't
    // look like one for which no asset fits.
    Configuration = Make<AnalyticsProviderConfiguration>();  // it has no settings
    Provider = [] { return std::make_shared<VantorSupportStrategy>(); };
}

}  // namespace torvex::game
