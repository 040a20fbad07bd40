/*
 * Stages the reveal of one car. Setup clears the previous car and starts a routine that holds the
 * timeline in its waiting state, loads the car, tints the set, balances the two cameras and then
 * lets the timeline run. The timeline calls back for sounds and headlights, and the queries at the
 * end translate its states into seconds and let it be skipped.
 */
#include "game/hub/car_delivery.h"

#include "engine/animation/animator.h"
#include "engine/app/display.h"
#include "engine/render/mesh.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/styles.h"
#include "game/base/game.h"
#include "game/car_body/car_visuals.h"
#include "game/customisation/car_customisations.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/touch_camera.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

// The timeline's states: the first ends at kSkipTime and leads into the second.
constexpr const char *kWaiting = "Waiting", *kReveal = "Reveal", *kSettle = "Settle";

// The one model that would leave the frame.
float ScaleOf(const CarData& car) { return car.FamilyName == "Nishino_Ridgeback_Concept" ? 0.9675f : 1; }

}  // namespace

DESCRIBE(CarDelivery, HubPlace) {
    FIELDS(m_carLocator, m_mixingCamera, m_tabletHeightBlendMin, m_tabletHeightBlendMax, m_rarityRenderers);
    OPERATIONS(PlaySFX, EnableHeadlights, PlayStarSFX);
}

void CarDelivery::OnCreate() {
    HubPlace::OnCreate();
    s_instance = this;
    m_timelinePlayer = Find<Animator>();
}

// The running routine is stopped before the car goes, so an earlier reveal can't carry on with a
// car that has been destroyed. An inactive setup ends there, with the set hidden and empty.
void CarDelivery::Setup(const Guid& carId, bool isActive) {
    StopAllRoutines();
    DestroyCar();
    Show(isActive);
    if (isActive) Start(Reveal(carId));
}

void CarDelivery::DestroyCar() {
    // The member is emptied before the loader is stopped, so it no longer points to a loader that
    // is shutting down.
    if (m_carAsyncLoader) std::exchange(m_carAsyncLoader, nullptr)->StopLoadingAndDestroy();
    m_carController = nullptr;
    m_userCar = nullptr;
    m_carData = nullptr;
}

void CarDelivery::DestroySFX() {
    if (m_SFXCarDeliveryUI) Destroy(std::exchange(m_SFXCarDeliveryUI, nullptr));
}

// ---------------------------------------------------------------- the reveal

Routine CarDelivery::Reveal(Guid carId) {
    m_timelinePlayer->Play(kWaiting);
    // Kept from one reveal to the next until DestroySFX, hence the test.
    if (!m_SFXCarDeliveryUI) m_SFXCarDeliveryUI = Instantiate("SFXCarDeliveryUI", GetNode());
    co_await LoadCar(carId);
    // Without a car the timeline stays in its waiting state, but setup still completes below, so
    // whoever waits for it isn't held up.
    if (m_carController) {
        // The first two flags stay false until the timeline calls EnableHeadlights.
        m_carController->Visuals->UpdateLights(false, false, true);
        ApplyTierColour();
        // The height is taken from the locator, so the place of the set in the world doesn't
        // matter.
        const float height = m_carController->Visuals->GetVisualBodyCentre().y - m_carLocator->Position().y;
        const float blend = CameraBlend(height, Display::Size().x / Display::Size().y);
        // The weights add up to 1, the first being that of the view for high cars.
        m_mixingCamera->m_weights = {blend, 1 - blend};
        m_timelinePlayer->Play(kReveal);
    }
    co_await NextFrame();
    m_isSetup = true;
}

