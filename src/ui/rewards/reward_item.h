// The card that draws any reward. Templates: RewardItem, which takes any size from 120 x 150, and RewardItemLarge.
#pragma once

#include "engine/uikit/image.h"
#include "engine/uikit/label.h"
#include "engine/uikit/screens/names.h"
#include "game/data/reward_item_data.h"

namespace torvex::game {

class AugmentItem;
class CarSelectElement;
class CustomisationItem;
class FusionCreditsElement;
class NumberTicker;
class ResourceItem;
struct CarData;
struct CustomisationItemInfo;

// The model of a car reward, whose id is that of an owned car or of a model. None for other rewards.
Shared<CarData> CarOf(const RewardItemData& reward);
// From 1: a car's tier, or the rarity of a resource or augment in the tables. -1 for anything else.
int32_t TierOf(const RewardItemData& reward);
std::string DisplayNameOf(
    const RewardItemData& reward);  // "3 Gold keys", "Ampersand"; none for an unknown item
SoundClipNames RevealSoundOf(const Shared<RewardItemData>& reward);  // a car's says its tier

class RewardItem : public Component {
    REGISTERED(RewardItem)
public:
    struct Options {
        // With a range, the pile of cash is as high as the amount is within it.
        int32_t lowestCashPrize = -1, highestCashPrize = -1;
        bool hideReward = false;  // a car stays a secret
    };
    void RefreshData(const Shared<RewardItemData>& reward, const Options& options);
    void RefreshData(const Shared<RewardItemData>& reward) {
        RefreshData(reward, {});
    }  // none hides the card

    // The amount of money or experience, from 0, after so many seconds.
    void CountUp(float wait);
    void FinishCounting();

    const Shared<RewardItemData>& RewardData() const { return m_rewardData; }
    const Colour& RewardColour() const { return m_colour; }
    static const char* CashImageName(int32_t value, int32_t lowest, int32_t highest);

private:
    void Clear();
    void RefreshCarData(bool hideReward);
    void RefreshCurrencyData(const Options& options);
    void RefreshResourceData();
    void RefreshAugmentData();
    void RefreshFusionCreditsData();
    void RefreshCustomisationData();
    void ShowCustomisation(const CustomisationItemInfo& item);
    void SetCustomizationPreview(const CustomisationItemInfo& item);
    void ShowAmount(bool isCount, const Shared<Sprite>& icon = nullptr);
    void ShowItemName(const std::string& name);
    void Paint(const Colour& colour, const Shared<Sprite>& background);
    void PaintForTier(int32_t tier);

    Ref<Node> m_panel, m_highlightPanel, m_itemPanel, m_hiddenRewardPanel;
    Ref<Image> m_hiddenRewardImage;
    std::string m_hiddenRewardCarImageName;
    Ref<Image> m_highlightImage, m_spotlightImage, m_backgroundImage;
    Ref<Label> m_rewardTypeText;
    bool m_rewardTypeUpperCase = true;
    Ref<CarSelectElement> m_carItemPanel;
    Ref<Node> m_itemAmountPanel;
    Ref<Image> m_itemAmountIcon;
    Ref<Label> m_itemAmountText;
    Ref<NumberTicker> m_itemAmountTicker;

    // One of these is in use.
    Ref<Image> m_singleImageLayout;
    Ref<ResourceItem> m_resourceImageLayout;
    Ref<AugmentItem> m_augmentImageLayout;
    Ref<CustomisationItem> m_customisationImageLayout;
    Ref<FusionCreditsElement> m_fusionCreditsLayout;
    bool m_augmentShowOnlyTierName = false;
    bool m_customisationUseCarPanel = false;  // shows a photograph of the car that wears it

    Shared<RewardItemData> m_rewardData;
    Colour m_colour = Colour::kWhite;
};

}  // namespace torvex::game
