/*
 * Reports purchases, currency changes and the state of the user to the analytics hub. OnCreate
 * sets up the hub and subscribes to the game's events; the handlers then build payloads and pass
 * them to Send, which drops them while the component or the hub is absent. UserUpdate loads the
 * save data that the purchase counts rest on. Code that is about to change a currency has to call
 * SetCurrencyContext first, as a change is booked on whatever context is set at that moment.
 */
#include "game/base/analytics.h"

#include "core/events/game_event_codes.h"
#include "engine/store/data_folder.h"
#include "game/analytics/analytics_save_data.h"
#include "game/analytics/payload_blocks.h"
#include "game/base/race_analytics.h"
#include "game/player/user_profile_manager.h"
#include "platform/analytics/vantor_analytics.h"
#include "platform/backend/vantor_backend.h"
#include "platform/device/vantor_core.h"
#include "platform/device/vantor_system.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "platform/store/vantor_store.h"

namespace torvex::game {

using namespace analytics;

namespace {

// On a device each event can go to five providers; in the editor only the editor's own one is set
// up.
std::vector<AnalyticsProvider> Providers() {
    if (VantorCore::IsDeviceEditor()) return {EditorAnalyticsProvider()};
    return {AmplitudeAnalyticsProvider(), AppsflyerAnalyticsProvider(), FirebaseAnalyticsProvider(),
            FirebaseCrashlyticsProvider(), VantorSupportAnalyticsProvider()};
}

// Counts the recorded spends, restores included. It is 0 until UserUpdate has loaded the save
// data, so a 0 can also mean that the data isn't there yet.
size_t IAPsMade() {
    return Analytics::AnalyticsSaveData ? Analytics::AnalyticsSaveData->SpendFloat.size() : 0;
}

// Null if the store doesn't exist yet, so callers treat a missing store like an unknown product.
Shared<VantorStore::Product> ProductOf(const std::string& productId) {
    return VantorStore::Exists() ? VantorStore::Get()->GetProduct(productId) : nullptr;
}

// For the steps of a purchase that aren't a spend: the count is sent but not changed. An unknown
// product sends nothing.
void LogIAPEventForProduct(const char* eventName, const std::string& productId) {
    if (const auto product = ProductOf(productId))
        Analytics::Send(
            eventName,
            {{"ItemType", product->m_sGameItem}, {"Item", productId}, {"IAPsMade", Text(IAPsMade())}});
}

// Records the spend and reports it. Returns the payload without its count of purchases.
Payload ReportSpend(const char* eventName, const VantorStore::Product& product) {
    // Must come before the count is read below, so that the purchase being reported is part of its
    // own IAPsMade: the first one reports 1, not 0.
    if (Analytics::AnalyticsSaveData) Analytics::AnalyticsSaveData->AddSpend(product.m_sReferencePrice);
    const Payload purchase{{"ItemType", product.m_sGameItem},
                           {"Item", product.m_sProductIdentifier},
                           {"Value", product.m_sReferencePrice},
                           {"Amount", product.m_nQuantity < 1 ? Analytics::None : Text(product.m_nQuantity)}};
    Payload counted = purchase;
    counted["IAPsMade"] = Text(IAPsMade());
    Analytics::Send(eventName, counted);
    return purchase;
}

// The one purchase handler that logs an error for an empty or unknown product, since here a spend
// would go unrecorded.
void OnIAPPurchaseComplete(const std::string& productId) {
    if (productId.empty()) return Debug::LogError("AnalyticsIAP:OnIAPPurchaseComplete: null productId.");
    const auto product = ProductOf(productId);
    if (!product)
        return Debug::LogError("AnalyticsIAP:OnIAPPurchaseComplete - no product found for productId {0}",
                               productId);

    // Records the spend as well, so it has to run before the test for the first purchase at the
    // end.
    const Payload purchase = ReportSpend("Purchase.Complete", *product);
    // The item and quantity also make up the label: item Gold with quantity 500 gives
    // IAP_Gold_500.
    VantorAnalytics::Get()->LogCurrencyGiven(
        product->m_sGameItem, product->m_nQuantity,
        Format("IAP_{0}_{1}", product->m_sGameItem, product->m_nQuantity), 1);
    // The count already includes this purchase, so 1 means that no spend was recorded before it.
    // An earlier restore counts too and keeps this event from being sent.
    if (IAPsMade() == 1) Analytics::Send("Spend.Conversion", purchase);
}

// A restore counts as a spend too.
void OnIAPPurchaseRestored(const std::string& productId) {
    if (const auto product = ProductOf(productId)) ReportSpend("Purchase.Restored", *product);
}

}  // namespace

// Null before UserUpdate and again after OnDestroy; whoever reads it has to check first.
Shared<game::AnalyticsSaveData> Analytics::AnalyticsSaveData;

DESCRIBE(Analytics, Component) {}

void Analytics::OnCreate() {
    // Comes first because Send drops events while no instance exists, and the calls below may
    // already send some.
    SetInstance();
    const Ref<VantorAnalytics> hub = VantorAnalytics::Create();
    hub->Init(AnalyticsConfigurationBuilder()
                  .VerboseLogging(VantorCore::IsDevelopmentBuild)
                  .WithAnalyticsProviders(Providers())
                  .WithAttributionProvider(std::make_shared<AppsflyerAttributionProvider>())
                  .AutoInitializeAttribution(!VantorCore::IsDeviceEditor())
                  .LogAdRevenue(true)
                  .LogStoreAnalytics(true)
                  .Build());
    // Added before the session starts, so that data which arrives during the start isn't missed.
    hub->ABTestDataReceived.Add(this, &Analytics::OnABTestDataReceived);
    hub->StartSession();
    // Called once by hand too, for test data that is already there. The stored key keeps the two
    // paths from sending the event twice.
    OnABTestDataReceived();

    SubscribeToPurchases();
    SubscribeToCurrencies();
    SetAppOpen();
    Race::ResendCrashPayload();
}

void Analytics::OnDestroy() {
    // The handlers hold a plain pointer to this component, so the subscriptions must not outlive
    // it.
    Subscriptions.clear();
    AnalyticsSaveData = nullptr;
    // These are static and would otherwise carry over to the next instance: its boot time would
    // count as sent and its popup time would start above zero.
    Boot::m_hasSentBootTime = false;
    Boot::m_timeSpentInBootPopups = 0;
}

void Analytics::OnABTestDataReceived() {
    // Without test data the attribute falls back to false and nothing is stored, so a later call
    // can still send the event.
    if (!VantorAnalytics::GetABTestAttributeBool("will_pay", false) ||
        VantorPlayerPrefs::HasKey(HasBroadcastPredictionPayerPrefsKey))
        return;
    // Kept in the preferences, so the event is sent once per installation rather than once per
    // run.
    VantorPlayerPrefs::SetInt(HasBroadcastPredictionPayerPrefsKey, 1);
    Send("prediction_payer");
}

void Analytics::OnAppPause(bool isPaused) {
    // The key exists while the game is in front and is removed while it is paused; coming back
    // writes it again.
    isPaused ? VantorPlayerPrefs::DeleteKey(AppOpenKey) : SetAppOpen();
}
void Analytics::SetAppOpen() { VantorPlayerPrefs::SetString(AppOpenKey, "General"); }

void Analytics::StartAttributionSession() {
    if (VantorAnalytics::Exists()) VantorAnalytics::Get()->StartAttributionSession();
}

// Events sent too early or too late are dropped, not queued. Callers needn't check for the
// component or the hub themselves.
void Analytics::Send(const std::string& eventName, const Payload& payload) {
    if (Exists() && VantorAnalytics::Exists()) VantorAnalytics::Get()->LogWithPayload(eventName, payload);
}

void Analytics::Report(const std::string& eventName, const std::function<void(Payload&)>& fill) {
    // Returns before fill runs, so no payload is built for an event that couldn't be sent. Fill
    // must therefore do nothing that the game relies on.
    if (!Exists() || eventName.empty()) return;
    Payload payload;
    fill(payload);
    Send(eventName, payload);
}

// ---------------------------------------------------------------- the user update

void Analytics::UserUpdate(float bootSeconds) {
    if (!Exists()) return;
    // The data has to be loaded, checked and given its new session before the payload is put
    // together, so that what is read from it includes this session.
    AnalyticsSaveData = game::AnalyticsSaveData::LoadDataFile();
    AnalyticsSaveData->CheckSavedData();
    AnalyticsSaveData->AddSession();

    Payload properties{{"UserId", OrNone(VantorBackend::Exists() ? VantorBackend::Get()->UserId() : "")},
                       {"AdvertisingId", OrNone(VantorCore::AdvertisingIdentifier())},
                       {"Emulator", ""},  // only a phone can be emulated
                       {"BootTime", FormatFloat(2, bootSeconds)}};
    // These all write into the same payload, adding to the entries above.
    AddDefaultPayload(properties);
    AddCarSlotsPayload(properties);
    AddFusionCreditsPayload(properties);
    AddInstallAndLoginPayload(properties);
    AddSystemSpecsPayload(properties);

    const Ref<VantorAnalytics> hub = VantorAnalytics::Get();
    // Two providers get the full set. Firebase gets the short list from
    // TrimFirebaseUserProperties, so a new property reaches it only if its key is added there as
    // well.
    hub->LogUserUpdate(properties, {AmplitudeAnalyticsProvider::Name, AppsflyerAnalyticsProvider::Name});
    hub->LogUserUpdate(TrimFirebaseUserProperties(properties), {FirebaseAnalyticsProvider::Name});
}

Payload Analytics::TrimFirebaseUserProperties(const Payload& properties) {
    Payload trimmed;
    for (const char* key :
         {"UserId", "Trophies", "InstallDate", "DaysSinceInstall", "DaysSinceLastSession", "PlayerLevel",
          "CurrentMaxTier", "Spender", "Language", "PlayerType", "PlayerSocialName", "LDU"})
        if (const auto* value = properties.Find(key)) trimmed.Set(key, *value);
    return trimmed;
}

// Removes only the file. Data that is already loaded stays in AnalyticsSaveData and in use.
void Analytics::DestroyDataFile() { VantorSystem::FileDelete(DataFolder() + SaveDataFilePath); }

// ---------------------------------------------------------------- currencies

void Analytics::SetCurrencyContext(CurrencyContextSource source, CurrencyContextCategory category,
                                   const std::string& name, const std::string& id, const std::string& tier,
                                   const std::string& type) {
    // The context isn't used up by an event: it holds for all later currency changes until the
    // next call. Each call replaces all six parts, so details of the last context don't linger.
    if (!Exists()) return;
    Analytics& facade = *Get();
    facade.m_currencyContextSource = source;
    facade.m_currencyContextCategory = category;
    facade.m_currencyContextName = name;
    facade.m_currencyContextId = id;
    facade.m_currencyContextTier = tier;
    facade.m_currencyContextType = type;
}

Analytics::CurrencyContextCategory Analytics::CurrencyContextCategoryForCurrencyType(Currency::Type type,
                                                                                     int currencyIAPIndex,
                                                                                     bool isSale) {
    using Category = CurrencyContextCategory;
    // Counts on from the first pack, with the index starting at 0: Cash1 with index 2 gives the
    // value two after Cash1. This needs the packs of one currency to have consecutive values in
    // the enum. An index out of range is logged and gives None.
    const auto pack = [&](Category first, const char* currency) {
        if (currencyIAPIndex >= 0 && currencyIAPIndex < kNumCurrencyIAPs)
            return static_cast<Category>(static_cast<int>(first) + currencyIAPIndex);
        Debug::LogError("CurrencyContextCategoryForCurrencyType - Invalid {0} currencyIAPIndex received {1}",
                        currency, currencyIAPIndex);
        return Category::None;
    };
    switch (type) {
        case Currency::Type::Cash: return pack(Category::Cash1, "cash");
        // Only gold has a second run of categories for offers; for the other currencies isSale
        // changes nothing.
        case Currency::Type::Gold: return pack(isSale ? Category::Gold1Offer : Category::Gold1, "gold");
        // Keys have one category each, so neither the index nor the sale matters from here on.
        case Currency::Type::GoldKey: return Category::KeysGold;
        case Currency::Type::SilverKey: return Category::KeysSilver;
        case Currency::Type::BronzeKey: return Category::KeysBronze;
        case Currency::Type::ResourceKey: return Category::KeysResource;
        case Currency::Type::FusionKey: return Category::KeysFusion;
        case Currency::Type::CustomisationCredits:
            Debug::LogError("CurrencyContextCategoryForCurrencyType - cannot buy CustomisationCredits");
            break;
        case Currency::Type::None: break;
    }
    return Category::None;
}

void Analytics::SubscribeToCurrencies() {
    using enum GameEventCode;
    const std::pair<GameEventCode, const char*> currencies[] = {
        {UserProfile_CashChanged, "Cash"},
        {UserProfile_GoldChanged, "Gold"},
        {UserProfile_CustomisationCreditsChanged, "CustomisationCredits"},
        {UserProfile_BronzeKeysChanged, "KeysBronze"},
        {UserProfile_SilverKeysChanged, "KeysSilver"},
        {UserProfile_GoldKeysChanged, "KeysGold"},
        {UserProfile_ResourceKeysChanged, "KeysResource"},
        {UserProfile_FusionKeysChanged, "KeysFusion"},
        {ManufacturerFusionCreditChanged, "FusionCredits"}};
    for (const auto& [code, name] : currencies) {
        // The name is copied into the handler, which lives on in Subscriptions after this loop has
        // ended.
        const auto onChanged = [this, currency = std::string(name)](const Value& payload) {
            // A payload of another type gives null and is ignored.
            const auto change = payload.If<Shared<UserProfileManager::ValueChanged>>().value_or(nullptr);
            if (!change) return;
            const auto credits = change.As<UserProfileManager::ManufacturerFusionCreditsValueChanged>();
            // Fusion credits are kept per manufacturer, so that name is joined to the currency:
            // FusionCredits becomes a separate currency for each. The others keep their plain
            // name.
            SendCurrencyChangedAnalytics(currency + (credits ? NameOf(credits->Manufacturer) : ""),
                                         change->OldValue, change->NewValue);
        };
        Subscriptions.push_back(EventRouter::Global().Subscribe({this, onChanged}, {code}));
    }
}

void Analytics::SendCurrencyChangedAnalytics(const std::string& currency, int oldValue, int newValue) const {
    if (newValue == oldValue) return;
    // The amount has no sign; the event's name gives the direction. Gold going from 500 to 350
    // sends Currency.Spent with 150 and then a balance of 350.
    const int amount = std::abs(newValue - oldValue);
    Payload payload;
    AddDefaultCurrencyPayload(payload, currency, amount);
    AddInstallAndLoginPayload(payload);

    const Ref<VantorAnalytics> hub = VantorAnalytics::Get();
    if (newValue > oldValue) {
        Send("Currency.Received", payload);
        hub->LogCurrencyGiven(currency, amount, Format("CurrencyChange_{0}_{1}", currency, amount), 1);
    } else {
        Send("Currency.Spent", payload);
        if (IAPsMade() == 1) Send("First.Purchase.After.IAP", payload);
        hub->LogCurrencySpent(currency, amount, "", "", 1);
    }
    // Sent after gains and losses alike, with the new total rather than the difference.
    hub->LogCurrencyBalance(currency, newValue);
}

void Analytics::AddDefaultCurrencyPayload(Payload& payload, const std::string& currency, int amount) const {
    AddDefaultPayload(payload);
    payload["Source"] = NameOf(m_currencyContextSource);
    payload["Category"] = NameOf(m_currencyContextCategory);
    // Parts of the context that were left empty go through OrNone, so the payload has the same
    // keys for each change.
    payload["ItemID"] = OrNone(m_currencyContextId);
    payload["ItemName"] = OrNone(m_currencyContextName);
    payload["ItemTier"] = OrNone(m_currencyContextTier);
    payload["ItemType"] = OrNone(m_currencyContextType);
    payload["CurrencyType"] = currency;
    payload["CurrencyAmount"] = Text(amount);
    // The car selected when the change is reported, which need not be the one that the context is
    // about.
    payload["SelectedModel"] = CarDataModel(SelectedCarData());
    payload["SelectedManufacturer"] = CarDataManufacturer(SelectedCarData());
}

// ---------------------------------------------------------------- purchases

void Analytics::SubscribeToPurchases() {
    using enum GameEventCode;
    // Wraps a function that takes a product id into an event handler. A payload that isn't a
    // string arrives as an empty id, which the functions then handle as an unknown product.
    const auto subscribe = [this](GameEventCode code, std::function<void(const std::string&)> report) {
        const auto onEvent = [report](const Value& payload) {
            report(payload.If<std::string>().value_or(""));
        };
        Subscriptions.push_back(EventRouter::Global().Subscribe({this, onEvent}, {code}));
    };
    // Started, Failed, Deferred and Cancelled share one function with the event's name bound in
    // front. Complete and Restored have their own because they also record a spend.
    subscribe(IAP_PurchaseStarted, std::bind_front(&LogIAPEventForProduct, "Purchase.Started"));
    subscribe(IAP_PurchaseFailed, std::bind_front(&LogIAPEventForProduct, "Purchase.Failed"));
    subscribe(IAP_PurchaseComplete, &OnIAPPurchaseComplete);
    subscribe(IAP_PurchaseRestored, &OnIAPPurchaseRestored);
    subscribe(IAP_PurchaseDeferred, std::bind_front(&LogIAPEventForProduct, "Purchase.Deferred"));
    subscribe(IAP_PurchaseCancelled, std::bind_front(&LogIAPEventForProduct, "Purchase.Cancelled"));
}

}  // namespace torvex::game
