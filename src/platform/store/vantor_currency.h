// Currencies whose balances the device keeps, in its preferences. The game's own are on the backend; it registers none.
#pragma once

#include "platform/store/vantor_store.h"

namespace torvex::game {

// Operations on an unknown currency return false and do nothing.
class VantorCurrency : public VantorSingleton<VantorCurrency> {
    REGISTERED(VantorCurrency)
public:
    struct Currency {
        std::string m_sName;  // also its preference key, and the game item of its products
        std::vector<Shared<VantorStore::Product>> m_products;
        int32_t m_balance = 0;
    };

    Signal<const std::string&, int32_t, int32_t> CurrencyBalanceChanged;  // name, balance, change

    void OnCreate() override;

    bool AddCurrency(Currency currency);
    int32_t GetBalance(const std::string& name) const;  // -1 for an unknown one
    bool SetBalance(const std::string& name, int32_t amount);
    bool CurrencyAddToBalance(const std::string& name, int32_t amount, bool logAnalytics);
    bool CurrencySubtractFromBalance(const std::string& name, int32_t amount,
                                     bool logAnalytics);  // not below 0
    void CurrencyLoadBalances();                          // after the preferences were replaced

    // For the next change that is reported.
    void SetCurrencyGiveContext(const std::string& rewardType, float bonus);
    void SetCurrencySpendContext(const std::string& itemType, const std::string& item, float discount);

private:
    void CurrencyPurchaseComplete(const std::string& productId, bool isActualSale);

    OrderedMap<std::string, Currency> m_currencies;
    std::string m_rewardType, m_itemType, m_item;
    float m_bonus = 1, m_discount = 1;
};

}  // namespace torvex::game
