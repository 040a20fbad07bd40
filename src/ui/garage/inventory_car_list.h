// The inventory's rows of cars, and which of them are marked.
#pragma once

#include "engine/uikit/lists/scroll_rect.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

class CarSelectElement;

struct InventorySelection {
    Shared<UserCar> first;   // the focused car
    Shared<UserCar> second;  // what it is to change places with
    bool isSwapping = false;
};

bool IsSameCar(const Shared<UserCar>& a, const Shared<UserCar>& b);  // false for none
bool IsHeroCar(const Shared<UserCar>& car);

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

}  // namespace torvex::game
