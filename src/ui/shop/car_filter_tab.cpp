/*
 * Builds the shop's tab of cars and turns a tap into a showroom with the matching list. A tile
 * opens nothing itself: it routes an event carrying its tier, class, maker or models, and the
 * overlay, which subscribes as it comes in, gathers the cars and opens ShopCarsSelectOverlay. The
 * car of the day skips the events and opens that overlay itself, with its place in the list. Until
 * the starter car is chosen, and again during the tracks and laps introduction, the tab hides its
 * highlights, doesn't scroll and lays a tutorial over itself.
 */
#include "ui/shop/car_filter_tab.h"

#include "core/motion.h"
#include "core/time_text.h"
#include "engine/uikit/scroll_view.h"
#include "engine/uikit/widgets/ui_tag.h"
#include "game/base/game.h"
#include "game/data/cars/car_rules.h"
#include "game/garage/user_car_manager.h"
#include "game/player/ftue_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/ftue_step_data.h"
#include "game/popups/message_popup_data.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

using StoreCars = ShopCarsSelectData;

DESCRIBE(ShopFilterTile, Component) {
    FIELDS(m_tier, m_carClass, m_manufacturer, m_carModelNames, m_imageName, m_classBackground, m_image,
           m_icon, m_label, m_newBannerImage, m_frameColour);
    OPERATIONS(OnClicked);
}
DESCRIBE(CarOfTheDayElement, Component) {
    FIELDS(m_carElement);
    OPERATIONS(OnCarPressed);
}
DESCRIBE(ShopCarsFilterOverlay, VantorScreenBase) {
    FIELDS(m_advice, m_carOfTheDayElement, m_highlights, m_featureTiles, m_manufacturersParent, m_scrollView);
}

bool HasChosenStarterCar() {
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar);
}

bool IsInTracksAndLapsShopIntroduction() {
    return Game::FTUEManager()->IsCurrentlyInFTUEStep(FTUEStory::TracksAndLaps,
                                                      FTUEStep::TracksAndLapsShopIntroduction);
}

// ---------------------------------------------------------------- tiles

namespace {

bool HasJustCome(const Shared<CarData>& car) {
    // A date that can't be read gives an age of zero, and a date still to come a negative one;
    // both fail the test below. A car that came 6 days ago passes, one that came exactly 7 days
    // ago doesn't.
    const auto date = TryParseIso8601(car->PurchasableDate);
    const Duration age = date ? Game::ServerUtcDateTime() - *date : Duration();
    return age > Duration() && age < Duration(7 * SingleDay.Ticks());
}

}  // namespace

void ShopFilterTile::Setup() {
    LoadPicture(m_image, m_imageName, ScreenImageFlags::Shop);
    // Gathering the cars takes a query of the store, so it is done only for a tile that has a
    // banner.
    if (m_newBannerImage) SetActive(m_newBannerImage, std::ranges::any_of(Cars(), HasJustCome));
    const Ref<UITag> tag = Find<UITag>();
    // Tier, class, maker: Cars and OnClicked test in the same order. They must stay alike, or a
    // tile with two of them set would show one group and open another. A tile for models matches
    // no branch and keeps the icon and label it was laid out with.
    if (m_tier > 0) {
        SetSprite(m_icon, SpritesPalette::GetTierSprite(m_tier));
        // Tier 1 gives D, tier 5 gives S and tier 6 gives X, so m_tier must not go above 6. Adding
        // the empty string turns the single character into a string.
        SetText(m_label,
                LocaliseFormat(LocalisationKeys::REWARD_TYPE_TIER, "DCBASX"[m_tier - 1] + std::string()));
        if (m_frameColour) m_frameColour->SetColour(Palette::GetColour(Palette::TierToMainTierKey(m_tier)));
        if (tag) tag->SetCustomTag(Format("FilterButtonTier{0}", m_tier));
    } else if (m_carClass != CarClass::None) {
        SetSprite(m_icon, SpritesPalette::GetCarClassIconSprite(m_carClass));
        SetSprite(m_classBackground, SpritesPalette::GetCarClassBackgroundSprite(m_carClass, true));
        SetActive(m_classBackground, true);
        if (tag) tag->SetCustomTag("FilterButtonCarClass" + NameOf(m_carClass));
    } else if (m_manufacturer != Manufacturer::None) {
        LoadPicture(m_icon, NameOf(m_manufacturer) + "_Thumb", ScreenImageFlags::Car);
        SetText(m_label, NameOf(m_manufacturer));
        if (tag) tag->SetCustomTag("FilterButtonManufacturer" + NameOf(m_manufacturer));
    }
}

void ShopFilterTile::SetupForManufacturer(Manufacturer maker) {
    // The maker counts only on a tile without a tier or class, since those are tested first.
    m_manufacturer = maker;
    Setup();
}

