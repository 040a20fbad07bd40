// The game's side of in-app purchases: the catalogue, one purchase at a time, and the IAP_… events, which carry the
// product id. Screens ask this for prices and start purchases through it.
#pragma once

#include "platform/store/vantor_store.h"

namespace torvex::game {

class IAPManager : public VantorSingleton<IAPManager> {
    REGISTERED(IAPManager)
public:
    static constexpr const char *k_iapPendingDeferredKey = "IAPPendingDeferred",
                                *k_iapValidatedDeferredKey = "IAPValidatedDeferred";

    // The very record that the store fills with prices.
    struct IAP : VantorStore::Product {
        bool m_bShowInStore = true;
        std::string m_sStoreImageName;
        bool m_bIsOfferActive = false;
        int32_t m_nOfferPercentage = -1;
        DateTime m_offerPeriodStartDate;
        std::optional<DateTime> m_offerPeriodEndDate;  // none: no end

        bool IsOfferActiveNow() const;  // by the device's clock
    };
    using IAPs = std::vector<Shared<IAP>>;

    IAPs m_IAPProducts;  // in the catalogue's order
    // The smallest first.
    const IAPs& CashIAPProducts() const { return m_cashIAPProducts; }
    const IAPs& GoldIAPProducts() const { return m_goldIAPProducts; }
    const IAPs& GoldSaleIAPProducts() const { return m_goldSaleIAPProducts; }

    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override { StopStore(); }

    // ---- questions; they may be asked while there is no manager, and give none for an unknown product
    static bool IsStoreAvailable();
    static bool IsIAPAvailable(const std::string& productId);
    static Shared<IAP> GetIAP(const std::string& productId);  // only while the store is available
    struct Reward {
        std::string currency;
        int32_t quantity = -1;
    };
    static std::optional<Reward> GetIAPReward(const std::string& productId);
    static std::optional<std::string> GetIAPFormattedPrice(
        const std::string& productId);  // "USD4.99" at first
    static std::optional<std::string> GetIAPReferencePrice(const std::string& productId);
    struct ActiveOffer {
        int32_t baseQuantity = -1, offerPercentage = -1;
        std::optional<std::string> expiry;  // "01D 02:03:04"
    };
    static std::optional<ActiveOffer> GetIAPOfferIfActive(const std::string& productId);
    static bool GetIAPIsOfferActiveNow(const std::string& productId) {
        return GetIAPOfferIfActive(productId).has_value();
    }

    // ---- purchases
    static bool StartIAPPurchase(const std::string& productId);  // false when the store refuses to start
    static bool IsIAPPurchaseInProgress() { return Exists() && !Get()->m_sPurchaseProductID.empty(); }
    static void RestorePurchases();

    // ---- purchases that were paid later, and that the player hasn't been told of; ids joined by ","
    static bool HasValidatedDeferredProductIDs();
    static std::string GetValidatedDeferredProductIDs();
    static void ClearValidatedDeferredProductIDs();

private:
    enum class EState : uint8_t {
        k_eNone,
        k_eWaitForProductList,
        k_eProductListReceived,
        k_ePurchaseStarted,
        k_ePurchaseComplete,
        k_ePurchaseRestored,
        k_ePurchaseFailed,
        k_ePurchaseDeferred,
        k_ePurchaseCancelled,
        k_ePurchaseCredited,
        k_eValidationFailed,
    };

    void StartStore();
    static void StopStore();
    void ChangeState(EState newState, std::string productId = "");

    void OnStoreSetup() { ChangeState(EState::k_eProductListReceived); }
    void OnPurchaseStart(const std::string& productId) { ChangeState(EState::k_ePurchaseStarted, productId); }
    void OnPurchaseComplete(const std::string& productId, bool isActualSale);
    void OnPurchaseFailed();
    void OnPurchaseCancelled();
    void OnPurchaseDeferred(const std::string& productId);
    void OnPurchaseNotYetCredited(const std::string& productId);
    void OnPurchaseCredited(const std::string& productId, bool isActualSale, const JsonObject& answer);
    void OnRestoreFailed();
    void OnRestoreFinished();

    EState m_eCurrState = EState::k_eNone;
    std::string m_sPurchaseProductID;  // empty while none is in progress
    IAPs m_cashIAPProducts, m_goldIAPProducts, m_goldSaleIAPProducts;
};

}  // namespace torvex::game
