// What an offer holds, as pictures. A layout picks an arrangement by the number of things, and each thing has a slot.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/wire/offers.h"

namespace torvex::game {

class AugmentItem;
class CarSelectElement;
class CustomisationItem;
class FusionCreditsElement;
class LootBoxInfoButtonElement;
class LootCrateInfoDropRateContainer;
class LootCrateInfoScrollRect;
class ResourceItem;

using OfferImages = List<Shared<OfferImageMetadata>>;

// One thing: its picture, how much of it, and a crate's odds.
class OfferSlotLayout : public Component {
    REGISTERED(OfferSlotLayout)
public:
    static constexpr const char* kNoDisplayTag = "NO_DISPLAY";  // as the amount: it stays hidden

    void RefreshData(const Shared<Offer>& offer, const Shared<OfferImageMetadata>& entry);

private:
    void RefreshPicture();
    void RefreshCar();
    void RefreshCustomisation();
    void RefreshFusionCredits();
    void RefreshAugment();
    void RefreshResource();
    void RefreshLootCrate();
    void RefreshAmount(const std::string& label = "");
    void SetBackground(const Shared<Sprite>& sprite);
    void SetTypeBackground();

    Ref<Image> m_backgroundImage, m_singleImageLayout;
    Ref<CarSelectElement> m_carSelectElement;
    Ref<CustomisationItem> m_customisationImageLayout;
    Ref<AugmentItem> m_augmentImageLayout;
    Ref<ResourceItem> m_resourceImageLayout;
    Ref<FusionCreditsElement> m_fusionCreditsLayout;

    Ref<Node> m_amountLayout;
    Ref<Image> m_amountCurrencyImage;
    Ref<Label> m_amountCurrencyText;

    Ref<LootBoxInfoButtonElement> m_lootCrateInfoButton;
    Ref<Image> m_lootCrateInfoButtonImage, m_lootCrateTierImage, m_lootCrateTierBackground;
    Ref<Label> m_lootCrateInfoText;
    Ref<Node> m_lootCrateDropRateContainer;
    Ref<LootCrateInfoScrollRect> m_lootCrateContent;
    Ref<LootCrateInfoDropRateContainer> m_lootCrateDropRate;
    bool m_lootCrateImageUseCorner = true;

    Shared<Offer> m_offer;
    Shared<OfferImageMetadata> m_entry;
};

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
