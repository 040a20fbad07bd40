// A computer driver: follows a line of its own, brakes for others, gives way after a knock, boosts once a lap.
#pragma once

#include "core/motion.h"
#include "game/cars/car_inputs.h"
#include "game/cars/car_inputs_ai_braking.h"
#include "game/cars/car_spline_tracker.h"

namespace torvex::game {

class RaceBoostVolume;

class CarInputsAI : public CarInputs {
    REGISTERED(CarInputsAI)
public:
    struct Setup {
        int CarIndex = 0;
        std::string ParamsName;  // empty for the usual set
        std::vector<Ref<SplinePath>> MainSplines;
        Ref<CarController> PlayerCar;
        // He sets off when the player enters the collider or, without one, is this far along the track (metres).
        Ref<Collider> ActivateCollider;
        float ActivateAtPlayerDistanceOnSpline = 0;
        bool ForceFastestRacingLine = false;
        float MaxThrottle = 1;
        bool ForceFirstBoostVolume = false;
    };
    // The race's seed and the car's index decide all that is drawn here, so every run has the same drivers.
    void Init(const Setup& setup);

    // For developers. Without them he steers straight at a point ahead, and along the middle of the road.
    static inline bool SteeringPIDControllerEnabled = true, RacingLineSteeringEnabled = true;

    // Told by the race.
    void OnPlayerCarEntersTrigger(const Ref<Collider>& collider);

    void Reset() override;
    void RestartCarOnTrack() override;
    void UpdateCurrentSplineSegment() override;
    bool GetIsDriving() const override { return IsDriving; }

    void OnFixedUpdate() override;
    void OnUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void OnContactBegin(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;
    void OnDestroy() override;

    const AICarParams& Params() const { return *CarParams; }
    bool IsPerformingSideOnCollisionSteeringAvoidanceActive() const {
        return IsPerformingSideOnCollisionSteeringAvoidance;
    }

private:
    void LearnToAvoidOthers();
    void MakeCollisionDetector();

    void Activate();
    void Brake();
    bool SteerAway();
    bool Steer();
    float CalculateSteering(const CarSplineTracker& tracker);
    float CalculateLookahead() const;  // metres; further at speed
    std::optional<float> SteerIntoDriftZone(const CarSplineTracker& tracker);
    void Command(float steering) const;

    void TestSideOnCollision(const CarController& other, bool testsAngle);

    // By the reason to brake, in the order in which they count.
    enum Braking : uint8_t {
        PlayerAvoidanceBraking,
        AIAvoidanceBraking,
        PlayerPredictiveCollisionAvoidanceBraking,
        PlayerSideOnCollisionAvoidanceBraking
    };

    Shared<AICarParams> CarParams;
    Ref<CarController> PlayerCar;
    bool IsDriving = false;
    float MaxThrottle = 1;
    float ActivateAtPlayerDistanceOnSpline = 0;
    Ref<Collider> ActivateCollider;

    // ---- his line
    PIDController SteeringPIDController;
    std::vector<Ref<SplinePath>> m_racing_splines;
    std::optional<CarSplineTracker> m_racing_spline_tracker;
    size_t m_current_racing_spline_index = 0;
    bool m_has_entered_drift_zone = false, m_has_steered_into_drift = false;

    // ---- others
    std::vector<CarInputsAIBraking> m_braking;  // one for each reason; a ghost has none
    Ref<Node> CollisionDetector;                // a copy of the car, a moment ahead
    bool IsPerformingSideOnCollisionSteeringAvoidance = false;
    double SideOnCollisionSteeringAvoidanceStartTime = 0;  // game time
    bool SideOnCollisionFromRight = false;
    float CarAvoidanceSideOnCollisionSteerAwayDelay = 0, CarAvoidanceSideOnCollisionSteerAwayDuration = 0;
    float CollisionStayTimer = 0;  // seconds of touching another car without a break

    // ---- boost: within a moment of entering his volume, as soon as nobody is close ahead
    Ref<RaceBoostVolume> m_boostVolume;
    bool m_boostWindowIsOpen = false, m_useNextAvailableBoostVolume = false;
    double m_boostWindowStartTime = 0;
};

}  // namespace torvex::game
