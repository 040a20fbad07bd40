/*
 * Shows the selected car in the hall beside a list of cars, with its stats and the one action that
 * is open to the player. A selection, from the payload or from a CarSelected event, goes through
 * SelectCar, which loads the model and fills the panel. Models load only between the end of the
 * transition in and the start of the transition out, which m_allowedToLoad tracks. ActionFor picks
 * the button, and OnUpdate asks it again about once a second, so that a date that passes changes
 * the panel. The shop's backdrop covers the hall until loading has ended.
 */
#include "ui/shop/showroom.h"

#include "core/events/game_event_codes.h"
#include "core/time_text.h"
#include "game/base/game.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller_async_loader.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/shop_hub.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/ftue_step_data.h"
#include "game/scenery/device_quality.h"
#include "ui/cars/car_list.h"
#include "ui/cars/car_stat_bars.h"
#include "ui/kit/elements.h"
#include "ui/kit/palette.h"
#include "ui/main/screen_manager.h"
#include "ui/offers/offer_claims.h"
#include "ui/shop/car_filter_tab.h"
#include "ui/shop/shop_screen.h"

namespace torvex::game {
namespace {

using Text = LocalisationKeys;

// The one that the tutorial of the circuits sells.
Shared<CarData> TracksAndLapsTutorialCar() {
    // The first match in the database's order, or null without one. ActionFor compares with this
    // same car, so the tutorial's text and the car left for sale agree.
    for (const Shared<CarData>& car : CarDatabase::GetAllByCarClass(CarClass::TracksAndLaps))
        if (car->VisibleInStore) return car;
    return nullptr;
}

Text AvailabilityText(UnpurchasableShopItemAvailability availability) {
    using enum UnpurchasableShopItemAvailability;
    switch (availability) {
        case Events: return Text::CAR_AVAILABILITY_EVENTS;
        case LootCrates: return Text::CAR_AVAILABILITY_CRATES;
        case Both: return Text::CAR_AVAILABILITY_BOTH;
        case Clubs: return Text::CAR_AVAILABILITY_CLUBS;
        case Offers: return Text::CAR_AVAILABILITY_OFFERS;
        case TorvexPass: return Text::CAR_AVAILABILITY_TORVEX_PASS;
        default: return Text::BUTTON_UNAVAILABLE;
    }
}

std::optional<std::string> StorePriceOf(const std::string& productId) {
    // No value while the store does not offer the product, which SetupBuyButton shows as waiting.
    return IAPManager::IsIAPAvailable(productId) ? IAPManager::GetIAPFormattedPrice(productId) : std::nullopt;
}

}  // namespace

DESCRIBE(ShopCarsSelectOverlay, VantorScreenBase) {
    FIELDS(m_carSelectScrollRect, m_carPanel, m_backButton, m_carElement, m_statBars, m_availability,
           m_buyButton, m_nonPurchasableButton, m_alreadyBoughtButton, m_availableInFutureButton,
           m_lockedButton);
    FIELDS(m_strikethroughContainer, m_saleBar, m_price, m_actionText, m_strikethroughPrice,
           m_nonPurchasableText, m_lockedText, m_availableLabel, m_availableValue, m_saleTimeLabel,
           m_carClassText, m_carClassBar, m_carClassIcon);
    OPERATIONS(OnCarPurchase, OnCarNonPurchasable, OnLockedClassClicked);
}

void ShopCarsSelectOverlay::RefreshContent(const Value& payload) {
    ShopIAPOverlay::RefreshContent(payload);
    const auto data = Navigation::DataOf<Data>(payload, NameText());
    if (!data) return;

    m_carList = data->m_carList;
    m_inTracksAndLapsFTUE = IsInTracksAndLapsShopIntroduction();
    // Before the starter car is chosen there is no way back, except from an empty list, where
    // nothing could be chosen.
    SetActive(m_backButton, HasChosenStarterCar() || m_carList.IsEmpty());
    const int index = data->m_selectedCarIndex;
    // An index outside the list falls back to the first car: -1 or 12 in a list of 12 both give
    // car 0. An empty list selects null, which hides the panel.
    SelectCar(m_carList.IsEmpty() ? nullptr : m_carList[index >= 0 && index < m_carList.Count() ? index : 0]);
    // Covers a refresh while the overlay is already open. On the way in, OnWillTransitionIn fills
    // the list instead.
    if (m_allowedToLoad) InitList();
}

void ShopCarsSelectOverlay::InitList() {
    Canvas::LayoutNow();  // the list needs its size
    m_carSelectScrollRect->Init(m_carList);
    if (!m_selectedCarData) return;

    const auto index = static_cast<int>(std::ranges::find(m_carList, m_selectedCarData) - m_carList.begin());
    m_carSelectScrollRect->SetSelectedIndex(index);
    if (!m_carSelectScrollRect->IsShort()) m_carSelectScrollRect->Snap(static_cast<float>(index));
    // This overlay subscribes before it first calls InitList, so it hears its own event and runs
    // SelectCar once more with the same car. LoadCar then keeps a model that it already has.
    EventRouter::Route(GameUIEventCode::CarSelected, m_selectedCarData);
}

void ShopCarsSelectOverlay::OnWillTransitionIn() {
    ShopIAPOverlay::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::CarSelected, [this](const Value& payload) {
        if (const auto car = payload.If<Shared<CarData>>()) SelectCar(*car);
    });
    SubscribeTo(GameEventCode::UserCar_CarAdded, &ShopCarsSelectOverlay::OnUserCarAdded);
    InitList();
    SubscribeTo(GameEventCode::Offers_OfferClaimed, [](const Value& payload) {
        ShowOfferRewards(payload, "ShopCarsSelectOverlay", Analytics::Offer::Location::Shop);
    });
}

