/*
 * Puts the player's selected car into an augmented reality room and lets him take pictures of it.
 * EnterRoom loads the room, switches the main camera off and creates the car out of sight. After
 * that OnUpdate shows the hint that fits the progress and hands touches on: a tap places the car,
 * a longer drag turns it and two fingers scale it. A set m_room means that the room is up, and
 * LeaveRoom relies on it to take everything down once.
 */
#include "core/events/game_event_codes.h"
#include "engine/input/script.h"
#include "engine/input/touches.h"
#include "engine/render/mesh_lod.h"
#include "engine/resource/preload.h"
#include "engine/uikit/pointer.h"
#include "game/base/analytics.h"
#include "game/base/game.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/customisation/car_customisations.h"
#include "game/garage/user_car_manager.h"
#include "game/hub/ar_camera_manager.h"
#include "game/hub/hub.h"
#include "game/scenery/device_quality.h"
#include "ui/hub/photo_screen.h"
#include "ui/kit/screen_sample.h"
#include "ui/kit/widgets.h"

namespace torvex::game {

DESCRIBE(ARViewerScreen, PhotoScreenBase) {
    FIELDS(m_blocker, m_scanRoom, m_placeObject, m_screenshotPrompt, m_dragGain, m_minScale, m_maxScale);
}

void ARViewerScreen::OnWillTransitionIn() {
    // SetState reads m_carPlaced for the screenshot prompt, so a car placed on the last visit must
    // be forgotten before the base class starts this one.
    m_carPlaced = m_isDragging = false;
    m_touchTime = 0;
    m_currentScale = kDefaultScale;
    PhotoScreenBase::OnWillTransitionIn();
}

void ARViewerScreen::OnHasTransitionedIn() {
    PhotoScreenBase::OnHasTransitionedIn();
    Analytics::AR::ARModeStarted();
    Start(EnterRoom());
}

Routine ARViewerScreen::EnterRoom() {
    co_await Preload("ArRoom");
    // Loading takes time, and the player may have left meanwhile. Without this check the room
    // would be built after LeaveRoom had already run.
    if (!IsOpen()) co_return;
    // Kept, because LeaveRoom has to switch this same camera on again.
    m_mainCamera = Camera::Main();
    if (m_mainCamera) m_mainCamera->SetEnabled(false);
    if (const Ref<Node> room = Instantiate("ArRoom")) m_room = room->Find<ArCameraManager>();
    CreateHeroCar();
    EventRouter::Route(GameEventCode::AR_Entered);
}

// It waits out of sight until it is placed.
void ARViewerScreen::CreateHeroCar() {
    const UserCarManager& cars = *Game::UserCarManager();
    // When this returns, m_car stays null and OnUpdate ignores touches, while the hints about the
    // room still work.
    if (!m_room || !cars.SelectedUserCarData() || cars.SelectedUserCarIndex() >= UserCarManager::kMaxHeroCars)
        return;
    CarController::Setup setup;
    setup.PlayerType = CarController::ePlayerType::Frontend;
    setup.CarData = cars.SelectedUserCarData();
    setup.CarVariant = setup.CarData->BaseVariantName;
    if (const auto look = Game::CarCustomisations().GetCustomisation(cars.SelectedUserCar()))
        setup.Variant = look->Variant();
    setup.Lod = DeviceQuality::ShaderLod();
    // A thousand units below the room's origin, and turned by 140 degrees. PlaceCar later changes
    // the position but not this rotation.
    setup.Transform = {m_room->GetNode(), {0, -1000, 0}, AngleAxis(140, kUp)};
    m_car = CarController::Create(setup);
    m_car->Visuals->EnableShadow(false);
    // At this scale distances would hide its details.
    for (const Ref<MeshLod>& part : m_car->GetNode()->FindAllInChildren<MeshLod>(Inactive::Too))
        part->ForceOn = true;
}

void ARViewerScreen::OnWillTransitionOut() {
    PhotoScreenBase::OnWillTransitionOut();
    LeaveRoom();
}

void ARViewerScreen::OnDestroy() {
    LeaveRoom();
    PhotoScreenBase::OnDestroy();
}

// Both leaving and destruction come here. The first call empties m_room, so the second returns at
// once and AR_Exited isn't sent twice for one room.
void ARViewerScreen::LeaveRoom() {
    if (!m_room) return;
    Destroy(std::exchange(m_room, nullptr)->GetNode());
    if (m_mainCamera) std::exchange(m_mainCamera, nullptr)->SetEnabled(true);
    m_car = nullptr;
    EventRouter::Route(GameEventCode::AR_Exited);
}

void ARViewerScreen::SetState(State state) {
    PhotoScreenBase::SetState(state);
    if (state == State::Capturing) Analytics::AR::ScreenshotTaken();
    // The prompt depends on m_carPlaced as well as on the state, which is why PlaceCar sets Ready
    // again although the state is Ready already.
    SetActive(m_screenshotPrompt, state == State::Ready && m_carPlaced);
}

void ARViewerScreen::OnUpdate() {
    if (!IsOpen()) return;
    // At most one of the three shows: the blocker without a room, the scan hint without a plane,
    // then the placing hint until the car stands.
    SetActive(m_blocker, !m_room);
    SetActive(m_scanRoom, m_room && !m_room->HasPlane());
    SetActive(m_placeObject, m_room && m_room->HasPlane() && !m_carPlaced);

    const std::vector<Touch>& touches = Touches::All();
    if (!m_room || !m_car || m_state != State::Ready) return;
    // One finger on a button is enough to ignore the others too, so a press on the UI can't also
    // move the car.
    if (std::ranges::any_of(touches, [](const Touch& touch) { return Pointers::IsOnUi(touch.fingerId); }))
        return;
    if (touches.size() == 1) FollowFinger(touches[0]);
    if (touches.size() != 2) return;

    constexpr float kPixelsPerScale = 1000;
    // Taking each finger's movement back gives the distance of the previous frame. Fingers now 300
    // pixels apart that were 200 apart give a spread of 100, which adds 0.1 to the scale.
    const Vector2 between = touches[0].position - touches[1].position;
    const float spread =
        glm::length(between) - glm::length(between - touches[0].deltaPosition + touches[1].deltaPosition);
    // After a pinch, a finger that stays down has to wait the full half second again before it
    // turns the car.
    m_isDragging = false;
    m_touchTime = 0;
    SetCarScale(m_currentScale + spread / kPixelsPerScale);
}

void ARViewerScreen::FollowFinger(const Touch& touch) {
    constexpr float kSecondsUntilDrag = 0.5f;
    m_touchTime += Clock::UnscaledStep();
    if (touch.phase == TouchPhase::Ended) {
        // A finger that has been turning the car ends the drag here and doesn't place the car as
        // well.
        if (!std::exchange(m_isDragging, false) && touch.tapCount > 0) PlaceCar(touch.position);
        m_touchTime = 0;
    } else if (touch.phase == TouchPhase::Moved && m_carPlaced) {
        Node& car = *m_car->GetNode();
        // The flag is set below, after this test, so the movement that passes half a second
        // doesn't turn the car yet; the next one does. With a gain of 0.5, 10 pixels to the right
        // turn it by -5 degrees.
        if (m_isDragging)
            car.SetRotation(car.Rotation() * AngleAxis(-touch.deltaPosition.x * m_dragGain, kUp));
        m_isDragging |= m_touchTime > kSecondsUntilDrag;
    }
}

void ARViewerScreen::PlaceCar(const Vector2& pixel) {
    // A tap that hits nothing in the room leaves the car where it was, placed or not.
    const std::optional<Vector3> hit = m_room->HitTest(pixel);
    if (!hit) return;
    m_car->GetNode()->SetPosition(*hit);
    // On the first placing the car has yet to be given its scale, unless a pinch came before.
    SetCarScale(m_currentScale);
    if (Hub::Exists()) Hub::Get()->PlaceARModeCubemap(*hit, m_maxScale);
    m_carPlaced = true;
    SetState(State::Ready);
}

void ARViewerScreen::SetCarScale(float scale) {
    // The limited value is what is stored, so a pinch beyond a limit doesn't add up, and the way
    // back works at once. m_minScale must not exceed m_maxScale.
    m_currentScale = std::clamp(scale, m_minScale, m_maxScale);
    m_car->GetNode()->SetLocalScale(Vector3(m_currentScale));
}

namespace {

// The sample needs a tap on the room, since PlaceCar is reached by touch alone.
void ParkInTheMiddle() { InputScript::Play("- {at: 0.85, tap: [568, 280]}", ""); }

const ScreenSample kParkedSample({.name = ScreenNames::ARViewerScreen, .then = ParkInTheMiddle});

}  // namespace

}  // namespace torvex::game
