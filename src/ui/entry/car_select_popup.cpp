/*
 * Offers the cars that fit a race and makes the chosen one the selected car. A pick in the list
 * arrives as an event and unlocks the confirm button; Confirm then asks the garage for the change,
 * and the popup closes once the garage's selected car is the picked one. Only after the transition
 * out does the race's popup open, if the request wants it. m_hasConfirmed carries the difference
 * between a close after a choice and any other close across that transition.
 */
#include "ui/entry/car_select_popup.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/styles.h"
#include "game/entry/car_choice.h"
#include "game/entry/race_popups.h"
#include "ui/cars/car_card.h"
#include "ui/cars/car_list.h"
#include "ui/entry/race_looks.h"
#include "ui/entry/sample_races.h"
#include "ui/kit/frame.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/live_events/event_logo.h"
#include "ui/live_events/event_samples.h"
#include "ui/main/destinations.h"
#include "ui/race/race_event_name_element.h"

namespace torvex::game {
namespace {

using Key = LocalisationKeys;

// Chooses among five texts by the criteria, the tiers the race accepts and whether there is a car
// to offer. A race of a single tier names tier, class and the selected car; with no cars to offer,
// the selected car is left out.
std::string MessageOf(const CarSelectPopupData& request, bool hasCars) {
    const Shared<RaceEventPayload>& race = request.m_raceEventPayload;
    // Has to come first: the lines below read the race, and special criteria outweigh its tier and
    // class.
    if (request.m_raceEventEntryCriteria || !race)
        return Localise(Key::CAR_SELECT_POPUP_ENTRY_CRITERIA_MESSAGE);
    const Shared<CarData> selected = Game::UserCarManager()->SelectedUserCarData();
    const std::string car = selected ? selected->DisplayName : "",
                      tier = TierDatabase::GetString(race->Tier());
    const std::string carClass = CarClassName(race->CarClass());
    if (AcceptsAnyTier(*race))
        return hasCars ? LocaliseFormat(Key::CAR_SELECT_POPUP_CAR_CLASS_MESSAGE, carClass, car)
                       : LocaliseFormat(Key::CAR_SELECT_POPUP_CAR_CLASS_NO_CARS_MESSAGE, carClass);
    return hasCars ? LocaliseFormat(Key::CAR_SELECT_POPUP_SINGLE_TIER_MESSAGE, tier, carClass, car)
                   : LocaliseFormat(Key::CAR_SELECT_POPUP_SINGLE_TIER_NO_CARS_MESSAGE, tier, carClass);
}

}  // namespace

DESCRIBE(CarSelectPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_frameColour, m_title, m_pvgTopPanelRoot, m_pvgTopPanelLogo,
           m_pvgTopPanelRaceName, m_defaultTopPanelCarSelectElement, m_defaultTopPanelTierMessageLabel,
           m_carSelectScrollRect, m_confirmButton, m_noCarsPanel, m_shopButton);
    OPERATIONS(OnGoToShop);
}

void CarSelectPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // Without data the current request and the pick made so far stay as they are.
    if (!m_popupData) return;
    m_request = m_popupData;
    // A new request voids the earlier pick. An m_hasConfirmed left over from before would open the
    // race's popup after a mere dismissal.
    m_selectedUserCar = nullptr;
    m_hasConfirmed = false;
    ShowHeading();

    const List<Shared<UserCar>> cars = CarsOnOffer(*m_request);
    m_defaultTopPanelCarSelectElement->RefreshData(Game::UserCarManager()->SelectedUserCar());
    SetText(m_defaultTopPanelTierMessageLabel, MessageOf(*m_request, !cars.IsEmpty()));
    m_carSelectScrollRect->Init(cars, m_request->m_raceEventPayload);
    m_carSelectScrollRect->SetSelectedIndex(-1);
    // Nothing is picked yet; OnCarSelected unlocks the button.
    SetInteractable(m_confirmButton, false);
    SetActive(m_confirmButton, !cars.IsEmpty());
    SetActive(m_noCarsPanel, cars.IsEmpty());
    SetActive(m_shopButton, cars.IsEmpty());
}

// A ghost event heads the choice with its own name, colour and logo, and with the race.
void CarSelectPopup::ShowHeading() {
    const Shared<EventBase>& event = m_request->m_pvgEvent;
    SetText(m_title, event ? event->name.value_or("") : Localise(Key::SELECT_CAR));
    // The alert colour serves both a request without an event and an event that brings no colour.
    if (m_frameColour)
        m_frameColour->SetColour(event && event->backImageColour ? event->backImageColour->ToColor()
                                                                 : Styles::GetColour("alert"));
    SetActive(m_pvgTopPanelRoot, event != nullptr);
    if (!event) return;
    if (m_pvgTopPanelLogo) m_pvgTopPanelLogo->Refresh(event);
    if (m_pvgTopPanelRaceName) m_pvgTopPanelRaceName->Refresh(m_request->m_raceEventPayload);
}

void CarSelectPopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    SubscribeTo(GameUIEventCode::CarSelected, &CarSelectPopup::OnCarSelected);
    SubscribeTo(GameEventCode::UserCar_CarFusionSkipped, &CarSelectPopup::OnCarFusionSkipped);
    SubscribeTo(GameEventCode::UserCar_SelectedCarChanged, &CarSelectPopup::CloseOnceSelected);
}

void CarSelectPopup::OnCarSelected(const Value& payload) {
    const auto car = payload.If<Shared<UserCar>>();
    if (!car) return Debug::LogError("CarSelectPopup:OnCarSelected expected to receive a UserCar!");
    m_selectedUserCar = *car;
    SetInteractable(m_confirmButton, true);
}

void CarSelectPopup::OnCarFusionSkipped(const Value& payload) {
    const Shared<UserCar> car = payload.If<Shared<UserCar>>().value_or(nullptr);
    // Only news of the picked car counts: with car 7 picked, a skipped fusion of car 9 changes
    // nothing here.
    if (!car || !m_selectedUserCar || car->userCarId != m_selectedUserCar->userCarId) return;
    m_selectedUserCar = car;
    m_carSelectScrollRect->OnCarFusionStateChanged(car);
}

void CarSelectPopup::Confirm(const Ref<Node>&) {
    const Ref<UserCarManager> garage = Game::UserCarManager();
    // Looked up again by its id, so that the garage's present object is used and not the one the
    // list handed over. A null ends the confirmation.
    const Shared<UserCar> car =
        m_selectedUserCar ? garage->GetUserCar(m_selectedUserCar->userCarId) : nullptr;
    if (!car) return;
    // When the question is put, nothing is sent yet and the button stays enabled, so the player
    // can confirm again afterwards.
    if (AskToSkipFusion(car)) return;
    // Locked before the change is asked for, so that a second press can't ask for it again while
    // the answer is awaited.
    SetInteractable(m_confirmButton, false);
    // A hero car can be selected directly. Another one needs the selected car's slot: with car 3
    // selected and car 8 picked, the call gets 3 and then 8.
    if (garage->IsHeroCar(car->userCarId))
        garage->SetSelectedUserCar(car);
    else
        garage->ChangeGarageSlot(garage->SelectedUserCar()->userCarId, car->userCarId);
}

void CarSelectPopup::CloseOnceSelected() {
    const Shared<UserCar> selected = Game::UserCarManager()->SelectedUserCar();
    // The event alone doesn't prove that the choice went through, so the ids are compared: with
    // car 8 picked, a change to car 3 leaves the popup open.
    m_hasConfirmed = selected && m_selectedUserCar && selected->userCarId == m_selectedUserCar->userCarId;
    if (m_hasConfirmed) Close();
}

void CarSelectPopup::OnGoToShop() {
    // This way out doesn't set m_hasConfirmed, so no race popup follows the player to the shop.
    Navigation::CloseAllPopups();
    GoToShop(OverlayNames::ShopCarsFilterOverlay);
}

void CarSelectPopup::OnHasTransitionedOut() {
    BlurredPopupBase::OnHasTransitionedOut();
    // The exchange stands first, so the flag is cleared even if no race popup follows, and
    // m_request is read only after a confirmed choice. The race is then fitted to the car that is
    // selected now.
    if (std::exchange(m_hasConfirmed, false) && m_request->m_openRacePopup && m_request->m_raceEventPayload)
        OpenRacePopup(RaceForSelectedCar(*m_request->m_raceEventPayload), false);
}

namespace {

ScreenSample Sample(const char* variant, int32_t tier) {
    return ScreenSample({.name = PopupNames::CarSelectPopup, .variant = variant, .data = [=] {
                             return Make<CarSelectPopupData>(MapRace(
                                 CarClass::Road, tier, RaceEventType::Ladder, MapSlotIndex::None, {}, 0));
                         }});
}

const ScreenSample kSamples[] = {
    Sample("", 2), Sample("none", 5),
    ScreenSample({.name = PopupNames::CarSelectPopup, .variant = "ghosts", .data = []() -> Value {
                      // Borrows race and event from the live event's sample, so that the heading
                      // has a real event to show. If that sample holds other data, this one is
                      // empty.
                      const auto entered =
                          SampleOfEvent(LiveEventType::PvG, true).If<Shared<LiveEventRacePopupData>>();
                      if (!entered) return {};
                      const auto choice = Make<CarSelectPopupData>((*entered)->m_raceEventPayload);
                      choice->m_pvgEvent = (*entered)->m_event;
                      return choice;
                  }})};

}  // namespace

}  // namespace torvex::game
