#include "ui/garage/inventory_cars.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/garage/user_augments_manager.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/cars/car_card.h"
#include "ui/cars/car_stat_bars.h"
#include "ui/garage/list_popups.h"
#include "ui/kit/elements.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"
#include "ui/shop/showroom.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

bool IsUserCar(const Value& payload, const char* handler) {
    if (payload.If<Shared<UserCar>>().value_or(nullptr)) return true;
    if (payload.Is<Shared<CarData>>())
        Debug::Log(
            Format("InventoryCarsScreen:{0} does not currently support a CarData parameter!", handler));
    else
        Debug::LogError("InventoryCarsScreen:{0} expected to receive a UserCar or CarData!", handler);
    return false;
}

// Only races give it, each once. A fused car has no race of its own: that of its family in the showroom counts.
bool IsWonOnce(const CarData& car) {
    return std::ranges::any_of(CarDatabase::All(), [&](const Shared<CarData>& shown) {
        return shown->FamilyName == car.FamilyName && shown->VisibleInStore &&
               shown->Availability == UnpurchasableShopItemAvailability::Events && RaceWithPrize(*shown);
    });
}

}  // namespace

std::string WarningOfLoss(const CarData& car) {
    return IsWonOnce(car) ? "\n" + Localise(Parse<Key>("CAR_INFO_SELL_WON_ONCE")) : "";
}

DESCRIBE(InventoryCarsScreen, GarageScreen) {
    FIELDS(m_carSelectElement, m_carSelectScrollRect, m_inventory_stat_bars, m_inventory_controls,
           m_manageSlotsButton, m_sellCarButton, m_removeAllAugmentsButton, m_fusion_mode_button);
    FIELDS(m_fusion_skip_button, m_lock_button, m_salePrice, m_quantityLabel, m_fusion_mode_sub_title,
           m_lock_button_lock_image, m_lock_button_unlock_image, m_filter_excludes_all_cars_text);
    OPERATIONS(OnManageSlotsClicked, OnSellCarClicked, LockClicked, OnFuseClicked, OnRemoveAllAugmentsClicked,
               OnFilterClicked, OnSortClicked);
}

// ---------------------------------------------------------------- opening and leaving

void InventoryCarsScreen::OnCreate() {
    GarageScreen::OnCreate();
    m_carFilter->Register(Make<TierCarFilter>())
        .Register(Make<CarClassCarFilter>())
        .Register(Make<ManufacturerCarFilter>())
        .Register(Make<UnlockedLockedCarFilter>())
        .Register(Make<UniquenessCarFilter>());
}

void InventoryCarsScreen::RefreshContent(const Value& payload) {
    GarageScreen::RefreshContent(payload);
    ScreenImages::Get()->SetCachedEntriesMarkerStartDateTime();
    m_carFilter->Reset();
    SetSwapping(false);
    UpdateView(FocusCarOf(payload));
}

Shared<UserCar> InventoryCarsScreen::FocusCarOf(const Value& payload) const {
    if (const Shared<UserCar> car = CarOfPayload(payload)) return car;
    if (payload.Is<bool>()) return ShownCar();
    if (payload.Is<List<Value>>()) return nullptr;

    const UserCarManager::Cars& cars = Game::UserCarManager()->UserCars();
    return IsInCarInventoryTutorial() && !cars.IsEmpty() ? cars[cars.Count() - 1] : nullptr;
}

void InventoryCarsScreen::OnWillTransitionIn() {
    GarageScreen::OnWillTransitionIn();
    m_carFilter->Subscribe();
    SubscribeTo(GameUIEventCode::CarSelected, &InventoryCarsScreen::OnCarSelected);
    SubscribeTo(GameUIEventCode::CarSell, [this](const Value& payload) {
        if (IsUserCar(payload, "OnCarSell")) UpdateView(nullptr);
    });
    SubscribeTo(GameUIEventCode::SortApplied, &InventoryCarsScreen::OnSortApplied);
    SubscribeTo(GameUIEventCode::ResetSort, [this] {
        if (m_sort.key != CarSortValueType::None && m_sort.direction != CarSortSelectionType::None)
            SetSort({});
    });
    for (const GameUIEventCode event : {GameUIEventCode::FilterApplied, GameUIEventCode::ResetFilter})
        SubscribeTo(event, [this] { UpdateView(nullptr); });

    SubscribeTo(GameEventCode::UserCar_CarSold, [this] {
        PlaySound(SoundClipNames::SellCarOrAugment);
        UpdateView(nullptr);
    });
    SubscribeTo(GameEventCode::UserCar_GarageSlotChanged, [this] { OnGarageSlotChanged(); });
    for (const GameEventCode event :
         {GameEventCode::UserCar_CarLocked, GameEventCode::UserCar_CarFusionSkipped})
        SubscribeTo(event, [this] { UpdateView(ShownCar()); });
    SubscribeTo(GameEventCode::UserAugment_AugmentUnequipped, [this] {
        ShowCar(ShownCar());
        m_carSelectScrollRect->RefreshContent();
    });
    SubscribeTo(GameEventCode::UserCar_CarUpgradeFinished, [this] { ShowCar(ShownCar()); });
    // A fusion may run out, or an upgrade end, under a popup.
    SubscribeTo(VantorUIEventCode::PopupHasTransitionedOut, [this] { UpdateCarButtons(); });
}

