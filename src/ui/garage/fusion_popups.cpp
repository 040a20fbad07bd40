/*
 * Carries a fusion through a chain of popups, from the choice of fodder to the reveal of the new
 * star. Confirming sends the request, and its success closes the first popup; the next one is
 * opened from OnHasTransitionedOut, so two popups of the chain don't overlap. The waiting popup
 * ends when its timer runs out or a paid skip succeeds, and both go through Finish. Flags set
 * before closing tell the transition handlers whether the chain goes on or the player just backed
 * out.
 */
#include "ui/garage/fusion_popups.h"

#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/garage/car_data_utils.h"
#include "game/garage/car_inventory.h"
#include "game/garage/user_car_manager.h"
#include "game/player/user_profile_manager.h"
#include "game/popups/shortfall_data.h"
#include "ui/cars/car_list.h"
#include "ui/garage/fusion_screen.h"
#include "ui/kit/elements.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {
namespace {

constexpr float kStarDelay = 0.3f, kStarDropSeconds = 0.35f, kStarStartScale = 5;

// Pairs each car with its worth in fusion points, keeping the order. The points shown and the
// trimming both use this, so they agree on what a car is worth.
std::vector<FodderCar> WithPoints(const List<Shared<UserCar>>& cars) {
    std::vector<FodderCar> fodder;
    for (const Shared<UserCar>& car : cars)
        fodder.push_back({car, CarDataUtils::CalculateFusionPointsConversionValue(car)});
    return fodder;
}

void OpenSkipPopup(const Shared<UserCar>& car) {
    Navigation::OpenPopup(PopupNames::ConfirmCarFusionSkipPopup, Make<ConfirmCarFusionSkipPopupData>(car));
}

}  // namespace

DESCRIBE(FusionCarsData, VantorPopupData) {}
DESCRIBE(ConfirmCarFusionPopup, VantorScreenBase) {
    FIELDS(m_confirmButtonText, m_confirmButtonIcon, m_fusionInfoElement, m_carSelectScrollRect);
}
DESCRIBE(CarsNotNeededToFusePopup, VantorScreenBase) { FIELDS(m_carSelectScrollRect); }
DESCRIBE(ConfirmCarFusionSkipPopup, VantorScreenBase) {
    FIELDS(m_price, m_timeRemainingText, m_fusedCarSelectElement);
}
DESCRIBE(FusionCompletePopup, VantorScreenBase) {
    FIELDS(m_blurredImage, m_carSelectElement, m_stars);
    OPERATIONS(Skip);
}

// ---------------------------------------------------------------- confirming

void ConfirmCarFusionPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    // Cleared for a popup that is shown again, since the flag decides both whether Confirm acts
    // and what opens after closing.
    m_fusionStarted = false;
    m_cars = m_popupData;
    const Shared<CarData> car =
        m_cars->m_userCar ? CarDatabase::GetByGUID(m_cars->m_userCar->carId) : nullptr;
    // A target missing from the catalogue has no price or requirement to show. Confirm makes the
    // same lookup and does nothing then.
    if (!car) return;

    int32_t points = 0;
    for (const FodderCar& fodder : WithPoints(m_cars->m_userCarList)) points += fodder.points;
    m_fusionInfoElement->ShowCars(m_cars->m_userCar);
    m_fusionInfoElement->UpdateInfo(*car, points, true);
    SetText(m_confirmButtonText, FormatAmount(car->FusionCreditsRequiredToFuse));
    ShowFusionCreditIcon(m_confirmButtonIcon, car->Manufacturer);
    m_carSelectScrollRect->Init(m_cars->m_userCarList, nullptr);
}

void ConfirmCarFusionPopup::Confirm(const Ref<Node>&) {
    const Shared<UserCar> target = m_cars ? m_cars->m_userCar : nullptr;
    const Shared<CarData> car = target ? CarDatabase::GetByGUID(target->carId) : nullptr;
    if (!car || m_fusionStarted) return;

    PlaySound(SoundClipNames::FuseConfirm);
    EventRouter::Route(GameUIEventCode::CarFusionStarted);
    // The chosen fodder is split against the points required. Only the used part goes into the
    // request; the saved part is kept for the popup that follows.
    const TrimmedFodder fodder =
        TrimFodder(WithPoints(m_cars->m_userCarList), car->FusionPointsRequiredToFuse);
    m_savedCars = fodder.saved;
    const auto onStarted = [popup = Ref<ConfirmCarFusionPopup>(this)] {
        if (popup) {
            // The flag must be set before Close, because OnHasTransitionedOut reads it to tell a
            // started fusion from a cancelled one.
            popup->m_fusionStarted = true;
            popup->Close();
        }
        // Success is announced even if the popup no longer exists.
        EventRouter::Route(GameUIEventCode::CarFusionSucceeded);
    };
    // A failure only routes an event. The flag stays false and the popup stays open, so the player
    // can confirm again.
    Game::UserCarManager()->FuseCar(target, fodder.used, onStarted,
                                    [] { EventRouter::Route(GameUIEventCode::CarFusionFailed); });
}