void ShopCarsSelectOverlay::OnHasTransitionedIn() {
    ShopIAPOverlay::OnHasTransitionedIn();
    // Earlier calls of LoadCar returned without effect because of this flag, so it has to be set
    // before the call below.
    m_allowedToLoad = true;
    LoadCar();
    ShowTutorial();
}

void ShopCarsSelectOverlay::OnWillTransitionOut() {
    ShopIAPOverlay::OnWillTransitionOut();
    // Cleared first, so that a selection arriving from here on cannot load a model again.
    m_allowedToLoad = false;
    m_carList = {};  // others may hold the list itself
    DestroyCar();
    // Asks for the instance and not for ShopScreen::Current(), which gives none once another
    // screen has become the current one. The ground then covers the empty hall for the next visit.
    if (const auto shop = ScreenManager::Get()->GetScreenInstance(ScreenNames::ShopScreen).As<ShopScreen>())
        shop->ShowBackdrop();
}

// The hall outlives an overlay that is destroyed without closing.
void ShopCarsSelectOverlay::OnDestroy() {
    DestroyCar();
    ShopIAPOverlay::OnDestroy();
}

void ShopCarsSelectOverlay::ShowTutorial() const {
    constexpr float kDelay = 1.5f;
    // Two cases need the tutorial: no starter car yet, or the introduction to the circuits in the
    // shop.
    if (HasChosenStarterCar() && !m_inTracksAndLapsFTUE) return;

    const auto step = Make<FTUEStepData>(0, kDelay);
    step->m_story = FTUEStory::MainFTUE;
    step->m_messages = {Text::FTUE_CHOOSE_STARTER_CAR};
    // The step starts out as the one for the starter car. For the circuits its story, step, title,
    // message and picture are replaced, and the car's name goes into the message.
    if (const Shared<CarData> car = TracksAndLapsTutorialCar(); car && m_inTracksAndLapsFTUE) {
        step->m_story = FTUEStory::TracksAndLaps;
        step->m_step = FTUEStep::TracksAndLapsShopIntroduction;
        step->m_title = Text::TRACKS_LAPS_BOSS_NAME;
        step->m_messages = {{Text::FTUE_TRACKS_LAPS_CAR_SHOP_DIALOGUE_2, {car->DisplayName}}};
        step->m_characterImageName = "BossTier_TL_Panel";
    }
    Navigation::OpenOverlay(OverlayNames::FTUEShopCarsSelectOverlay, List<Shared<FTUEStepData>>{step});
}

