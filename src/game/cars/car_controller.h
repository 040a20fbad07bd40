// One car, in a race or on a stage of the menus. Its template holds the tuning; everything else is how it fares now.
//
// Start at OnFixedUpdate, which lists a step in order. Who drives the car (CarInputs) calls UpdateWheelForces before it.
#pragma once

#include "core/motion.h"
#include "game/car_body/car_contact.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/car_resources.h"
#include "game/car_body/car_wheel.h"
#include "game/car_body/global_car_params.h"
#include "game/cars/car_attributes.h"
#include "game/cars/car_inputs.h"
#include "game/cars/car_skill_action_tracking.h"
#include "game/cars/car_smash_points_tracking.h"
#include "game/cars/car_spline_tracker.h"
#include "game/data/ghosts/ghost_config.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_event_data.h"
#include "game/tracks/race_volumes.h"

namespace torvex::game {

class CameraOverrideAsset;
class CarAudio;
class CarVisuals;
class GhostPlayer;
class GhostRecorder;
class SplineLightingNode;

// How far each part is upgraded: 0 as the car comes, 1 with everything. Augments add to the whole.
struct CarUpgrades {
    float IntakeUpgradePercent = 0, EngineUpgradePercent = 0, ExhaustUpgradePercent = 0;
    float BoostUpgradePercent = 0, GearboxUpgradePercent = 0, TiresUpgradePercent = 0;
    float TorqueAugmentsBonus = 0;         // fraction of the base torque
    float BoostDurationAugmentsBonus = 0;  // seconds

    static CarUpgrades All(float percent) { return {percent, percent, percent, percent, percent, percent}; }
};

class CarController : public Component, public CarContact {
    REGISTERED(CarController)
public:
    using ePlayerType = game::ePlayerType;
    NESTED_ENUM(eRaceState, int32_t, Intro, Racing, RestartingPosition, Finishing, Finished)
    NESTED_ENUM(eBrakingState, int32_t, Driving, Braking)
    NESTED_ENUM(eDriftingState, int32_t, None, Straight, Drifting)

    static constexpr float MaxSpeedMS = 135;
    static constexpr float MaxTimeInAir = 5;          // seconds
    static constexpr float FrontEndSteerAngle = -30;  // degrees; on a stage the front wheels show their rims
    static constexpr float StartlineWheelSpinDelay = 1;
    static constexpr float UniformWheelRadius = 0.3f;  // metres
    static constexpr int WaypointAmount = 4;           // that a lap must pass

    struct CarTransformSettings {
        Ref<Node> ParentTransform;
        Vector3 Position{0};
        Quaternion Orientation{1, 0, 0, 0};
        Vector3 Scale{1};
    };
    // What a car is made from.
    struct Setup {
        ePlayerType PlayerType = ePlayerType::Local;
        Shared<game::CarData> CarData;
        std::string CarVariant;  // name of a look; without it, the car as it leaves the factory
        Shared<game::CarVariant>
            Variant;  // a look that has no name of its own, such as the player's; comes first
        int Lod = 0;  // the level that it is drawn at; 0 is the finest
        std::optional<game::GhostConfig> GhostConfig;
        CarUpgrades Upgrades;
        Shared<game::TierData> TierData;                // in which an opponent races
        Shared<RaceEventData> RaceEvent;                // none outside races
        std::vector<Ref<SplinePath>> Splines;           // followed in order; the last one is the race's own
        std::optional<CarTransformSettings> Transform;  // else it stands at the scene's root
        bool CarHeadlightsOnInRace = false;
        bool EnableCarSpecificSpeedLimit = false;  // its torque runs out at its own top speed
        bool EnableFinishingSkidz = true;
    };
    // None, with one error in the log, when the template is missing or no car. The caller gives the car its Inputs.
    static Ref<CarController> Create(const Setup& setup);
    static Ref<CarController> Create(const Setup& setup, const Shared<CarResources>& resources);
    static AsyncLoader<Ref<CarController>> CreateAsync(Component& owner, const Setup& setup,
                                                       const Shared<CarResources>& resources);
    static Shared<game::CarVariant> VariantOf(const Setup& setup);

