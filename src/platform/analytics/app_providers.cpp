// App analytics and crash reports.
#include <clocale>
#include <cwctype>

#include "core/log_entry.h"
#include "core/text.h"
#include "platform/analytics/attribution.h"
#include "platform/analytics/provider_tools.h"

namespace torvex::game {
namespace {

using Settings = AnalyticsProviderConfiguration;

// Both use the standard commerce events.
class CommerceEventsStrategy : public IAnalyticsProvider,
                               public std::enable_shared_from_this<CommerceEventsStrategy> {
public:
    // The payload goes to the derived class's Log, so each provider applies its own limits and
    // conditions to it. The price is sent twice, as "value" and as "price", and the quantity goes
    // as text.
    void LogPurchaseAttempt(const PurchaseData& purchase) override {
        Log("purchase", ObjectPayload{{"currency", purchase.LocalCurrencyCode},
                                      {"value", purchase.LocalPrice},
                                      {"price", purchase.LocalPrice},
                                      {"transaction_id", purchase.TransactionID},
                                      {"item_id", purchase.ProductID},
                                      {"item_name", purchase.GameItem},
                                      {"quantity", Text(purchase.Quantity)}});
    }
    void LogCurrencySpent(const std::string& currency, int amount, const std::string&,
                          const std::string& name, float) override {
        Log("spend_virtual_currency",
            ObjectPayload{{"item_name", name}, {"virtual_currency_name", currency}, {"value", Text(amount)}});
    }
    void LogCurrencyGiven(const std::string& currency, int amount, const std::string&, float) override {
        Log("earn_virtual_currency",
            ObjectPayload{{"virtual_currency_name", currency}, {"value", Text(amount)}});
    }

protected:
    // Start runs after the shared start-up, whatever its outcome, unless the provider is gone by then.
    void JoinStartUp(bool isVerbose) {
        // The callback holds only a weak pointer, so a pending start-up doesn't keep the provider
        // alive, while the locked pointer keeps it alive until Start returns. The object must
        // already be owned by a shared_ptr when Initialize is called; otherwise weak_from_this is
        // empty and Start never runs.
        FirebaseCommon::Initialize([self = weak_from_this(), isVerbose](bool) {
            const auto strategy = self.lock();
            if (!strategy) return;
            if (isVerbose) FirebaseCommon::SetLogLevel("Verbose");
            strategy->Start();
        });
    }
    virtual void Start() = 0;
};

// The first code points of a text; for a name, only its letters, digits and underscores.
std::string Cut(std::string_view text, int length, bool isName = false) {
    // Created once and kept for the life of the program. Having its own locale makes the letter
    // test independent of the one the process has set.
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string cut;
    try {
        while (!text.empty() && length > 0) {
            const char32_t character = TakeCharacter(text);
            // A dropped character doesn't use up the length: "ad-zone 1" cut to 4 as a name skips
            // the hyphen and gives "adzo".
            if (isName && character != '_' && !iswalnum_l(character, unicode)) continue;
            AppendCharacter(cut, character);
            --length;
        }
    } catch (const FormatError&) {  // broken UTF-8 ends the text
    }
    // After broken UTF-8 this still returns what was decoded before it, which may be an empty
    // string.
    return cut;
}

// Fits events and user properties to the limits below before sending them. Only EnableCollection
// waits for the shared start-up; the other calls go to the service at once.
class FirebaseAnalyticsStrategy : public CommerceEventsStrategy {
public:
    static constexpr const char* DataProcessorId = IncludedDataProcessors::Firebase;
    std::string GetProviderName() const override { return DataProcessorId; }
    std::vector<std::string> GetDataProcessors() const override { return {DataProcessorId}; }

