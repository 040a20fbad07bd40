/*
 * Draws the card, stars and buttons over a car reveal by reading the delivery's timeline at each
 * update, so a skip or a new car needs no clean-up of animations here. SetupCurrentCar fills the
 * card from the car the place holds, and RevealNextCar swaps that car behind a fade and then fills
 * the card again. The handle m_nextCar hides the next button during a swap and keeps a second one
 * from starting. RefreshContent has to store the kind of pending cars before the screen can ask
 * for the next one.
 */
#include "ui/cars/car_delivery_screen.h"

#include "core/colour_utils.h"
#include "core/easing.h"
#include "engine/object/template.h"
#include "engine/render/particles.h"
#include "engine/uikit/group.h"
#include "engine/uikit/widgets/spinner_element.h"
#include "game/audio/audio_manager.h"
#include "game/base/game.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/car_delivery.h"
#include "game/player/ftue_manager.h"
#include "game/popups/splash_screen_data.h"
#include "ui/cars/car_card.h"
#include "ui/garage/inventory_home.h"
#include "ui/kit/elements.h"
#include "ui/kit/frame.h"
#include "ui/kit/palette.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {
namespace {

// Seconds of the timeline.
constexpr float kSkippableFrom = 0.5f, kCardFrom = 6, kCardUntil = 6.4f;
constexpr float kFirstStar = 6.6f, kStarGap = 0.4f, kStarDrop = 0.2f;  // as its sounds

constexpr float kStarStartScale = 4, kSparkSaturation = 0.35f;

bool HasCompletedGarageLesson() {
    return Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::CarInventory,
                                                    FTUEStep::CarInventoryIntroduction);
}

}  // namespace

DESCRIBE(CarDeliveryScreen, VantorScreenBase) {
    FIELDS(m_skipTrigger, m_nextButton, m_fadeOutGroup, m_cardGroup, m_spinnerElement, m_carSelectElement,
           m_tierColour, m_garageButton);
    OPERATIONS(OnSkip, OnNextClicked, OnGarageClicked);
}

void CarDeliveryScreen::OnCreate() {
    VantorScreenBase::OnCreate();
    const Ref<Node> stars = m_carSelectElement->Stars()->GetNode();
    // The sparks keep the order of the stars and hang directly under them. ShowStars relies on
    // both: the index gives a star its time, and the parent of the sparks is the star it scales.
    for (int i = 0; i < stars->ChildCount(); ++i)
        m_starParticles.push_back(InstantiateAs<ParticleSystem>("StarSparks", stars->Child(i)));
}

void CarDeliveryScreen::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    const auto kind = Navigation::DataOf(payload).If<PendingCarsToReveal>();
    if (!kind) Debug::LogError("{0} expected a Game.PendingCarsToReveal; no car is delivered.", NameText());
    // A payload of another type counts as None, so the kind from an earlier visit does not linger.
    m_pendingCarsToReveal = kind.value_or(PendingCarsToReveal::None);
    // SetupCurrentCar only ever raises this flag, so it has to be lowered here for each visit.
    m_anyCarAddedToGarage = false;
    // A swap stopped by OnWillTransitionOut may have left the fade partly or fully opaque.
    m_fadeOutGroup->SetAlpha(0);
    OnUpdate();
}

void CarDeliveryScreen::OnWillTransitionIn() {
    VantorScreenBase::OnWillTransitionIn();
    AudioManager::HoldMusic(2.5f);
    if (CarDelivery::Exists()) SetupCurrentCar();
}

void CarDeliveryScreen::OnWillTransitionOut() {
    VantorScreenBase::OnWillTransitionOut();
    ShowGarageButton(false);  // and its lesson, which may still be waiting to point at it
    // A swap cut off here never reaches its own StopSpinner, so the spinner is stopped separately.
    Stop(m_nextCar);
    m_spinnerElement->StopSpinner();
    AudioManager::StartMusic();
}

void CarDeliveryScreen::OnHasTransitionedOut() {
    VantorScreenBase::OnHasTransitionedOut();
    // The car stays until the transition is over; destroyed earlier, it would vanish while the
    // screen is still leaving.
    if (CarDelivery::Exists()) {
        CarDelivery::Get()->DestroyCar();
        CarDelivery::Get()->DestroySFX();
    }
    Resources::UnloadUnused();
}