StoreCars::Cars ShopFilterTile::Cars() const {
    if (m_tier > 0) return StoreCars::GetValidatedSortedStoreCarsByTier(m_tier);
    if (m_carClass != CarClass::None) return StoreCars::GetValidatedSortedStoreCarsByClass(m_carClass);
    if (m_manufacturer != Manufacturer::None)
        return StoreCars::GetValidatedSortedStoreCarsByManufacturer(m_manufacturer);
    return StoreCars::GetValidatedSortedStoreCarsByCarModelNames(List(m_carModelNames));
}

void ShopFilterTile::OnClicked() {
    // The overlay reads each payload by its exact type and ignores others, so the type routed here
    // and the one asked for in OnWillTransitionIn must change together.
    if (m_tier > 0) return EventRouter::Route(GameUIEventCode::TierSelected, m_tier);
    if (m_carClass != CarClass::None)
        return EventRouter::Route(GameUIEventCode::CarClassSelected, m_carClass);
    if (m_manufacturer != Manufacturer::None)
        return EventRouter::Route(GameUIEventCode::ManufacturerSelected, m_manufacturer);
    // The names are wrapped because the overlay asks the payload for a List of strings, not a
    // vector.
    EventRouter::Route(GameUIEventCode::CarModelNamesSelected, List(m_carModelNames));
}

// ---------------------------------------------------------------- the car of the day

Shared<CarData> CarOfTheDayElement::GetCarDataOfDay(DateTime day) {
    StoreCars::Cars cars = StoreCars::GetValidatedUnsortedStoreCars();
    if (cars.IsEmpty()) return nullptr;
    // Whole days since 1970, so the car changes at midnight of the time passed in, which Refresh
    // takes from the server in UTC.
    const int number = static_cast<int>(day.ToUnixSeconds() / 86'400);
    // The quotient numbers the round and picks its order; the remainder is the place in it. With
    // 50 cars, days 20000 to 20049 all use round 400 and places 0 to 49, and day 20050 starts
    // round 401. A change in the number of store cars alters both values, and so the car of the
    // day.
    Utils::ShuffleFast(cars, number / cars.Count());
    return cars[number % cars.Count()];
}

void CarOfTheDayElement::Refresh() {
    // Without store cars the card keeps what it showed before.
    if (const Shared<CarData> car = GetCarDataOfDay(Game::ServerUtcDateTime()))
        m_carElement->RefreshData(car);
}

void CarOfTheDayElement::OnCarPressed() {
    // Takes the car from the card instead of working it out again, so a tap just after midnight
    // still opens the car that the player sees.
    const Shared<CarData> car = m_carElement->CarData();
    if (!car) return;
    // Road cars are grouped by tier and the others by class, as the tiles group them.
    const StoreCars::Cars cars = car->CarClass == CarClass::Road
                                     ? StoreCars::GetValidatedSortedStoreCarsByTier(car->Tier)
                                     : StoreCars::GetValidatedSortedStoreCarsByClass(car->CarClass);
    Navigation::CloseOverlay(OverlayNames::ShopCarsFilterOverlay);
    // Passes the car's place counted from 0, so the third car gives 2. The search compares shared
    // pointers, so the list must hold the same object as the card.
    Navigation::OpenOverlay(
        OverlayNames::ShopCarsSelectOverlay,
        Make<StoreCars>(cars, static_cast<int32_t>(std::ranges::find(cars, car) - cars.begin())));
}

// ---------------------------------------------------------------- the tab

namespace {

// Of the tier that the player has reached while he has no car for it, then of another class without a car.
LocalisationKeys Advice() {
    using Key = LocalisationKeys;
    const UserTierManager& tiers = *Game::UserTierManager();
    const UserCarManager& garage = *Game::UserCarManager();
    const Shared<UserTier> current = tiers.CurrentCampaignUserTier();
    // No current tier counts as tier 1, and a higher index than 5 as tier 5, which keeps the sums
    // on the keys below within their rows.
    const int32_t tier = current ? std::clamp(current->tierIndex, 1, 5) : 1;
    // Tier 3 gives the key two after FTUE_CAR_SHOP_CHOOSE_TIER_1, so the keys of the five tiers
    // must stay consecutive and in order.
    const auto choose = static_cast<Key>(static_cast<int>(Key::FTUE_CAR_SHOP_CHOOSE_TIER_1) + tier - 1);
    // Tier 1 isn't settled here: its advice comes only after the other classes have been looked
    // at.
    if (tier > 1 && !garage.HasUserCarInTier(CarClass::Road, tier)) return choose;

    for (const auto& [carClass, key] : {std::pair{CarClass::OffRoad, Key::FTUE_OFFROAD_CAR_SHOP_DIALOGUE_2},
                                        {CarClass::Italy, Key::FTUE_ITALY_SHOP_INTRO_DIALOGUE_1}})
        if (tiers.IsCarClassUnlocked(carClass) && !garage.HasUserCarInCarClass(carClass)) return key;
    if (tier == 1) return choose;
    // Reached from tier 2 up, when no car is lacking. Tier 2 gives the named key itself and tier 5
    // the third after it, so these four must be consecutive too.
    return static_cast<Key>(static_cast<int>(Key::FTUE_SHOP_INTRO_COMPLETED_TIER_1) + tier - 2);
}

}  // namespace

void ShopCarsFilterOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const bool isInTutorial = !HasChosenStarterCar() || IsInTracksAndLapsShopIntroduction();
    // Before the starter car is chosen, the tutorial's own message tells the player what to do.
    SetActive(m_advice, HasChosenStarterCar());
    SetText(m_advice, Localise(Advice()));
    SetActive(m_highlights, !isInTutorial);
    if (!isInTutorial) m_carOfTheDayElement->Refresh();
    for (const Ref<Node>& tiles : {m_highlights, m_featureTiles})
        for (const Ref<ShopFilterTile>& tile : tiles->FindAllInChildren<ShopFilterTile>()) tile->Setup();

    // The map drops repeated makers and sorts the rest by name, which gives the tiles their order.
    std::map<std::string, Manufacturer> makers;  // by name
    for (const Shared<CarData>& car : StoreCars::GetValidatedUnsortedStoreCars())
        makers[NameOf(car->Manufacturer)] = car->Manufacturer;
    FillRows<ShopFilterTile>(
        m_manufacturersParent, "ShopMakerTile", makers,
        [](ShopFilterTile& tile, const auto& maker) { tile.SetupForManufacturer(maker.second); });

    // The tiers are near the top, and the tutorial points at them.
    m_scrollView->SetOffset(Vector2(0));
    m_scrollView->SetEnabled(!isInTutorial);
}

