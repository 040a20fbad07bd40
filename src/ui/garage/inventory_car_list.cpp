#include "ui/garage/inventory_car_list.h"

#include "game/garage/car_inventory.h"
#include "game/garage/user_car_manager.h"
#include "ui/cars/car_card.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(InventoryCarSelectScrollRect, VantorScrollRect) {}
DESCRIBE(InventoryCarSelectScrollItem, VantorScrollerItem) { FIELDS(m_carElements); }
DESCRIBE(InventoryCarCell, Component) { OPERATIONS(OnClicked); }

bool IsSameCar(const Shared<UserCar>& a, const Shared<UserCar>& b) {
    return a && b && a->userCarId == b->userCarId;
}

bool IsHeroCar(const Shared<UserCar>& car) {
    return car && Game::UserCarManager()->IsHeroCar(car->userCarId);
}

void InventoryCarSelectScrollRect::Init(const List<Shared<UserCar>>& cars,
                                        const InventorySelection& selection) {
    m_cars = cars;
    m_selection = selection;
    SetItemCount((cars.Count() + kCarsPerInventoryRow - 1) / kCarsPerInventoryRow);
    RefreshContent();
}

void InventoryCarSelectScrollRect::SetSelection(const InventorySelection& selection) {
    m_selection = selection;
    for (const Ref<VantorScrollerItem>& item : Items())
        item.As<InventoryCarSelectScrollItem>()->UpdateSelectedCar(selection);
}

void InventoryCarSelectScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<InventoryCarSelectScrollRect>(Inactive::Too);
    if (!list || index < 0) return;

    int place = index * kCarsPerInventoryRow;
    for (const Ref<CarSelectElement>& card : m_carElements) {
        const bool hasCar = place < list->Cars().Count();
        SetActive(card, hasCar);
        if (hasCar) card->RefreshData(list->Cars()[place++]);
    }
    UpdateSelectedCar(list->Selection());
}

// One of the two cars of a swap must be a hero car.
void InventoryCarSelectScrollItem::UpdateSelectedCar(const InventorySelection& selection) {
    const auto& [first, second, isSwapping] = selection;
    for (const Ref<CarSelectElement>& card : m_carElements) {
        const Shared<UserCar>& car = card->UserCar();
        card->Select(IsSameCar(car, first));
        card->SelectLock(isSwapping && IsSameCar(car, first));
        card->Highlight(isSwapping && IsSameCar(car, second));
        card->Interactable(!isSwapping || IsSameCar(car, first) || IsHeroCar(first) || IsHeroCar(car));
    }
}

void InventoryCarCell::OnClicked() {
    const Ref<CarSelectElement> card = Find<CarSelectElement>();
    if (!card->IsSelectLocked()) EventRouter::Route(GameUIEventCode::CarSelected, card->UserCar());
}

}  // namespace torvex::game
