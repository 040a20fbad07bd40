// The shop's tab of offers: the season pass, what is on offer to this player, and the daily gift, in one list.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "ui/offers/offer_item.h"
#include "ui/shop/store_purchase.h"

namespace torvex::game {

class OfferDailyRewardButton;
class OfferTorvexPassButton;

// A row shows whichever of its five tiles its entry needs.
class OffersScrollerItem : public VantorScrollerItem {
    REGISTERED(OffersScrollerItem)
public:
    NESTED_ENUM(ItemType, int32_t, Offer, TorvexPassPro, TorvexPassVeteran, TorvexPassVeteranUpgrade,
                DailyReward)
    struct Data {
        game::OffersScrollerItem::ItemType ItemType;
        Shared<game::Offer> Offer{};  // only of an offer
    };
    using Entries = std::shared_ptr<const std::vector<Data>>;

    void Init(const Entries& entries, OfferItem::Location location);
    void RefreshDailyRewardButton();
    void StopUpdating();
    void EnableParticles(bool enableParticles);
    void OnStoreAvailable();

protected:
    void OnIndexChanged(int index) override;

private:
    Ref<OfferItem> m_offerItem;
    Ref<OfferTorvexPassButton> m_torvexPassPro, m_torvexPassVeteran, m_torvexPassVeteranUpgrade;
    Ref<OfferDailyRewardButton> m_dailyReward;
    Entries m_dataList;
    OfferItem::Location m_offerLocation = OfferItem::Location::Unknown;
};

class OffersScrollRect : public VantorScrollRect {
    REGISTERED(OffersScrollRect)
public:
    void Init(std::vector<OffersScrollerItem::Data> entries, OfferItem::Location location);
    const std::vector<OffersScrollerItem::Data>& Entries() const { return *m_dataList; }
    void ForEachRow(const std::function<void(OffersScrollerItem&)>& act);

protected:
    void OnItemInstantiated(const Ref<VantorScrollerItem>& item) override;

private:
    OffersScrollerItem::Entries m_dataList = std::make_shared<std::vector<OffersScrollerItem::Data>>();
    OfferItem::Location m_offersLocation = OfferItem::Location::Unknown;
};

class ShopOffersOverlay : public ShopIAPOverlay {
    REGISTERED(ShopOffersOverlay)
public:
    using Entries = std::vector<OffersScrollerItem::Data>;
    // Those that the player meets elsewhere are left out.
    static List<Shared<Offer>> FilterValidOffers(const List<Shared<Offer>>& offers);
    // The offers come with the highest priority first; the gift stands before those below the threshold.
    static Entries CreateScrollerData(const List<Shared<Offer>>& offers, int32_t dailyRewardPriority);

    void OnWillTransitionIn() override;
    void OnHasTransitionedOut() override;

protected:
    void UpdateStoreItems(bool isStoreAvailable) override;
    void OnIAPPurchaseComplete(const std::string& /*productId*/) override {}

private:
    void RefreshShopOffers();
    void ShowWaitingGift();
    void OnDailyRewardClaimed(const Value& payload);

    Ref<OffersScrollRect> m_scrollRect;
    Ref<Node> m_noOffersPanel;
    int32_t m_dailyRewardPriority = 0;  // unless the backend sends one
};

}  // namespace torvex::game