void CarDeliveryScreen::SetupCurrentCar() {
    const CarDelivery& place = *CarDelivery::Get();
    // The flag stays up once a car has raised it, so one car outside the hero slots is enough for
    // the garage button after the last reveal. A delivery with catalogue data alone does not raise
    // it.
    if (place.UserCar() && !Game::UserCarManager()->IsHeroCar(place.UserCar()->userCarId) &&
        Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::LadderIntroduction))
        m_anyCarAddedToGarage = true;

    if (place.UserCar())
        m_carSelectElement->RefreshData(place.UserCar());
    else
        m_carSelectElement->RefreshData(place.CarData());
    // Without catalogue data there is no tier to take a colour from, and frame and sparks keep the
    // one they had.
    if (!place.CarData()) return;

    const Colour tierColour = Palette::GetColour(Palette::TierToMainTierKey(place.CarData()->Tier));
    m_tierColour->SetColour(tierColour);
    // Only the hue comes from the tier. Saturation 0.35 at full brightness gives pale sparks even
    // where the tier's own colour is dark.
    for (const Ref<ParticleSystem>& sparks : m_starParticles)
        sparks->m_startColour = ColourUtils::HsvToRgb(ColourUtils::HueOf(tierColour), kSparkSaturation, 1);
}

// One after the other drops into the row and throws sparks. A skip shows them all at once.
void CarDeliveryScreen::ShowStars(float time) {
    constexpr float kSparksInTime = 0.2f;
    size_t landed = 0;
    for (size_t i = 0; i < m_starParticles.size(); ++i) {
        // The third star, i = 2, begins at 6.6 + 2 * 0.4 = 7.4 s and lands at 7.6 s. As the drop
        // is shorter than the gap, one star has landed before the next begins.
        const float begin = kFirstStar + kStarGap * static_cast<float>(i), end = begin + kStarDrop;
        // Scale 0 hides a star until its turn. Halfway through the drop the cubic gives 0.125, so
        // the scale is still 4 - 3 * 0.125 = 3.625 and most of the shrinking comes at the end.
        const float scale =
            time < begin ? 0 : Lerp(kStarStartScale, 1.0f, Ease(Easing::CubicIn, Fraction(time, begin, end)));
        m_starParticles[i]->GetNode()->Parent()->SetLocalScale(Vector3(scale));
        if (time < end) continue;
        landed = i + 1;
        // The count from the last update lets sparks start once per landing. The first star lands
        // at 6.8 s: an update at 6.82 s plays them, the next finds m_landedStars at 1 and does
        // not. If time jumps beyond 7 s, the star is simply there without sparks.
        if (landed > m_landedStars && time < end + kSparksInTime) m_starParticles[i]->Play();
    }
    // Written after the loop, which still compares with the old count. It also falls back to 0
    // when the timeline starts again, so the next car's stars throw sparks too.
    m_landedStars = landed;
}

// Everything follows the timeline, so a skip needs no animation of its own. Without a car there is only the button.
void CarDeliveryScreen::OnUpdate() {
    const Ref<CarDelivery>& place = CarDelivery::Get();
    const bool isPlaying = place && place->IsTimelinePlaying();
    const float time = place ? place->TimelineTime() : 0;
    // Skip needs a playing timeline and next a finished one, so the two never show together. In
    // the first half second, and during a swap after the timeline has ended, neither does.
    SetActive(m_skipTrigger, isPlaying && time > kSkippableFrom);
    SetActive(m_nextButton, !isPlaying && !m_nextCar.IsRunning());
    m_cardGroup->SetAlpha(Fraction(time, kCardFrom, kCardUntil));
    ShowStars(time);
    // Has to follow the lines above, as it reads the state just given to the next button.
    ShowGarageButton(IsOpen() && m_nextButton->IsActiveSelf() && m_anyCarAddedToGarage &&
                     !Game::Get()->HasPendingCarToReveal(m_pendingCarsToReveal));
}

void CarDeliveryScreen::ShowGarageButton(bool isShown) {
    // OnUpdate calls this constantly. The button's own state serves as memory, so the lesson and
    // its overlay are touched only when the button appears or goes.
    if (isShown == m_garageButton->IsActiveSelf()) return;
    m_garageButton->SetActive(isShown);
    if (!isShown) return Navigation::CloseOverlay(OverlayNames::FTUECarDeliveryScreenOverlay);

    if (HasCompletedGarageLesson()) return;
    // A lesson already under way is not started again, but its overlay still has to be opened for
    // the new button.
    if (!IsInCarInventoryTutorial())
        Game::FTUEManager()->StartFTUEStep(FTUEStory::CarInventory, FTUEStep::CarInventoryIntroduction, true);
    Navigation::OpenOverlay(OverlayNames::FTUECarDeliveryScreenOverlay,
                            CarInventoryLesson(0, LocalisationKeys::FTUE_CAR_INVENTORY_DIALOGUE_1), true);
}

