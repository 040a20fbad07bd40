// One car, in a race or on a stage of the menus. Each story of it has a struct with a header of its own; what begins with
// "m_" there is for the car's own files.
//
// Start at OnFixedUpdate, which lists a step in order. Who drives the car (CarInputs) calls UpdateWheelForces before it.
#pragma once

#include "game/car_body/car_contact.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/car_resources.h"
#include "game/cars/car_attributes.h"
#include "game/cars/car_boost.h"
#include "game/cars/car_drive.h"
#include "game/cars/car_ghost.h"
#include "game/cars/car_inputs.h"
#include "game/cars/car_laps.h"
#include "game/cars/car_looks.h"
#include "game/cars/car_restart.h"
#include "game/cars/car_skill_action_tracking.h"
#include "game/cars/car_smash_points_tracking.h"
#include "game/cars/car_spline_tracker.h"
#include "game/cars/car_tuning.h"
#include "game/cars/car_zones.h"

namespace torvex::game {

class CarAudio;
class CarVisuals;

class CarController : public Component,
                      public CarTuning,
                      public CarDriving,
                      public CarContact,
                      public CarZones,
                      public CarCourse,
                      public CarBoost,
                      public CarLaps,
                      public CarGhost,
                      public CarRestart,
                      public CarLooks {
    REGISTERED(CarController)
public:
    using ePlayerType = game::ePlayerType;
    NESTED_ENUM(eRaceState, int32_t, Intro, Racing, RestartingPosition, Finishing, Finished)

    using Setup = CarSetup;
    using CarTransformSettings = game::CarTransformSettings;
    // None, with one error in the log, when the template is missing or no car. The caller gives the car its Inputs.
    static Ref<CarController> Create(const Setup& setup);
    static Ref<CarController> Create(const Setup& setup, const Shared<CarResources>& resources);
    static AsyncLoader<Ref<CarController>> CreateAsync(Component& owner, const Setup& setup,
                                                       const Shared<CarResources>& resources);
    static Shared<game::CarVariant> VariantOf(const Setup& setup);

    // ---- its parts
    Ref<torvex::Rigidbody> Rigidbody;
    Ref<CarPhysics> Physics;
    Ref<CarAttributes> Attributes;
    Ref<CarInputs> Inputs;    // set by the one who drives
    Ref<CarVisuals> Visuals;  // none on a body that nobody is to see
    Ref<CarAudio> Audio;      // only the player's car has a sound

    // ---- what it was made from
    Shared<game::CarData> CarData;
    Shared<RaceEventData> Event;
    Shared<game::TierData> TierData;
    Shared<GlobalCarParams> GlobalParams;
    std::string m_carVariant;
    const std::string& CarVariant() const { return m_carVariant; }

    // ---- who has it, and what for
    ePlayerType PlayerType = ePlayerType::Frontend;
    // In a developer's race a computer may drive for the player; that car is heard and seen like his.
    bool IsLocalPlayerOrTestRaceAIPlayer() const;
    eRaceState RaceState = eRaceState::Intro;
    float RaceTime() const;   // seconds since the race's start; 0 before
    bool IsAnimated = false;  // written by start films: the car follows its node, not its wheels

    // ---- what the player dared since the start; only his car counts
    std::optional<CarSkillActionTracking> SkillActionTracking;
    std::optional<CarSmashPointsTracking> SmashPointsTracking;

    // ================ called by the race

    // To the start, as it was there the first time. When restarting, sounds and lights go on.
    void Reset(bool restarting);
    void RaceStarted();
    void RaceFinished();
    void ProcessFinishingCar(const Ref<Collider>& finishCollider);  // without a collider when time is up
    void TryRefillBoost();
    // Back onto the road with a part of the present speed, as soon as the spot is free.
    void RestartCarOnTrack(float speedMultiplier);
    void UpdateCarUpgradeSettings(const CarUpgrades& upgrades);
    void CreateGhost();  // after the finish: the recorded drive goes into its configuration

    // ================ called by who drives, in each fixed step

    // Steering from -1 (left) to 1, throttle and brake from 0 to 1.
    void UpdateWheelForces(float steering, float throttle, float brake);
    void UpdateCurrentSplineSegment();
    void OnBoostClick();

    // ================ what follows from several stories

    float GetWheelRPM() const;
    float GetWheelSlip() const;
    // Wheel rpm that the car needs for a speed, with all its upgrades.
    float GetSpeedRPM(float mph) const;
    // Scales wheel rpm so that the torque curve runs out at a speed.
    float GetRPMCurveAdjustedRatio(float mph, bool adjustTorqueCurveUpwards, bool adjustTorqueCurveDownwards,
                                   bool forceCalculation) const;
    // The inner wheel turns further: angles of the left and the right one, in degrees.
    std::pair<float, float> CalculateAckermanSteerAngles(float steerAngle) const;
    static std::pair<float, float> CalculateAckermanSteerAngles(float steerAngle, float frontTrack,
                                                                float wheelbase);
    const SteeringSettings& CurrentSteeringSettings() const {
        return DriftingState == eDriftingState::Drifting ? TrackedDriftingSteeringSettings
                                                         : DefaultSteeringSettings;
    }
    bool IsDrifting() const { return SideSlipAbs > BoostFillSideSlipStart; }
    int TotalBoostsAllowed() const;
    bool PlayerSuperBoostModeActive() const;
    bool BossSuperBoostModeActive() const;
    bool SuperBoostModeActive() const;
    // Metres to the right of the player's car at which a ghost finds room to start.
    float CalculateGhostStartOffset() const;
    bool ShouldForceShowGhost() const;  // at the start and the finish
    bool ShouldShowGhost() const { return !HideGhostVisualsActive() || ShouldForceShowGhost(); }

    void OnCreate() override;
    void OnFixedUpdate() override;
    void OnUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void OnContactBegin(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;

private:
    Routine RefillBoostWhenDone();
    Routine StartRestartCarOnTrack(float speedMultiplier);
};

}  // namespace torvex::game
