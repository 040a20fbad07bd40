#include "ui/garage/fusion_screen.h"

#include "core/events/game_event_codes.h"
#include "game/base/game.h"
#include "game/data/cars/manufacturer_database.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/confirmation_popup_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/cars/car_card.h"
#include "ui/garage/fusion_popups.h"
#include "ui/garage/inventory_cars.h"
#include "ui/garage/list_popups.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

constexpr float kExcessFactor = 1.5f;  // of the required points; from here on the player is warned

}  // namespace

DESCRIBE(CarFusionInfoElement, Component) {
    FIELDS(m_carSelectElement, m_fusedCarSelectElement, m_currentCarPP, m_currentCarMaxPP, m_fusedCarPP,
           m_fusedCarMaxPP, m_fusionPointsBar, m_fusionPointsText, m_excessFusionPointsText,
           m_fusingStarColor);
}
DESCRIBE(FusionCarSelectScrollRect, VantorScrollRect) { FIELDS(m_noCarAvailableText); }
DESCRIBE(FusionCarSelectScrollItem, VantorScrollerItem) {
    FIELDS(m_carElement, m_fullBarLock, m_lastCarLock);
    OPERATIONS(OnClicked);
}
DESCRIBE(FusionScreen, GarageScreen) {
    FIELDS(m_scrollRect, m_fusionInfoElement, m_fuseButton, m_carFusionCreditsText, m_userFusionCreditsText,
           m_carFusionCreditsIcon, m_userFusionCreditsIcon, m_noCarText);
    OPERATIONS(OnFuseClicked, OnFilterClicked, OnHelpClicked);
}

// ---------------------------------------------------------------- the preview

void ShowFusionCreditIcon(const Ref<Image>& icon, Manufacturer maker) {
    if (const Shared<ManufacturerData> data = ManufacturerDatabase::GetByManufacturerId(maker))
        LoadPicture(icon, data->FusionCreditImage(), ScreenImageFlags::Car);
}

void CarFusionInfoElement::ShowCars(const Shared<UserCar>& car) {
    m_carSelectElement->RefreshData(car);
    const Shared<CarData> data = m_carSelectElement->CarData();
    const Shared<CarData> fused =
        data && data->FuseNextCarId.IsValid() ? CarDatabase::GetByGUID(data->FuseNextCarId) : nullptr;
    m_fusedCarSelectElement->RefreshData(fused);
    if (!fused) return;

    m_fusedCarSelectElement->Stars()->TintStar(fused->Stars - 1, m_fusingStarColor);
    SetText(m_currentCarPP, FormatAmount(CarDataUtils::CalculatePP(car)));
    SetText(m_currentCarMaxPP, "/ " + FormatAmount(CarDataUtils::CalculateMaxPP(data)));
    SetText(m_fusedCarPP, FormatAmount(CarDataUtils::CalculatePPWithTransferredUpgrades(fused, car)));
    SetText(m_fusedCarMaxPP, "/ " + FormatAmount(CarDataUtils::CalculateMaxPP(fused)));
}

void CarFusionInfoElement::UpdateInfo(const CarData& car, int32_t fusionPoints, bool instant) {
    const int32_t required = car.FusionPointsRequiredToFuse;
    const float fill =
        required < 1 ? 0 : std::min(static_cast<float>(fusionPoints) / static_cast<float>(required), 1.0f);
    if (instant)
        m_fusionPointsBar->SetValue(fill);
    else
        m_fusionPointsBar->AnimateTo(fill);
    SetText(m_fusionPointsText, FormatAmount(fusionPoints) + " / " + FormatAmount(required));

    SetActive(m_excessFusionPointsText,
              static_cast<float>(fusionPoints) >= kExcessFactor * static_cast<float>(required));
    SetText(m_excessFusionPointsText,
            LocaliseFormat(Key::FUSION_EXCESS_POINTS, FormatAmount(fusionPoints - required)));
}

