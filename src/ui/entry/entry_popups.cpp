/*
 * Fills the popups that stand before a race, and the race button with its costs. CarRequiredPopup
 * turns one requirement into a sentence and into a list of cars that would meet it. That list
 * decides the picture and the shop button, and is handed to the shop when the player goes there.
 * HardRacePopup keeps the race payload from its refresh until the player answers, then either
 * announces the race or routes an upgrade request. The samples at the end supply both popups with
 * example data.
 */
#include "ui/entry/entry_popups.h"

#include "core/list.h"
#include "engine/uikit/localisation/texts.h"
#include "game/entry/race_gate.h"
#include "game/popups/shop_data.h"
#include "game/popups/splash_screen_data.h"
#include "ui/cars/car_card.h"
#include "ui/entry/race_looks.h"
#include "ui/entry/sample_races.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/destinations.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Goes from the narrowest demand to the widest: a certain car, then a maker, then a class. A tier
// below 1 means that none is required, which picks the wording without a tier.
std::string RequirementText(const CarRequiredPopupData& need) {
    if (need.m_requiredCarData)
        return LocaliseFormat(Key::CAR_REQUIRED_DESCRIPTION, need.m_requiredCarData->DisplayName);
    const bool hasTier = need.m_requiredTier >= 1;
    const std::string tier = TierDatabase::GetString(need.m_requiredTier);
    if (need.m_requiredManufacturer != Manufacturer::None) {
        const std::string maker(NameOf(need.m_requiredManufacturer));
        return hasTier ? LocaliseFormat(Key::CAR_MANUFACTURER_TIER_REQUIRED_DESCRIPTION, tier, maker)
                       : LocaliseFormat(Key::CAR_MANUFACTURER_REQUIRED_DESCRIPTION, maker);
    }
    if (!hasTier)
        return Localise(KeyByClass(need.m_requiredCarClass, Key::DAILY_OFFROAD_USER_NOT_OWNS_OFFROAD,
                                   Key::USER_NOT_OWNS_TRACKS_AND_LAPS, Key::USER_NOT_OWNS_ITALY,
                                   Key::NO_CAR_SELECTED));
    // One argument list serves every key that KeyByClass may return here. The maker's name is
    // there for the manufacturer text, which takes the tier first and the maker second, as in the
    // branch above.
    return LocaliseFormat(KeyByClass(need.m_requiredCarClass, Key::REQUIRE_OFFROAD_TIER_CAR,
                                     Key::REQUIRE_TRACKS_AND_LAPS_TIER_CAR,
                                     Key::CAR_MANUFACTURER_TIER_REQUIRED_DESCRIPTION, Key::NO_CAR_SELECTED),
                          tier, std::string(NameOf(Manufacturer::Pip)));
}

// Follows the same precedence as RequirementText, so that the cars on offer agree with the
// sentence. A named car is returned as it is, without the shop's validation. A required maker
// replaces the class as the source of cars, so the class is not looked at then.
List<Shared<CarData>> GetAvailableCars(const CarRequiredPopupData& need) {
    if (need.m_requiredCarData) return {need.m_requiredCarData};
    const auto cars =
        need.m_requiredManufacturer != Manufacturer::None
            ? ShopCarsSelectData::GetValidatedSortedStoreCarsByManufacturer(need.m_requiredManufacturer)
            : ShopCarsSelectData::GetValidatedSortedStoreCarsByClass(need.m_requiredCarClass);
    // With a required tier of 2, cars of tiers 1 and 3 drop out; with 0 the whole list stays. The
    // result may be empty, and RefreshContent copes with that.
    return List(Filter(
        cars, [&](const auto& car) { return need.m_requiredTier < 1 || car->Tier == need.m_requiredTier; }));
}

}  // namespace

DESCRIBE(CarRequiredPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_carImageContainer, m_carImage, m_carRequiredText, m_shopButton);
    OPERATIONS(OnGoToShop);
}
DESCRIBE(HardRacePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_carCard);
    OPERATIONS(OnRaceAnywayClicked, OnUpgradeClicked);
}
DESCRIBE(EventTypeInfoPopup, VantorScreenBase) { FIELDS(m_blurredImage); }
DESCRIBE(RaceButtonElement, Component) {
    FIELDS(m_race_button, m_race_button_fuel_container, m_race_button_fuel_text,
           m_race_button_tickets_container, m_race_button_tickets_text, m_race_button_completed_parent,
           m_race_button_race_elements_parent);
}

void CarRequiredPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    // Kept in a member because OnGoToShop passes the same list on. The text below is set even when
    // no car is found, but the picture and the shop button are then hidden.
    m_cars = GetAvailableCars(*m_popupData);
    SetText(m_carRequiredText, RequirementText(*m_popupData));
    SetActive(m_carImageContainer, !m_cars.IsEmpty() && !m_cars.First()->ImageName.empty());
    SetActive(m_shopButton, !m_cars.IsEmpty());
    if (!m_cars.IsEmpty())
        LoadPicture(m_carImage, m_cars.First()->ImageName + "_Thumb", ScreenImageFlags::Car);
}

void CarRequiredPopup::OnGoToShop() {
    // The popups are closed before the change of screen. The shop opens on its car selection
    // overlay, narrowed to the cars found by the last refresh.
    Navigation::CloseAllPopups();
    SplashScreenData::GoToScreen(
        ScreenNames::ShopScreen, SplashScreenData::RevealImageType::NightTime,
        Make<ShopScreenData>(OverlayNames::ShopCarsSelectOverlay, Make<ShopCarsSelectData>(m_cars)));
}

void HardRacePopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // Without popup data the payload of an earlier refresh stays. The car card does not depend on
    // that data: it shows the car now selected in the garage.
    if (m_popupData) m_raceEventPayload = m_popupData->m_raceEventPayload;
    if (m_carCard) m_carCard->RefreshData(Game::UserCarManager()->SelectedUserCar());
}

void HardRacePopup::OnRaceAnywayClicked() {
    if (m_raceEventPayload) AnnounceRaceStart(m_raceEventPayload);
    Close();
}

void HardRacePopup::OnUpgradeClicked() {
    // Starts no upgrade itself: it routes the request, which carries no payload, and closes the
    // popup.
    EventRouter::Route(GameUIEventCode::RaceUpgradeRequested);
    Close();
}

void RaceButtonElement::Refresh(int fuelCost, int ticketCost, bool completed) {
    SetInteractable(m_race_button, !completed);
    // A cost of zero hides its container. Refresh(5, 0, false) shows 5 fuel, no tickets and a
    // button that can be pressed. A completed race hides both costs, whatever their amounts, and
    // disables the button.
    SetActive(m_race_button_fuel_container, !completed && fuelCost > 0);
    SetActive(m_race_button_tickets_container, !completed && ticketCost > 0);
    SetText(m_race_button_fuel_text, std::to_string(fuelCost));
    SetText(m_race_button_tickets_text, std::to_string(ticketCost));
    SetActive(m_race_button_race_elements_parent, !completed);
    SetActive(m_race_button_completed_parent, completed);
}

namespace {

const ScreenSample kCarRequiredSample({.name = PopupNames::CarRequiredPopup, .data = [] {
                                           // Names neither a car nor a maker, so with tier 2 it
                                           // shows the class text that mentions a tier.
                                           return Make<CarRequiredPopupData>(CarClass::OffRoad, 2);
                                       }});
const ScreenSample kHardRaceSample({.name = PopupNames::HardRacePopup, .data = [] {
                                        return Make<RacePopupData>(SampleRace(RaceEventType::Ladder));
                                    }});

}  // namespace

}  // namespace torvex::game