    struct SteeringSettings {
        REGISTERED_VALUE(SteeringSettings)
        NESTED_ENUM(SteerAngleRateChangeModeType, int32_t, Speed, Time)

        float MaxSteerAngle = 30;  // degrees
        Curve MaxSteerAngleCurve{{{0, 1}, {1, 1}}};
        float MaxSteerAngleCurveMinSpeedMPH = 0, MaxSteerAngleCurveMaxSpeedMPH = 100;

        float SteerAngleRateChange = 1000;   // degrees per second
        float SteerAngleRateMultiplier = 1;  // while steering further out
        SteerAngleRateChangeModeType SteerAngleRateChangeMode = SteerAngleRateChangeModeType::Speed;
        Curve SteerAngleRateChangeCurve{{{0, 1}, {1, 1}}};
        float SteerAngleRateChangeCurveMinSpeedMPH = 0, SteerAngleRateChangeCurveMaxSpeedMPH = 100;
        float SteerAngleRateChangeCurveTime = 1;  // seconds
    };

    // ---- body and wheels
    Vector3 CentreOfMass{0};
    float AngVelMax = 1.5f;  // radians per second around the vertical
    bool AutoAdjustBodyColliderClearance = true;
    bool ForceWheelCollidersToUniformSize = true;
    bool UseAccurateStartPositionOffset = false;

    // ---- motor and brake. The torque curve runs over wheel rpm and ends at the top speed.
    Curve TorqueCurve{{{0, 1}, {1, 1}}};
    float BrakeTorque = 20000;
    float MaxUpgradeWheelSlip = 0.05f;
    bool HardCapTopSpeed = false;
    bool AdjustTorqueCurveUpwards = false, AdjustTorqueCurveDownwards = false;

    // ---- steering
    SteeringSettings DefaultSteeringSettings, TrackedDriftingSteeringSettings;
    float VisualSteerAngleRateChange = 200;  // degrees per second

    // ---- the front tyres' sideways stiffness over speed
    bool OverrideFrontWheelStiffness = false;
    float FrontWheelStiffnessMin = 1, FrontWheelStiffnessMax = 1.35f;
    float FrontWheelStiffnessMinSpeedMPH = 0, FrontWheelStiffnessMaxSpeedMPH = 200;
    Curve FrontWheelStiffnessCurve{{{0, 0}, {1, 1}}};

    // ---- drifting: slips in radians, forces as torque, speeds in mph
    float DriftAssistSideSlipStart = 0.05f, DriftAssistSideSlipEnd = 0.5f;
    float DriftAssistMinScale = 5500, DriftAssistMaxScale = 5500;
    Curve DriftAssistCurve{{{0, 1}, {1, 1}}};
    float DriftAssistMinSpeed = 0, DriftAssistMaxSpeed = 100;
    float DriftCounterSideSlipStart = 0.05f;
    float DriftCounterMinScale = 3000, DriftCounterMaxScale = 3000;
    Curve DriftCounterCurve{{{0, 1}, {1, 1}}};
    float DriftCounterMinSpeed = 0, DriftCounterMaxSpeed = 100;
    bool UseDriftZonesForTracking = true;
    float TrackedDriftingFrictionMultiplier = 5;  // of the rear tyres, while the car doesn't drift
    float TrackedDriftingEaseOutToDriftTime = 0.2f, TrackedDriftingEaseInFromDriftTime = 0.2f;
    float TrackedDriftingEaseInFromDriftTimePlayerMultiplier = 1.5f;
    Curve TrackedDriftingEaseOutToDriftCurve{{{0, 1}, {1, 1}}},
        TrackedDriftingEaseInFromDriftCurve{{{0, 1}, {1, 1}}};
    float BoostFillSideSlipStart = 0.2f;
    float SkidmarkSideSlipStart = 0.15f, SkidmarkSideSlipFull = 0.3f;