void CarDeliveryScreen::OnGarageClicked() {
    // Takes along the car on the card, the last one revealed. An earlier car may have been the one
    // that brought up the button.
    SplashScreenData::GoToScreen(ScreenNames::InventoryCarsScreen,
                                 SplashScreenData::RevealImageType::NightTime, m_carSelectElement->UserCar());
}

void CarDeliveryScreen::OnSkip() {
    // The sound runs apart from the timeline and would play on after the jump, so it is stopped,
    // but only if something was really skipped.
    if (CarDelivery::Exists() && CarDelivery::Get()->SkipTimeline())
        EventRouter::Route(VantorAudioEventCode::StopOneShotSound, SoundClipNames::CarDelivery);
}

void CarDeliveryScreen::OnBackButton() {
    if (m_nextButton->IsActiveSelf())
        OnNextClicked();
    else if (m_skipTrigger->IsActiveSelf())
        OnSkip();
}

void CarDeliveryScreen::OnNextClicked() {
    // The button is hidden no sooner than the next OnUpdate, so another click can still arrive
    // after the swap has started.
    if (m_nextCar.IsRunning()) return;
    // The lesson's way on is the garage, also before its overlay has come up to block this button.
    if (m_garageButton->IsActiveSelf() && !HasCompletedGarageLesson()) return;
    if (CarDelivery::Exists() && Game::Get()->HasPendingCarToReveal(m_pendingCarsToReveal))
        m_nextCar = Start(RevealNextCar());
    else
        SplashScreenData::GoToScreen(ScreenNames::CarScreen, SplashScreenData::RevealImageType::NightTime);
}

Routine CarDeliveryScreen::RevealNextCar() {
    m_spinnerElement->StartSpinner();
    for (const Ref<ParticleSystem>& sparks : m_starParticles) ParticleSystemUtils::Stop(sparks);
    for (float elapsed = 0; elapsed < kFadeOutTime; elapsed += Clock::UnscaledStep()) {
        m_fadeOutGroup->SetAlpha(Ease(Easing::SineIn, elapsed / kFadeOutTime));
        co_await NextFrame();
    }
    // The loop ends once elapsed reaches the fade time, so its last step was still below 1. Full
    // cover is needed before the car is taken away.
    m_fadeOutGroup->SetAlpha(1);

    const Ref<CarDelivery> place = CarDelivery::Get();
    // The old car goes and its resources are released before the next is set up, so the two need
    // not be in memory together. The fade covers the gap.
    place->DestroyCar();
    co_await NextFrame();
    Resources::UnloadUnused();
    // Taking the car off the queue makes HasPendingCarToReveal speak of the cars after it.
    // OnNextClicked has checked that there is one to take.
    place->Setup(Game::Get()->DequeuePendingCar(m_pendingCarsToReveal), true);
    co_await Until([place] { return place->IsSetup(); });
    // Reads the car from the place, so it has to wait for IsSetup. The fade lifts last, over a
    // card that is already filled.
    SetupCurrentCar();
    m_spinnerElement->StopSpinner();
    m_fadeOutGroup->SetAlpha(0);
}

namespace {

const ScreenSample kSample({.name = ScreenNames::CarDeliveryScreen,
                            .data =
                                [] {
                                    const auto& cars = Game::UserCarManager()->UserCars();
                                    // Prefers the third owned car: five cars give index 2, two
                                    // cars give index 1. An empty garage falls back on the first
                                    // car of the database.
                                    const Guid car = cars.IsEmpty()
                                                         ? CarDatabase::Get(0)->Guid
                                                         : cars[std::min(2, cars.Count() - 1)]->userCarId;
                                    Game::Get()->AddPendingCar(PendingCarsToReveal::PrizeCars, car);
                                    return PendingCarsToReveal::PrizeCars;
                                },
                            .then = [] { CarDelivery::Get()->SkipTimeline(); }});

}  // namespace

}  // namespace torvex::game
