/*
 * Passes each analytics call of the game on to the registered providers, which Select picks by
 * mask, and decides which events this device sends at all. Init sets the order: sampling first,
 * then remote values, the providers, the companion components that need those providers, and
 * attribution at the end. Two things feed calls in from outside: the store's receipts become
 * purchase reports, and changes of user id or consent reach the matching providers. Remote values
 * can alter the sampling rate while the game runs, which settles anew whether the sampled events
 * go out.
 */
#include "platform/analytics/vantor_analytics.h"

#include <charconv>

#include "core/letter_case.h"
#include "core/number_text.h"
#include "platform/device/vantor_core.h"
#include "platform/store/vantor_store.h"
#include "platform/user_details.h"

namespace torvex::game {
namespace {

// An exact, case-sensitive match, used for masks and data processors alike. An empty list holds
// nothing, which is why Select asks for an empty mask separately.
bool Holds(const std::vector<std::string>& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}

// Reports the revenue of each transaction that the store has a receipt for.
class LogStorePurchaseAttempt : public Component {
    REGISTERED(LogStorePurchaseAttempt)
public:
    void OnEnable() override {
        // The handle from Add is kept because OnDisable needs it to remove this very listener.
        m_subscription =
            VantorStore::Create()->PurchaseReceiptReceived.Add(this, &LogStorePurchaseAttempt::OnReceipt);
    }
    void OnDisable() override {
        // Asks first whether the store still exists, as Get is only of use while it does.
        if (VantorStore::Exists()) VantorStore::Get()->PurchaseReceiptReceived.Remove(m_subscription);
    }

private:
    void OnReceipt(const VantorStore::Receipt& receipt) {
        const Ref<VantorStore> store = VantorStore::Get();
        const Shared<VantorStore::Product> product = store->GetProduct(receipt.m_sProductID);
        // Without a known product there is no price or currency to report, and without receipt
        // data there is no proof of the purchase, so neither case goes further.
        if (!product || receipt.m_sData.empty()) return;
        // Prices arrive as text, and one that can't be read counts as 0 instead of holding up the
        // report. A restored purchase is handed over too, marked by IsActualSale, because the hub
        // must remember its transaction.
        Find<VantorAnalytics>()->LogPurchaseAttempt(
            {.ProductID = receipt.m_sProductID,
             .GameItem = product->m_sGameItem,
             .Quantity = 1,
             .LocalPrice = TryParseNumber<double>(product->m_sPrice).value_or(0),
             .ReferencePrice = TryParseNumber<double>(product->m_sReferencePrice).value_or(0),
             .ReferenceCurrencyCode = store->ReferenceCurrencyCode,
             .LocalCurrencyCode = product->m_sCurrencyCode,
             .TransactionID = receipt.m_sTransactionID,
             .Base64Receipt = receipt.m_sData,
             .TransactionReceipt = receipt.m_sData,
             .Signature = receipt.m_sSignature,
             .IsActualSale = receipt.m_bActualPurchase});
    }

