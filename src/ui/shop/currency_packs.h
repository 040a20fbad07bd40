// Where packs of gold, cash and keys are sold: the shop's tab, and the popup that closes a shortfall.
#pragma once

#include "engine/uikit/lists/instance_container.h"
#include "game/popups/shortfall_data.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

class Amount;

struct PackOffer {
    Shared<IAPManager::IAP> pack;
    Shared<IAPManager::IAP> regularPack;  // that a sale pack replaces
};
// The smallest first. While gold is on sale, its sale packs take the place of the regular ones.
std::vector<PackOffer> PacksOf(Currency::Type currency);

// One currency's tiles. The largest pack is the best value.
class ShopCurrencyContainer : public InstanceContainer<StoreItem> {
    REGISTERED(ShopCurrencyContainer)
public:
    void RefreshData(StoreItem::Purchase purchase);  // it hides without packs
    bool HasPacks() const { return !m_packs.empty(); }

protected:
    void OnItemInstantiated(const Ref<StoreItem>& item, int index) override;

private:
    Currency::Type m_currency = Currency::Type::Gold;
    std::vector<PackOffer> m_packs;
    StoreItem::Purchase m_purchase;
};

class ShopCurrencyOverlay : public ShopIAPOverlay {
    REGISTERED(ShopCurrencyOverlay)
public:
    void OnWillTransitionIn() override;
    void OnUpdate() override;

protected:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void StartIAPPurchase(const std::string& productId) override;
    void OnIAPPurchaseComplete(const std::string& productId) override;

private:
    void UpdateSaleCountdown();

    std::vector<Ref<ShopCurrencyContainer>> m_currencyContainers;
    Ref<Node> m_scrollView, m_goldSaleBannerContainer;
    Ref<Label> m_goldSaleBannerText;
    bool m_showsSale = false;
    double m_nextCountdownTime = 0;  // real time
};

// A few packs, from the smallest one that covers what is missing. It closes once that is bought.
class MiniShopPopup : public IAPPopupBase<MiniShopPopupData> {
    REGISTERED(MiniShopPopup)
public:
    using Data = MiniShopPopupData;

    // Where the window begins among packs of these quantities, the smallest first.
    static int GetFirstIndex(const std::vector<int32_t>& quantities, int32_t target, int slots);

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnUpdate() override;
    void OnShopClicked();

protected:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void StartIAPPurchase(const std::string& productId) override;
    void OnIAPPurchaseComplete(const std::string& productId) override;

private:
    Currency::Type WantedCurrency() const;
    void ShowShortfall();
    void ShowEasyMoney();

    Ref<Label> m_title;
    Ref<Image> m_icon;
    Ref<Amount> m_missing;
    Ref<Label> m_howToWin;  // keys; empty for money
    Ref<FrameColour> m_frameColour;
    Ref<Node> m_shopButton;
    std::vector<Ref<StoreItem>> m_tiles;
    Ref<Node> m_easyMoneyHint;  // only for cash
    Ref<Amount> m_easyMoney;    // that one such race pays
    bool m_showsSale = false;
};

// Announces a gold sale, once for each period.
class GoldSaleOfferPopup : public BlurredPopupBase<VantorPopupData> {
    REGISTERED(GoldSaleOfferPopup)
public:
    static constexpr const char* kGoldSaleSeenPlayerPrefkey = "GoldSaleSeen";
    static bool SeenGoldSalePopup(const std::string& periodStart);  // as ToIso8601 writes it

    void RefreshContent(const Value& payload) override;
    void OnHasTransitionedIn() override;
    void OnSeeOffersPressed();

private:
    Ref<Node> m_christmasDecorations;
};

}  // namespace torvex::game