    // ---- how it wants to be filmed; none for the rig's own way
    Asset<CameraOverrideAsset> ChaseCameraOverride, DriftCameraOverride;

    // ---- what presses the car down
    float DownForce = 10, DownForceInAirScaler = 5, DownForceInMaxScaleTime = 2.5f;

    // ================ the car as it fares; others read it, and write what is marked

    // ---- parts
    Ref<torvex::Rigidbody> Rigidbody;
    Ref<CarPhysics> Physics;
    std::vector<Ref<SplineLightingNode>> LightingNodes;  // of which the nearest lights it
    Ref<CarVisuals> Visuals;                             // none on a body that nobody is to see
    Ref<CarAttributes> Attributes;
    Ref<CarInputs> Inputs;  // set by the one who drives
    Ref<CarAudio> Audio;    // only the player's car has a sound
    Shared<game::CarData> CarData;
    Shared<RaceEventData> Event;
    Shared<game::TierData> TierData;
    Shared<GlobalCarParams> GlobalParams;
    const std::string& CarVariant() const { return m_carVariant; }
    ePlayerType PlayerType = ePlayerType::Frontend;
    // In a developer's race a computer may drive for the player; that car is heard and seen like his.
    bool IsLocalPlayerOrTestRaceAIPlayer() const;
    eRaceState RaceState = eRaceState::Intro;
    bool IsAnimated = false;  // written by start films: the car follows its node, not its wheels

    // ---- driving
    float Throttle = 0;  // 0 to 1, after the track has had its say
    float SpeedMS = 0, SpeedMPH = 0;
    float CarWorldAngle = 0;                     // degrees
    float SteerAngle = 0, TargetSteerAngle = 0;  // degrees, positive to the right
    float VisualSteerAngle = 0, VisualSteerAngleL = 0, VisualSteerAngleR = 0;
    float AiBrakePercent = 0;  // written by computer drivers: of the speed, lost in each step
    float GetWheelRPM() const;
    float GetWheelSlip() const;
    const SteeringSettings& CurrentSteeringSettings() const {
        return DriftingState == eDriftingState::Drifting ? TrackedDriftingSteeringSettings
                                                         : DefaultSteeringSettings;
    }

    // ---- what the upgrades make of the car
    float Drag = 0, DampingRate = 0, MotorTorque = 0, DriftAssistSpeed = 0, BoostForce = 0;

    // ---- on the course; there is no tracker off it
    std::optional<CarSplineTracker> SplineTracker;
    int CurrentSplineIndex() const { return m_current_spline_index; }
    bool FollowingMainRaceSpline() const {
        return !m_splines.empty() && m_current_spline_index + 1 == static_cast<int>(m_splines.size());
    }
    float GetRelativeSplineAngle(float lookAhead) const {
        return SplineTracker ? SplineTracker->GetRelativeSplineAngle(lookAhead) : 0;
    }

    // ---- drifting
    eDriftingState DriftingState = eDriftingState::None, PreviousDriftingState = eDriftingState::None;
    float DriftingStateTime = 0;    // seconds in that state
    bool DriftTriggered = false;    // in a drift zone, though the player may not have steered yet
    double DriftTriggeredTime = 0;  // when that last changed
    int DriftTriggeredZoneIndex = -1, LastDriftTriggeredZoneIndex = -1;
    bool IsDrifting() const { return SideSlipAbs > BoostFillSideSlipStart; }

