// The rig that films a race. It hands each moment to the director who films it, and moves the points that the views of
// the drive follow and look at.
#pragma once

#include "engine/render/camera.h"
#include "game/cameras/chase_cam.h"
#include "game/cameras/finish_cam.h"
#include "game/cameras/start_cam.h"

namespace torvex::game {

class RaceCameras : public Component {
    REGISTERED(RaceCameras)
public:
    // Metres ahead of a camera on the car to the point that it looks at.
    static constexpr float k_grillLookAtOffsetDistance = 3, k_bonnetLookAtOffsetDistance = 3;

    // What a view follows and looks at.
    struct Anchor {
        REGISTERED_VALUE(Anchor)
        Ref<Node> m_follow, m_lookAt;
    };

    static Ref<RaceCameras> FindInScene();  // around the main camera; none where nobody films races

    const Ref<game::ChaseCam>& ChaseCam() const { return m_chaseCam; }
    bool ChaseCamActive() const { return m_chaseCamActive; }
    // The film of the start counts down; it clears RaceWaitingForRaceStart.
    bool IsFilmingStart() const { return m_startCam && m_startCam->IsPlaying(); }

    // ---- the moments of a race
    void Init(const Ref<CarController>& playerCar, const Ref<CarController>& rivalCar,
              const std::vector<Ref<CarController>>& opponentCars, const Ref<SplinePath>& spline,
              const Ref<Collider>& finishLineCollider);
    void OnRaceEstablishingShotStart();
    void OnRaceCountdownStart();
    void OnRaceStart();
    void OnCloseFinish();
    void OnRaceFinished(bool didWin);
    void OnTorvexPointsResults();  // the first page of results opens
    void OnCarCollisionEnter(const Ref<CarController>& car, const Contact& collision);
    void OnPlayerCarReset();
    void OnRestart(const Ref<CarController>& playerCar);

    // ---- wishes of the player
    void OnCameraChangeButton();
    void OnCameraLookBackOn();
    void OnCameraLookBackOff();

    void OnFixedUpdate() override;
    void OnLateUpdate() override;

private:
    void FindMounts();
    Ref<CarController> GetNearestOpponent(const std::vector<Ref<CarController>>& opponentCars) const;
    void ResetSpring();
    void StepSpring();
    void UpdateDeepWater();
    void PlaceAnchors();
    void PlaceChaseAnchors();
    void PlaceOnCar(const Anchor& anchor, const Ref<Node>& mount, float distance, float height) const;
    void EndDrive();
    static void EnableRearViewMirror(bool enable);

    // ---- the rig's parts
    Ref<Camera> m_camera;
    Ref<game::StartCam> m_startCam;
    Ref<game::ChaseCam> m_chaseCam;
    Ref<game::FinishCam> m_finishCam;
    Anchor m_chase, m_lookBack, m_bonnet, m_grill, m_lookBackClose;

    // ---- the spring between the car and the point that the chase view follows
    bool m_useSpringDamping = true;
    float m_stiffnessHorizontal = 500, m_stiffnessVertical = 500, m_damping = 30;
    float m_aimSpring = 0;                // how far the looked-at point rises with the followed one
    float m_verticalOffsetFactor = 0.4f;  // metres up for each metre that it lags behind
    float m_grillLookAtOffsetHeight = -1, m_bonnetLookAtOffsetHeight = -1.1f;

    // ---- a car that dives into deep water is slowed down: the view closes up and sinks a little
    Curve m_deepWaterTransition{{{0, 0}, {0.3f, 1}, {1, 0}}};
    float m_deepWaterTransitionOffset = 0.3f, m_deepWaterTransitionStiffnessScale = 2,
          m_deepWaterTransitionDuration = 1;

    Ref<CarController> m_playerCar, m_opponentCar;
    Ref<Node> m_bonnetMount, m_grillMount, m_lookBackCloseMount;  // none on cars without them
    bool m_chaseCamActive = false;

    Vector3 m_springFixedPos{0}, m_targetFixedPos{0}, m_cameraVelocity{0};
    bool m_resetSpring = true;
    bool m_deepWaterContact = false;
    double m_deepWaterTransitionStartTime = std::numeric_limits<double>::infinity();
    float m_deepWaterSpeedScale = 1;
    float m_deepWaterTransitionStiffnessScaleCurrent = 1, m_deepWaterTransitionOffsetCurrent = 0;
};

}  // namespace torvex::game
