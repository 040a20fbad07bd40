// One offer in large, and its claim: free, from the player's purse, or in the store. The screen beneath shows what was
// inside.
#pragma once

#include "game/popups/hub_popup_data.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

class OfferItem;

class OfferPopup : public IAPPopupBase<OfferPopupData> {
    REGISTERED(OfferPopup)
public:
    using Data = OfferPopupData;

    bool Shows(const Guid& offerId) const {
        return m_popupData && m_popupData->m_offer && m_popupData->m_offer->id == offerId;
    }

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnHasTransitionedOut() override;
    void OnClaimClick();

protected:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void OnIAPPurchaseComplete(const std::string& /*productId*/) override {}  // the claim follows

private:
    void ClaimOffer();
    void ClaimOfferWithCurrency(Currency::Type currency, int32_t cost);
    void Claim(Currency::Type currency) const;
    void GoToCarShop(const Shared<CarData>& car);

    Ref<OfferItem> m_offerItem;
    Shared<IAPManager::IAP> m_IAP;  // none until the store is known to sell it
    bool m_requireSpendConfirmation = false;
    bool m_hidesBanner = false;
};

}  // namespace torvex::game
