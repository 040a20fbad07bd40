// The one entry to in-app purchases. A strategy talks to the store; this turns its results into events.
#pragma once

#include "core/json.h"
#include "core/signal.h"
#include "platform/service.h"

namespace torvex::game {

class IStoreStrategy;
struct StoreCreditRequest;

class VantorStore : public VantorSingleton<VantorStore> {
    REGISTERED(VantorStore)
public:
    struct Product : Record {
        NESTED_ENUM(Availability, int32_t, k_eUnknown = -1, k_eUnavailable, k_eAvailable)

        // ---- from whoever registers it
        std::string m_sProductIdentifier;
        int32_t m_nQuantity = 1;
        std::string m_sGameItem;  // a currency's or a bundle's name
        bool m_bIsConsumable = false;
        std::string m_sReferencePrice;  // in ReferenceCurrencyCode
        // ---- from the store
        Availability m_available = Availability::k_eUnknown;
        std::string m_sTitle, m_sDescription;
        std::string m_sPrice, m_sCurrencySymbol, m_sCurrencyCode, m_sFormattedPrice;
        bool m_bHasBeenPurchased = false;
    };
    using Products = OrderedMap<std::string, Shared<Product>>;  // in the order of registration

    struct Receipt {
        std::string m_sProductID, m_sTransactionID, m_sData, m_sSignature;
        bool m_bSuccessful = false;
        bool m_bActualPurchase = false;  // not a restore
    };

    // Several local currencies that are sold as one game item.
    struct CurrencyAmount {
        std::string m_sName;
        int32_t m_nQuantity = 0;
    };
    struct Bundle {
        std::string m_sName;
        std::vector<CurrencyAmount> m_currencyAmounts;
    };

    // ---- what the game hands in at its start
    struct CreditResult {
        JsonObject response;     // none when it failed
        bool isRefused = false;  // the backend said no; otherwise a failure may pass
    };
    struct Creditor {
        std::function<bool()> isReady;  // purchases wait until the managers can take their goods
        std::function<void(const StoreCreditRequest&, std::function<void(const CreditResult&)>)> credit;
    };
    Creditor Backend;
    static inline bool UseEditorStrategy = false;  // before creation; that store credits nothing

    bool VerboseLogging = false;
    std::string ReferenceCurrencyCode = "USD";

    // ---- events; texts are product ids, flags tell a sale from a restore
    Signal<const std::string&> ProductSetup, PurchaseStart, PurchaseDeferred;
    Signal<const std::string&> PurchaseNotYetCredited;  // it is paid, and its goods come later
    Signal<> StoreSetup, StoreSetupFailed, PurchaseHasFailed, PurchaseIsCancelled;
    Signal<> RestoreStarted, RestoreFailed, RestoreFinished;
    Signal<const std::string&, bool> PurchaseComplete;
    Signal<const std::string&, bool, const JsonObject&> PurchaseCredited;
    Signal<const Receipt&> PurchaseReceiptReceived;

    VantorStore();
    ~VantorStore() override;
    void OnCreate() override;

    // ---- products
    bool IsStoreSetup() const;
    void RequestProductList(bool forceRequest);       // unless the list is here or on its way
    bool AddProduct(const Shared<Product>& product);  // false for an id that is taken
    bool AddProduct(const std::string& productId, int32_t quantity, bool isConsumable);
    Shared<Product> GetProduct(const std::string& productId) const;
    const Products& GetProductList() const;
    bool RemoveProduct(const std::string& productId);
    void RemoveAllProducts();
    bool IsProductAvailableInStore(const std::string& productId) const;
    int32_t GetProductQuantity(const std::string& productId, int32_t defaultQuantity) const;

    // ---- purchases
    bool StartPurchaseStoreProduct(const std::string& productId);
    void RestorePurchases();
    void FinishPendingTransactions();
    bool IsPurchaseActualSale(const std::string& productId) const;
    void CompleteCreditedPurchase(const std::string& productId, bool isActualSale,
                                  const JsonObject& serverResponse);
    void TransactionComplete(const Receipt& receipt);

    // ---- where the store is
    std::string CurrencyCode() const;
    const std::string& CountryCode();  // worked out once
    static std::string CountryCodeFor(const std::string& currency, const std::string& deviceCountry,
                                      const std::string& deviceLanguage);

    // ---- bundles; false for a name that is taken, or unknown
    bool AddBundle(Bundle bundle) { return m_bundles.Add(bundle.m_sName, bundle); }
    Bundle* GetBundle(const std::string& name) { return m_bundles.Find(name); }
    bool AddBundleCurrency(const std::string& bundleName, const std::string& currency, int32_t quantity);
    bool SetBundleCurrencyQuantity(const std::string& bundleName, const std::string& currency,
                                   int32_t quantity);

    void CurrencyLog(const std::string& text) const;

private:
    void BundlePurchaseComplete(const std::string& productId, bool isActualSale);

    bool m_currencyLogs = false;
    std::string m_countryCode;
    std::unique_ptr<IStoreStrategy> m_storeStrategy;
    OrderedMap<std::string, Bundle> m_bundles;
};

}  // namespace torvex::game