// ---------------------------------------------------------------- the car in the hall

void ShopCarsSelectOverlay::SelectCar(const Shared<CarData>& car) {
    // Set first, since both calls below read it. Null is allowed: while loading is permitted the
    // old model goes, and the panel is hidden.
    m_selectedCarData = car;
    LoadCar();
    SetupElements();
}

void ShopCarsSelectOverlay::LoadCar() {
    // A car that is already loaded or loading is kept, so selecting it again does not start over.
    if (!m_allowedToLoad || (m_loader && m_loader->CarData() == m_selectedCarData)) return;
    DestroyCar();
    // Tested after DestroyCar, so the previous model is gone even when no other follows.
    if (!m_selectedCarData || !ShopHub::Exists()) return;

    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::Frontend;
    setup.CarData = m_selectedCarData;
    setup.Lod = DeviceQuality::ShaderLod();
    setup.Transform = {ShopHub::Get()->ShopCarNode()};
    m_loader = Make<CarControllerAsyncLoader>(this, setup);
    m_loading = Start(ShowCarWhenLoaded(m_loader));
}

// The loader is taken by value: the routine holds its own reference across the wait, while
// DestroyCar may empty m_loader.
Routine ShopCarsSelectOverlay::ShowCarWhenLoaded(Shared<CarControllerAsyncLoader> loader) {
    co_await loader->LoadCarController();
    const Ref<CarController> car = loader->GetCarController();
    // Checked after the wait, as the car may have failed to load or the hall may be gone by then.
    if (car && car->Visuals && ShopHub::Exists())
        ShopHub::Get()->ShopCamera()->SetVehicleHeight(car->Visuals->GetVisualBodyCentre().y);
    // Outside the test above, so the ground fades even when no car came. Otherwise the hall would
    // stay covered.
    if (const Ref<ShopScreen> shop = ShopScreen::Current()) shop->FadeOutBackdrop();
}

void ShopCarsSelectOverlay::DestroyCar() {
    // The routine is stopped before its loader is torn down, so it cannot go on with a car that is
    // being destroyed.
    Stop(m_loading);
    // The exchange leaves m_loader null, so a second call, as from OnDestroy after a normal close,
    // does nothing.
    if (const auto loader = std::exchange(m_loader, nullptr)) loader->StopLoadingAndDestroy();
}

// ---------------------------------------------------------------- what can be done with it

ShopCarsSelectOverlay::Action ShopCarsSelectOverlay::ActionFor(const CarData& car) {
    // Locked means that the car belongs to the class and the player has not unlocked it. A car
    // outside the class is not held back by it.
    const auto isLocked = [&](CarClass carClass) {
        return car.ContainsCarClass(carClass) && !Game::UserTierManager()->IsCarClassUnlocked(carClass);
    };
    // The order of the tests is their priority. Owning any car of the family is enough here, but
    // only for cars with a product id; others go on to the tests below.
    if (!car.IAPid.empty() && Game::UserCarManager()->OwnsFamilyOfCar(car.FamilyName))
        return Action::AlreadyBought;
    // A car in both classes, with both locked, reports the off-road lock.
    if (isLocked(CarClass::OffRoad)) return Action::LockedOffRoad;
    if (isLocked(CarClass::Italy)) return Action::LockedItaly;
    if (car.ContainsCarClass(CarClass::TracksAndLaps)) {
        const FTUEManager& tutorial = *Game::FTUEManager();
        // During the introduction only the tutorial's car goes on to the tests below. The other
        // circuit cars get None, which shows no button. At other times the class stays locked
        // until its introduction has been started or completed.
        if (IsInTracksAndLapsShopIntroduction()) {
            const Shared<CarData> offered = TracksAndLapsTutorialCar();
            if (!offered || offered->Guid != car.Guid) return Action::None;
        } else if (!tutorial.IsFTUEStepStarted(FTUEStory::TracksAndLaps,
                                               FTUEStep::TracksAndLapsIntroduction) &&
                   !tutorial.IsFTUEStepCompleted(FTUEStory::TracksAndLaps,
                                                 FTUEStep::TracksAndLapsIntroduction)) {
            return Action::LockedTracks;
        }
    }
    // A date that cannot be parsed does not hold the car back.
    if (const auto date = TryParseIso8601(car.PurchasableDate); date && Game::ServerUtcDateTime() < *date)
        return Action::AvailableInFuture;
    return car.Purchasable ? Action::Buy : Action::NotPurchasable;
}