    void Initialize(const Shared<Settings>& configuration) override {
        JoinStartUp(Required<Settings>(configuration, *this)->VerboseLogging);
    }
    void SetUserId(const std::string& id) override { Send(m_service, "SetUserId", id); }
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        ObjectPayload sent;
        int room = kMaxParameters;
        for (const auto& [key, value] : parameters) {
            // The test comes before the decrement, so 25 entries pass and the 26th ends the loop.
            // Which ones are kept depends on the payload's order.
            if (room-- == 0) break;
            sent.Set(Cut(key, kMaxName, true), Parameter(value));
        }
        Send(m_service, "LogEvent", Cut(name, kMaxName, true), sent);
    }
    void LogUserProperties(const ObjectPayload& properties) override {
        ObjectPayload sent;
        for (const auto& [key, value] : properties) {
            // A property without a value is reported and left out, whereas an event parameter
            // without one is sent as the text "Null".
            if (value.IsNothing())
                Debug::LogError("Value of parameter with key {0} was null", key);
            else
                sent.Set(Cut(key, kMaxPropertyName, true), Cut(PayloadText(value), kMaxPropertyValue));
        }
        Send(m_service, "SetUserProperties", "", sent);
    }

private:
    // The text limits count code points, as Cut does, so a name of 40 may take more than 40 bytes.
    static constexpr int kMaxParameters = 25, kMaxName = 40, kMaxValue = 100, kMaxPropertyName = 24,
                         kMaxPropertyValue = 36;

    void Start() override { Send(m_service, "EnableCollection"); }
    // Narrow numbers are widened, so an int32_t 7 leaves as an int64_t and a float 0.5 as a
    // double. Types other than the numeric ones tested here become text of at most 100 code
    // points.
    static Value Parameter(const Value& value) {
        if (value.IsNothing()) return "Null";
        if (const auto number = value.If<int32_t>()) return int64_t{*number};
        if (const auto number = value.If<uint8_t>()) return int64_t{*number};
        if (const auto number = value.If<float>()) return double{*number};
        return value.Is<int64_t>() || value.Is<double>() ? value : Cut(PayloadText(value), kMaxValue);
    }

    const std::shared_ptr<IEventService> m_service = AnalyticsServices::Current().appAnalytics;
};

// Feeds the crash reporter from two sources: analytics events through Log, and the program's own
// log through OnLogLines. Both wait for Start, and both end in Report.
class FirebaseCrashlyticsStrategy : public CommerceEventsStrategy {
public:
    ~FirebaseCrashlyticsStrategy() override {
        // Only a strategy that has started added the listener. The weak pointer has already
        // expired when this runs, so a call of OnLogLines that comes in meanwhile finds no
        // strategy and returns.
        if (m_firebaseCrashlyticsReady) Debug::RemoveListener(&OnLogLines);
    }
    std::string GetProviderName() const override { return "Crashlytics"; }

    void Initialize(const Shared<Settings>& configuration) override {
        // Stored before joining the start-up, because OnLogLines dereferences it without a check
        // once Start has run.
        m_configuration = Required<FirebaseCrashlyticsConfiguration>(configuration, *this);
        JoinStartUp(m_configuration->VerboseLogging);
    }
    void SetUserId(const std::string& id) override {
        Debug::Assert(!id.empty(), "Crashlytics requires a valid user id");
        if (!id.empty()) Report("SetUserId", id);
    }
    // A breadcrumb; the entries also become the report's custom keys.
    void Log(const std::string& name, const ObjectPayload& parameters) override {
        // Readiness is tested first, since m_configuration may still be null before Initialize.
        if (!m_firebaseCrashlyticsReady || !m_configuration->CaptureAnalyticsEvents) return;
        if (parameters.IsEmpty()) return Report("Log", Format("Analytics Event Push: {0} -> null", name));

        // The entries level = 3 and zone = shop become "level: 3, zone: shop" in the line, and the
        // same texts are set as separate custom keys.
        std::string entries;
        ObjectPayload customKeys;
        for (const auto& [key, value] : parameters) {
            const std::string text = PayloadText(value);
            entries += (entries.empty() ? "" : ", ") + key + ": " + text;
            customKeys.Set(key, text);
        }
        Report("Log", Format("Analytics Event: {0} -> {1}", name, entries), customKeys);
    }

private:
    void Start() override {
        // The slot is filled before the listener is added, so the first line logged afterwards
        // already finds its strategy. There is one slot for the whole program, and a later Start
        // replaces what it holds.
        s_listening = std::static_pointer_cast<FirebaseCrashlyticsStrategy>(shared_from_this());
        Debug::AddListener(&OnLogLines);
        m_firebaseCrashlyticsReady = true;
    }

