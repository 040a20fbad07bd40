/*
 * Shows the garage, frames the selected car through one active virtual camera at a time, and lends
 * the place to picture taking and augmented reality. Setup and SetupWithCars first open the hub,
 * then fill the slots, then call SetupCameras, which needs the selected car's height and position.
 * After that OnLateUpdate slides the default camera and its target along with the selection.
 * m_isInUse records whether the player is meant to see the hub, so that it can be restored after a
 * capture.
 */
#include "game/hub/hub.h"

#include "core/easing.h"
#include "core/events/game_event_codes.h"
#include "engine/render/camera.h"
#include "game/base/game.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/car_controller.h"
#include "game/hub/hub_photo_setup.h"
#include "game/player/ftue_manager.h"
#include "game/scenery/reflection_cubemap.h"

namespace torvex::game {

DESCRIBE(Hub, HubPlace) {
    FIELDS(m_defaultCamera, m_customisationBodyAreaCamera, m_customisationWheelAreaCamera,
           m_customisationCaliperAreaCamera, m_customisationDecalAreaCamera, m_ftueCamera);
    FIELDS(m_carNodesParent, m_carNodes, m_carSpotLights, m_offRoadUpsellCarNode, m_buggyUpsellCarNode,
           m_pvgCarNode);
    FIELDS(m_carCameraTilt, m_carCameraOffset, m_carCameraLookOffset, m_carCameraTweenDuration,
           m_carCustomisationPreviewCameraLookOffset, m_environment, m_arModeCubemap, m_photoSetup);
}

void Hub::OnCreate() {
    HubPlace::OnCreate();
    s_instance = this;
    m_activeCarNodes = m_carNodes;
    if (m_arModeCubemap) m_arModeCubemapOriginalLocalScale = m_arModeCubemap->GetNode()->LocalScale();
}

void Hub::Subscribe() {
    const auto setUnderPopup = [this](bool isUnderPopup) {
        // Only the popup flag changes. Passing m_hasControls back in keeps what was last asked
        // for, so the controls return by themselves once no popup is open.
        m_isUnderPopup = isUnderPopup;
        SetControlsEnabled(m_hasControls);
    };
    SubscribeTo(VantorUIEventCode::PopupOpened, [=] { setUnderPopup(true); });
    // Another popup may still be open below the one that closed; with two open, closing one leaves
    // the controls off.
    SubscribeTo(VantorUIEventCode::PopupClosed, [=] { setUnderPopup(IsAnyPopupOpen()); });
    SubscribeTo(GameEventCode::AR_Entered, [this] { SetARMode(true); });
    SubscribeTo(GameEventCode::AR_Exited, [this] { SetARMode(false); });
    SubscribeToGarage();
}

// ---------------------------------------------------------------- showing and hiding

void Hub::Setup(bool isActive) {
    if (!isActive) {
        m_isInUse = false;
        // m_isSetup stays as it is; the emptied m_currentCamera is what makes OnLateUpdate return
        // while the hub is torn down.
        if (m_currentCamera) std::exchange(m_currentCamera, nullptr)->GetNode()->SetActive(false);
        return Show(false);
    }
    Open();
    CheckPendingUserCarSelected();
    PopulateHeroCarSlots();
    SetupCameras(Game::FTUEManager()->IsFTUEStepCompleted(FTUEStory::MainFTUE, FTUEStep::ChooseStarterCar));
}

void Hub::SetupWithCars(const List<Shared<UserCar>>& cars) {
    Open();
    ShowCars(cars, 0);
    SetupCameras(true);
}

// First of all, since a car takes its light from the place that is visible when it is built.
void Hub::Open() {
    m_isInUse = true;
    Show(true);
    m_activeCarNodes = m_carNodes;
    m_carNodesParent->SetActive(true);
}

void Hub::SetupForScreenShotCapture() {
    Show(true);
    m_carNodesParent->SetActive(false);
    // Rests OnLateUpdate, so the camera isn't moved while the hero cars are hidden.
    m_isSetup = false;
}

void Hub::ReenableAfterScreenCapture() {
    // Read now and not remembered from the start of the capture: a Setup(false) in between has
    // cleared m_isInUse, and the hub then stays hidden.
    Show(m_isInUse);
    m_carNodesParent->SetActive(m_isInUse);
    m_isSetup = m_isInUse;
}

// ---------------------------------------------------------------- cameras

void Hub::SetupCameras(bool hasChosenStarterCar) {
    if (hasChosenStarterCar) {
        SetDefaultCamera();
        // This begins a blend, but the Setup below cancels it, so the camera opens at once with
        // the weight for this car's height.
        m_defaultCamera->SetVehicleHeight(SelectedCarHeight());
        m_lastCarCameraLookAt = GetHeroCarCameraLookAt(m_selectedHeroCarIndex);
        // The target has to stand in its place before Setup, which ends in HubCamera::Move and
        // turns the camera towards it.
        m_defaultCamera->Target->SetPosition(m_lastCarCameraLookAt);
        m_defaultCamera->Setup(StandOf(m_selectedHeroCarIndex).ToWorld(m_carCameraOffset), m_carCameraTilt);
        m_isUnderPopup = IsAnyPopupOpen();
        SetControlsEnabled(HasHeroCars());
    } else {
        SetCurrentCamera(m_ftueCamera);
    }
    for (const Ref<CustomisationCamera>& camera : CustomisationCameras()) camera->Setup();
    // 1 means that the slide is over, so the first frame doesn't start out from an earlier look-at
    // point.
    m_carCameraTweenTime = 1;
    m_isSetup = true;
}

void Hub::SetControlsEnabled(bool isEnabled) {
    m_hasControls = isEnabled;
    // The wish and the popup are kept apart, and both must agree. Controls enabled under a popup
    // take effect when it closes.
    m_defaultCamera->ControlsEnabled = isEnabled && !m_isUnderPopup;
}

std::array<Ref<CustomisationCamera>, 4> Hub::CustomisationCameras() const {
    return {m_customisationBodyAreaCamera, m_customisationCaliperAreaCamera, m_customisationDecalAreaCamera,
            m_customisationWheelAreaCamera};
}

void Hub::SetTouchRegion(const Ref<Rectangle>& region, const Ref<Camera>& camera) {
    m_defaultCamera->SetTouchRegion(region, camera);
    for (const Ref<CustomisationCamera>& closeUp : CustomisationCameras())
        closeUp->SetTouchRegion(region, camera);
}

void Hub::SetCurrentCamera(const Ref<VirtualCamera>& camera) {
    if (!camera) return;
    if (m_currentCamera && m_currentCamera != camera) m_currentCamera->GetNode()->SetActive(false);
    m_currentCamera = camera;
    camera->GetNode()->SetActive(true);
    if (!camera->Find<TouchVirtualCameraBase>()) UpdateHeroCarPositions();  // the idle film shows them all
}

void Hub::FrameBody(CustomisationCamera& camera) {
    SetCurrentCamera(camera.Camera);
    camera.SetVehicleHeight(SelectedCarHeight());
    camera.Camera->m_follow = &StandOf(m_selectedHeroCarIndex);
}

void Hub::FrameWheel(CustomisationCamera& camera) {
    FrameBody(camera);
    // An empty slot has no wheel to follow, so the stand that FrameBody has set remains.
    if (const Ref<CarController> car = CarAt(m_selectedHeroCarIndex))
        camera.Camera->m_follow = car->Visuals->WheelMeshes[CarWheel::RearRight];
}

void Hub::SetCarCustomisationPreviewActive(bool isActive) {
    m_carCustomisationPreviewActive = isActive;
    StartLookAtTween();
}

void Hub::StartLookAtTween() {
    m_carCameraTweenTime = 0;
    // Begins at the point looked at right now. A slide interrupted halfway goes on from there
    // instead of jumping back to a car.
    m_carCameraTweenStartLookAt = m_lastCarCameraLookAt;
}

Vector3 Hub::GetHeroCarCameraLookAt(int index) const {
    Vector3 offset = m_carCameraLookOffset;
    // The camera looks no lower than the middle of the body: an offset of 0.6 becomes 0.9 for a
    // car of height 0.9, but stays 0.6 for one of 0.4.
    offset.y = std::max(offset.y, GetHeroCarHeight(index));
    return StandOf(index).ToWorld(offset);
}

// The camera keeps its offset to the point that it looks at, so it slides from car to car. A drag may have changed the
// view in this very frame.
void Hub::OnLateUpdate() {
    if (!m_isSetup || !m_currentCamera) return;
    // The way to a close-up leads past the neighbours.
    if (m_currentCamera->Find<CustomisationCamera>() && Camera::Main())
        return ClearView(Camera::Main()->GetNode()->Position());
    if (m_currentCamera != m_defaultCamera->Camera) return;
    // A duration of 0 finishes the slide in one frame and avoids the division. With 0.3 seconds
    // and frames of 0.03 the step is 0.1, so it takes about ten frames.
    const float step = m_carCameraTweenDuration > 0 ? Clock::Step() / m_carCameraTweenDuration : 1;
    m_carCameraTweenTime = std::min(m_carCameraTweenTime + step, 1.0f);

    Node& camera = *m_defaultCamera->GetNode();
    Vector3 goal = GetHeroCarCameraLookAt(m_selectedHeroCarIndex);
    if (m_carCustomisationPreviewActive) {
        const float yaw = Radians(Heading(camera.Forward()));
        // The offset is multiplied part by part, so the point shifts as the camera orbits: at a
        // yaw of 0 the x part counts in full and the z part drops out. Height is added whole.
        goal = StandOf(m_selectedHeroCarIndex).Position() +
               Vector3(std::cos(yaw), 1, std::sin(yaw)) * m_carCustomisationPreviewCameraLookOffset;
    }
    m_lastCarCameraLookAt =
        Lerp(m_carCameraTweenStartLookAt, goal, Ease(Easing::SineInOut, m_carCameraTweenTime));
    // Needs the target's old position. If the target were moved first, the difference would be
    // zero and the camera would stay behind.
    camera.SetPosition(camera.Position() + (m_lastCarCameraLookAt - m_defaultCamera->Target->Position()));
    m_defaultCamera->Target->SetPosition(m_lastCarCameraLookAt);
    if (m_activeCarNodes == m_carNodes) ClearView(camera.Position());
}

// ---------------------------------------------------------------- augmented reality

void Hub::SetARMode(bool isOn) {
    m_environment->SetActive(!isOn);
    SetControlsEnabled(!isOn);
    // Entering stops here, since PlaceARModeCubemap turns the cubemap on when it is placed.
    // Leaving hides it and goes back to the hub's own.
    if (isOn || !m_arModeCubemap) return;
    m_arModeCubemap->GetNode()->SetActive(false);
    UseOwnCubemaps();
}

void Hub::PlaceARModeCubemap(const Vector3& position, float scale) {
    if (!m_arModeCubemap) return;
    Node& node = *m_arModeCubemap->GetNode();
    node.SetActive(true);
    // Scaled from the original size and not the current one, so placing it twice at scale 2 gives
    // double the size, not four times.
    node.SetLocalScale(m_arModeCubemapOriginalLocalScale * scale);
    node.SetPosition(position);
    m_arModeCubemap->UpdateInfluence();
    ReflectionCubemaps::Assign({m_arModeCubemap});
}

}  // namespace torvex::game