void ConfirmCarFusionPopup::OnHasTransitionedOut() {
    VantorPopupBase::OnHasTransitionedOut();
    // Reading and clearing in one step lets a start open just one following popup. A popup closed
    // without a start ends the chain here.
    if (!std::exchange(m_fusionStarted, false)) return;
    if (m_savedCars.IsEmpty()) return OpenSkipPopup(m_cars->m_userCar);
    Navigation::OpenPopup(PopupNames::CarsNotNeededToFusePopup,
                          Make<FusionCarsData>(m_cars->m_userCar, m_savedCars));
}

void CarsNotNeededToFusePopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    m_fusedCar = m_popupData->m_userCar;
    m_carSelectScrollRect->Init(m_popupData->m_userCarList, nullptr);
}

void CarsNotNeededToFusePopup::OnHasTransitionedOut() {
    VantorPopupBase::OnHasTransitionedOut();
    // With no fused car nothing opens afterwards. The exchange also keeps a later closing from
    // opening the skip popup for the same car again.
    if (const Shared<UserCar> car = std::exchange(m_fusedCar, nullptr)) OpenSkipPopup(car);
}

// ---------------------------------------------------------------- waiting

void ConfirmCarFusionSkipPopup::RefreshContent(const Value& payload) {
    VantorPopupBase::RefreshContent(payload);
    if (!m_popupData) return;
    // A routine left from an earlier showing would go on writing labels and could finish the popup
    // for the new car.
    Stop(m_fusionTimerCoroutine);
    m_fusionFinished = false;
    m_userCar = m_popupData->m_userCar;
    m_fusedCarSelectElement->RefreshData(m_userCar);

    const Shared<CarData> car = m_fusedCarSelectElement->CarData();
    m_previousCar =
        car && car->FusePreviousCarId.IsValid() ? CarDatabase::GetByGUID(car->FusePreviousCarId) : nullptr;
    if (!m_previousCar) return;
    // The order matters: SecondsLeft reads the car set above, and the routine's first price needs
    // the generator to exist.
    m_costToSkipGenerator.emplace(SecondsLeft());
    m_fusionTimerCoroutine = Start(UpdateFusionLabel());
}

// The body runs before the test, so the time and price are written at least once, even for a
// fusion that is already done. After that they are renewed once per real second.
Routine ConfirmCarFusionSkipPopup::UpdateFusionLabel() {
    do {
        SetText(m_timeRemainingText,
                m_userCar->getFormattedTimeSpanToFusionCompletion(Game::ServerUtcDateTime()));
        m_price->Show(Currency::Type::Gold, Price());
        co_await RealSeconds(1);
    } while (m_userCar->isWaitingForFusionTimer(Game::ServerUtcDateTime()));
    // The handle is dropped before Finish because closing the popup stops the routine it names,
    // which here would be the one still running.
    m_fusionTimerCoroutine = {};
    Finish();
}

float ConfirmCarFusionSkipPopup::SecondsLeft() const {
    const DateTime now = Game::ServerUtcDateTime();
    // A car without a completion time counts as having 0 seconds left.
    return static_cast<float>((m_userCar->fusionCompletionTime.value_or(now) - now).TotalSeconds());
}

int32_t ConfirmCarFusionSkipPopup::Price() {
    // A skip costs at least 1 gold, however little time is left. When the generator isn't valid,
    // the previous car's fixed price is used in place of one based on the time.
    return std::max(1, m_costToSkipGenerator->IsValid() ? m_costToSkipGenerator->GetNextCost(SecondsLeft())
                                                        : m_previousCar->SkipDeliveryTimeGoldCost);
}

void ConfirmCarFusionSkipPopup::Confirm(const Ref<Node>&) {
    if (!m_previousCar || m_fusionFinished) return;
    // The timer may have run out since the label's last update. The fusion is then complete, so
    // the popup finishes without charging.
    if (!m_userCar->isWaitingForFusionTimer(Game::ServerUtcDateTime())) return Finish();

    // The price is worked out again at the tap, as it can differ from the one on the label. A
    // price of 120 against a balance of 100 opens the mini shop for 20.
    const int32_t missing = Price() - Game::UserProfileManager()->Balance(Currency::Type::Gold);
    if (missing > 0) return MiniShopPopupData::Show(Currency::Type::Gold, missing);
    Game::UserCarManager()->SkipFuseCar(m_userCar, [popup = Ref<ConfirmCarFusionSkipPopup>(this)] {
        if (popup) popup->Finish();
    });
}

void ConfirmCarFusionSkipPopup::Finish() {
    // The timer and the skip callback can both arrive here; the exchange lets only the first one
    // close the popup.
    if (!std::exchange(m_fusionFinished, true)) Close();
}

void ConfirmCarFusionSkipPopup::OnWillTransitionOut() {
    VantorPopupBase::OnWillTransitionOut();
    Stop(m_fusionTimerCoroutine);
}