    // ---- braking before bends
    eBrakingState BrakingZoneState = eBrakingState::Driving;
    int BrakingZone = -1;  // place in the track's list
    float BrakingZoneEntryTF = 0;
    Vector3 BrakingZoneEntryPosition{0};
    float BrakingZoneEntrySpeedMPH = 0, BrakingZoneTargetSpeedMPH = 0;
    float BrakingZoneLastSpeedMPH = 0, BrakingZoneLastBrakeStrength = 0;

    // ---- boost
    float Boost = 1;  // charge, 0 to 1
    bool Boosting = false;
    float BoostDrainDuration = 1;  // seconds that a full charge lasts
    bool CanBoost() const { return Boost == 1; }
    bool HasBoosted() const { return CompletedBoostCount > 0; }
    float CurrentBoostDuration = 0, TotalBoostActiveDuration = 0;  // seconds
    int CompletedBoostCount = 0, BoostActivatedAmount = 0;
    std::vector<int> BoostActivatedSpline;  // of each boost: percent of the laps driven
    std::vector<float> BoostActivatedTime;  // race time
    std::vector<float> BoostDuration;       // seconds; once it is over
    bool HasSuperBoosted = false, HasHitFirstBoostVolume = false, FinishedBoostStats = false;
    void OnBoostClick();
    int TotalBoostsAllowed() const;
    bool PlayerSuperBoostModeActive() const;
    bool BossSuperBoostModeActive() const;
    bool SuperBoostModeActive() const;

    // ---- laps and finish
    int CurrentLap = 0;          // -1 on a circuit until the line is first crossed
    double LapStartTime = 0;     // game time
    std::vector<float> LapTime;  // seconds
    bool Finished = false, TimedOut = false;
    float FinishTime = 0;         // seconds since the start of the race
    float FinishPenetration = 0;  // metres across the line at that moment
    bool InCloseFinish = false;   // written by the race
    static inline int FinishedCount = 0;

    // ---- what the player dared since the start; only his car counts
    std::optional<CarSkillActionTracking> SkillActionTracking;
    std::optional<CarSmashPointsTracking> SmashPointsTracking;

    // ---- what others show
    float FlashTimer = 0;     // seconds to blink after a restart
    float MarkerOpacity = 0;  // of the sign over a rival
    bool GrillCameraActive = false;
    bool StartlineWheelSpin() const { return m_startlineWheelSpin; }

    // ---- as a ghost
    bool IsRecordingGhost = false, IsReplayingRealGhost = false, IsReplayingFakeAIGhost = false;
    const std::optional<game::GhostConfig>& GhostConfig() const { return m_ghost_config; }
    void SetGhostConfig(const game::GhostConfig& config);  // another drive for a car that replays
    void CreateGhost();                   // after the finish: the recorded drive goes into its configuration
    Shared<Ghost> RecordedGhost() const;  // none before, or when the car was put back on the way
    bool IsReplayingGhost() const { return IsReplayingRealGhost || IsReplayingFakeAIGhost; }
    bool HideGhost = false;  // the player doesn't want to see ghosts while he races; written by the race
    bool HideGhostVisualsActive() const { return HideGhost && IsReplayingGhost(); }
    bool ShouldForceShowGhost() const;  // at the start and the finish
    bool ShouldShowGhost() const { return !HideGhostVisualsActive() || ShouldForceShowGhost(); }
    void ChangeGhostLight(bool lightsEnabled);
    // Metres to the right of the player's car at which a ghost finds room to start.
    float CalculateGhostStartOffset() const;
    float GhostStartOffset() const { return m_ghost_start_offset; }
    bool GhostStartOffsetIsSet() const { return m_set_ghost_start_offset; }

    // ================ called by the race

    // To the start, as it was there the first time. When restarting, sounds and lights go on.
    void Reset(bool restarting);
    void PlayStartlineWheelSpin() { m_startlineWheelSpin = true; }
    void RaceStarted();
    void RaceFinished();
    // Without a collider when time is up.
    void ProcessFinishingCar(const Ref<Collider>& finishCollider);
    void TryRefillBoost();
    // Back onto the road with a part of the present speed, as soon as the spot is free.
    void RestartCarOnTrack(float speedMultiplier);
    void UpdateCarUpgradeSettings(const CarUpgrades& upgrades);
    const CarUpgrades& Upgrades() const { return m_upgrades; }