bool ShopCarsSelectOverlay::IsCarSaleIAPActive(const CarData& car) {
    const auto start = TryParseIso8601(car.SaleStartDate), end = TryParseIso8601(car.SaleEndDate);
    const DateTime now = Game::ServerUtcDateTime();
    // Both ends are exclusive, and both dates must parse. UpdateCountdowns relies on this when it
    // reads the end date without a test.
    return !car.SaleIAPid.empty() && start && end && *start < now && now < *end &&
           IAPManager::IsIAPAvailable(car.SaleIAPid);
}

void ShopCarsSelectOverlay::SetupElements() {
    SetActive(m_carPanel, m_selectedCarData != nullptr);
    if (!m_selectedCarData) return;
    const CarData& car = *m_selectedCarData;
    m_carElement->RefreshData(m_selectedCarData);
    m_statBars->UpdateBars(m_selectedCarData);
    m_availability->RefreshData(car);
    SetupClassBar(car);

    // Action and sale are stored as shown, so that OnUpdate can tell when either has changed.
    m_action = ActionFor(car);
    m_showsSale = m_action == Action::Buy && IsCarSaleIAPActive(car);
    SetActive(m_saleBar, m_showsSale);
    SetActive(m_alreadyBoughtButton, m_action == Action::AlreadyBought);
    SetActive(m_availableInFutureButton, m_action == Action::AvailableInFuture);
    // Relies on the three locked values standing next to each other in the enum, from
    // LockedOffRoad to LockedTracks.
    SetActive(m_lockedButton, m_action >= Action::LockedOffRoad && m_action <= Action::LockedTracks);
    SetText(m_lockedText, Localise(m_action == Action::LockedOffRoad ? Text::BUTTON_PLAY_OFFROAD
                                   : m_action == Action::LockedItaly ? Text::BUTTON_PLAY_ITALY
                                                                     : Text::BUTTON_PLAY_TRACKS_AND_LAPS));
    SetActive(m_nonPurchasableButton, m_action == Action::NotPurchasable);
    // Until the starter car is chosen the button is visible but cannot be pressed.
    SetInteractable(m_nonPurchasableButton, HasChosenStarterCar());
    SetText(m_nonPurchasableText, Localise(AvailabilityText(car.Availability)));
    SetActive(m_buyButton, m_action == Action::Buy);
    if (m_action == Action::Buy) SetupBuyButton(car);
    // Fills in the times at once; otherwise they would show old text until the next tick.
    UpdateCountdowns();
}

