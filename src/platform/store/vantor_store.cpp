/*
 * Hands product and purchase calls to the one strategy chosen in OnCreate, which must therefore
 * run before them. Results come back through TransactionComplete and CompleteCreditedPurchase,
 * which raise the signals the game listens to. Bundles are paid out by the store's own handler of
 * PurchaseComplete, which splits them into amounts and adds these to the local balances. The
 * store's country is derived from its currency, helped by the device's country and language, and
 * kept after the first call.
 */
#include "platform/store/vantor_store.h"

#include "core/text.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"
#include "platform/store/store_strategies.h"
#include "platform/store/vantor_currency.h"

namespace torvex::game {
namespace {

// The countries that pay in a currency, joined by commas; empty for an unknown one.
std::string CurrencyCountryMap(const std::string& currency) {
    // These rows are looked up before the prefix rule below, for currencies whose first two
    // letters don't tell the whole answer: CHF gives "CH,LI", and XCD gives "AG".
    static const TextMap<const char*> kSpecial{
        {"ANG", "NL"},
        {"XCD", "AG"},
        {"CHF", "CH,LI"},
        {"EUR", "AT,BE,CY,EE,FI,FR,DE,GR,IE,IT,LV,LT,LU,MT,NL,PT,SK,SI,ES"},
        {"USD", "AL,AR,BA,BR,BS,BY,BZ,CM,CV,DO,EC,FJ,GT,HN,IS,JO,KR,KW,MK,NA,OM,PR,PY,RS,SV,TT,TW,US,UY,ZW"},
        {"XAF", "CM,CF,CG,TD,GA"},
        {"XOF", "BJ,BF,CI,GW,ML,NE,SN,TG"}};
    // For these the first two letters are the country: CAD gives "CA". The list is needed so that
    // an unknown code yields an empty text instead of a made-up country.
    static const std::vector<std::string> kNamedAfterTheirCountry = Split(
        "AED ALL AMD AOA ARS AUD AWG AZN BDT BGN BOB BRL BSD BYN BZD BAM BWP CAD CLP CNY COP CRC CVE CZK DKK "
        "DOP DZD "
        "EGP FJD GBP GHS GTQ HKD HNL HRK HTG HUF IDR ILS INR ISK JMD JOD JPY KES KGS KRW KZT LAK LBP LKR MAD "
        "MDL MKD "
        "MOP MXN MUR MYR MZN NAD NGN NIO NOK NPR NZD PAB PEN PGK PHP PKR PLN PYG QAR RON RSD RUB RWF SAR SEK "
        "SGD SVC "
        "THB TJS TND TMT TRY TTD TWD TZS UAH UGX UYI UYU UYW UZS VES VND YER ZAR ZMW ZWL",
        ' ');
    if (const auto row = kSpecial.find(currency); row != kSpecial.end()) return row->second;
    return std::ranges::count(kNamedAfterTheirCountry, currency) ? currency.substr(0, 2) : "";
}

// One country per language, for when the device's own country doesn't settle it. German gives DE,
// though AT also pays in euros.
const TextMap<const char*> EuroLanguageCountryMap{{"hu", "AT"}, {"tr", "CY"}, {"et", "EE"}, {"fi", "FI"},
                                                  {"fr", "FR"}, {"de", "DE"}, {"el", "GR"}, {"en", "IE"},
                                                  {"it", "IT"}, {"lv", "LV"}, {"lt", "LT"}, {"nl", "NL"},
                                                  {"pt", "PT"}, {"sk", "SK"}, {"sl", "SI"}, {"es", "ES"}};
const TextMap<const char*> USDLanguageCountryMap{
    {"ar", "BH"}, {"be", "BY"}, {"en", "US"}, {"is", "IS"}, {"uk", "UA"}};

}  // namespace

DESCRIBE(VantorStore, Component) { FIELDS(m_currencyLogs, VerboseLogging, ReferenceCurrencyCode); }

// Both are defined here because the header only declares IStoreStrategy, and the unique_ptr needs
// the complete type to delete it.
VantorStore::VantorStore() = default;
VantorStore::~VantorStore() = default;

void VantorStore::OnCreate() {
    SetInstance();
    m_storeStrategy = UseEditorStrategy ? MakeEditorStoreStrategy(*this) : MakeDeviceIAPStrategy(*this);
    PurchaseComplete.Add(this, &VantorStore::BundlePurchaseComplete);
}

// ---------------------------------------------------------------- products

bool VantorStore::IsStoreSetup() const { return m_storeStrategy->HasProductList; }

void VantorStore::RequestProductList(bool forceRequest) {
    if (!m_storeStrategy->WaitingForProductList && !IsStoreSetup())
        m_storeStrategy->RequestProducts(forceRequest);
}

bool VantorStore::AddProduct(const Shared<Product>& product) { return m_storeStrategy->AddProduct(product); }

bool VantorStore::AddProduct(const std::string& productId, int32_t quantity, bool isConsumable) {
    const auto product = Make<Product>();
    product->m_sProductIdentifier = productId;
    product->m_nQuantity = quantity;
    product->m_bIsConsumable = isConsumable;
    return AddProduct(product);
}

Shared<VantorStore::Product> VantorStore::GetProduct(const std::string& productId) const {
    // Find gives a pointer into the list, null for an unknown id. Returning a copy of the shared
    // pointer keeps the product alive even if it is removed from the list meanwhile.
    const Shared<Product>* product = GetProductList().Find(productId);
    return product ? *product : nullptr;
}

const VantorStore::Products& VantorStore::GetProductList() const { return m_storeStrategy->m_storeProducts; }
bool VantorStore::RemoveProduct(const std::string& productId) {
    return m_storeStrategy->m_storeProducts.Remove(productId);
}
void VantorStore::RemoveAllProducts() { m_storeStrategy->RemoveAllProducts(); }

bool VantorStore::IsProductAvailableInStore(const std::string& productId) const {
    const Shared<Product> product = GetProduct(productId);
    // A product the store hasn't reported on is still k_eUnknown, and counts as not available.
    return product && product->m_available == Product::Availability::k_eAvailable;
}

int32_t VantorStore::GetProductQuantity(const std::string& productId, int32_t defaultQuantity) const {
    const Shared<Product> product = GetProduct(productId);
    return product ? product->m_nQuantity : defaultQuantity;
}

// ---------------------------------------------------------------- purchases

bool VantorStore::StartPurchaseStoreProduct(const std::string& productId) {
    return m_storeStrategy->StartPurchase(productId);
}
void VantorStore::RestorePurchases() { m_storeStrategy->RestorePurchases(); }
void VantorStore::FinishPendingTransactions() { m_storeStrategy->FinishPendingTransactions(); }

// A consumable can be bought again and again, so it always counts as a sale. Anything else counts
// only outside a restore and before its first purchase. TransactionComplete marks the product as
// purchased, so ask before calling it, or a first sale looks like a repeat. An unknown id gives
// false.
bool VantorStore::IsPurchaseActualSale(const std::string& productId) const {
    const Shared<Product> product = GetProduct(productId);
    return product && (product->m_bIsConsumable ||
                       (!m_storeStrategy->IsRestoringPurchases && !product->m_bHasBeenPurchased));
}

void VantorStore::CompleteCreditedPurchase(const std::string& productId, bool isActualSale,
                                           const JsonObject& serverResponse) {
    // The order matters: handlers of PurchaseComplete add the currencies, so those of
    // PurchaseCredited find the balances already raised. The pending purchase is finalised only
    // after both signals.
    PurchaseComplete(productId, isActualSale);
    PurchaseCredited(productId, isActualSale, serverResponse);
    m_storeStrategy->FinalisePendingPurchase(productId);
}

void VantorStore::TransactionComplete(const Receipt& receipt) {
    // Marked before the signal, so that its handlers see the product as purchased. A receipt for
    // an unregistered product is still passed on.
    if (const Shared<Product> product = GetProduct(receipt.m_sProductID)) product->m_bHasBeenPurchased = true;
    PurchaseReceiptReceived(receipt);
}

// ---------------------------------------------------------------- where the store is

std::string VantorStore::CurrencyCode() const { return m_storeStrategy->CurrencyCode(); }

const std::string& VantorStore::CountryCode() {
    if (!m_countryCode.empty()) return m_countryCode;
    // CountryCodeFor never returns an empty text, so empty can mean "not worked out yet". The
    // first answer sticks, even if the strategy names another currency later.
    m_countryCode = CountryCodeFor(CurrencyCode(), VantorCore::GetSystemCountry(), Device::Facts().language);
    VantorCore::Log("VantorStore: store country code determined to be: " + m_countryCode);
    return m_countryCode;
}

// Goes from the surest hint to the weakest. A currency of one country decides alone: CAD gives CA
// wherever the device is. Otherwise the device's country is taken if it pays in that currency, or
// if the currency is unknown: CHF on a device from LI gives LI. Failing that, euros and dollars go
// by language: EUR on a French device from US gives FR. What is left becomes US.
std::string VantorStore::CountryCodeFor(const std::string& currency, const std::string& deviceCountry,
                                        const std::string& deviceLanguage) {
    const std::string countries = CurrencyCountryMap(currency);
    if (countries.size() == 2) return countries;
    // A plain text search is enough, since the commas keep a two-letter code from matching across
    // two entries.
    if (!deviceCountry.empty() && (countries.empty() || countries.find(deviceCountry) != countries.npos))
        return deviceCountry;

    const auto byLanguage = [&](const TextMap<const char*>& table, const char* otherwise) {
        const auto row = table.find(deviceLanguage);
        return row == table.end() ? otherwise : row->second;
    };
    if (currency == "EUR") return byLanguage(EuroLanguageCountryMap, "DE");
    return currency == "USD" ? byLanguage(USDLanguageCountryMap, "US") : "US";
}

// ---------------------------------------------------------------- bundles

bool VantorStore::AddBundleCurrency(const std::string& bundleName, const std::string& currency,
                                    int32_t quantity) {
    Bundle* bundle = GetBundle(bundleName);
    // Appends without looking for an earlier entry. The same currency added twice is paid out
    // twice, while SetBundleCurrencyQuantity changes only the first of the two.
    if (bundle) bundle->m_currencyAmounts.push_back({currency, quantity});
    return bundle;
}

bool VantorStore::SetBundleCurrencyQuantity(const std::string& bundleName, const std::string& currency,
                                            int32_t quantity) {
    Bundle* bundle = GetBundle(bundleName);
    if (!bundle) return false;
    const auto amount = std::ranges::find(bundle->m_currencyAmounts, currency, &CurrencyAmount::m_sName);
    if (amount == bundle->m_currencyAmounts.end()) return false;
    amount->m_nQuantity = quantity;
    return true;
}

void VantorStore::BundlePurchaseComplete(const std::string& productId, bool) {
    const Shared<Product> product = GetProduct(productId);
    const Bundle* bundle = product ? GetBundle(product->m_sGameItem) : nullptr;
    if (!bundle) return;
    // Loops over a copy, since each payment raises a balance signal whose handlers could change
    // the bundle's amounts.
    for (const auto& [currency, quantity] : std::vector(bundle->m_currencyAmounts)) {
        const Ref<VantorCurrency> balances = VantorCurrency::Create();
        // Set anew for each currency, because a reported payment resets the context. 500 of "gold"
        // is logged as "Bundle_gold_500", which names the currency and not the bundle.
        balances->SetCurrencyGiveContext(Format("Bundle_{0}_{1}", currency, quantity), 1);
        balances->CurrencyAddToBalance(currency, quantity, true);
    }
}

void VantorStore::CurrencyLog(const std::string& text) const {
    if (m_currencyLogs) VantorCore::Log("Currency: " + text);
}

}  // namespace torvex::game
