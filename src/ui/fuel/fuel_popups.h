// The ways to more fuel: an advert, a full tank for gold, a larger tank for money, and one free refill.
#pragma once

#include "game/popups/shortfall_data.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

class Amount;

// The tank, and the two offers that the out-of-fuel and half-fuel popups share.
class FuelOffers : public Component {
    REGISTERED(FuelOffers)
public:
    void Refresh(bool showFillAll);
    void OnRewardedAdChanged(const Value& payload);
    void OnCreate() override { m_popup = Find<VantorScreenBase>(); }
    void OnUpdate() override;

    void OnWatchToEarnButtonClicked();
    void OnFillAllButtonClicked();

private:
    void UpdateLabels();
    void FillAll();

    Ref<VantorScreenBase> m_popup;  // closes once the fuel has come
    Ref<Label> m_fuelAmountLabel, m_nextFuelLabel, m_watchTitleLabel, m_watchAmountLabel;
    Ref<Image> m_fuelCircle;  // as full as the tank
    Ref<Control> m_watchButton, m_fillAllButton;
    Ref<Amount> m_fillAllPrice;
    double m_nextUpdateTime = 0;  // real time
};

class OutOfFuelPopup : public IAPPopupBase<OutOfFuelPopupData> {
    REGISTERED(OutOfFuelPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnPermanentFuelUpgradeClicked();

protected:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void OnIAPPurchaseComplete(const std::string& productId) override;
    void OnIAPPurchaseRestored(const std::string& productId) override { OnIAPPurchaseComplete(productId); }

private:
    Ref<FuelOffers> m_offers;
    Ref<Node> m_permanentFuelOffer;
    Ref<Control> m_permanentFuelButton;
    Ref<Label> m_permanentFuelPriceLabel;
};

// The popup below comes once for each tank, and only while an advert may be watched.
bool CanOfferFuelAtHalfTank();
bool OfferFuelAtHalfTank();  // opens it if it can

class HalfFuelPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(HalfFuelPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

private:
    Ref<FuelOffers> m_offers;
};

class FreeFuelPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(FreeFuelPopup)
public:
    void ClaimFreeFuel();
};

}  // namespace torvex::game
