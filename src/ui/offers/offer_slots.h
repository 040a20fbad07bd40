// One of the things in an offer: its picture, how much of it, and a crate's odds.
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

}  // namespace torvex::game
