// Fitting an augment, taking one from another car, and selling some.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/data/wire/user_car.h"
#include "ui/upgrade/augment_list.h"

namespace torvex {
class Control;
}

namespace torvex::game {

class Amount;
class CarSelectScrollRect;

// Whoever opens the fitting popup decides here what is listed and what a choice does. The popup
// itself knows neither the slot nor how to equip.
struct InstallAugmentPopupData : VantorPopupData {
    REGISTERED(InstallAugmentPopupData)
public:
    CarUpgradeType m_carUpgradeType = CarUpgradeType::Intake;
    std::vector<int32_t> m_rarities;  // that the slot takes; empty for all
    AugmentCallback m_equipCallback;
};

struct AugmentPopupData : VantorPopupData {
    REGISTERED(AugmentPopupData)
public:
    explicit AugmentPopupData(Shared<UpgradeAugmentsData> augment = nullptr)
        : m_augmentData(std::move(augment)) {}

    // The opener must fill this in: the transfer and sell popups read the augment's id straight
    // through it.
    Shared<UpgradeAugmentsData> m_augmentData;
};

// The player's augments that fit a slot of the selected car.
class InstallAugmentPopup : public BlurredPopupBase<InstallAugmentPopupData> {
    REGISTERED(InstallAugmentPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

private:
    Ref<InventoryAugmentsScrollRect> m_scrollRect;
};

// The upgrade screen carries the transfer out: it knows the slot.
class TransferAugmentPopup : public BlurredPopupBase<AugmentPopupData> {
    REGISTERED(TransferAugmentPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    // Sends the request for the chosen car. Without a choice it does nothing and leaves the popup
    // open.
    void Confirm(const Ref<Node>& source) override;

private:
    void RefreshCars();
    // Null clears the choice and disables the confirm button.
    void Choose(const Shared<UserCar>& car);

    Ref<AugmentCell> m_augment;
    Ref<CarSelectScrollRect> m_carSelectScrollRect;
    Ref<Control> m_confirmButton;
    // Null until a car is picked, and again after each RefreshCars.
    Shared<UserCar> m_selectedCarToStealFrom;
};

// Only copies that are on no car can be sold. Both arrow handlers just ask SetAmount for one more
// or one less and leave the limits to it.
class InventorySellAugmentsPopup : public BlurredPopupBase<AugmentPopupData> {
    REGISTERED(InventorySellAugmentsPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnAddItemToSell() { SetAmount(m_nItemsToSell + 1); }
    void OnRemoveItemToSell() { SetAmount(m_nItemsToSell - 1); }
    void OnSellItems();

private:
    std::vector<Guid> SpareCopies() const;
    void SetAmount(int32_t amount);

    Ref<AugmentCell> m_augment;
    Ref<Label> m_ownedText, m_equippedText, m_sellAmountText;
    Ref<Control> m_leftArrowButton, m_rightArrowButton, m_sellButton;
    Ref<Amount> m_cash;
    // Never negative, and at most the number of spare copies found by the last SetAmount.
    // OnSellItems checks it against the current number again.
    int32_t m_nItemsToSell = 0;
};

}  // namespace torvex::game
