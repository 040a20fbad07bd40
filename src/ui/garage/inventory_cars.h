// All of the player's cars in rows of three, and what can be done with the focused one.
#pragma once

#include "game/garage/car_filters.h"
#include "game/garage/car_inventory.h"
#include "ui/garage/inventory_car_list.h"
#include "ui/garage/inventory_home.h"

namespace torvex::game {

class Amount;
class CarStatBarsElement;

// Opened with the car to focus, or with a bool to keep the one of the last visit.
class InventoryCarsScreen : public GarageScreen {
    REGISTERED(InventoryCarsScreen)
public:
    void OnCreate() override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;
    void OnWillTransitionOut() override;
    void OnUpdate() override;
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
    static constexpr OverlayNames kLesson = OverlayNames::FTUEInventoryCarsScreenOverlay;

    static Shared<UserCar> Latest(const Shared<UserCar>& car);  // none when it has left the garage
    Shared<UserCar> FocusCarOf(const Value& payload) const;
    Shared<UserCar> ShownCar() const;  // on the large card
    void UpdateView(const Shared<UserCar>& focus);
    void ShowCar(const Shared<UserCar>& car);
    void UpdateCarButtons();

    void OnCarSelected(const Value& payload);
    void OnSortApplied(const Value& payload);
    void SetSort(CarSort sort);

    // ---- two cars change places (inventory_car_swap.cpp)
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

// A further line of the question whether he gives it up; empty for cars that come again.
std::string WarningOfLoss(const CarData& car);

}  // namespace torvex::game
