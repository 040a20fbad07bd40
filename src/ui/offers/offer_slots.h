// One of the things in an offer: its picture, how much of it, and a crate's odds.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "game/data/wire/offers.h"
#include "ui/kit/palette.h"

namespace torvex::game {

class AugmentItem;
class CarSelectElement;
class CustomisationItem;
class FusionCreditsElement;
class LootBoxInfoButtonElement;
class LootCrateInfoDropRateContainer;
class LootCrateInfoScrollRect;
class ResourceItem;

// One slot serves all kinds of content: it holds a widget for each way of drawing and switches
// between them, so it can be filled again with another kind.
class OfferSlotLayout : public Component {
    REGISTERED(OfferSlotLayout)
public:
    static constexpr const char* kNoDisplayTag = "NO_DISPLAY";  // as the amount: it stays hidden

    // Draws only when both are given. Each call replaces the stored pair.
    void RefreshData(const Shared<Offer>& offer, const Shared<OfferImageMetadata>& entry);

private:
    void ShowContent();
    void ShowCar();
    void ShowLootCrate();
    void ShowCustomisation();
    void ShowKeys();
    void ShowFusionCredits();
    void ShowAugment();
    void ShowResource();

    // Pass null to hide all six contents.
    void ShowOnly(const Ref<Component>& content);
    void ShowPicture(const std::string& picture, SpritesPalette::Key background, const std::string& amount,
                     Currency::Type currency = Currency::Type::None);
    // An empty text hides the whole amount; None as the currency hides only its icon.
    void ShowAmount(const std::string& text, Currency::Type currency = Currency::Type::None);
    void SetBackground(const Shared<Sprite>& sprite);
    void RefreshCrateInfo();

    // At most one of the content widgets here is meant to be on at a time; the background stands
    // outside that switch.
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
    // True shows the tier as a corner sprite, false as a letter.
    bool m_lootCrateImageUseCorner = true;

    // The pair last given to RefreshData, held as shared owners; the private methods read it from
    // here instead of taking parameters.
    Shared<Offer> m_offer;
    Shared<OfferImageMetadata> m_entry;
};

}  // namespace torvex::game
