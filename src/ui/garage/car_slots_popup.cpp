/*
 * Pairs a car with a hero slot chosen by tap and announces the pair as an event, without changing
 * the garage itself. RefreshContent fills the slots and clears the choice; a tapped slot passes
 * its index up to the popup, which remembers the car at that index, marks the slot and enables the
 * confirm button. Slots and garage cars are matched by index, so the code relies on hero cars
 * coming first in the user's list.
 */
#include "ui/garage/car_slots_popup.h"

#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "ui/cars/car_card.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(HeroCarSlot, Component) {
    FIELDS(m_slot, m_slotNumber, m_car, m_selectedSlotNumberColour, m_deselectedSlotNumberColour);
    OPERATIONS(OnClicked);
}
DESCRIBE(SelectCarSlotsPopupData, VantorPopupData) {}
DESCRIBE(SelectCarSlotsPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_car, m_carSlots, m_carMessage, m_confirmButton, m_confirmButtonLabel);
}

void HeroCarSlot::Show(int index, const Shared<UserCar>& placedCar) {
    const Ref<UserCarManager> garage = Game::UserCarManager();
    // An index at or past the number of hero cars yields no car, and the slot then shows its empty
    // look. With 3 hero cars, index 2 shows the third and index 3 is empty.
    const Shared<UserCar> car = index < garage->NumHeroCars() ? garage->UserCars()[index] : nullptr;
    m_index = index;
    SetText(m_slotNumber, std::to_string(index + 1));
    SetActive(m_slot, !car);
    SetActive(m_car, car != nullptr);
    if (car) {
        m_car->RefreshData(car);
        // The ids are compared, not the pointers, so a different object for the same car still
        // counts as that car.
        m_car->Interactable(car->userCarId != placedCar->userCarId);
    }
    Select(false);
}

void HeroCarSlot::Select(bool isSelected) {
    m_car->Select(isSelected);
    SetTint(m_slotNumber, isSelected ? m_selectedSlotNumberColour : m_deselectedSlotNumberColour);
}

void HeroCarSlot::OnClicked() { FindInParents<SelectCarSlotsPopup>()->OnSlotClicked(m_index); }

void SelectCarSlotsPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    const Shared<UserCar> car = m_popupData ? m_popupData->m_userCar : nullptr;
    if (!car) return;
    for (int i = 0; i < std::ssize(m_carSlots); ++i) m_carSlots[i]->Show(i, car);
    m_car->RefreshData(car);

    using Key = LocalisationKeys;
    // A hero car trades places with the chosen one, while a car from outside the slots replaces
    // it. The message and the button text follow the same test.
    const bool isHero = Game::UserCarManager()->IsHeroCar(car->userCarId);
    SetText(m_carMessage, LocaliseFormat(isHero ? Key::SELECT_CAR_SLOTS_POPUP_SWAP_MESSAGE
                                                : Key::SELECT_CAR_SLOTS_POPUP_REPLACE_MESSAGE,
                                         m_car->CarData() ? m_car->CarData()->DisplayName : ""));
    SetText(m_confirmButtonLabel, Localise(isHero ? Key::BUTTON_SWAP : Key::BUTTON_REPLACE));
    SetInteractable(m_confirmButton, false);
    m_selectedUserCar = nullptr;
}

void SelectCarSlotsPopup::OnSlotClicked(int index) {
    m_selectedUserCar = Game::UserCarManager()->UserCars()[index];
    // Running over the whole row also clears the mark on the slot that was chosen before.
    for (int i = 0; i < std::ssize(m_carSlots); ++i) m_carSlots[i]->Select(i == index);
    SetInteractable(m_confirmButton, true);
}

void SelectCarSlotsPopup::Confirm(const Ref<Node>&) {
    if (!m_selectedUserCar) return;
    const Shared<UserCar> placed = m_car->UserCar();
    // Listeners can rely on the order. A placed car that is already a hero goes first; otherwise
    // the car from the chosen slot does.
    EventRouter::Route(GameUIEventCode::CarsSelectedForSlot,
                       Game::UserCarManager()->IsHeroCar(placed->userCarId)
                           ? List<Value>{placed, m_selectedUserCar}
                           : List<Value>{m_selectedUserCar, placed});
    Close();
}

namespace {

const ScreenSample kSample({.name = PopupNames::SelectCarSlotsPopup, .data = [] {
                                const UserCarManager::Cars& cars = Game::UserCarManager()->UserCars();
                                // The last car is the one least likely to be in a hero slot. An
                                // empty garage gives null, on which RefreshContent stops early.
                                return Make<SelectCarSlotsPopupData>(cars.IsEmpty() ? nullptr
                                                                                    : cars[cars.Count() - 1]);
                            }});

}  // namespace

}  // namespace torvex::game
