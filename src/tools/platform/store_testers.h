// The store screen: buys a product of a list, and shows what was bought before.
#pragma once

#include <set>

#include "engine/uikit/dropdown.h"
#include "engine/uikit/label.h"
#include "platform/store/vantor_store.h"

namespace torvex::game {

class StoreTester : public Component {
    REGISTERED(StoreTester)
public:
    struct TestProduct {
        REGISTERED_VALUE(TestProduct)
        std::string m_sProductIdentifier, m_sReferencePrice, m_sTitle, m_sPrice, m_sCurrencySymbol;
        bool m_bIsConsumable = true;
    };

    void OnStart() override;
    void MakePurchase();
    void RestorePurchases() { VantorStore::Get()->RestorePurchases(); }

private:
    void ListenToStore();

    Ref<Dropdown> m_productDropdown;
    std::vector<TestProduct> m_products;
};

class PurchaseList : public Component {
    REGISTERED(PurchaseList)
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnStoreSetup();
    void OnPurchaseComplete(const std::string& id, bool isSale);
    void CreatePreviousPurchaseList();
    void CreateEntry(const VantorStore::Product& product);

    std::string m_entryPrefab = "TesterPurchase";
    Ref<Node> m_contentObject;
    std::set<std::string> m_listed;  // product ids; the list is enabled again with its screen
    Signal<>::Token m_storeSetup = 0;
    Signal<const std::string&, bool>::Token m_purchaseComplete = 0;
};

// What was bought, and for how much.
class PurchaseEntry : public Component {
    REGISTERED(PurchaseEntry)
public:
    std::string Name, Price, CurrencyType;  // the currency's symbol
    void OnStart() override;

private:
    Ref<Label> m_nameText, m_priceText;
};

}  // namespace torvex::game
