// Lets the player pick the hero slot for a car. It only routes CarsSelectedForSlot, with the hero car first; no
// screen opens it at present.
#pragma once

#include "engine/uikit/screens/blurred_background.h"
#include "game/data/wire/user_car.h"

namespace torvex::game {

class CarSelectElement;

class HeroCarSlot : public Component {
    REGISTERED(HeroCarSlot)
public:
    void Show(int index, const Shared<UserCar>& placedCar);  // that car's own slot takes no tap
    void Select(bool isSelected);
    void OnClicked();

private:
    Ref<Node> m_slot;  // its look while it is empty
    Ref<Label> m_slotNumber;
    Ref<CarSelectElement> m_car;
    Colour m_selectedSlotNumberColour, m_deselectedSlotNumberColour;
    int m_index = 0;
};

struct SelectCarSlotsPopupData : VantorPopupData {
    REGISTERED(SelectCarSlotsPopupData)
public:
    explicit SelectCarSlotsPopupData(Shared<UserCar> userCar = nullptr) : m_userCar(std::move(userCar)) {}

    Shared<UserCar> m_userCar;  // to be placed
};

class SelectCarSlotsPopup : public BlurredPopupBase<SelectCarSlotsPopupData> {
    REGISTERED(SelectCarSlotsPopup)
public:
    void RefreshContent(const Value& payload) override;
    void OnSlotClicked(int index);
    void Confirm(const Ref<Node>& source) override;

private:
    Ref<CarSelectElement> m_car;
    std::vector<Ref<HeroCarSlot>> m_carSlots;
    Ref<Label> m_carMessage, m_confirmButtonLabel;
    Ref<VantorButton> m_confirmButton;
    Shared<UserCar> m_selectedUserCar;
};

}  // namespace torvex::game