// ---------------------------------------------------------------- the picker

void FusionCarSelectScrollRect::SetFusionCarData(const Shared<CarData>& target) {
    m_fusionCarData = target;
    m_selectedCars = List<Shared<UserCar>>::New();
    m_fusionPoints = 0;
}

void FusionCarSelectScrollRect::Init(const List<Shared<UserCar>>& candidates) {
    m_userCarList = candidates;
    SetItemCount(candidates.Count());
    RefreshContent();
    if (!IsShort()) ResetPosition();
    SetActive(m_noCarAvailableText, candidates.IsEmpty());
}

Shared<UserCar> FusionCarSelectScrollRect::GetUserCar(int index) const {
    return index >= 0 && index < m_userCarList.Count() ? m_userCarList[index] : nullptr;
}

bool FusionCarSelectScrollRect::IsSelected(const UserCar& car) const {
    return std::ranges::count(m_selectedCars, car.userCarId, &UserCar::userCarId) > 0;
}

FusionCarSelectScrollRect::Lock FusionCarSelectScrollRect::LockOf(const UserCar& car) const {
    const Shared<CarData> data = CarDatabase::GetByGUID(car.carId);
    if (!m_fusionCarData || !data || IsSelected(car)) return Lock::None;
    if (IsLastCarOnTier(*data)) return Lock::LastCarOnTier;
    return m_fusionPoints >= m_fusionCarData->FusionPointsRequiredToFuse ? Lock::FullBar : Lock::None;
}

// The target stays in the garage, so its own class and tier need no guard.
bool FusionCarSelectScrollRect::IsLastCarOnTier(const CarData& car) const {
    const auto isAlike = [&](const Shared<CarData>& other) {
        return other && other->CarClass == car.CarClass && other->Tier == car.Tier;
    };
    if (isAlike(m_fusionCarData)) return false;
    const auto chosen = std::ranges::count_if(m_selectedCars, [&](const Shared<UserCar>& other) {
        return isAlike(CarDatabase::GetByGUID(other->carId));
    });
    return Game::UserCarManager()->GetNumberCarsInTier(car.CarClass, car.Tier) - chosen == 1;
}

bool FusionCarSelectScrollRect::IsLastUnselectedCarOfFamily(const std::string& familyName) const {
    return std::ranges::count_if(m_userCarList, [&](const Shared<UserCar>& car) {
               const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
               return data && data->FamilyName == familyName && !IsSelected(*car);
           }) == 1;
}

void FusionCarSelectScrollRect::OnCarClicked(const Shared<UserCar>& car) {
    const Shared<CarData> data = CarDatabase::GetByGUID(car->carId);
    if (!data || LockOf(*car) != Lock::None) return;
    if (IsSelected(*car) || Game::UserCarManager()->HasFusionLockedCarOfFamily(data->FamilyName) ||
        !IsLastUnselectedCarOfFamily(data->FamilyName))
        return ToggleSelect(car);

    const auto question = Make<ConfirmationPopupData>(
        Key::BUTTON_CONFIRM,
        LocaliseFormat(Key::CAR_INFO_FUSION_FODDER_MESSAGE, data->DisplayName) + WarningOfLoss(*data),
        [picker = Ref<FusionCarSelectScrollRect>(this), car] {
            if (picker) picker->ToggleSelect(car);
        });
    question->m_confirmButtonLabel = Key::BUTTON_YES;
    question->m_cancelButtonLabel = Key::BUTTON_NO;
    question->m_carImagePath = data->ImageName + "_Panel";
    question->m_showCloseButton = true;
    Navigation::OpenPopup(PopupNames::ConfirmationPopup, question);
}

