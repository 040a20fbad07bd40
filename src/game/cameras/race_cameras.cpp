/*
 * Passes the moments of a race on to the start, chase and finish directors, and places the nodes
 * that the views of the drive follow and look at. Init() comes first, as it sets the player's car
 * and the track's own directors, which film instead of the rig's where given. The spring is
 * stepped in OnFixedUpdate() and leaves its lag as m_springFixedPos - m_targetFixedPos;
 * OnLateUpdate() adds that lag to the car's pose of the frame. A separate component at the end
 * bends the scale of time while a shot asks for it.
 */
#include "game/cameras/race_cameras.h"

#include "core/events/game_event_codes.h"
#include "core/motion.h"
#include "engine/uikit/screens/names.h"
#include "game/car_body/car_visuals.h"
#include "game/cars/camera_override_asset.h"
#include "game/cars/car_controller.h"
#include "game/cars/current_race.h"

namespace torvex::game {

DESCRIBE(RaceCameras, Component) {
    FIELDS(m_camera, m_startCam, m_chaseCam, m_finishCam);
    FIELDS(m_followTransform, m_lookAtTransform, m_lookBackTransform, m_lookBackLookAtTransform,
           m_bonnetFollowTransform, m_bonnetLookAtTransform, m_grillFollowTransform, m_grillLookAtTransform,
           m_lookBackCloseTransform, m_lookBackCloseLookAtTransform, m_wheelRearLeftTransform);
    FIELDS(m_useSpringDamping, m_stiffnessHorizontal, m_stiffnessVertical, m_damping, m_aimSpring,
           m_verticalOffsetFactor, m_grillLookAtOffsetHeight, m_bonnetLookAtOffsetHeight,
           m_deepWaterTransition, m_deepWaterTransitionOffset, m_deepWaterTransitionStiffnessScale,
           m_deepWaterTransitionDuration);
}

DESCRIBE(RaceCameraAnimationEvents, Component) {
    FIELDS(m_slowMoCurve);
    OPERATIONS(TriggerSlowMo, ResetSlowMo);
}

Ref<RaceCameras> RaceCameras::FindInScene() {
    const Ref<Camera> camera = Camera::Main();
    return camera ? camera->FindInParents<RaceCameras>() : nullptr;
}

void RaceCameras::OnCreate() {
    if (m_camera) m_cameraSettings = m_camera->Find<CameraSettings>();
}

// ---------------------------------------------------------------- the moments of a race

void RaceCameras::Init(const Cast& cast) {
    const Shared<RaceEventPayload>& payload = CurrentRace::RaceEventPayload();
    // An FTUE race, like a scene without a current race, films the nearest of the cars handed
    // over; any other race films its RivalAICar, which may be null.
    const bool hasRival =
        CurrentRace::Exists() && !(payload && payload->RaceEventType() == RaceEventType::FTUE);
    m_playerCar = cast.playerCar;
    m_opponentCar = hasRival ? CurrentRace::Get()->RivalAICar : GetNearestOpponent(cast.opponentCars);
    m_startCamOverride = cast.startCamOverride;
    m_finishCamOverride = cast.finishCamOverride;
    m_chaseCamActive = false;
    ResetSpring();

    // The track's director switches off its own shots in Init(), not those of the rig, which could
    // otherwise stay on beside them.
    if (m_startCamOverride) m_startCam->DisableAllShots();
    ActiveStartCam()->Init(m_playerCar, m_opponentCar,
                           cast.smashObstacles.empty() ? nullptr : cast.smashObstacles.front(),
                           cast.establishingShots);
    m_chaseCam->Init(m_playerCar, m_useSpringDamping);
    // Both finish directors are set up, though later only ActiveFinishCam() hears of the finish.
    for (const Ref<game::FinishCam>& director : {m_finishCam, m_finishCamOverride})
        if (director) director->Init(m_playerCar, m_opponentCar, cast.spline, cast.finishLineCollider);
    TakeSpringOfCar();
    PlaceAnchors();
    EventRouter::Route(GameUIEventCode::HUD_Enable, 0);
    EnableRearViewMirror(false);
}

void RaceCameras::OnRaceEstablishingShotStart() { ActiveStartCam()->OnRaceEstablishingShotStart(); }

void RaceCameras::OnRaceCountdownStart() {
    using View = game::ChaseCam::RaceCameraView;
    ActiveStartCam()->OnRaceCountdownStart();
    // The bonnet and grill views hang on mounts of the car, so a car without them goes back to the
    // chase view before the drive begins.
    if (m_chaseCam->CurrentRaceCameraView() == View::Chase || HasFirstPersonMounts()) return;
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
    ActiveFinishCam()->OnCloseFinish();
    EventRouter::Route(VantorUIEventCode::GoToScreen, ScreenNames::EmptyScreen);
}

void RaceCameras::OnRaceFinished(bool didWin) {
    EndDrive();
    ActiveFinishCam()->OnRaceFinished(didWin);
}

// Both ways to the finish pass through here before their director is told, so that the chase view
// has ended and the mirror is off by the time the finish is filmed.
void RaceCameras::EndDrive() {
    m_chaseCam->OnRaceFinished();
    m_chaseCamActive = false;
    if (m_cameraSettings) m_cameraSettings->SetPostEffectsActive(false);
    EnableRearViewMirror(false);
}

void RaceCameras::OnTorvexPointsResults() { ActiveFinishCam()->OnTorvexPointsResults(); }
void RaceCameras::OnRewardsResults() { ActiveFinishCam()->OnRewardsResults(); }

void RaceCameras::OnCarCollisionEnter(const Ref<CarController>& car, const Contact& collision) {
    m_chaseCam->OnCarCollisionEnter(car, collision);
}

// The car has jumped. Without the reset the spring would stretch over the whole jump and pull the
// camera after it; the anchors are placed at once rather than at the next late update.
void RaceCameras::OnPlayerCarReset() {
    ResetSpring();
    PlaceAnchors();
}

void RaceCameras::OnRestart(const Ref<CarController>& playerCar) {
    // The new car is taken over first, as ResetSpring() and PlaceAnchors() read it. The chase view
    // counts as inactive until OnRaceStart() comes again.
    m_playerCar = playerCar;
    m_chaseCamActive = false;
    ResetSpring();
    m_chaseCam->Reset(playerCar);
    for (const Ref<game::FinishCam>& director : {m_finishCam, m_finishCamOverride})
        if (director) director->Restart(playerCar);
    PlaceAnchors();
    ActiveStartCam()->OnRestart();
    if (m_cameraSettings) m_cameraSettings->OnRestart();
    EventRouter::Route(GameUIEventCode::HUD_Enable, 1);
    EnableRearViewMirror(true);
}

// ---------------------------------------------------------------- wishes of the player

void RaceCameras::OnCameraChangeButton() {
    // HasFirstPersonMounts() reads the car unchecked, so a press before Init() has to end here.
    if (!m_playerCar || !m_playerCar->Visuals) return;
    if (HasFirstPersonMounts()) return m_chaseCam->OnCameraChangeButton();
    Debug::Log("First person camera locations not set up on car prefab");
}
void RaceCameras::OnCameraLookBackOn() { m_chaseCam->OnTurnOnCameraLookBack(); }
void RaceCameras::OnCameraLookBackOff() { m_chaseCam->OnTurnOffCameraLookBack(); }

void RaceCameras::EnableRearViewMirror(bool enable) {
    EventRouter::Route(enable ? GameEventCode::RearViewMirror_On : GameEventCode::RearViewMirror_Off);
}

// ---------------------------------------------------------------- the cars

bool RaceCameras::HasFirstPersonMounts() const {
    // One of the two mounts alone doesn't count. The close look-back mount isn't asked for, since
    // PlaceOnCar() simply does nothing without it.
    const Ref<CarVisuals>& visuals = m_playerCar->Visuals;
    return visuals && visuals->CameraLocationBonnet && visuals->CameraLocationGrill;
}

// The earlier one of two that are as near.
Ref<CarController> RaceCameras::GetNearestOpponent(
    const std::vector<Ref<CarController>>& opponentCars) const {
    // The squared distance orders the cars just as well and saves the root.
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

void RaceCameras::TakeSpringOfCar() {
    const Shared<CameraOverrideAsset>& wish = m_playerCar->ChaseCameraOverride.Get();
    if (!wish) return;
    // Fields flagged as active overwrite the rig's values; the others keep what they have.
    if (wish->m_spring_stiffness_horizontal_active)
        m_stiffnessHorizontal = wish->m_spring_stiffness_horizontal;
    if (wish->m_spring_stiffness_vertical_active) m_stiffnessVertical = wish->m_spring_stiffness_vertical;
    if (wish->m_vertical_offset_factor_active) m_verticalOffsetFactor = wish->m_vertical_offset_factor;
    if (wish->m_aim_spring_active) m_aimSpring = wish->m_aim_spring;
}

void RaceCameras::ResetSpring() {
    // With all three positions on the car the lag is nil at once, even before the next fixed step.
    // The velocity starts as the car's, so that a reset at full speed doesn't begin with a camera
    // at rest that has to catch up.
    m_springFixedPos = m_springFixedPosPrev = m_targetFixedPos = m_playerCar->GetNode()->Position();
    m_cameraVelocity = m_playerCar->Rigidbody->Velocity();
    m_resetSpring = true;
}

void RaceCameras::OnFixedUpdate() {
    // m_wasUsingSpring starts out false, so with the spring on the first step already counts as a
    // change. The reset keeps a spring that was switched off for a while from starting where it
    // was left.
    if (std::exchange(m_wasUsingSpring, m_useSpringDamping) != m_useSpringDamping) {
        m_chaseCam->UpdateOverrides(m_useSpringDamping);
        m_resetSpring = true;
    }
    if (!m_useSpringDamping || !m_playerCar) return;
    // Before the step, which reads the stiffness scale that this sets.
    UpdateDeepWater();
    StepSpring();
}

void RaceCameras::UpdateDeepWater() {
    const auto& floors = m_playerCar->FloorMaterialTypesCurrent;
    const auto& timers = m_playerCar->FloorMaterialTimers;
    constexpr size_t kLeft = CarWheel::FrontLeft, kRight = CarWheel::FrontRight;
    // Both front wheels must stand in deep water, with timers less than 3 apart.
    const bool isInDeepWater = floors[kLeft] == eFloorMaterial::DeepWater &&
                               floors[kRight] == eFloorMaterial::DeepWater &&
                               std::abs(timers[kLeft] - timers[kRight]) < 3;
    const auto progress = [this] {
        return static_cast<float>((Clock::Time() - m_deepWaterTransitionStartTime) /
                                  m_deepWaterTransitionDuration);
    };
    // A dive starts the transition on entering the water, and only while none is running, so
    // bobbing in and out doesn't start it over. Before the first dive the start time is infinite,
    // which makes progress minus infinity and lets the dive through.
    if (isInDeepWater && !m_deepWaterContact && (progress() < 0 || progress() > 1)) {
        m_deepWaterTransitionStartTime = Clock::Time();
        m_deepWaterSpeedScale = std::pow(Clamp01(m_playerCar->SpeedMPH / 100), 2.0f);
    }
    m_deepWaterContact = isInDeepWater;
    const float p = progress();
    // The strength grows with the square of the speed: at 50 mph it is 0.25, at 100 mph or more 1.
    // With the default curve and settings, 50 mph gives at the peak a stiffness scale of 1.25 and
    // an offset of -0.075 m. Outside the transition the depth is 0, hence scale 1 and no offset.
    const float depth = p > 0 && p <= 1 ? m_deepWaterTransition.At(p) * m_deepWaterSpeedScale : 0;
    m_deepWaterTransitionStiffnessScaleCurrent = Lerp(1, m_deepWaterTransitionStiffnessScale, Clamp01(depth));
    m_deepWaterTransitionOffsetCurrent = -depth * m_deepWaterTransitionOffset;
}

void RaceCameras::StepSpring() {
    m_targetFixedPos = m_playerCar->GetNode()->Position();
    m_springFixedPosPrev = m_springFixedPos;
    // The step after a reset just puts the spring on the car; the velocity from ResetSpring() is
    // kept for the step that follows.
    if (std::exchange(m_resetSpring, false)) {
        m_springFixedPos = m_targetFixedPos;
        return;
    }
    const float across = m_stiffnessHorizontal * m_deepWaterTransitionStiffnessScaleCurrent;
    const Vector3 stiffness(across, m_stiffnessVertical, across);
    // Damping brakes the velocity itself, not its difference from the car's, so the lag grows with
    // speed: at a steady 50 m/s, with stiffness 500 and damping 30, it settles near 30 * 50 / 500
    // = 3 m. Twice the stiffness across, as at the height of a fast dive, halves that. The
    // velocity is updated before it moves the point (semi-implicit Euler), which holds a stiff
    // spring far better than the other order.
    m_cameraVelocity +=
        (-stiffness * (m_springFixedPosPrev - m_targetFixedPos) - m_damping * m_cameraVelocity) *
        Clock::kFixedStep;
    m_springFixedPos = m_springFixedPosPrev + m_cameraVelocity * Clock::kFixedStep;
}

// ---------------------------------------------------------------- what the views follow

void RaceCameras::OnLateUpdate() { PlaceAnchors(); }

void RaceCameras::PlaceAnchors() {
    using View = game::ChaseCam::RaceCameraView;
    // Late updates may come before Init() has named a car.
    if (!m_playerCar || !m_chaseCam) return;
    if (m_wheelRearLeftTransform)
        m_wheelRearLeftTransform->SetWorldPose(
            m_playerCar->Physics->WheelColliders[CarWheel::RearLeft]->GetNode()->WorldPose());
    const View view = m_chaseCam->CurrentRaceCameraView();
    if (view == View::Chase) return PlaceChaseAnchors();

    const Ref<CarVisuals>& visuals = m_playerCar->Visuals;
    if (!visuals) return;
    // Any view that is neither Chase nor Bonnet is placed as the grill's.
    if (view == View::Bonnet)
        PlaceOnCar(m_bonnetFollowTransform, m_bonnetLookAtTransform, visuals->CameraLocationBonnet,
                   {0, m_bonnetLookAtOffsetHeight, k_bonnetLookAtOffsetDistance}, 0);
    else
        PlaceOnCar(m_grillFollowTransform, m_grillLookAtTransform, visuals->CameraLocationGrill,
                   {0, m_grillLookAtOffsetHeight, k_grillLookAtOffsetDistance}, 0);
    // With no aim both points lie on the mount itself, and the half turn in their rotation alone
    // tells which way is back.
    PlaceOnCar(m_lookBackCloseTransform, m_lookBackCloseLookAtTransform, visuals->CameraLocationLookBackClose,
               Vector3(0), 180);
}

void RaceCameras::PlaceChaseAnchors() {
    if (!m_followTransform || !m_lookAtTransform) return;
    const Pose car = m_playerCar->GetNode()->WorldPose();
    Vector3 follow = car.position;
    if (m_useSpringDamping) {
        // The lag is added rather than the spring's position used, because that belongs to the
        // last fixed step while the car's pose is of this frame.
        follow += m_springFixedPos - m_targetFixedPos;
        // Measured over the ground alone: 3 m of lag at a factor of 0.4 lifts the point by 1.2 m.
        follow.y += m_verticalOffsetFactor * Length((follow - car.position) * Vector3(1, 0, 1));
    }
    // The height is taken in the car's own space, so it holds on slopes. With m_aimSpring at 0 the
    // aim stays on the car, at 1 it rises as far as the followed point; deep water lowers it by up
    // to its offset.
    const float height = car.ToLocal(follow).y;
    const Vector3 lookAt = car.Point(kUp * (m_aimSpring * height + m_deepWaterTransitionOffsetCurrent));
    m_followTransform->SetWorldPose({follow, car.rotation});
    m_lookAtTransform->SetWorldPose({lookAt, car.rotation});

    // Looking back, the same view turned round the car.
    if (!m_lookBackTransform || !m_lookBackLookAtTransform) return;
    // The pivot is the looked-at point: a camera 3 m behind it comes to stand 3 m ahead, at the
    // same height over the car.
    const Quaternion turn = AngleAxis(180, car.Direction(kUp));
    m_lookBackLookAtTransform->SetWorldPose({lookAt, turn * car.rotation});
    m_lookBackTransform->SetWorldPose({lookAt + turn * (follow - lookAt), turn * car.rotation});
}

// The aim counts from the mount, as the car is turned; both points are turned so many degrees further.
void RaceCameras::PlaceOnCar(const Ref<Node>& follow, const Ref<Node>& lookAt, const Ref<Node>& mount,
                             const Vector3& aim, float turn) const {
    // Without a mount both points stay where they were.
    if (!mount || !follow || !lookAt) return;
    const Pose car = m_playerCar->GetNode()->WorldPose();
    const Quaternion rotation = car.rotation * AngleAxis(turn, kUp);
    follow->SetWorldPose({mount->Position(), rotation});
    lookAt->SetWorldPose({mount->Position() + car.Direction(aim), rotation});
}

// ---------------------------------------------------------------- slow motion

void RaceCameraAnimationEvents::TriggerSlowMo(float duration) {
    // Nothing but a positive duration is taken, since OnLateUpdate() divides by it and reads 0 as
    // not slowed. A second call during slow motion starts the curve over.
    if (duration > 0) m_slowMoTimer = m_slowMoDuration = duration;
}

// Time that it hasn't slowed is left alone: the game may be paused.
void RaceCameraAnimationEvents::ResetSlowMo() {
    if (std::exchange(m_slowMoDuration, 0) > 0) Clock::SetScale(1);
}

void RaceCameraAnimationEvents::OnLateUpdate() {
    if (m_slowMoDuration == 0) return;
    if (m_slowMoTimer < 0) return ResetSlowMo();
    // For a duration of 2, the curve is read at 0 to begin with and at 0.5 when 1 second is left,
    // where the default curve gives a twentieth of normal speed. The timer counts unscaled time,
    // or the slowdown would stretch itself.
    Clock::SetScale(m_slowMoCurve.At(1 - m_slowMoTimer / m_slowMoDuration));
    m_slowMoTimer -= Clock::UnscaledStep();
}

}  // namespace torvex::game