void InventoryCarsScreen::OnOverlaysRefreshed() {
    ShowCarInventoryTutorial(kLesson, 0, Key::FTUE_CAR_INVENTORY_DIALOGUE_2);
}

// Nobody tells when a fusion runs out.
void InventoryCarsScreen::OnUpdate() {
    const Shared<UserCar> car = IsOpen() ? ShownCar() : nullptr;
    const bool isFusing = car && car->isWaitingForFusionTimer(Game::ServerUtcDateTime());
    if (car && !isFusing && m_fusion_skip_button->GetNode()->IsActive()) ShowCar(car);
}

void InventoryCarsScreen::OnWillTransitionOut() {
    GarageScreen::OnWillTransitionOut();
    m_carFilter->Unsubscribe();
}

void InventoryCarsScreen::OnBackButton() {
    if (!IsInCarInventoryTutorial()) return GarageScreen::OnBackButton();
    Game::FTUEManager()->CompleteFTUEStep(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction,
                                          nullptr, true);
    Navigation::CloseOverlay(kLesson);
    Navigation::GoToScreen(ScreenNames::CarScreen);
}

// ---------------------------------------------------------------- the view

// The garage replaces a record when it changes.
Shared<UserCar> InventoryCarsScreen::Latest(const Shared<UserCar>& car) {
    return car ? Game::UserCarManager()->GetUserCar(car->userCarId) : nullptr;
}

Shared<UserCar> InventoryCarsScreen::ShownCar() const { return Latest(m_carSelectElement->UserCar()); }

void InventoryCarsScreen::UpdateView(const Shared<UserCar>& focus) {
    const Ref<UserCarManager> garage = Game::UserCarManager();
    const UserCarManager::Cars cars = ListInventoryCars(*m_carFilter, m_sort);
    const int place = FindFocusedCar(cars, focus, garage->SelectedUserCar());
    const Shared<UserCar> focused = place == -1 ? nullptr : cars[place];
    const bool staysInPlace = IsOpen() && IsSameCar(focused, m_selection.first) &&
                              cars.Count() == m_carSelectScrollRect->Cars().Count() && focus;
    m_selection.first = focused;

    SetText(m_quantityLabel, LocaliseFormat(Key::INVENTORY_CARS_STATS, garage->NumUserCars(), cars.Count()));
    SetActive(m_filter_excludes_all_cars_text, cars.IsEmpty());
    ShowCar(focused);
    m_carSelectScrollRect->Init(cars, m_selection);

    const int row = place / kCarsPerInventoryRow;
    if (!staysInPlace && !m_carSelectScrollRect->IsShort())
        m_carSelectScrollRect->Snap(static_cast<float>(row));
}

void InventoryCarsScreen::ShowCar(const Shared<UserCar>& car) {
    m_carSelectElement->RefreshData(car);
    if (car)
        m_inventory_stat_bars->UpdateBars(car);
    else
        m_inventory_stat_bars->Clear();
    UpdateCarButtons();
}

void InventoryCarsScreen::UpdateCarButtons() {
    const Shared<UserCar> car = ShownCar();
    const Shared<CarData> data = car ? CarDatabase::GetByGUID(car->carId) : nullptr;
    const bool ownsAnother = Game::UserCarManager()->NumUserCars() > 1;
    SetInteractable(m_manageSlotsButton, ownsAnother);
    SetInteractable(m_sellCarButton, data && ownsAnother && data->Sellable);
    m_salePrice->Show(Currency::Type::Cash, SaleValueOf(car));

    const bool isWaiting = car && car->isWaitingForFusionTimer(Game::ServerUtcDateTime());
    const bool hasNextCar = data && data->FuseNextCarId.IsValid();
    const bool canFuse = hasNextCar && !car->anyUpgradeTimerActive();
    SetActive(m_fusion_mode_button, !isWaiting);
    SetActive(m_fusion_skip_button, isWaiting);
    SetInteractable(m_fusion_mode_button, canFuse);
    SetText(m_fusion_mode_sub_title,
            Localise(isWaiting    ? Key::FUSING
                     : canFuse    ? Key::CAR_UPGRADE_FUSE_TO_INCREASE_STAR_RATING
                     : hasNextCar ? Key::CAR_UPGRADE_FINISH_INSTALLING_UPGRADES_TO_FUSE
                                  : Key::CAR_UPGRADE_FUSE_MAX_STAR_RATING));

    const bool isLocked = car && car->fusionLocked;
    SetInteractable(m_lock_button, car != nullptr);
    SetActive(m_lock_button_lock_image, !isLocked);
    SetActive(m_lock_button_unlock_image, isLocked);
    SetInteractable(m_removeAllAugmentsButton,
                    car && Game::UserAugmentsManager()->GetNumEquippedAugments(car->userCarId) > 0);
}

