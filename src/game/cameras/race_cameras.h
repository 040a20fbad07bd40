// The rig that films a race. It hands each moment to the director who films it, and moves the points that the views of
// the drive follow and look at.
#pragma once

#include "engine/render/camera.h"
#include "game/cameras/camera_settings.h"
#include "game/cameras/chase_cam.h"
#include "game/cameras/finish_cam.h"
#include "game/cameras/start_cam.h"

namespace torvex::game {

class RaceCameras : public Component {
    REGISTERED(RaceCameras)
public:
    // Metres ahead of a camera on the car to the point that it looks at.
    static constexpr float k_grillLookAtOffsetDistance = 3, k_bonnetLookAtOffsetDistance = 3;

    // Who and what is filmed. All but the player's car may be missing.
    struct Cast {
        Ref<CarController> playerCar;
        std::vector<Ref<CarController>> opponentCars;
        std::vector<Ref<Node>> smashObstacles;
        Ref<game::StartCam> startCamOverride;  // a track's own directors film instead of the rig's
        Ref<game::FinishCam> finishCamOverride;
        Ref<SplinePath> spline;
        Ref<Collider> finishLineCollider;
        game::StartCam::EstablishingShots establishingShots;
    };

    static Ref<RaceCameras> FindInScene();  // around the main camera; none where nobody films races

    const Ref<game::ChaseCam>& ChaseCam() const { return m_chaseCam; }
    bool ChaseCamActive() const { return m_chaseCamActive; }
    // The film of the start counts down; it clears RaceWaitingForRaceStart.
    bool IsFilmingStart() const { return ActiveStartCam() && ActiveStartCam()->IsPlaying(); }

    // ---- the moments of a race
    void Init(const Cast& cast);
    void OnRaceEstablishingShotStart();
    void OnRaceCountdownStart();
    void OnRaceStart();
    void OnCloseFinish();
    void OnRaceFinished(bool didWin);
    void OnTorvexPointsResults();  // the first page of results opens
    void OnRewardsResults();       // the rewards are shown
    void OnCarCollisionEnter(const Ref<CarController>& car, const Contact& collision);
    void OnPlayerCarReset();
    void OnRestart(const Ref<CarController>& playerCar);

    // ---- wishes of the player
    void OnCameraChangeButton();
    void OnCameraLookBackOn();
    void OnCameraLookBackOff();

    bool m_useSpringDamping = true;  // the rig's spring follows the car, not the views' own damping

    void OnCreate() override;
    void OnFixedUpdate() override;
    void OnLateUpdate() override;

private:
    const Ref<game::StartCam>& ActiveStartCam() const {
        return m_startCamOverride ? m_startCamOverride : m_startCam;
    }
    const Ref<game::FinishCam>& ActiveFinishCam() const {
        return m_finishCamOverride ? m_finishCamOverride : m_finishCam;
    }
    void TakeSpringOfCar();
    bool HasFirstPersonMounts() const;
    Ref<CarController> GetNearestOpponent(const std::vector<Ref<CarController>>& opponentCars) const;
    void ResetSpring();
    void StepSpring();
    void UpdateDeepWater();
    void PlaceAnchors();
    void PlaceChaseAnchors();
    void PlaceOnCar(const Ref<Node>& follow, const Ref<Node>& lookAt, const Ref<Node>& mount,
                    const Vector3& aim, float turn) const;
    void EndDrive();
    static void EnableRearViewMirror(bool enable);

    // ---- the rig's parts
    Ref<Camera> m_camera;
    Ref<game::StartCam> m_startCam;
    Ref<game::ChaseCam> m_chaseCam;
    Ref<game::FinishCam> m_finishCam;

    // ---- what the views follow and look at
    Ref<Node> m_followTransform, m_lookAtTransform;
    Ref<Node> m_lookBackTransform, m_lookBackLookAtTransform;
    Ref<Node> m_bonnetFollowTransform, m_bonnetLookAtTransform;
    Ref<Node> m_grillFollowTransform, m_grillLookAtTransform;
    Ref<Node> m_lookBackCloseTransform, m_lookBackCloseLookAtTransform;
    Ref<Node> m_wheelRearLeftTransform;

    // ---- the spring between the car and the point that the chase view follows
    float m_stiffnessHorizontal = 500, m_stiffnessVertical = 500, m_damping = 30;
    float m_aimSpring = 0;                // how far the looked-at point rises with the followed one
    float m_verticalOffsetFactor = 0.4f;  // metres up for each metre that it lags behind
    float m_grillLookAtOffsetHeight = -1, m_bonnetLookAtOffsetHeight = -1.1f;

    // ---- a car that dives into deep water is slowed down: the view closes up and sinks a little
    Curve m_deepWaterTransition{{{0, 0}, {0.3f, 1}, {1, 0}}};
    float m_deepWaterTransitionOffset = 0.3f, m_deepWaterTransitionStiffnessScale = 2,
          m_deepWaterTransitionDuration = 1;

    Ref<CarController> m_playerCar, m_opponentCar;
    Ref<game::StartCam> m_startCamOverride;
    Ref<game::FinishCam> m_finishCamOverride;
    Ref<CameraSettings> m_cameraSettings;  // none on a camera without
    bool m_chaseCamActive = false;

    Vector3 m_springFixedPos{0}, m_springFixedPosPrev{0}, m_targetFixedPos{0}, m_cameraVelocity{0};
    bool m_resetSpring = true, m_wasUsingSpring = false;
    bool m_deepWaterContact = false;
    double m_deepWaterTransitionStartTime = std::numeric_limits<double>::infinity();
    float m_deepWaterSpeedScale = 1;
    float m_deepWaterTransitionStiffnessScaleCurrent = 1, m_deepWaterTransitionOffsetCurrent = 0;
};

// On a shot: its timeline's events slow the game down for a moment.
class RaceCameraAnimationEvents : public Component {
    REGISTERED(RaceCameraAnimationEvents)
public:
    void TriggerSlowMo(float duration);  // real seconds
    void ResetSlowMo();

    void OnLateUpdate() override;
    void OnDisable() override { ResetSlowMo(); }

private:
    Curve m_slowMoCurve{{{0, 1}, {0.5f, 0.05f}, {1, 1}}};  // the scale of time, from start to end
    float m_slowMoDuration = 0;                            // 0 while time runs as ever
    float m_slowMoTimer = 0;                               // seconds left
};

}  // namespace torvex::game