void ConfirmCarFusionSkipPopup::OnHasTransitionedOut() {
    VantorPopupBase::OnHasTransitionedOut();
    // A skip has replaced the record with one that no longer waits.
    const Shared<UserCar> car =
        m_userCar && Game::Exists() ? Game::UserCarManager()->GetUserCar(m_userCar->userCarId) : nullptr;
    // The record is looked up again by id, and without one there is neither a car to list nor one
    // to reveal.
    if (!car) return;
    if (ScreenManager::Get()->IsCurrentScreen(ScreenNames::FusionScreen))
        Navigation::GoToScreen(ScreenNames::InventoryCarsScreen, car);
    // Set only by Finish, so a player who closes the popup during the wait gets no reveal. It
    // opens after the screen change above.
    if (m_fusionFinished)
        Navigation::OpenPopup(PopupNames::FusionCompletePopup, Make<FusionCompletePopupData>(car));
}

// ---------------------------------------------------------------- the reveal

void FusionCompletePopup::RefreshContent(const Value& payload) {
    BlurredPopupBase::RefreshContent(payload);
    const Shared<UserCar> car = m_popupData ? m_popupData->m_userCar : nullptr;
    if (!car) return;
    // Comes before the star is replaced below, so a star from an earlier reveal is returned to
    // full size and its routine stopped.
    Skip();
    m_carSelectElement->RefreshData(car);
    Game::UserCarManager()->RemovePendingFusionCar(car);

    const Shared<CarData> data = m_carSelectElement->CarData();
    if (!data) return;
    m_stars->Show(data->Stars, CarDataUtils::CalculateMaxStars(data));
    const auto& stars = m_stars->GetNode()->Children();
    // Stars count from 1 and children from 0, so a 3-star car animates child 2. A count outside
    // the row leaves no star to animate, and the row is shown still.
    m_starAnimated = data->Stars >= 1 && data->Stars <= std::ssize(stars) ? stars[data->Stars - 1] : nullptr;
    Analytics::CompleteFusion(car->userCarId, data);
}

void FusionCompletePopup::OnWillTransitionIn() {
    BlurredPopupBase::OnWillTransitionIn();
    PlaySound(SoundClipNames::FuseComplete);
    if (m_starAnimated) m_animation = Start(DropStar());
}

// The star is hidden at scale 0 during the delay, then shrinks from 5 to 1. Squaring the share
// makes it start slowly and land fast: halfway through, 0.5 squared is 0.25 and the scale is still
// 4.
Routine FusionCompletePopup::DropStar() {
    m_starAnimated->SetLocalScale(Vector3(0));
    co_await RealSeconds(kStarDelay);
    for (float seconds = 0; seconds < kStarDropSeconds; seconds += Clock::UnscaledStep()) {
        const float share = seconds / kStarDropSeconds;
        m_starAnimated->SetLocalScale(Vector3(Lerp(kStarStartScale, 1.0f, share * share)));
        co_await NextFrame();
    }
    // The loop ends without drawing a share of 1, so the final size is set exactly here.
    m_starAnimated->SetLocalScale(Vector3(1));
}

// Ends the drop in its final state. It does no harm when nothing is running, which is why showing
// and closing the popup can both call it.
void FusionCompletePopup::Skip() {
    Stop(m_animation);
    if (m_starAnimated) m_starAnimated->SetLocalScale(Vector3(1));
}

void FusionCompletePopup::OnWillTransitionOut() {
    BlurredPopupBase::OnWillTransitionOut();
    Skip();
}

namespace {

Value SampleCars() {
    const Shared<UserCar> target = SampleFusionTarget();
    const List<Shared<UserCar>> fodder = Game::UserCarManager()->GetFusionFodderCars(target);
    // Shows at most 3 cars and copes with a garage that offers fewer.
    fodder.All().resize(std::min<size_t>(fodder.All().size(), 3));
    return Make<FusionCarsData>(target, fodder);
}

// A copy, so the garage stays as it is.
Shared<UserCar> SampleFusedCar(double secondsLeft) {
    const auto car = Make<UserCar>();
    car->userCarId = SampleFusionTarget()->userCarId;
    car->setFusionResponse(CarDatabase::GetByGUID(SampleFusionTarget()->carId)->FuseNextCarId,
                           Game::ServerUtcDateTime().AddSeconds(secondsLeft));
    return car;
}

const ScreenSample kConfirm({.name = PopupNames::ConfirmCarFusionPopup, .data = SampleCars});
const ScreenSample kSaved({.name = PopupNames::CarsNotNeededToFusePopup, .data = [] {
                               const auto cars = *SampleCars().If<Shared<FusionCarsData>>();
                               // The null target makes closing this sample end there, without
                               // opening the skip popup.
                               return Make<FusionCarsData>(nullptr, cars->m_userCarList);
                           }});
const ScreenSample kSkip({.name = PopupNames::ConfirmCarFusionSkipPopup,
                          .data = [] { return Make<ConfirmCarFusionSkipPopupData>(SampleFusedCar(5400)); }});
// A completion time one second in the past gives a car whose wait is already over.
const ScreenSample kComplete({.name = PopupNames::FusionCompletePopup,
                              .data = [] { return Make<FusionCompletePopupData>(SampleFusedCar(-1)); }});

}  // namespace

}  // namespace torvex::game