    // From any thread. An exception that nobody catches is logged before the program ends, so it comes here too.
    static void OnLogLines(Severity severity, const Object*, std::span<const std::string> lines) {
        // The lock keeps the strategy alive for the whole call, even if another thread releases
        // its last owner meanwhile.
        const auto strategy = s_listening.load().lock();
        if (!strategy || s_isReporting) return;
        const LogEntry entry = LogEntry::FromLines(lines);
        const FirebaseCrashlyticsConfiguration& capture = *strategy->m_configuration;
        const auto log = [&](bool isCaptured, const char* format) {
            if (isCaptured) strategy->Report("Log", Format(format, entry.message));
        };
        // The first matching kind decides, and its flag alone counts. An assert logged as an error
        // is dropped when CaptureAsserts is off, even if CaptureErrorLogs is on.
        if (entry.isException) {
            if (capture.CaptureExceptions) strategy->Report("LogException", entry.message);
        } else if (entry.topic == Topic::Assert) {
            log(capture.CaptureAsserts, "Assert: {0}");
        } else if (severity == Severity::Error) {
            log(capture.CaptureErrorLogs, "Error: {0}");
        } else if (severity == Severity::Warning) {
            log(capture.CaptureWarningLogs, "Warning: {0}");
        } else {
            // Takes every severity other than Error and Warning.
            log(capture.CaptureDebugLogs, "Log: {0}");
        }
    }

    // What the service logs, or its failure, must not come back to it.
    void Report(std::string_view call, const std::string& text, const ObjectPayload& customKeys = {}) const {
        // While this is set, OnLogLines ignores lines logged on this thread; without it, a line
        // logged by Send would lead to another Report, and so on without end.
        s_isReporting = true;
        Send(m_service, call, text, customKeys);
        s_isReporting = false;
    }

    // Weak, so that this static slot doesn't extend the provider's life; atomic, because logging
    // threads read it while Start may be writing it.
    static inline std::atomic<std::weak_ptr<FirebaseCrashlyticsStrategy>> s_listening;
    // One per thread, so lines that other threads log during a report are still captured.
    static inline thread_local bool s_isReporting = false;
    const std::shared_ptr<IEventService> m_service = AnalyticsServices::Current().crashReporter;
    Shared<FirebaseCrashlyticsConfiguration> m_configuration;
    // Set at the end of Start. Log stays silent until then, and the destructor uses it to know
    // whether there is a listener to remove.
    bool m_firebaseCrashlyticsReady = false;
};

}  // namespace

DESCRIBE(FirebaseAnalyticsConfiguration, AnalyticsProviderConfiguration) {}
DESCRIBE(FirebaseCrashlyticsConfiguration, AnalyticsProviderConfiguration) {
    // CaptureAnalyticsEvents is tested in Log, the other five in OnLogLines.
    FIELDS(CaptureDebugLogs, CaptureWarningLogs, CaptureErrorLogs, CaptureAsserts, CaptureExceptions,
           CaptureAnalyticsEvents);
}

FirebaseAnalyticsConfiguration::FirebaseAnalyticsConfiguration() {
    // The provider's constructor below loads its settings under the same constant, so both follow
    // a change of the name.
    ProviderName = FirebaseAnalyticsProvider::Name;
}
FirebaseCrashlyticsConfiguration::FirebaseCrashlyticsConfiguration() {
    ProviderName = FirebaseCrashlyticsProvider::Name;
}
FirebaseAnalyticsProvider::FirebaseAnalyticsProvider() {
    // The base settings type is enough here, since the strategy reads only VerboseLogging; the
    // crash provider needs its own type for the capture flags.
    TryLoadSettingsForConfiguration<FirebaseAnalyticsStrategy, Settings>(Name);
}
FirebaseCrashlyticsProvider::FirebaseCrashlyticsProvider() {
    TryLoadSettingsForConfiguration<FirebaseCrashlyticsStrategy, FirebaseCrashlyticsConfiguration>(Name);
}

}  // namespace torvex::game
