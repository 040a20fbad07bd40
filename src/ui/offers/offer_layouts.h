// How the things in an offer are arranged: by their number, and by the place that shows the offer.
#pragma once

#include "ui/offers/offer_slots.h"

namespace torvex::game {

using OfferImages = List<Shared<OfferImageMetadata>>;

// A row of slots. For certain things side by side it may have an arrangement of its own.
class OfferBundleLayoutElement : public Component {
    REGISTERED(OfferBundleLayoutElement)
public:
    struct SlotImageType {
        REGISTERED_VALUE(SlotImageType)
        OfferForegroundImageType CombinedType = OfferForegroundImageType::Null;
        Ref<OfferSlotLayout> ItemSlot;
    };
    struct CombinedLayout {
        REGISTERED_VALUE(CombinedLayout)
        std::vector<SlotImageType> Slots;
        Ref<Node> Container;
    };

    void RefreshData(const Shared<Offer>& offer, const OfferImages& entries);
    bool ContainsCombinedLayout(const Offer& offer, const OfferImages& entries) const {
        return GetCombinedLayoutIndex(offer, entries) != -1;
    }

private:
    int GetCombinedLayoutIndex(const Offer& offer, const OfferImages& entries) const;  // -1 for none

    Ref<Node> m_defaultItemsContainer;
    std::vector<Ref<OfferSlotLayout>> m_defaultItems;
    std::vector<CombinedLayout> m_combinedLayouts;
};

class OfferItemLayout : public Component {
    REGISTERED(OfferItemLayout)
public:
    virtual void LayoutOfferItem(const Shared<Offer>& /*offer*/) {}
};

// The shop's tile: what matters most comes first and is larger.
class OfferItemLayoutShop : public OfferItemLayout {
    REGISTERED(OfferItemLayoutShop)
public:
    void LayoutOfferItem(const Shared<Offer>& offer) override;
    static OfferImages SortPrimaryItems(const OfferImages& entries);  // three at most

private:
    Ref<OfferBundleLayoutElement> m_singleSlotLayout, m_twoSmallSlotLayout, m_oneBigOneSmallSlotLayout,
        m_threeSmallSlotLayout, m_oneBigTwoSmallSlotLayout, m_twoBigOneSmallSlotLayout;
};

// The offer's popup, which also shows the odds of a crate.
class OfferItemLayoutPopup : public OfferItemLayout {
    REGISTERED(OfferItemLayoutPopup)
public:
    void LayoutOfferItem(const Shared<Offer>& offer) override;

private:
    std::vector<Ref<OfferBundleLayoutElement>> m_slotLayoutArray;  // for one thing, for two, and so on
    Ref<OfferSlotLayout> m_offerSlotLayoutWithDropRates;
};

// The hub's tile, which has room for the most important thing.
class OfferItemLayoutCarScreen : public OfferItemLayout {
    REGISTERED(OfferItemLayoutCarScreen)
public:
    void LayoutOfferItem(const Shared<Offer>& offer) override;

private:
    Ref<OfferBundleLayoutElement> m_slotLayout;
};

// An offer of one car and nothing else, which is given by its model's name.
class OfferCarLayout : public Component {
    REGISTERED(OfferCarLayout)
public:
    void RefreshData(const Shared<Offer>& offer);  // another offer changes nothing

private:
    Ref<Image> m_carImage, m_manufacturerImage, m_tierImage;
    Ref<Label> m_nameText;
};

}  // namespace torvex::game