Routine CarDelivery::LoadCar(Guid carId) {
    if (!carId.IsValid())
        co_return Debug::LogError("CarDelivery:LoadCar - invalid pending car GUID received.");
    const Shared<game::UserCar> owned = Game::UserCarManager()->GetUserCar(carId);
    // An id that matches no owned car is taken as that of a model.
    const Guid modelId = owned ? owned->carId : carId;
    m_carData = CarDatabase::GetByGUID(modelId);
    if (!m_carData)
        co_return Debug::LogError("CarDelivery:LoadCar - no CarData found for GUID: {0}", modelId);
    m_userCar = owned;

    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::Frontend;
    setup.CarData = m_carData;
    setup.CarVariant = m_carData->BaseVariantName;
    if (const auto look = Game::CarCustomisations().GetCustomisation(owned)) setup.Variant = look->Variant();
    setup.Lod = DeviceQuality::ShaderLod();
    setup.Transform = {.ParentTransform = m_carLocator, .Scale = Vector3(ScaleOf(*m_carData))};

    // The local copy keeps the loader alive across the wait, even if DestroyCar empties the member
    // meanwhile.
    const auto loader = m_carAsyncLoader = Make<CarControllerAsyncLoader>(this, setup);
    co_await loader->LoadCarController();
    m_carController = loader->GetCarController();
}

void CarDelivery::ApplyTierColour() const {
    // The style name is built from the tier, such as Tier3Main for tier 3.
    const Colour colour = Styles::GetColour(Format("Tier{0}Main", m_carData->Tier));
    for (const Ref<MeshRenderer>& renderer : m_rarityRenderers)
        for (int slot = 0; slot < renderer->SlotCount(); ++slot)
            if (renderer->SlotName(slot).find("rarity") != std::string::npos)
                renderer->OwnMaterial(slot)->Set("tint", colour);
}

// Narrow screens squeeze the blend into the tablet range. At 4:3, about 1.33, a car halfway
// between the lowest and highest gets 0.575 with the default range of 0.4 to 0.75; at 16:9 it gets
// 0.5.
float CarDelivery::CameraBlend(float carHeight, float screenAspect) const {
    constexpr float kWidestTablet = 1.4f;
    const float blend =
        Fraction(carHeight, TouchVirtualCameraBase::LowestVehicle, TouchVirtualCameraBase::HighestVehicle);
    return screenAspect < kWidestTablet ? Lerp(m_tabletHeightBlendMin, m_tabletHeightBlendMax, blend) : blend;
}

// ---------------------------------------------------------------- the timeline

bool CarDelivery::IsTimelinePlaying() const {
    const std::string& state = m_timelinePlayer->State();
    // The reveal state counts to its very end because it leads into the settling state, which
    // counts until its progress reaches 1.
    return state == kReveal || (state == kSettle && m_timelinePlayer->Progress() < 1);
}

float CarDelivery::TimelineTime() const {
    const Animator& player = *m_timelinePlayer;
    if (player.State() == kWaiting) return 0;
    // Progress is a share of the current state, so the settling state adds the time before it:
    // halfway through a state of 4 seconds gives 9 + 2 = 11.
    return (player.State() == kSettle ? kSkipTime : 0) + player.Progress() * player.Length();
}

bool CarDelivery::SkipTimeline() {
    // Only the reveal can be skipped: while waiting there may be no car to show yet.
    if (m_timelinePlayer->State() != kReveal) return false;
    m_timelinePlayer->Play(kSettle);
    return true;
}

void CarDelivery::PlaySFX() { PlaySound(SoundClipNames::CarDelivery); }

void CarDelivery::EnableHeadlights() {
    if (m_carController) m_carController->Visuals->UpdateLights(true, true, true);
}

void CarDelivery::PlayStarSFX(int32_t star) {
    // For a car with 3 stars, stars 1 and 2 get the short sound, 3 the long final one, and later
    // calls stay silent.
    if (!m_carData || star > m_carData->Stars) return;
    PlaySound(star == m_carData->Stars ? SoundClipNames::CarDeliveryStarLongFinalStar
                                       : SoundClipNames::CarDeliveryStarShort);
}

}  // namespace torvex::game
