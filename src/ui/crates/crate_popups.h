// A crate before it is opened, the list of all that it can hold, and the reveal of what it held.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/popups/rewards_popup_data.h"

namespace torvex::game {

// Declares three popups that share two kinds of data: the info and contents popups both take a
// crate with an optional pity car, while the reveal takes rewards and refunds. The info popup
// starts the purchase and receives its result, and the reveal ends the sequence by closing itself
// and the info popup.
class Amount;
class FrameColour;
class LootBoxInfoButtonElement;
class LootCrateIcon;
class LootCrateInfoDropRateContainer;
class ShopLootKeyItem;
class LootCrateContentsScrollRect;
class LootCrateInfoScrollRect;
class RewardsPanel;

struct LootCratePopupData : VantorPopupData {
    REGISTERED(LootCratePopupData)
public:
    LootCratePopupData() = default;
    // The pity car may be left out, as it is for a crate opened without an offer.
    explicit LootCratePopupData(Shared<LootCrateData> crate, const Guid& pityCar = {})
        : m_lootCrate(std::move(crate)), m_pityCarGUID(pityCar) {}

    Shared<LootCrateData> m_lootCrate;
    Guid m_pityCarGUID;  // the car that an offer guarantees; all zero for none
};

// It stays open under the reveal, which closes it.
class LootCrateInfoPopup : public BlurredPopupBase<LootCratePopupData> {
    REGISTERED(LootCrateInfoPopup)
public:
    using Data = LootCratePopupData;

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    // Bound by name through OPERATIONS in the source file, so a rename must be made there too.
    void OnBuyButtonClicked();

private:
    void UpdateKeys();
    // Listens from the transition in, as the answer to a purchase arrives as an event.
    void OnReceivedPrizes(const Value& payload);

    Ref<FrameColour> m_frameColour;
    Ref<Image> m_backgroundImage, m_crateImage, m_carImage;
    Ref<Node> m_cashAndGold;
    Ref<LootCrateIcon> m_crateIcon;
    Ref<Label> m_description;
    Ref<LootCrateInfoDropRateContainer> m_dropRateContainer;
    Ref<LootBoxInfoButtonElement> m_infoButton;
    Ref<ShopLootKeyItem> m_lootKeyItem;
    Ref<Amount> m_price;
    Ref<LootCrateInfoScrollRect> m_odds;
    // Taken from the popup data at each refresh; null until a valid crate has come.
    Shared<LootCrateData> m_crate;
};

class LootCrateContentsPopup : public BlurredPopupBase<LootCratePopupData> {
    REGISTERED(LootCrateContentsPopup)
public:
    using Data = LootCratePopupData;

    void RefreshContent(const Value& payload) override;

private:
    Ref<FrameColour> m_frameColour;
    Ref<LootCrateContentsScrollRect> m_lootCrateContentsScrollRect;
};

class LootCrateRewardPopup : public VantorPopupBase<LootCrateRewardPopupData> {
    REGISTERED(LootCrateRewardPopup)
public:
    using Data = LootCrateRewardPopupData;

    // False both without data and with an empty list, so callers needn't test m_popupData first.
    bool HasRewards() const { return m_popupData && !m_popupData->m_rewards.IsEmpty(); }

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnHasTransitionedIn() override;
    void OnBackButton() override;

private:
    // The common way out, reached after the animation or at once when there are no rewards.
    void ShowRefundsOrClose();

    Ref<RewardsPanel> m_rewardsPanel;
    Ref<Image> m_crateImage, m_openCrateImage;
};

}  // namespace torvex::game
