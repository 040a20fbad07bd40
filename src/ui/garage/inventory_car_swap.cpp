#include "ui/garage/inventory_car_swap.h"

#include "game/garage/user_car_manager.h"
#include "ui/garage/inventory_cars.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(InventoryCarReorderData, Record) {}
DESCRIBE(InventoryCarReorderOverlay, VantorScreenBase) { FIELDS(m_confirmButton, m_cancelButton); }

void InventoryCarsScreen::SetSwapping(bool isSwapping) {
    m_selection.isSwapping = isSwapping;
    m_selection.second = nullptr;
    m_carSelectScrollRect->SetSelection(m_selection);
    for (const Ref<Node>& controls : m_inventory_controls) SetActive(controls, !isSwapping);
}

void InventoryCarsScreen::OnManageSlotsClicked() {
    if (!m_selection.first) return;
    SetSwapping(true);
    if (!IsHeroCar(m_selection.first) && !m_carSelectScrollRect->IsShort())
        m_carSelectScrollRect->Snap(0);  // only the hero cars can be chosen

    const auto data = Make<InventoryCarReorderData>();
    const Ref<InventoryCarsScreen> screen = this;
    data->m_confirmCallback = [screen] {
        if (screen) screen->OnCarReorderConfirmed();
    };
    data->m_cancelCallback = [screen] {
        if (screen) screen->OnCarReorderCancelled();
    };
    Navigation::OpenOverlay(OverlayNames::InventoryCarReorderOverlay, data);
    if (IsInCarInventoryTutorial()) Navigation::CloseOverlay(kLesson);
}

void InventoryCarsScreen::OnCarReorderConfirmed() {
    const auto& [first, second, isSwapping] = m_selection;
    if (!first || !second || IsSameCar(first, second)) return SetSwapping(false);
    Game::UserCarManager()->ChangeGarageSlot(first->userCarId, second->userCarId);
}

void InventoryCarsScreen::OnCarReorderCancelled() {
    SetSwapping(false);
    UpdateView(Latest(m_selection.first));
}

void InventoryCarsScreen::OnGarageSlotChanged() {
    PlaySound(SoundClipNames::SwapOrAddCarToGarage);
    const bool takesSecond = !IsHeroCar(m_selection.first) && IsHeroCar(m_selection.second);
    const Shared<UserCar> car = Latest(takesSecond ? m_selection.second : m_selection.first);
    SetSwapping(false);
    m_selection.first = nullptr;  // the car has moved, so the list follows it
    if (car) Game::UserCarManager()->SetSelectedUserCar(car);
    UpdateView(car);
    ShowCarInventoryTutorial(kLesson, 1, LocalisationKeys::FTUE_CAR_INVENTORY_DIALOGUE_3);
}

void InventoryCarReorderOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    SetInteractable(m_confirmButton, false);
    SetInteractable(m_cancelButton, !IsInCarInventoryTutorial());
    if (const auto data = payload.If<Shared<InventoryCarReorderData>>()) m_payloadData = *data;
}

void InventoryCarReorderOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::CarSelected, [this](const Value& payload) {
        if (payload.Is<Shared<UserCar>>()) SetInteractable(m_confirmButton, true);
    });
}

void InventoryCarReorderOverlay::Confirm(const Ref<Node>&) {
    if (m_payloadData) m_payloadData->m_confirmCallback();
    Navigation::CloseOverlay(OverlayName());
}

void InventoryCarReorderOverlay::Cancel(const Ref<Node>&) {
    if (m_payloadData) m_payloadData->m_cancelCallback();
    Navigation::CloseOverlay(OverlayName());
}

namespace {

const ScreenSample kSwap(
    {.name = OverlayNames::InventoryCarReorderOverlay, .over = ScreenNames::InventoryCarsScreen, .open = [] {
         ScreenManager::Get()->FindInChildren<InventoryCarsScreen>()->OnManageSlotsClicked();
     }});

}  // namespace

}  // namespace torvex::game
