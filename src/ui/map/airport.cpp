/*
 * Offers a ticket for each map the player may fly to and covers the change of map with a splash
 * screen. AirportPopup picks the destinations and gives them to AirportTicketScrollRect, where
 * each item looks up its own ticket by index. A pressed ticket closes the popups and opens the
 * splash screen with the target screen as its data. The splash screen keeps that target in
 * RefreshContent and passes it to Reveal when it transitions in, so the content has to be
 * refreshed first.
 */
#include "ui/map/airport.h"

#include "core/easing.h"
#include "engine/camera/camera_blender.h"
#include "engine/uikit/group.h"
#include "engine/uikit/localisation/texts.h"
#include "engine/uikit/widgets/ui_tag.h"
#include "game/base/analytics.h"
#include "game/entry/race_state.h"
#include "game/hub/frontend.h"
#include "game/player/user_tier_manager.h"
#include "game/popups/ftue_step_data.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE_VALUE(WorldLocationData) {
    FIELDS(Location, LocationKey, LocationColor, LocationCarClass, LocationImagePath, FlightName, SeatNumber,
           LocationAirportNameKey, LocationAirportShortNameKey, LocationTargetScene);
}
DESCRIBE(AirportTicketScrollItem, VantorScrollerItem) {
    FIELDS(m_activeTicketContainer, m_inactiveTicketContainer, m_notificationContainer, m_ticketImage,
           m_bottomBarBackground, m_ticketName, m_flightName, m_seatNumber, m_fromValue, m_toLabel, m_toValue,
           m_uiTag);
    OPERATIONS(OnPressTicket);
}
DESCRIBE(AirportTicketScrollRect, VantorScrollRect) {}
DESCRIBE(AirportPopupData, VantorPopupData) {}
DESCRIBE(AirportPopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_locationDataArray, m_ticketScrollRect, m_airportName);
}
DESCRIBE(AirportSplashSpinner, Component) { FIELDS(m_spinnerImage, m_spinnerFrames, m_spinTime); }
DESCRIBE(AirportSplashScreen, VantorScreenBase) { FIELDS(m_fadeGroup, m_minSplashScreenDisplayTime); }

bool HasNewsAbroad(CarClass carClass) {
    return Game::UserTierManager()->IsCarClassUnlocked(carClass) &&
           !UserTierManager::IsEventIntroduced(carClass, 1, RaceEventType::DailyClass);
}

void AirportTicketScrollRect::Init(std::vector<WorldLocationData> tickets,
                                   const WorldLocationData& currentLocation) {
    m_locationDataList = std::move(tickets);
    m_currentLocation = currentLocation;
    // One item more than there are tickets: two tickets make three items, and index 2, which has
    // no data, becomes the empty one.
    SetItemCount(static_cast<int>(m_locationDataList.size()) + 1);
    RefreshContent();
}

void AirportTicketScrollItem::OnIndexChanged(int index) {
    VantorScrollerItem::OnIndexChanged(index);
    const auto list = FindInParents<AirportTicketScrollRect>(Inactive::Too);
    // The signed size keeps the comparison with an int index honest. An item outside a list, or
    // with an index below zero, counts as empty too.
    const bool isTicket = list && index >= 0 && index < std::ssize(list->Tickets());
    SetActive(m_activeTicketContainer, isTicket);
    SetActive(m_inactiveTicketContainer, !isTicket);
    if (isTicket) RefreshData(list->Tickets()[static_cast<size_t>(index)], list->CurrentLocation());
}

void AirportTicketScrollItem::RefreshData(const WorldLocationData& to, const WorldLocationData& from) {
    // Kept for OnPressTicket, which gets no argument to tell it where this ticket leads.
    m_target = to.LocationTargetScene;
    LoadPicture(m_ticketImage, to.LocationImagePath, ScreenImageFlags::Map);
    for (const Ref<Graphic>& coloured : {m_bottomBarBackground, m_toLabel, Ref<Graphic>(m_toValue)})
        SetTint(coloured, to.LocationColor);
    SetText(m_ticketName, Localise(to.LocationKey.Value()));
    SetText(m_flightName, LocaliseFormat(LocalisationKeys::AIRPORT_POPUP_FLIGHT_NAME, to.FlightName));
    SetText(m_seatNumber, LocaliseFormat(LocalisationKeys::AIRPORT_POPUP_FLIGHT_SEAT, to.SeatNumber));
    SetText(m_fromValue, Localise(from.LocationAirportShortNameKey.Value()));
    SetText(m_toValue, Localise(to.LocationAirportShortNameKey.Value()));
    SetActive(m_notificationContainer, HasNewsAbroad(to.LocationCarClass));
    if (m_uiTag) m_uiTag->SetCustomTag("AirportPopupTicket" + NameOf(to.Location));
}

void AirportTicketScrollItem::OnPressTicket() {
    Navigation::CloseAllPopups();
    Navigation::GoToScreen(ScreenNames::AirportSplashScreen, m_target);
}

void AirportPopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    // If the current place isn't in the array, the airport name and the tickets stay as they were.
    const auto here = std::ranges::find(m_locationDataArray, Location(), &WorldLocationData::Location);
    if (here == m_locationDataArray.end()) return;
    SetText(m_airportName, Localise(here->LocationAirportNameKey.Value()));

    // Works on a copy, because the full array is searched again at the next refresh and the
    // iterator here still points into it.
    std::vector<WorldLocationData> destinations = m_locationDataArray;
    // Drops the place the player is in and those whose class is still locked. A place with class
    // None needs no unlocking and stays.
    std::erase_if(destinations, [&](const WorldLocationData& place) {
        return place.Location == here->Location ||
               (place.LocationCarClass != CarClass::None &&
                !Game::UserTierManager()->IsCarClassUnlocked(place.LocationCarClass));
    });
    m_ticketScrollRect->Init(std::move(destinations), *here);
    m_ticketScrollRect->SetScrollable(!IsLedBy(FTUEStep::ItalyIntroduction));
}

// The tutorial only leads to Italy, never back.
void AirportPopup::OnOverlaysRefreshed() {
    BlurredPopupBase::OnOverlaysRefreshed();
    constexpr float kDelay = 0.5f;
    if (Location() == WorldLocation::Italy || !IsOnTheWayToItaly()) return;

    const auto steps = List<Shared<FTUEStepData>>::New();
    // While the introduction leads, step 0 with the boss's line comes before step 1. Otherwise
    // step 1 is the whole list.
    if (IsLedBy(FTUEStep::ItalyIntroduction)) {
        steps.Add(Make<FTUEStepData>(0, kDelay));
        steps.Last()->m_messages = {LocalisationKeys::FTUE_ITALY_INTRO_DIALOGUE_2};
        steps.Last()->m_title = LocalisationKeys::ITALY_BOSS_NAME;
        steps.Last()->m_characterImageName = "BossTier_IT_Panel";
    }
    steps.Add(Make<FTUEStepData>(1, kDelay));
    Navigation::OpenOverlay(OverlayNames::FTUEAirportPopupOverlay, steps);
}

// ---------------------------------------------------------------- the flight

void AirportSplashSpinner::OnUpdate() {
    // Without frames the modulo below would divide by zero.
    if (m_spinnerFrames.empty()) return;
    // The frame follows from the clock alone, so nothing is counted between updates. At 0.1
    // seconds a frame and four frames, 1.25 seconds give frame 12, which wraps round to the first
    // picture.
    const auto frame = static_cast<size_t>(Clock::RealTime() / m_spinTime);
    m_spinnerImage->SetSprite(m_spinnerFrames[frame % m_spinnerFrames.size()]);
}

void AirportSplashScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    m_screenToFollow = Navigation::DataOf(payload).If<ScreenNames>();
}

void AirportSplashScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    Analytics::LastSplashScreenShowTime = Clock::RealTime();
    // The error doesn't end the method: None goes on to Reveal, which still fades the screen in
    // but then goes nowhere.
    if (!m_screenToFollow)
        Debug::LogError("AirportSplashScreen expected to receive the map to fly to. The player stays here.");
    Start(Reveal(m_screenToFollow.value_or(ScreenNames::None)));
}

void AirportSplashScreen::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    Analytics::LastSplashScreenHideTime = Clock::RealTime();
}

// Shows the screen for its minimum time and fades the group in meanwhile. With the defaults the
// fade is over after 0.45 seconds and the group stays opaque for the other 0.4.
Routine AirportSplashScreen::Reveal(ScreenNames target) {
    for (const double start = Clock::RealTime(); Clock::RealTime() < start + m_minSplashScreenDisplayTime;) {
        const auto seconds = static_cast<float>(Clock::RealTime() - start);
        m_fadeGroup->SetAlpha(EasingFunctions::SineEaseIn(Clamp01(seconds / kFadeGroupFadeInTime)));
        co_await NextFrame();
    }
    // Frames rarely end exactly on time, and a minimum shorter than the fade would leave the group
    // half transparent.
    m_fadeGroup->SetAlpha(1);
    // The minimum time may run out while the camera is still blending, so the change of screen
    // waits for that as well.
    co_await Until([] { return !CameraBlender::IsBlending(); });
    // The screen may have been closed during the waits, and then it must not pull the player to
    // another one.
    if (target != ScreenNames::None && IsOpen()) Frontend::GoToScreen(target);
}

namespace {

void OpenFirstFlight() {
    Navigation::OpenPopup(PopupNames::AirportPopup);
    const auto step = Make<FTUEStepData>(0, 0.5f);
    step->m_messages = {LocalisationKeys::FTUE_ITALY_INTRO_DIALOGUE_2};
    Navigation::OpenOverlay(OverlayNames::FTUEAirportPopupOverlay, List<Shared<FTUEStepData>>{step});
}

// None as the target keeps Reveal from moving on, so the sample stays on the splash screen.
const ScreenSample kFlightSample({.name = ScreenNames::AirportSplashScreen,
                                  .data = [] { return ScreenNames::None; }});
const ScreenSample kLessonSample({.name = OverlayNames::FTUEAirportPopupOverlay, .open = OpenFirstFlight});

}  // namespace

}  // namespace torvex::game
