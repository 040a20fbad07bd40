// How the store facade reaches a store: the real way over the local store, or a simulation for tools.
#pragma once

#include "platform/store/vantor_store.h"

namespace torvex::game {

class IStoreStrategy : public Object {
public:
    explicit IStoreStrategy(VantorStore& parent) : m_storeParent(parent) {}

    bool WaitingForProductList = false, HasProductList = false;
    bool IsWaitingForPurchaseToComplete = false, IsRestoringPurchases = false,
         IsFinishingPendingTransactions = false;
    VantorStore::Products m_storeProducts;

    virtual std::string CurrencyCode() const { return ""; }
    virtual void RequestProducts(bool force) = 0;
    virtual bool StartPurchase(const std::string& productId) = 0;
    virtual void RestorePurchases() = 0;
    virtual void FinishPendingTransactions() = 0;
    virtual void FinalisePendingPurchase(const std::string& productId) = 0;
    virtual bool AddProduct(const Shared<VantorStore::Product>& product) {
        return m_storeProducts.Add(product->m_sProductIdentifier, product);
    }
    virtual void RemoveAllProducts() { m_storeProducts.Clear(); }

protected:
    VantorStore& m_storeParent;
};

std::unique_ptr<IStoreStrategy> MakeDeviceIAPStrategy(VantorStore& parent);
std::unique_ptr<IStoreStrategy> MakeEditorStoreStrategy(VantorStore& parent);

// What stands before the first digit of a price, or else after the last; the code when neither does.
std::string CurrencySymbolOf(const std::string& formattedPrice, const std::string& currencyCode);

}  // namespace torvex::game