void ShopCarsFilterOverlay::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::TierSelected, &ShopCarsFilterOverlay::OnTierSelected);
    SubscribeTo(GameUIEventCode::CarClassSelected, [this](const Value& payload) {
        if (const auto carClass = payload.If<CarClass>())
            OpenShowroomUnlessEmpty(StoreCars::GetValidatedSortedStoreCarsByClass(*carClass),
                                    CarClassName(*carClass));
    });
    SubscribeTo(GameUIEventCode::ManufacturerSelected, [this](const Value& payload) {
        if (const auto maker = payload.If<Manufacturer>())
            OpenShowroomUnlessEmpty(StoreCars::GetValidatedSortedStoreCarsByManufacturer(*maker),
                                    NameOf(*maker));
    });
    SubscribeTo(GameUIEventCode::CarModelNamesSelected, [this](const Value& payload) {
        if (const auto names = payload.If<List<std::string>>())
            OpenShowroom(StoreCars::GetValidatedSortedStoreCarsByCarModelNames(*names));
    });
    // Comes after the subscriptions, so that the tiles are already answered when the tutorial
    // points at them.
    ShowTutorial();
}

void ShopCarsFilterOverlay::ShowTutorial() const {
    constexpr float kDelay = 0.5f;
    constexpr int kFirstTierTile = 0, kTracksTile = 1;  // places of the tutorial's overlay
    // Choosing the starter car goes before the other introduction, and only it brings a message.
    const bool needsCar = !HasChosenStarterCar();
    if (!needsCar && !IsInTracksAndLapsShopIntroduction()) return;

    const auto step = Make<FTUEStepData>(needsCar ? kFirstTierTile : kTracksTile, kDelay);
    step->m_story = needsCar ? FTUEStory::MainFTUE : FTUEStory::TracksAndLaps;
    if (needsCar) step->m_messages = {LocalisationKeys::FTUE_CAR_SHOP_CHOOSE_TIER_1};
    Navigation::OpenOverlay(OverlayNames::FTUEShopCarsFilterOverlay, List<Shared<FTUEStepData>>{step});
}

void ShopCarsFilterOverlay::OnTierSelected(const Value& payload) {
    const auto tier = payload.If<int32_t>();
    if (!tier) return;

    const int32_t cash = Game::UserProfileManager()->Balance(Currency::Type::Cash);
    StoreCars::Cars cars = StoreCars::Cars::New();
    // Until the starter car is chosen, only cars that the rules accept as a starter for this much
    // cash are let through. The order of the sorted list is kept.
    for (const Shared<CarData>& car : StoreCars::GetValidatedSortedStoreCarsByTier(*tier))
        if (HasChosenStarterCar() || CarRules::IsStarterCar(*car, cash)) cars.Add(car);
    OpenShowroom(cars);
}

void ShopCarsFilterOverlay::OpenShowroomUnlessEmpty(const StoreCars::Cars& cars,
                                                    const std::string& groupName) {
    // With an empty group the tab stays open under a message that names the group.
    if (!cars.IsEmpty()) return OpenShowroom(cars);
    Navigation::OpenPopup(
        PopupNames::MessagePopup,
        Make<MessagePopupData>(LocaliseFormat(LocalisationKeys::CARS_FILTER_NONE_AVAILABLE, groupName)));
}

void ShopCarsFilterOverlay::OpenShowroom(const StoreCars::Cars& cars) {
    Close();
    // The tap may have been made through the tutorial, whose overlay would otherwise stay above
    // the showroom.
    Navigation::CloseOverlay(OverlayNames::FTUEShopCarsFilterOverlay);
    Navigation::OpenOverlay(OverlayNames::ShopCarsSelectOverlay, Make<StoreCars>(cars));
}

}  // namespace torvex::game