    // ================ called by who drives, in each fixed step

    // Steering from -1 (left) to 1, throttle and brake from 0 to 1.
    void UpdateWheelForces(float steering, float throttle, float brake);
    void UpdateCurrentSplineSegment();

    void OnCreate() override;
    void OnFixedUpdate() override;
    void OnUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void OnContactBegin(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;

    // Wheel rpm that the car needs for a speed, with all its upgrades.
    float GetSpeedRPM(float mph) const;
    // Scales wheel rpm so that the torque curve runs out at a speed.
    float GetRPMCurveAdjustedRatio(float mph, bool adjustTorqueCurveUpwards, bool adjustTorqueCurveDownwards,
                                   bool forceCalculation) const;
    // The inner wheel turns further: angles of the left and the right one, in degrees.
    static std::pair<float, float> CalculateAckermanSteerAngles(float steerAngle, float frontTrack,
                                                                float wheelbase);
    std::pair<float, float> CalculateAckermanSteerAngles(float steerAngle) const;  // of this car

private:
    // ---- creation (car_controller.cpp)
    std::string WhatIsMissing() const;
    void Init(const Setup& setup, const Shared<CarResources>& resources);
    void PlaceOnFloor();
    void AdjustBodyColliderClearance();

    // ---- engine, tyres, body (car_drive.cpp)
    void UpdateSideSlip();
    void UpdateWheelHitInfo();
    void UpdateRigidbody();
    void UpdateWheelFriction();
    void UpdateSpeed();
    float SpeedFraction(float minMPH, float maxMPH) const { return Fraction(SpeedMPH, minMPH, maxMPH); }
    float TrackedFriction(float& extremumSlip) const;
    std::optional<float> EaseInFromDriftProgress() const;  // 0 to 1; none while the grip isn't returning

    // ---- steering (car_steering.cpp)
    void Steer(float steering);
    float CalculateMaxSteerAngle(const SteeringSettings& settings) const;
    float CalculateSteerAngleRateChange(const SteeringSettings& settings, float steering) const;

    // ---- what the track does (car_assists.cpp)
    float CalculateThrottleInZone(float throttle) const;
    float GetSpeedLimitInZone() const;
    float GetAutoBrakeVelocityScale();
    void EnterBrakingZone();
    void ResetBraking();

    // ---- drifting (car_drift.cpp)
    void UpdateDrifting();
    void SetDriftingState(eDriftingState state);
    void FindDriftZone();
    void PushDrift();
    void ResetDrifting();

    // ---- air time (car_flight.cpp)
    void UpdateAirTime();
    void StabiliseInAir();

    // ---- boost (car_boost.cpp)
    void ActivateBoost();
    void DrainBoost();
    void RefillSuperBoost();
    Routine RefillBoostWhenDone();

    // ---- laps and finish (car_laps.cpp)
    void UpdateWaypoints();
    void ResetLapTracker();
    bool IsValidLap() const;
    void ProcessLap(const Ref<Collider>& finishCollider);
    int GetCheckpointIndex(const Ref<RaceCheckpointVolume>& volume) const;
    void ProcessCheckpoint(const Ref<RaceCheckpointVolume>& volume);
    void ReviewCheckpointState(const Ref<RaceCheckpointVolume>& volume);
    void ProcessMissedCheckpoint(size_t checkpoint);
    void PlanRollOut();
    void RollOut();  // after the line

    // ---- what is seen (car_looks.cpp)
    void InitVisuals(const Setup& setup, const Shared<CarResources>& resources);
    void InitLights();
    void UpdateVisuals(bool isFlashing);
    void UpdateWheelExhaustVisuals();
    void UpdateVisibility(bool isFlashing);
    void UpdateBrakeLights(bool isBraking);
    void UpdateBodyRoll();
    Ref<SplineLightingNode> GetNearestLightingNode() const;
    float m_startlineWheelSpeedNormalised = 0;

    // ---- ghosts (car_ghost.cpp)
    enum class HideGhostTransition : uint8_t { None, Hide, Show };
    void InitGhost(const game::GhostConfig& config);
    void StartGhost();
    void StopGhost();
    void UpdateGhostSamples();
    void OffsetAIGhostStart();
    GhostSample GhostSampleOfNow() const;
    void RecordGhostSample();
    void GetNextGhostSample();
    void ProcessGhostSample();
    void UpdateGhostLook();
    void UpdateGhostLights();
    HideGhostTransition m_hideGhostTransition = HideGhostTransition::None;
    bool m_isForceShowingGhost = true, m_set_ghost_start_offset = false;
    float m_ghost_start_offset = 0;
    std::optional<game::GhostConfig> m_ghost_config;
    Ref<GhostRecorder> m_ghost_recorder;
    Ref<GhostPlayer> m_ghost_player;
    std::optional<GhostSample> m_currentGhostPlaySample;
    bool m_isLastGhostSample = false;
    Vector3 m_last_update_position{0};

    // ---- sound (car_sound.cpp)
    void UpdateAudio();
    eFloorMaterial SurfaceToHear() const;

    // ---- dust, sparks and marks (car_effects.cpp)
    void CreateEffects();
    void UpdateWheelParticles();
    float CalculateParticleAlpha() const;
    void StartTradingPaint(const Contact& contact);
    Shared<Template> SkidmarkRendererPrefab;
    Ref<Collider> LastTradingPaintCollisionObject;  // what it scrapes along

    // ---- restarts (car_restart.cpp)
    void UpdateStuckTimer();
    void UpdateWrongWayTimer();
    Routine StartRestartCarOnTrack(float speedMultiplier);
    bool GetValidPosAndRotationForRestart(Vector3& position, Quaternion& rotation) const;
    bool IsSpotFree(const Vector3& position, const Quaternion& rotation) const;
    void PutOnTrack(const Pose& pose, float speed);

    void SetWheelTorques(float motorTorque, float brakeTorque);
    float RaceTime() const;  // seconds since the race's start; 0 before

    CarUpgrades m_upgrades;
    std::string m_carVariant;
    bool EnableSpeedLimit = false, m_enableFinishingSkidz = true, m_carHeadlightsOnInRace = false;
    std::vector<Ref<SplinePath>> m_splines;
    int m_current_spline_index = 0;
    Vector3 StartPos{0};
    Quaternion StartRot{1, 0, 0, 0};

    float BoostDrainDurationUnmodified = 1;
    float RPMCurveAdjustedRatio = 1;
    float RaceStartTorqueBoost = 0, RaceStartTorqueBoostTime = 0;

    FloatAverager BrakingZoneAveragedVelocityScale;

    int m_waypointIndex = 0;
    std::array<bool, WaypointAmount> m_waypointTracker{};
    std::vector<bool> m_checkpointTracker;

    float FinishingDist = 0, FinishingBreakingDist = 0;  // metres left to roll, and to brake softly
    float FinishingBreakingAcceleration = 0, FinishedBreakingAcceleration = 0;
    float FinishedSteering = 0, FinishedAfterTime = 0;
    Quaternion FinishedSteeringStartRotation{1, 0, 0, 0};

    float CarStuckTimer = 0, WrongWayTimer = 0;
    Vector3 CarRestartPos{0};
    Quaternion CarRestartRot{1, 0, 0, 0};

    bool m_startlineWheelSpin = false;
    float m_startlineWheelSpinTime = -1;
};

}  // namespace torvex::game
