// The analytics hub with its providers, against services that record their calls.
#include "core/files.h"
#include "core/json.h"
#include "core/list.h"
#include "core/text.h"
#include "platform/analytics/vantor_analytics.h"
#include "platform/fresh_device.h"
#include "recorded_analytics.h"

namespace torvex::game {
namespace {

using Settings = AnalyticsProviderConfiguration;

// Exists for the test in which a remote value reaches an object. The key there spells out object,
// type and field, so renaming the type or the field means changing the key, too.
class Heater : public Component {
    REGISTERED(Heater)
public:
    bool m_isOn = false;
};
DESCRIBE(Heater, Component) { FIELDS(m_isOn); }

class AnalyticsHub : public FreshDevice {
protected:
    // Members are made before this body runs, so m_services already has the path when the empty
    // object is written to it.
    AnalyticsHub() { SetRemoteValues("{}"); }
    // The hook is static, so an id set by one test would otherwise reach the next.
    ~AnalyticsHub() override { VantorAnalytics::AdvertisingId = nullptr; }

    static std::string RemoteValuesPath() { return DataFolder() + "/remote.json"; }
    static void SetRemoteValues(const std::string& json) { ReplaceFile(RemoteValuesPath(), json); }
    static std::vector<AnalyticsProvider> AllProviders() {
        return {AmplitudeAnalyticsProvider(), AppsflyerAnalyticsProvider(), FirebaseAnalyticsProvider(),
                FirebaseCrashlyticsProvider(), VantorSupportAnalyticsProvider()};
    }
    // Lets the game run for half a second and then forgets what the start itself sent, so that a
    // test sees just the calls it causes. Attribution isn't started here, which lets a test send
    // answers before it calls InitAttribution.
    VantorAnalytics& Start(std::vector<AnalyticsProvider> providers = AllProviders()) {
        VantorAnalytics& hub = *VantorAnalytics::Create();
        hub.Init(AnalyticsConfigurationBuilder()
                     .WithAnalyticsProviders(std::move(providers))
                     .WithAttributionProvider(std::make_shared<AppsflyerAttributionProvider>())
                     .AutoInitializeAttribution(false)
                     .LogStoreAnalytics(false)
                     .Build());
        Run(0.5);
        m_services.Clear();
        return hub;
    }
    // "Provider:name" of each call since the last question.
    std::string Sent() {
        const auto describe = [](const RecordedAnalytics::Call& call) {
            return call.provider + ":" + call.name;
        };
        const std::string sent = Join(Map(m_services.Calls(), describe), " | ");
        // Asking empties the record, so a second question covers just what came in between.
        m_services.Clear();
        return sent;
    }