void ShopCarsSelectOverlay::SetupBuyButton(const CarData& car) {
    const bool isProduct = !car.IAPid.empty();
    const auto price = isProduct ? StorePriceOf(m_showsSale ? car.SaleIAPid : car.IAPid) : std::nullopt;
    // A car sold as a product needs a price from the store. Until there is one the button is off.
    const bool isWaiting = isProduct && !price;
    SetInteractable(m_buyButton, !isWaiting);
    SetActive(m_actionText, !m_showsSale && !isWaiting);
    SetText(m_actionText, Localise(HasChosenStarterCar() ? Text::BUTTON_BUY : Text::BUTTON_SELECT));
    // The first choice is free whatever the car costs. After that the store's price comes before
    // the game's currencies, and cash before gold: a Cost of 5000 with a GoldCost of 20 shows 5000
    // in cash, while a Cost of 0 shows 20 in gold.
    if (!HasChosenStarterCar())
        m_price->ShowPrice(Localise(Text::PRODUCT_FREE));
    else if (isProduct)
        m_price->ShowPrice(price.value_or(Localise(Text::WAITING_FOR_PLAY_STORE)));
    else if (car.Cost > 0 || car.GoldCost > 0)
        m_price->Show(car.Cost > 0 ? Currency::Type::Cash : Currency::Type::Gold,
                      car.Cost > 0 ? car.Cost : car.GoldCost);
    else
        m_price->ShowPrice("");

    SetActive(m_strikethroughContainer, m_showsSale);
    if (!m_showsSale) return;
    const auto regular = StorePriceOf(car.IAPid);
    // A missing regular price does not stop the sale: it is logged, and N/A stands in the
    // struck-out place.
    if (!regular)
        Debug::LogError(
            "ShopCarsSelectOverlay:SetupElements - unable to set the pre-sale formatted price for " +
            car.IAPid);
    SetText(m_strikethroughPrice, regular.value_or("N/A"));
}

void ShopCarsSelectOverlay::SetupClassBar(const CarData& car) {
    SetActive(m_carClassBar, car.CarClass != CarClass::Road);
    SetTint(m_carClassBar, Palette::GetColour(Palette::CarClassToMainCarClassKey(car.CarClass)));
    SetSprite(m_carClassIcon, SpritesPalette::GetCarClassIconSprite(car.CarClass));
    // Buggies keep their own colour and icon but carry the name of the road class. Road cars
    // themselves have no bar.
    SetText(m_carClassText, CarClassName(car.CarClass == CarClass::Buggy ? CarClass::Road : car.CarClass));
}

void ShopCarsSelectOverlay::OnUpdate() {
    if (!IsOpen() || !m_selectedCarData || Clock::RealTime() < m_nextCountdownTime) return;
    const Action action = ActionFor(*m_selectedCarData);
    // The whole panel is set up again only when the action or the sale has changed, for instance
    // because a date has passed. Otherwise just the times are renewed.
    if (action != m_action ||
        m_showsSale != (action == Action::Buy && IsCarSaleIAPActive(*m_selectedCarData)))
        SetupElements();
    UpdateCountdowns();
}

void ShopCarsSelectOverlay::UpdateCountdowns() {
    m_nextCountdownTime = Clock::RealTime() + 1;
    const DateTime now = Game::ServerUtcDateTime();
    // The end date is read without a test, because m_showsSale is true only if IsCarSaleIAPActive
    // could parse it for this car.
    if (m_showsSale)
        SetText(m_saleTimeLabel, ToLongString(*TryParseIso8601(m_selectedCarData->SaleEndDate) - now));
    if (m_action != Action::AvailableInFuture) return;

    // Holds a value for the same reason: ActionFor gives AvailableInFuture only after parsing this
    // date.
    const DateTime date = *TryParseIso8601(m_selectedCarData->PurchasableDate);
    // More than a day ahead shows the date in local time, anything nearer a countdown. 30 hours
    // are 108,000 seconds and give the date; 5 hours are 18,000 and count down, as does exactly
    // one day.
    const bool isFar = (date - now).TotalSeconds() > 86'400;
    SetText(m_availableLabel, Localise(isFar ? Text::BUTTON_AVAILABLE : Text::BUTTON_AVAILABLE_IN));
    SetText(m_availableValue, isFar ? FormatDate(ToLocalTime(date)) : ToLongString(date - now));
}

}  // namespace torvex::game
