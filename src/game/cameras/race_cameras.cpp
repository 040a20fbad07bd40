#include "game/cameras/race_cameras.h"

#include "core/motion.h"
#include "engine/uikit/screens/names.h"
#include "game/cars/car_controller.h"

namespace torvex::game {

DESCRIBE_VALUE(RaceCameras::Anchor) { FIELDS(m_follow, m_lookAt); }

DESCRIBE(RaceCameras, Component) {
    FIELDS(m_camera, m_startCam, m_chaseCam, m_finishCam, m_chase, m_lookBack, m_bonnet, m_grill,
           m_lookBackClose, m_useSpringDamping, m_stiffnessHorizontal, m_stiffnessVertical, m_damping,
           m_aimSpring, m_verticalOffsetFactor, m_grillLookAtOffsetHeight, m_bonnetLookAtOffsetHeight,
           m_deepWaterTransition, m_deepWaterTransitionOffset, m_deepWaterTransitionStiffnessScale,
           m_deepWaterTransitionDuration);
}

Ref<RaceCameras> RaceCameras::FindInScene() {
    const Ref<Camera> camera = Camera::Main();
    return camera ? camera->FindInParents<RaceCameras>() : nullptr;
}

// ---------------------------------------------------------------- the moments of a race

void RaceCameras::Init(const Ref<CarController>& playerCar, const Ref<CarController>& rivalCar,
                       const std::vector<Ref<CarController>>& opponentCars, const Ref<SplinePath>& spline,
                       const Ref<Collider>& finishLineCollider) {
    m_playerCar = playerCar;
    m_opponentCar = rivalCar ? rivalCar : GetNearestOpponent(opponentCars);
    m_chaseCamActive = false;
    FindMounts();
    ResetSpring();
    m_chaseCam->Init(playerCar);
    m_finishCam->Init(playerCar, m_opponentCar, spline, finishLineCollider);
    PlaceAnchors();
    EventRouter::Route(GameUIEventCode::HUD_Enable, 0);
    EnableRearViewMirror(false);
    m_startCam->Init(playerCar, m_opponentCar);
}

void RaceCameras::OnRaceEstablishingShotStart() { m_startCam->OnRaceEstablishingShotStart(); }

void RaceCameras::OnRaceCountdownStart() {
    using View = game::ChaseCam::RaceCameraView;
    m_startCam->OnRaceCountdownStart();
    if (m_chaseCam->CurrentRaceCameraView() == View::Chase || (m_bonnetMount && m_grillMount)) return;
    m_chaseCam->SetCurrentRaceCameraView(View::Chase);
    Debug::Log("First person cameras not set up on car prefab - switching back to chase cam");
}

void RaceCameras::OnRaceStart() {
    EnableRearViewMirror(true);
    m_chaseCamActive = true;
    m_chaseCam->OnRaceStarted();
}

// The race display leaves the picture to the two cars.
void RaceCameras::OnCloseFinish() {
    EndDrive();
    m_finishCam->OnCloseFinish();
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
}

void RaceCameras::OnRaceFinished(bool didWin) {
    EndDrive();
    m_finishCam->OnRaceFinished(didWin);
}

void RaceCameras::EndDrive() {
    m_chaseCam->OnRaceFinished();
    m_chaseCamActive = false;
    EnableRearViewMirror(false);
}

void RaceCameras::OnTorvexPointsResults() { m_finishCam->OnTorvexPointsResults(); }

void RaceCameras::OnCarCollisionEnter(const Ref<CarController>& car, const Contact& collision) {
    m_chaseCam->OnCarCollisionEnter(car, collision);
}

void RaceCameras::OnPlayerCarReset() {
    ResetSpring();
    PlaceAnchors();
}

void RaceCameras::OnRestart(const Ref<CarController>& playerCar) {
    m_playerCar = playerCar;
    m_chaseCamActive = false;
    FindMounts();
    ResetSpring();
    m_chaseCam->Reset(playerCar);
    m_finishCam->Restart();
    PlaceAnchors();
    m_startCam->OnRestart();
    EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
    EnableRearViewMirror(true);
}

// ---------------------------------------------------------------- wishes of the player

void RaceCameras::OnCameraChangeButton() {
    if (!m_playerCar) return;
    if (m_bonnetMount && m_grillMount) return m_chaseCam->OnCameraChangeButton();
    Debug::Log("First person camera locations not set up on car prefab");
}
void RaceCameras::OnCameraLookBackOn() { m_chaseCam->OnTurnOnCameraLookBack(); }
void RaceCameras::OnCameraLookBackOff() { m_chaseCam->OnTurnOffCameraLookBack(); }

void RaceCameras::EnableRearViewMirror(bool enable) {
    EventRouter::Route(enable ? GameEventCode::RearViewMirror_On : GameEventCode::RearViewMirror_Off);
}

// ---------------------------------------------------------------- the cars

void RaceCameras::FindMounts() {
    const auto find = [this](const char* name) {
        return m_playerCar ? m_playerCar->FindNode(std::string("VisualBody/Places/") + name) : nullptr;
    };
    m_bonnetMount = find("CameraLocationBonnet");
    m_grillMount = find("CameraLocationGrill");
    m_lookBackCloseMount = find("CameraLocationLookBackClose");
}

// The earlier one of two that are as near.
Ref<CarController> RaceCameras::GetNearestOpponent(
    const std::vector<Ref<CarController>>& opponentCars) const {
    const auto distance = [this](const Ref<CarController>& car) {
        const Vector3 gap = car->GetNode()->Position() - m_playerCar->GetNode()->Position();
        return Dot(gap, gap);
    };
    const auto nearest =
        std::min_element(opponentCars.begin(), opponentCars.end(),
                         [&](const auto& a, const auto& b) { return distance(a) < distance(b); });
    return nearest == opponentCars.end() ? nullptr : *nearest;
}

// ---------------------------------------------------------------- the spring

void RaceCameras::ResetSpring() {
    m_springFixedPos = m_targetFixedPos = m_playerCar->GetNode()->Position();
    m_cameraVelocity = m_playerCar->Rigidbody->Velocity();
    m_resetSpring = true;
}

void RaceCameras::OnFixedUpdate() {
    if (!m_useSpringDamping || !m_playerCar) return;
    UpdateDeepWater();
    StepSpring();
}

void RaceCameras::UpdateDeepWater() {
    const auto& floors = m_playerCar->FloorMaterialTypesCurrent;
    const auto& timers = m_playerCar->FloorMaterialTimers;
    constexpr size_t kLeft = CarWheel::FrontLeft, kRight = CarWheel::FrontRight;
    const bool isInDeepWater = floors[kLeft] == eFloorMaterial::DeepWater &&
                               floors[kRight] == eFloorMaterial::DeepWater &&
                               std::abs(timers[kLeft] - timers[kRight]) < 3;
    const auto progress = [this] {
        return static_cast<float>((Clock::Time() - m_deepWaterTransitionStartTime) /
                                  m_deepWaterTransitionDuration);
    };
    if (isInDeepWater && !m_deepWaterContact && (progress() < 0 || progress() > 1)) {
        m_deepWaterTransitionStartTime = Clock::Time();
        m_deepWaterSpeedScale = std::pow(Clamp01(m_playerCar->SpeedMPH / 100), 2.0f);
    }
    m_deepWaterContact = isInDeepWater;
    const float p = progress();
    const float depth = p > 0 && p <= 1 ? m_deepWaterTransition.At(p) * m_deepWaterSpeedScale : 0;
    m_deepWaterTransitionStiffnessScaleCurrent = Lerp(1, m_deepWaterTransitionStiffnessScale, Clamp01(depth));
    m_deepWaterTransitionOffsetCurrent = -depth * m_deepWaterTransitionOffset;
}

void RaceCameras::StepSpring() {
    m_targetFixedPos = m_playerCar->GetNode()->Position();
    if (std::exchange(m_resetSpring, false)) {
        m_springFixedPos = m_targetFixedPos;
        return;
    }
    const float across = m_stiffnessHorizontal * m_deepWaterTransitionStiffnessScaleCurrent;
    const Vector3 stiffness(across, m_stiffnessVertical, across);
    m_cameraVelocity += (-stiffness * (m_springFixedPos - m_targetFixedPos) - m_damping * m_cameraVelocity) *
                        Clock::kFixedStep;
    m_springFixedPos += m_cameraVelocity * Clock::kFixedStep;
}

// ---------------------------------------------------------------- what the views follow

void RaceCameras::OnLateUpdate() { PlaceAnchors(); }

void RaceCameras::PlaceAnchors() {
    using View = game::ChaseCam::RaceCameraView;
    if (!m_playerCar || !m_chaseCam) return;
    switch (m_chaseCam->CurrentRaceCameraView()) {
        case View::Chase: return PlaceChaseAnchors();
        case View::Bonnet:
            PlaceOnCar(m_bonnet, m_bonnetMount, k_bonnetLookAtOffsetDistance, m_bonnetLookAtOffsetHeight);
            break;
        case View::Grill:
            PlaceOnCar(m_grill, m_grillMount, k_grillLookAtOffsetDistance, m_grillLookAtOffsetHeight);
            break;
    }
    PlaceOnCar(m_lookBackClose, m_lookBackCloseMount, -k_bonnetLookAtOffsetDistance, 0);
}

void RaceCameras::PlaceChaseAnchors() {
    const Pose car = m_playerCar->GetNode()->WorldPose();
    Vector3 follow = car.position;
    if (m_useSpringDamping) {
        follow += m_springFixedPos - m_targetFixedPos;
        follow.y += m_verticalOffsetFactor * Length((follow - car.position) * Vector3(1, 0, 1));
    }
    const float height = car.ToLocal(follow).y;
    const Vector3 lookAt = car.Point(kUp * (m_aimSpring * height + m_deepWaterTransitionOffsetCurrent));
    m_chase.m_follow->SetWorldPose({follow, car.rotation});
    m_chase.m_lookAt->SetWorldPose({lookAt, car.rotation});

    // Looking back, the same view turned round the car.
    const Quaternion turn = AngleAxis(180, car.Direction(kUp));
    m_lookBack.m_lookAt->SetWorldPose({lookAt, turn * car.rotation});
    m_lookBack.m_follow->SetWorldPose({lookAt + turn * (follow - lookAt), turn * car.rotation});
}

// A negative distance looks back.
void RaceCameras::PlaceOnCar(const Anchor& anchor, const Ref<Node>& mount, float distance,
                             float height) const {
    if (!mount || !anchor.m_follow || !anchor.m_lookAt) return;
    const Pose car = m_playerCar->GetNode()->WorldPose();
    const Quaternion rotation = distance < 0 ? car.rotation * AngleAxis(180, kUp) : car.rotation;
    anchor.m_follow->SetWorldPose({mount->Position(), rotation});
    anchor.m_lookAt->SetWorldPose({mount->Position() + car.Direction({0, height, distance}), rotation});
}

}  // namespace torvex::game