void FusionCarSelectScrollRect::ToggleSelect(const Shared<UserCar>& car) {
    const auto isThatCar = [&](const Shared<UserCar>& other) { return other->userCarId == car->userCarId; };
    if (std::erase_if(m_selectedCars.All(), isThatCar) == 0) {
        m_selectedCars.Add(car);
        PlaySound(SoundClipNames::ConvertToFusionPoints);
    }

    m_fusionPoints = 0;
    for (const Shared<UserCar>& chosen : m_selectedCars)
        m_fusionPoints += CarDataUtils::CalculateFusionPointsConversionValue(
            Game::UserCarManager()->GetUserCar(chosen->userCarId));
    for (const Ref<VantorScrollerItem>& item : Items()) item.As<FusionCarSelectScrollItem>()->ShowChoice();
    EventRouter::Route(GameUIEventCode::CarSelected, car);
}

void FusionCarSelectScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    m_parentScrollRect = FindInParents<FusionCarSelectScrollRect>(Inactive::Too);
    if (const Shared<UserCar> car = m_parentScrollRect ? m_parentScrollRect->GetUserCar(index) : nullptr)
        m_carElement->RefreshData(car);
    ShowChoice();
}

void FusionCarSelectScrollItem::ShowChoice() {
    using Lock = FusionCarSelectScrollRect::Lock;
    const Shared<UserCar>& car = m_carElement->UserCar();
    if (!car) return;
    const Lock lock = m_parentScrollRect->LockOf(*car);
    m_carElement->Select(m_parentScrollRect->IsSelected(*car));
    SetActive(m_fullBarLock, lock == Lock::FullBar);
    SetActive(m_lastCarLock, lock == Lock::LastCarOnTier);
}

void FusionCarSelectScrollItem::OnClicked() {
    if (const Shared<UserCar> car = m_carElement->UserCar()) m_parentScrollRect->OnCarClicked(car);
}

// ---------------------------------------------------------------- the screen

void FusionScreen::OnCreate() {
    GarageScreen::OnCreate();
    m_carFilter->Register(Make<TierCarFilter>())
        .Register(Make<CarClassCarFilter>())
        .Register(Make<ManufacturerCarFilter>())
        .Register(Make<UniquenessCarFilter>());
}

void FusionScreen::RefreshContent(const Value& payload) {
    GarageScreen::RefreshContent(payload);
    m_carFilter->Reset();
    // A reload, as after a failed request, brings no car. The screen keeps its own, and with it the way back.
    if (const Shared<UserCar> car = CarOfPayload(payload)) {
        m_selectedCar = car;
        m_cameFromUpgradeScreen = ScreenManager::Get()->IsCurrentScreen(ScreenNames::UpgradeScreen);
    }
    if (m_selectedCar) m_selectedCar = Game::UserCarManager()->GetUserCar(m_selectedCar->userCarId);
    m_carData = m_selectedCar ? CarDatabase::GetByGUID(m_selectedCar->carId) : nullptr;

    m_scrollRect->SetFusionCarData(m_carData);
    m_fusionInfoElement->ShowCars(m_selectedCar);
    UpdateView();
    UpdateFusionInfo(true);
}

void FusionScreen::OnWillTransitionIn() {
    GarageScreen::OnWillTransitionIn();
    for (const EventCode event :
         {EventCode(GameUIEventCode::CarSelected), EventCode(GameEventCode::ManufacturerFusionCreditChanged)})
        SubscribeTo(event, [this] { UpdateFusionInfo(false); });
    for (const GameUIEventCode event : {GameUIEventCode::FilterApplied, GameUIEventCode::ResetFilter})
        SubscribeTo(event, [this] { UpdateView(); });
    m_carFilter->Subscribe();
}

void FusionScreen::OnHasTransitionedIn() {
    GarageScreen::OnHasTransitionedIn();
    const Ref<FTUEManager> tutorial = Game::FTUEManager();
    if (tutorial->IsFTUEStepCompleted(FTUEStory::Fusion, FTUEStep::FusionIntroduction)) return;
    tutorial->CompleteFTUEStep(FTUEStory::Fusion, FTUEStep::FusionIntroduction, nullptr, true);
    OnHelpClicked();
}