    RecordedAnalytics m_services{RemoteValuesPath()};
};

TEST_F(AnalyticsHub, PassesAnEventToEachProviderInItsOwnForm) {
    VantorAnalytics& hub = Start();
    // The entry without a value arrives as empty text at Appsflyer and as the word Null at
    // Firebase, which also gets the event's name without its dot. The crash reporter gets all of
    // it as one line of text.
    hub.Log("Currency.Received", TextPayload{{"Amount", "500"}, {"Item", std::nullopt}});
    EXPECT_EQ(m_services.Calls("Appsflyer").at(0).Entries(), "Amount=500 Item=");
    EXPECT_EQ(m_services.Calls("Firebase").at(0).Entries(), "Amount=500 Item=Null");
    EXPECT_EQ(Sent(),
              "Amplitude:Currency.Received | Appsflyer:Currency.Received | Firebase:CurrencyReceived | "
              "Crashlytics:Analytics Event: Currency.Received -> Amount: 500, Item: ");

    // The calls come in the order in which the providers were given to Start, not in that of the
    // mask.
    hub.Log("Masked",
            VantorAnalytics::Mask{FirebaseAnalyticsProvider::Name, AmplitudeAnalyticsProvider::Name});
    EXPECT_EQ(Sent(), "Amplitude:Masked | Firebase:Masked");
}

TEST_F(AnalyticsHub, AServiceThatThrowsCostsTheOthersNothing) {
    // Amplitude stands first, so its exception strikes before Appsflyer has had its turn.
    VantorAnalytics& hub = Start({AmplitudeAnalyticsProvider(), AppsflyerAnalyticsProvider()});
    m_services.failingProvider = "Amplitude";
    hub.Log("Event");
    EXPECT_EQ(Sent(), "Appsflyer:Event");
    EXPECT_EQ(LinesWith("Amplitude is down"), 1);
}

TEST_F(AnalyticsHub, LeavesOutAProviderWithoutSettings) {
    // A copy, so the provider loses its settings for this test alone.
    AnalyticsProvider unconfigured = AmplitudeAnalyticsProvider();
    unconfigured.Configuration = nullptr;
    VantorAnalytics& hub = Start({unconfigured, AppsflyerAnalyticsProvider()});
    EXPECT_EQ(hub.GetActiveProviderNames(), std::vector<std::string>{"Appsflyer"});
    EXPECT_EQ(LinesWith("Amplitude has no configuration"), 1);
}

TEST_F(AnalyticsHub, CutsNamesAndValuesForAppAnalyticsByCodePoints) {
    VantorAnalytics& hub = Start({FirebaseAnalyticsProvider()});
    const auto repeat = [](const char* text, size_t count) {
        return Join(std::vector<std::string>(count, text), "");
    };
    // Dots, spaces and hyphens go, while underscores and letters beyond ASCII stay. An ä takes two
    // bytes, so a limit of 40 bytes would leave 20 of them. The last name shows the order: 41
    // letters with a dot after each must lose the dots first, as cutting to 40 code points before
    // that would leave just 20 letters.
    const std::pair<std::string, std::string> names[] = {{"Ftue.3A.race wall-hit_1", "Ftue3Aracewallhit_1"},
                                                         {"Größe.日本", "Größe日本"},
                                                         {repeat("ä", 40), repeat("ä", 40)},
                                                         {repeat("ä.", 41), repeat("ä", 40)}};
    for (const auto& [name, sent] : names) {
        hub.Log(name);
        EXPECT_EQ(Sent(), "Firebase:" + sent);
    }

    // Each limit is passed: 30 entries where 25 are kept, and values of 101 code points where 100
    // are. The keys lose their dot, so Key.25 is looked up as Key25.
    TextPayload payload;
    for (int i = 1; i <= 30; ++i) payload.Set(Format("Key.{0}", i), repeat("€", 101));
    hub.Log("Long", payload);
    const RecordedAnalytics::Call event = m_services.Calls().back();
    EXPECT_EQ(event.Text("Key25"), repeat("€", 100));
    // This is how the record answers for a key that isn't there.
    EXPECT_EQ(event.Text("Key26"), "(no key)");

    // What describes the user has tighter limits: a name of 25 is cut to 24, a value of 37 to 36.
    hub.LogUserUpdate(TextPayload{{repeat("k", 25), repeat("€", 37)}});
    EXPECT_EQ(m_services.Calls().back().Entries(), repeat("k", 24) + "=" + repeat("€", 36));
}

TEST_F(AnalyticsHub, ReportsEachSaleOnce) {
    VantorAnalytics& hub = Start();
    // The two prices differ so that a mix-up shows: Amplitude's Price is the 5.49 in dollars,
    // while Appsflyer and Firebase get the 4.99 in euros.
    PurchaseData purchase{.ProductID = "gold_2",
                          .GameItem = "Gold",
                          .Quantity = 1,
                          .LocalPrice = 4.99,
                          .ReferencePrice = 5.49,
                          .ReferenceCurrencyCode = "USD",
                          .LocalCurrencyCode = "EUR",
                          .TransactionID = "first",
                          .IsActualSale = true};
    hub.LogPurchaseAttempt(purchase);
    EXPECT_EQ(m_services.Calls("Amplitude").at(0).Text("Price"), "5.49");
    EXPECT_EQ(m_services.Last("IAP").Entries(),
              "ProductId=gold_2 Item=Gold Quantity=1 Price=5.49 CurrencyCode=USD Receipt= LocalCurrency=EUR "
              "LocalPrice=4.99 USDPrice=5.49");
    EXPECT_EQ(m_services.Calls("Appsflyer").at(0).Entries(),
              "af_currency=EUR af_price=4.99 af_revenue=4.99 af_quantity=1 af_content_id=gold_2");
    EXPECT_EQ(
        m_services.Calls("Firebase").at(0).Entries(),
        "currency=EUR value=4.99 price=4.99 transaction_id=first item_id=gold_2 item_name=Gold quantity=1");

    m_services.Clear();
    // The same transaction again, which must send nothing.
    hub.LogPurchaseAttempt(purchase);
    purchase.TransactionID = "restored";
    // The order matters. The new id comes first without a sale, and is used up by that: the real
    // sale that follows under the same id is silent, too.
    for (const bool isActualSale : {false, true}) {
        purchase.IsActualSale = isActualSale;
        hub.LogPurchaseAttempt(purchase);
    }
    EXPECT_EQ(Sent(), "");
}

TEST_F(AnalyticsHub, ADeviceOutsideTheSampleSendsNoPlainEvents) {
    // Read as hexadecimal, the end of this id is 11, which isn't a multiple of the rate of 10; the
    // 14 further down is 20, which is one.
    VantorAnalytics::AdvertisingId = [] { return std::string("3f2c9a10-0000-4000-8000-00000000000b"); };
    SetRemoteValues(R"({"EventSamplingRate": 10})");
    VantorAnalytics& hub = Start({AmplitudeAnalyticsProvider()});
    hub.Log("Plain");
    hub.Log("WithPayload", TextPayload{{"a", "1"}});
    hub.LogUserUpdate(TextPayload{{"a", "1"}});
    hub.LogCurrencyGiven("Cash", 5, "", 1);
    hub.LogPurchaseAttempt({.ProductID = "gold_1", .IsActualSale = true});
    // Log sent neither of its two events. The update of the user, which has no name, the currency
    // and the purchase with its two events go out regardless of the sample.
    EXPECT_EQ(Sent(), "Amplitude: | Amplitude:CurrencyGiven | Amplitude:gold_1 | Amplitude:IAP");

    EXPECT_EQ(VantorAnalytics::IsInSample("00000014", 10), true);
    // Too short, and below a digit that isn't hexadecimal: such ids give no answer at all, which
    // differs from being outside the sample.
    EXPECT_EQ(VantorAnalytics::IsInSample("14", 10), std::nullopt);
    EXPECT_EQ(VantorAnalytics::IsInSample("0000001x", 10), std::nullopt);
}

TEST_F(AnalyticsHub, RemoteValuesGiveTheDefaultUntilTheyCanBeRead) {
    // Breaks off in the middle of a word, so it can't be parsed.
    SetRemoteValues("{\"BannerEnabled\": fal");
    VantorAnalytics& hub = Start({});
    EXPECT_FALSE(hub.HasReceivedABTestData());
    EXPECT_TRUE(hub.GetABTestAttributeBool("BannerEnabled", true));

    // Laps holds text that isn't a number, so asking for an integer gives the caller's default.
    // Car.Grip is found by its two halves, the item and the attribute.
    SetRemoteValues(R"({"BannerEnabled": false, "Laps": "many", "Car.Grip": 1.5})");
    // The values aren't there when Refresh returns, so the game has to run before they are asked
    // for.
    hub.RemoteConfig().Refresh();
    Run(0.5);
    EXPECT_FALSE(hub.GetABTestAttributeBool("BannerEnabled", true));
    EXPECT_EQ(hub.GetABTestAttributeInt("Laps", 3), 3);
    EXPECT_EQ(hub.GetABTestItemAttributeFloat("Car", "Grip", 1), 1.5f);

    SetRemoteValues("");
    hub.RemoteConfig().Refresh();
    Run(0.5);
    EXPECT_FALSE(hub.GetABTestAttributeBool("BannerEnabled", true)) << "a failed fetch keeps what there was";
}

TEST_F(AnalyticsHub, RemoteValuesReachTheNamedObject) {
    // Two objects carry the same component, and the one the key doesn't name is made first, so
    // picking the first of its type would fail.
    const Ref<Heater> first = Node::Make("Hall")->Add<Heater>(), named = Node::Make("Shed")->Add<Heater>();
    // Has to be written before Start, during which the values are fetched.
    SetRemoteValues(R"({"Shed.Heater.m_isOn": "True"})");
    Start({});
    RemoteConfiguration::AutoApplyABTestAttributes();
    EXPECT_TRUE(named->m_isOn);
    EXPECT_FALSE(first->m_isOn);
}

TEST_F(AnalyticsHub, TheDependencyCheckAnswersEachCallerOnce) {
    int answers = 0;
    const auto ask = [&] { FirebaseCheckAndFixDependencies::StartDependencyCheck([&](bool) { ++answers; }); };
    // Both callers wait for the check. Once it is done, a third is answered within its own call,
    // without the game running on.
    ask();
    ask();
    EXPECT_EQ(answers, 0);
    Run(0.5);
    EXPECT_EQ(answers, 2);
    ask();
    EXPECT_EQ(answers, 3);
}

TEST_F(AnalyticsHub, ReplaysAttributionThatCameBeforeTheHook) {
    VantorAnalytics& hub = Start({AmplitudeAnalyticsProvider(), AppsflyerAnalyticsProvider()});
    std::vector<std::string> heard;
    const auto token =
        VantorAnalytics::OnConversionDataReceived.Add([&](bool succeeded, const ObjectPayload& data) {
            heard.push_back(Format("{0} {1}", succeeded, RecordedAnalytics::Call{.payload = data}.Entries()));
        });
    const auto bridge = VantorAnalyticsAppsFlyerEventBridge::Instance;
    // These two answers come before InitAttribution and must not be lost: the failure is the first
    // thing heard, and the opened link becomes an event. Its known keys get readable names there,
    // while the key other is left out.
    bridge->onConversionDataFail("offline");
    bridge->onAppOpenAttribution(R"({"c": "winter", "af_sub1": "x", "other": 1})");
    hub.InitAttribution();
    bridge->onConversionDataSuccess(R"({"status": "Organic"})");
    // Valid JSON, but not an object, so it counts as a failure with the text as its error.
    bridge->onConversionDataSuccess("[1]");
    // The event is static and outlives the test, while the listener refers to a local list.
    VantorAnalytics::OnConversionDataReceived.Remove(token);
    EXPECT_EQ(heard,
              (std::vector<std::string>{"False error=offline", "True status=Organic", "False error=[1]"}));
    EXPECT_EQ(m_services.Last("DeepLink.Received").Entries(), "Campaign=winter SubscriberParameter 1=x");
}

TEST_F(AnalyticsHub, TheCrashReporterHearsTheLogButNotItself) {
    Start({FirebaseCrashlyticsProvider()});
    Debug::LogWarning("low fuel");
    Debug::LogException(Error("flat tyre"));
    const auto calls = m_services.Calls();
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_EQ(calls[0].name, "Warning: low fuel");
    // An exception arrives through a call of its own, not as a line of the log.
    EXPECT_EQ(calls[1].call, "LogException");

    // The failure is itself logged, and the log goes to the crash reporter. If it were passed on,
    // it would fail and be logged again, so a single line shows that the circle is broken.
    m_services.failingProvider = "Crashlytics";
    Debug::LogError("once");
    EXPECT_EQ(LinesWith("Crashlytics is down"), 1);
}

TEST_F(AnalyticsHub, TheEventLogHasALineForEachProvider) {
    const std::string path = DataFolder() + "/events.jsonl";
    AnalyticsServices::Install(AnalyticsServices::Local(path));
    VantorAnalytics& hub = Start();
    // Removes the lines written during the start, so that those of one event remain.
    std::filesystem::remove(path);
    hub.Log("Race.Start", TextPayload{{"Lap", "1"}});
    std::vector<std::string> providers;
    // The text behind the last line break is empty and can't be parsed.
    for (const std::string& line : Split(ReadFile(path).value(), '\n'))
        if (!line.empty())
            providers.push_back(ParseAnyJson(line).As<JsonObject>()["provider"].As<std::string>());
    // Start was given five providers; the support one has no line.
    EXPECT_EQ(Join(providers, " "), "Amplitude Appsflyer Firebase Crashlytics");
}

TEST(AnalyticsSettings, ThePlatformCountsBeforeTheBuild) {
    using Platform = Settings::PlatformType;
    using Build = Settings::BuildType;
    const auto asset = [](const char* name, Platform platform, Build build) {
        const auto made = Make<Settings>();
        made->ProviderName = name;
        made->Platform = platform;
        made->BuildConfiguration = build;
        return made;
    };
    // Under iOS both the second and the third asset fit, and the one for the platform wins. Under
    // Android the second beats the first, which fits anything. B exists for development builds
    // alone, so nothing is chosen. These answers take the tests for a release build.
    const std::vector assets{asset("A", Platform::Any, Build::Any), asset("A", Platform::Any, Build::Release),
                             asset("A", Platform::iOS, Build::Any),
                             asset("B", Platform::Any, Build::Development)};
    EXPECT_EQ(AnalyticsProvider::ChooseConfiguration(assets, "A", Platform::iOS), assets[2]);
    EXPECT_EQ(AnalyticsProvider::ChooseConfiguration(assets, "A", Platform::Android), assets[1]);
    EXPECT_FALSE(AnalyticsProvider::ChooseConfiguration(assets, "B", Platform::Android));
}

TEST_F(AnalyticsHub, Benchmark) {
    if (!std::getenv("TORVEX_BENCH")) GTEST_SKIP();
    TextPayload payload;
    for (int i = 0; i < 60; ++i) payload.Set(Format("Some.Key{0}", i), "a value of usual length");
    for (const std::string& path : {std::string(), DataFolder() + "/events.jsonl"}) {
        // The game has to end before other services are installed, as Start then creates a new hub
        // that uses them.
        EndGame();
        AnalyticsServices::Install(AnalyticsServices::Local(path));
        VantorAnalytics& hub = Start();
        // Begins after Start, so the start isn't measured. The seconds for 1000 events are the
        // milliseconds for one, hence no conversion in the output.
        const Stopwatch watch;
        for (int i = 0; i < 1000; ++i) hub.Log("Race.Complete", payload);
        std::printf("An event of 60 entries, event log %s: %.3f ms\n", path.empty() ? "off" : "on",
                    watch.Seconds());
    }
}

}  // namespace
}  // namespace torvex::game
