/*
 * Holds the balance of each registered currency in memory and mirrors it in the preferences.
 * Setting, adding, subtracting and reloading all go through SetBalance, which writes both places
 * and then raises CurrencyBalanceChanged. A completed purchase is looked up in the store by its
 * id, and its quantity is added to the currency that the product names. The give and spend
 * contexts are shared state: set just before a change, they go into its analytics entry and are
 * then put back to neutral.
 */
#include "platform/store/vantor_currency.h"

#include "platform/analytics/vantor_analytics.h"
#include "platform/preferences/vantor_player_prefs.h"

namespace torvex::game {

DESCRIBE(VantorCurrency, Component) {}

void VantorCurrency::OnCreate() {
    SetInstance();
    VantorPlayerPrefs::PrefsUpdatedEvent.Add(this, &VantorCurrency::CurrencyLoadBalances);
    VantorStore::Create()->PurchaseComplete.Add(this, &VantorCurrency::CurrencyPurchaseComplete);
}

bool VantorCurrency::AddCurrency(Currency currency) {
    // A balance already in the preferences wins; the one passed in is only the starting value for
    // a currency not stored yet.
    currency.m_balance = VantorPlayerPrefs::GetInt(currency.m_sName, currency.m_balance);
    // Leaving here on a duplicate name keeps its products from being altered or registered.
    if (!m_currencies.Add(currency.m_sName, currency)) return false;
    for (const Shared<VantorStore::Product>& product : currency.m_products) {
        product->m_sGameItem = currency.m_sName;
        product->m_bIsConsumable = true;
        VantorStore::Get()->AddProduct(product);
    }
    return true;
}

int32_t VantorCurrency::GetBalance(const std::string& name) const {
    const Currency* currency = m_currencies.Find(name);
    return currency ? currency->m_balance : -1;
}

bool VantorCurrency::SetBalance(const std::string& name, int32_t amount) {
    Currency* currency = m_currencies.Find(name);
    if (!currency) return false;
    const int32_t before = std::exchange(currency->m_balance, amount);
    VantorPlayerPrefs::SetInt(name, amount);
    // Raised after both writes, so a handler reads the new balance. Going from 30 to 50 reports 50
    // and 20.
    CurrencyBalanceChanged(name, amount, amount - before);
    return true;
}

bool VantorCurrency::CurrencyAddToBalance(const std::string& name, int32_t amount, bool logAnalytics) {
    if (!SetBalance(name, GetBalance(name) + amount)) return false;
    if (!logAnalytics || !VantorAnalytics::Exists()) return true;
    VantorAnalytics::Get()->LogCurrencyGiven(name, amount, m_rewardType, m_bonus);
    // The context serves one reported change. An unreported one returns above and leaves it for
    // the next.
    SetCurrencyGiveContext("", 1);
    VantorAnalytics::Get()->LogCurrencyBalance(name, GetBalance(name));
    return true;
}

bool VantorCurrency::CurrencySubtractFromBalance(const std::string& name, int32_t amount, bool logAnalytics) {
    // A balance of 30 refuses 31 and lets 30 through, leaving 0. An unknown currency reads as -1,
    // so it fails here for amounts from 0 up.
    if (GetBalance(name) < amount || !SetBalance(name, GetBalance(name) - amount)) return false;
    if (!logAnalytics || !VantorAnalytics::Exists()) return true;
    VantorAnalytics::Get()->LogCurrencySpent(name, amount, m_itemType, m_item, m_discount);
    SetCurrencySpendContext("", "", 1);
    VantorAnalytics::Get()->LogCurrencyBalance(name, GetBalance(name));
    return true;
}

void VantorCurrency::CurrencyLoadBalances() {
    for (const auto& [name, currency] : m_currencies)
        if (const int32_t stored = VantorPlayerPrefs::GetInt(name, currency.m_balance);
            stored != currency.m_balance)
            SetBalance(name, stored);
}

void VantorCurrency::SetCurrencyGiveContext(const std::string& rewardType, float bonus) {
    m_rewardType = rewardType;
    m_bonus = bonus;
}

void VantorCurrency::SetCurrencySpendContext(const std::string& itemType, const std::string& item,
                                             float discount) {
    m_itemType = itemType;
    m_item = item;
    m_discount = discount;
}

void VantorCurrency::CurrencyPurchaseComplete(const std::string& productId, bool) {
    const Shared<VantorStore::Product> product = VantorStore::Get()->GetProduct(productId);
    if (!product || !m_currencies.Contains(product->m_sGameItem)) return;
    SetCurrencyGiveContext(Format("IAP_{0}_{1}", product->m_sGameItem, product->m_nQuantity), 1);
    CurrencyAddToBalance(product->m_sGameItem, product->m_nQuantity, true);
}

}  // namespace torvex::game