void FusionScreen::OnWillTransitionOut() {
    GarageScreen::OnWillTransitionOut();
    m_carFilter->Unsubscribe();
}

void FusionScreen::OnBackButton() {
    if (m_cameFromUpgradeScreen)
        Navigation::GoToScreen(ScreenNames::UpgradeScreen, CarUpgradeType::Intake);
    else
        Navigation::GoToScreen(ScreenNames::InventoryCarsScreen, true);
}

// The picker guards the last car of a tier itself, so those are listed too.
void FusionScreen::UpdateView() {
    const Ref<UserCarManager> garage = Game::UserCarManager();
    m_scrollRect->Init(garage->GetFusionFodderCars(m_selectedCar, *m_carFilter, true));
    const bool hasAny = !garage->GetFusionFodderCars(m_selectedCar, CarFilters(), true).IsEmpty();
    SetText(m_noCarText, Localise(hasAny ? Key::FILTER_EXCLUDES_ALL_CARS : Key::FUSION_SCREEN_NO_CARS_AVAILABLE));
}

void FusionScreen::UpdateFusionInfo(bool instant) {
    if (!m_carData) return SetInteractable(m_fuseButton, false);
    const int32_t points = m_scrollRect->FusionPoints();
    const int32_t credits =
        Game::UserProfileManager()->GetFusionCreditsForManufacturer(m_carData->Manufacturer);

    m_fusionInfoElement->UpdateInfo(*m_carData, points, instant);
    SetInteractable(m_fuseButton, m_carData->FuseNextCarId.IsValid() &&
                                      credits >= m_carData->FusionCreditsRequiredToFuse &&
                                      points >= m_carData->FusionPointsRequiredToFuse);
    SetText(m_carFusionCreditsText, FormatAmount(m_carData->FusionCreditsRequiredToFuse));
    SetText(m_userFusionCreditsText, FormatAmount(credits));
    for (const Ref<Image>& icon : {m_carFusionCreditsIcon, m_userFusionCreditsIcon})
        ShowFusionCreditIcon(icon, m_carData->Manufacturer);
}

void FusionScreen::OnFuseClicked() {
    if (!m_selectedCar) return;
    const Ref<UserCarManager> garage = Game::UserCarManager();
    const auto fodder = UserCarManager::Cars::New();
    for (const Shared<UserCar>& chosen : m_scrollRect->SelectedCars()) {
        const Shared<UserCar> car = garage->GetUserCar(chosen->userCarId);
        const Shared<CarData> data = car ? CarDatabase::GetByGUID(car->carId) : nullptr;
        if (data && !garage->CanSellUserCarInTier(data->CarClass, data->Tier))
            return ShowMessage(Key::CANNOT_SELL_ONLY_CAR_IN_TIER);
        if (car) fodder.Add(car);
    }
    Navigation::OpenPopup(PopupNames::ConfirmCarFusionPopup, Make<FusionCarsData>(m_selectedCar, fodder));
}

void FusionScreen::OnFilterClicked() {
    Navigation::OpenPopup(PopupNames::CarFilterPopup, Make<CarFilterPopupData>(m_carFilter));
}

void FusionScreen::OnHelpClicked() {
    Navigation::OpenPopup(PopupNames::FusionHelpPopup, Make<VantorPopupData>());
}

// ---------------------------------------------------------------- samples

Shared<UserCar> SampleFusionTarget() {
    const Ref<UserCarManager> garage = Game::UserCarManager();
    for (const Shared<UserCar>& car : garage->UserCars())
        if (garage->CanFuseUserCar(car) && !car->anyUpgradeTimerActive()) return car;
    return garage->SelectedUserCar();
}

namespace {

const ScreenSample kSample({.name = ScreenNames::FusionScreen, .data = [] { return SampleFusionTarget(); }});

}  // namespace

}  // namespace torvex::game