void InventoryCarsScreen::OnCarSelected(const Value& payload) {
    if (!IsUserCar(payload, "OnCarSelected")) return;
    const Shared<UserCar> car = Latest(*payload.If<Shared<UserCar>>());
    (m_selection.isSwapping ? m_selection.second : m_selection.first) = car;
    m_carSelectScrollRect->SetSelection(m_selection);
    ShowCar(car);
}

// ---------------------------------------------------------------- filter and sort

void InventoryCarsScreen::OnFilterClicked() {
    Navigation::OpenPopup(PopupNames::CarFilterPopup, Make<CarFilterPopupData>(m_carFilter));
}

void InventoryCarsScreen::OnSortClicked() {
    Navigation::OpenPopup(PopupNames::CarSortPopup, Make<CarSortPopupData>(m_sort));
}

void InventoryCarsScreen::OnSortApplied(const Value& payload) {
    const List<Value> parts = payload.If<List<Value>>().value_or(nullptr);
    if (parts.Count() != 2 || !parts[0].Is<CarSortValueType>() || !parts[1].Is<CarSortSelectionType>())
        return Debug::LogError(
            "InventoryCarsScreen:OnSortApplied expected to receive a object[] containing a CarSortValueType "
            "and a "
            "CarSortSelectionType.");
    SetSort({*parts[0].If<CarSortValueType>(), *parts[1].If<CarSortSelectionType>()});
}

void InventoryCarsScreen::SetSort(CarSort sort) {
    if (std::exchange(m_sort, sort) != sort) UpdateView(nullptr);
}

// ---------------------------------------------------------------- actions on the shown car

void InventoryCarsScreen::OnSellCarClicked() {
    const Shared<UserCar> car = ShownCar();
    const Shared<CarData> data = m_carSelectElement->CarData();
    if (!car || !data || AskToSkipFusion(car)) return;
    if (!Game::UserCarManager()->CanSellUserCarInTier(data->CarClass, data->Tier))
        return ShowMessage(Key::CANNOT_SELL_ONLY_CAR_IN_TIER);

    const auto question = Make<ConfirmationPopupData>(
        Key::BUTTON_CONFIRM,
        LocaliseFormat(Key::CAR_INFO_SELL_MESSAGE, data->DisplayName) + WarningOfLoss(*data),
        [car] { Game::UserCarManager()->SellCar(car); });
    question->m_confirmButtonLabel = Key::BUTTON_YES;
    question->m_cancelButtonLabel = Key::BUTTON_NO;
    question->m_carImagePath = data->ImageName + "_Panel";
    question->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, question);
}

void InventoryCarsScreen::LockClicked() {
    const Shared<UserCar> car = ShownCar();
    if (car && !AskToSkipFusion(car)) Game::UserCarManager()->LockCar(car, !car->fusionLocked);
}

void InventoryCarsScreen::OnFuseClicked() {
    if (!ShownCar() || AskToSkipFusion(ShownCar())) return;
    UpdateCarButtons();  // the skip button may have outlived its fusion, and that may have been the last one
    if (m_fusion_mode_button->IsInteractable()) Navigation::GoToScreen(ScreenNames::FusionScreen, ShownCar());
}

void InventoryCarsScreen::OnRemoveAllAugmentsClicked() {
    const Shared<UserCar> car = ShownCar();
    const Shared<CarData> data = m_carSelectElement->CarData();
    if (!car || !data) return;

    AskToConfirm(
        Key::REMOVE_ALL_AUGMENTS, LocaliseFormat(Key::REMOVE_ALL_AUGMENTS_DESCRIPTION, data->DisplayName),
        [car] { Game::UserAugmentsManager()->UnequipAllAugments(car->userCarId); }, Key::BUTTON_REMOVE);
}

}  // namespace torvex::game