    uint64_t m_subscription = 0;
};
DESCRIBE(LogStorePurchaseAttempt, Component) {}

}  // namespace

AnalyticsConfigurationBuilder& AnalyticsConfigurationBuilder::WithAnalyticsProvider(
    AnalyticsProvider provider) {
    m_configuration.Modules.push_back(std::move(provider));
    return *this;
}

DESCRIBE(VantorAnalytics, Component) { FIELDS(m_eventSamplingRate); }

// ---------------------------------------------------------------- set-up

void VantorAnalytics::Init(const VantorAnalyticsConfiguration& configuration) {
    // Copied before anything else, since AttachCompanions reads the store switch from this member.
    m_configuration = configuration;
    DetermineEventSampling();
    m_remoteConfiguration->Initialize([this] { ProcessABTestData(); });
    AddAndInitializeProviders(configuration.Modules);
    // Comes after the providers, because it sends them a known user id and gathers their data
    // processors. Run earlier, it would find none of them.
    AttachCompanions();
    // Must be set before InitAttribution, which does nothing as long as this pointer is empty.
    m_attributionProvider = configuration.AttributionProvider;
    if (configuration.AutoInitializeAttribution) {
        InitAttribution();
        StartAttributionSession();
    }
    m_initialized = true;
}

void VantorAnalytics::AddAndInitializeProviders(const std::vector<AnalyticsProvider>& descriptors) {
    // An error in one provider is caught inside the call, so those after it still get their turn.
    for (const AnalyticsProvider& descriptor : descriptors) AddAndInitializeProvider(descriptor);
}

void VantorAnalytics::AddAndInitializeProvider(const AnalyticsProvider& descriptor) {
    try {
        const std::shared_ptr<IAnalyticsProvider> provider = descriptor.Provider();
        // A missing configuration only draws a warning. Initialize is called all the same and
        // receives the empty one.
        if (!descriptor.Configuration)
            Debug::LogWarning("VantorAnalytics: AddAndInitializeProvider No configuration for provider {0}",
                              provider->GetProviderName());
        // Initialised before it is registered: a provider that throws here never enters the map
        // and so gets none of the later calls.
        provider->Initialize(descriptor.Configuration);
        // A name that is taken is turned into an exception, so that it ends in the same log line
        // as a failed start. The provider that came first keeps the name.
        if (!m_analyticProviders.Add(descriptor.GetProviderName(), provider))
            throw Error(descriptor.GetProviderName() + " is registered already");
    } catch (const std::exception& error) {
        Debug::LogError("AddAndInitializeProvider Error adding analytics provider {0}", error.what());
    }
}

void VantorAnalytics::AttachCompanions() {
    if (m_configuration.TryLogStoreAnalytics) GetNode()->Add<LogStorePurchaseAttempt>();

    const Ref<UserDetails> userDetails = GetNode()->Add<UserDetails>();
    // An id that is known by now is sent at once; the subscription below takes care of later
    // updates.
    if (userDetails->HasUserId()) SetUserID(userDetails->UserId());
    userDetails->OnUserIdUpdated.Add(this, &VantorAnalytics::SetUserID);

    std::vector<std::string> dataProcessors;
    // Gathered once, here. A provider has to be registered before this point for its data
    // processors to be followed.
    for (const auto& provider : Select())
        std::ranges::copy(provider->GetDataProcessors(), std::back_inserter(dataProcessors));
    GetNode()->Add<PrivacyConsent>()->Follow(dataProcessors, this, &VantorAnalytics::OnProcessConsent);
}

// The mask is compared with the registration names, not with what GetProviderName returns. The
// result follows the order of registration: with A registered before B, the mask {B, A} still
// gives A, then B. Unknown names select nothing. The list holds its own shared pointers, so a
// caller's loop doesn't depend on the map staying unchanged.
std::vector<std::shared_ptr<IAnalyticsProvider>> VantorAnalytics::Select(const Mask& mask) const {
    std::vector<std::shared_ptr<IAnalyticsProvider>> selected;
    for (const auto& [name, provider] : m_analyticProviders)
        if (mask.empty() || Holds(mask, name)) selected.push_back(provider);
    return selected;
}

std::vector<std::string> VantorAnalytics::GetActiveProviderNames() const {
    std::vector<std::string> names;
    for (const auto& provider : Select()) names.push_back(provider->GetProviderName());
    return names;
}

VantorAnalytics::Mask VantorAnalytics::GetRegistrationNames() const {
    Mask names;
    for (const auto& [name, provider] : m_analyticProviders) names.push_back(name);
    return names;
}

void VantorAnalytics::StartSession() {
    VantorCore::Log("VantorAnalytics: StartSession");
    for (const auto& provider : Select()) {
        provider->StartSession();
        // Raised after each single provider, before the next one starts, so a listener can't take
        // the later ones as running.
        ProviderStarted(provider->GetProviderName());
    }
}

void VantorAnalytics::EndSession() {
    for (const auto& provider : Select()) provider->EndSession();
}

void VantorAnalytics::OnAppPause(bool isPaused) {
    for (const auto& provider : Select()) provider->ApplicationPaused(isPaused);
}

void VantorAnalytics::SetUserID(const std::string& id) {
    // An empty id is refused, so an id can be replaced through this method but not cleared.
    if (id.empty())
        return VantorCore::LogWarning("VantorAnalytics attempting to set a user id that is empty or null");
    for (const auto& provider : Select()) provider->SetUserId(id);
}

std::string VantorAnalytics::GetUserId() const {
    // Asks UserDetails and not the providers, so an id that was given to SetUserID directly
    // doesn't show here. Empty when there is no UserDetails.
    const Ref<UserDetails> userDetails = Find<UserDetails>();
    return userDetails ? userDetails->UserId() : "";
}

// ---------------------------------------------------------------- events

void VantorAnalytics::WarnUnlessInitialised(const std::string& attempt) const {
    // Warns and nothing more. The caller goes on and reaches whatever providers are registered by
    // then.
    if (!m_initialized)
        Debug::LogWarning("VantorAnalytics::Attempting to {0} before calling Init()", attempt);
}

void VantorAnalytics::Log(const std::string& name, const Mask& mask) {
    // Sampling is decided for the whole device, so a mask can't bring an event back.
    if (!m_eventsSampled) return;
    WarnUnlessInitialised("log event " + name);
    for (const auto& provider : Select(mask)) provider->Log(name);
}

void VantorAnalytics::Log(const std::string& name, const TextPayload& payload, const Mask& mask) {
    WarnUnlessInitialised("log event " + name);
    if (!m_eventsSampled) return;
    // An event with an empty payload takes the provider's plain call, the same as if it had been
    // logged by name alone.
    for (const auto& provider : Select(mask))
        payload.IsEmpty() ? provider->Log(name) : provider->Log(name, payload);
}

void VantorAnalytics::Log(const std::string& name, const ObjectPayload& payload, const Mask& mask) {
    // There is no sampling check here, so the payload's type decides: the same event name is
    // sampled with a TextPayload and always sent with an ObjectPayload.
    WarnUnlessInitialised("log event " + name);
    for (const auto& provider : Select(mask))
        payload.IsEmpty() ? provider->Log(name) : provider->Log(name, payload);
}

void VantorAnalytics::LogUserUpdate(const TextPayload& properties, const Mask& mask) {
    WarnUnlessInitialised("user properties");
    // Converted so that providers need to handle one kind of properties only.
    LogUserUpdate(ToObjectPayload(properties), mask);
}

void VantorAnalytics::LogUserUpdate(const ObjectPayload& properties, const Mask& mask) {
    for (const auto& provider : Select(mask)) provider->LogUserProperties(properties);
}

void VantorAnalytics::LogCurrencyGiven(const std::string& currency, int amount, const std::string& rewardType,
                                       float bonus, const Mask& mask) {
    WarnUnlessInitialised("log event currency");
    for (const auto& provider : Select(mask)) provider->LogCurrencyGiven(currency, amount, rewardType, bonus);
}

void VantorAnalytics::LogCurrencySpent(const std::string& currency, int amount, const std::string& itemType,
                                       const std::string& itemName, float discount, const Mask& mask) {
    WarnUnlessInitialised("log event spend");
    for (const auto& provider : Select(mask))
        provider->LogCurrencySpent(currency, amount, itemType, itemName, discount);
}

void VantorAnalytics::LogCurrencyBalance(const std::string& currency, int balance, const Mask& mask) {
    WarnUnlessInitialised("log event balance");
    // ObjectPayload is written out to choose the overload without sampling. The balance travels as
    // text, 250 as "250".
    Log(AnalyticEvents::CurrencyBalance,
        ObjectPayload{{"Currency", currency}, {"Balance", std::to_string(balance)}}, mask);
}

// A restored purchase is not passed on, but it blocks a later report of its transaction.
void VantorAnalytics::LogPurchaseAttempt(const PurchaseData& purchase) {
    WarnUnlessInitialised("log event purchase");
    // The entry is made before the test for an actual sale, and emplace keeps an existing one. If
    // T1 arrives restored, it is stored and stops here; a sale of T1 afterwards finds the key
    // taken and stops too. An empty id is a key like any other.
    const bool isNew =
        m_transactionReceiptDict.emplace(purchase.TransactionID, purchase.Base64Receipt).second;
    if (!isNew || !purchase.IsActualSale) return;
    for (const auto& provider : Select()) provider->LogPurchaseAttempt(purchase);
}

// ---------------------------------------------------------------- sampling and remote values

std::optional<bool> VantorAnalytics::IsInSample(std::string_view advertisingId, int rate) {
    constexpr size_t kDigits = 8;
    // Rates of 1, 0 or below take in every device, whatever its id. This also keeps zero out of
    // the division below.
    if (rate < 2) return true;
    // The pointer arithmetic below steps back eight characters and needs at least that many.
    if (advertisingId.size() < kDigits) return std::nullopt;

    uint32_t number = 0;
    const char* end = advertisingId.data() + advertisingId.size();
    // Stopping short of the end means that a character was no hexadecimal digit. Eight digits fill
    // 32 bits at most, so the number can't overflow.
    if (std::from_chars(end - kDigits, end, number, 16).ptr != end) return std::nullopt;
    // An id ending in 0000000a gives 10: at rate 5 the remainder is 0 and the device is in, at
    // rate 4 it is 2 and the device is out.
    return number % static_cast<uint32_t>(rate) == 0;
}

void VantorAnalytics::DetermineEventSampling() {
    const std::string id = AdvertisingId ? AdvertisingId() : VantorCore::AdvertisingIdentifier();
    // An id that can't be read leaves the earlier decision as it was, and that starts as true.
    m_eventsSampled = IsInSample(id, m_eventSamplingRate).value_or(m_eventsSampled);
}

void VantorAnalytics::ProcessABTestData() {
    VantorCore::Log("[VantorAnalytics] ProcessABTestData");
    // The present rate is the default, so a missing or unreadable value changes nothing.
    const int rate = GetABTestAttributeInt("EventSamplingRate", m_eventSamplingRate);
    // The exchange stores the new rate and returns the old one. Going from 1 to 10 decides the
    // sample again; 10 after 10 doesn't. This happens before the signals, so events logged by
    // their listeners already follow the new rate.
    if (rate != std::exchange(m_eventSamplingRate, rate)) DetermineEventSampling();

    const auto raise = [](Signal<>& event, const char* name) {
        if (!event.HasListeners()) return;
        VantorCore::Log(Format("[VantorAnalytics] ProcessABTestData : {0}", name));
        event();
    };
    raise(ABTestDataPrepare, "ABTestDataPrepare");
    raise(ABTestDataReceived, "ABTestDataReceived");
    raise(ABTestDataFinished, "ABTestDataFinished");
}

int VantorAnalytics::GetABTestAttributeInt(const std::string& name, int otherwise) {
    // A missing value comes back as empty text, which is no number and so yields the default.
    return TryParseNumber<int>(GetABTestAttributeString(name, "")).value_or(otherwise);
}

float VantorAnalytics::GetABTestAttributeFloat(const std::string& name, float otherwise) {
    return TryParseNumber<float>(GetABTestAttributeString(name, "")).value_or(otherwise);
}

bool VantorAnalytics::GetABTestAttributeBool(const std::string& name, bool otherwise) {
    const std::string text = ToUpper(GetABTestAttributeString(name, ""));
    // Case doesn't matter. "false" gives false even if the default is true, while "1" or a missing
    // value matches neither word and gives the default.
    return text == "TRUE" || (text != "FALSE" && otherwise);
}

// ---------------------------------------------------------------- attribution and consent

void VantorAnalytics::InitAttribution() {
    if (!CanInitAttribution()) return;
    VantorCore::Log("VantorAnalytics: InitAttribution");
    // Passed by reference, so the provider raises the hub's own signals and not copies. Both are
    // in place before the provider starts, in case data arrives during its start.
    m_attributionProvider->OnConversionDataReceived = std::ref(OnConversionDataReceived);
    m_attributionProvider->OnAppOpenAttribution = std::ref(OnAppOpenAttribution);
    m_attributionProvider->InitializeAttribution();
    // Set last: if the start throws, the flag stays false and another attempt is possible.
    m_attributionInited = true;
}

void VantorAnalytics::StartAttributionSession() {
    // Does nothing until InitAttribution has got through.
    if (!m_attributionInited) return;
    VantorCore::Log("VantorAnalytics: StartAttributionSession");
    m_attributionProvider->StartAttributionSession();
}

void VantorAnalytics::OnProcessConsent(const std::string& dataProcessor, PrivacyConsent::ConsentTypes type,
                                       bool isEnabled) {
    for (const auto& provider : Select()) {
        if (!Holds(provider->GetDataProcessors(), dataProcessor)) continue;
        VantorCore::Log(Format("VantorAnalytics Privacy settings: Service {0} // {1} // Enabled {2}",
                               dataProcessor, type, isEnabled));
        // Only COPPA has an effect on providers; a change of another type is just logged.
        if (type == PrivacyConsent::ConsentTypes::COPPA) EnableAgeRestricted(dataProcessor, isEnabled);
    }
}

void VantorAnalytics::EnableAgeRestricted(const std::string& dataProcessor, bool isEnabled) {
    // Matched by data processor, so providers that share one are switched together.
    for (const auto& provider : Select())
        if (Holds(provider->GetDataProcessors(), dataProcessor)) provider->EnableAgeRestrictions(isEnabled);
}

}  // namespace torvex::game
