// All of the player's cars in rows of three, and what can be done with the focused one.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "game/garage/car_filters.h"
#include "game/garage/car_inventory.h"
#include "ui/garage/inventory_home.h"

namespace torvex::game {

class Amount;
class CarSelectElement;
class CarStatBarsElement;

struct InventorySelection {
    Shared<UserCar> first;   // the focused car
    Shared<UserCar> second;  // what it is to change places with
    bool isSwapping = false;
};

// A tap on a card routes CarSelected.
class InventoryCarSelectScrollRect : public VantorScrollRect {
    REGISTERED(InventoryCarSelectScrollRect)
public:
    void Init(const List<Shared<UserCar>>& cars, const InventorySelection& selection);
    void SetSelection(const InventorySelection& selection);

    const List<Shared<UserCar>>& Cars() const { return m_cars; }
    const InventorySelection& Selection() const { return m_selection; }

private:
    List<Shared<UserCar>> m_cars;
    InventorySelection m_selection;
};

class InventoryCarSelectScrollItem : public VantorScrollerItem {
    REGISTERED(InventoryCarSelectScrollItem)
public:
    void UpdateSelectedCar(const InventorySelection& selection);

protected:
    void OnIndexChanged(int index) override;

private:
    std::vector<Ref<CarSelectElement>> m_carElements;
};

// Beside a card's CarSelectElement.
class InventoryCarCell : public Component {
    REGISTERED(InventoryCarCell)
public:
    void OnClicked();
};

// Opened with the car to focus, or with a bool to keep the one of the last visit.
class InventoryCarsScreen : public GarageScreen {
    REGISTERED(InventoryCarsScreen)
public:
    void OnCreate() override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnBackButton() override;

    void OnManageSlotsClicked();
    void OnSellCarClicked();
    void LockClicked();
    void OnFuseClicked();
    void OnRemoveAllAugmentsClicked();
    void OnFilterClicked();
    void OnSortClicked();

protected:
    void OnOverlaysRefreshed() override;

private:
    Shared<UserCar> FocusCarOf(const Value& payload) const;
    Shared<UserCar> ShownCar() const;  // on the large card; none when it has left the garage
    void UpdateView(const Shared<UserCar>& focus);
    void ShowCar(const Shared<UserCar>& car);
    void UpdateCarButtons();
    bool AskToSkipFusion() const;

    void OnCarSelected(const Value& payload);
    void OnSortApplied(const Value& payload);
    void SetSort(CarSort sort);

    void SetSwapping(bool isSwapping);
    void OnCarReorderConfirmed();
    void OnCarReorderCancelled();
    void OnGarageSlotChanged();

    Ref<CarSelectElement> m_carSelectElement;
    Ref<InventoryCarSelectScrollRect> m_carSelectScrollRect;
    Ref<CarStatBarsElement> m_inventory_stat_bars;
    std::vector<Ref<Node>> m_inventory_controls;  // hidden during a swap
    Ref<VantorButton> m_manageSlotsButton, m_sellCarButton, m_removeAllAugmentsButton, m_fusion_mode_button,
        m_fusion_skip_button, m_lock_button;
    Ref<Amount> m_salePrice;
    Ref<Label> m_quantityLabel, m_fusion_mode_sub_title;
    Ref<Node> m_lock_button_lock_image, m_lock_button_unlock_image, m_filter_excludes_all_cars_text;

    Shared<CarFilters> m_carFilter = Make<CarFilters>();  // reset for each visit
    CarSort m_sort;                                       // kept between visits
    InventorySelection m_selection;
};

struct InventoryCarReorderData : Record {
    REGISTERED(InventoryCarReorderData)
public:
    std::function<void()> m_confirmCallback, m_cancelCallback;
};

// Takes the place of the screen's buttons during a swap.
class InventoryCarReorderOverlay : public VantorScreenBase {
    REGISTERED(InventoryCarReorderOverlay)
public:
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void Confirm(const Ref<Node>& source) override;
    void Cancel(const Ref<Node>& source) override;

private:
    Ref<VantorButton> m_confirmButton, m_cancelButton;
    Shared<InventoryCarReorderData> m_payloadData;
};

}  // namespace torvex::game
