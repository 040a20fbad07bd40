// A racing car for tests of the physics: engine, grip, steering, track assists, drifting, boost, air time, laps.
#pragma once

#include "engine/driving/track.h"
#include "engine/physics/physics.h"

namespace torvex::driving {

constexpr float kMph = 2.236936f;  // miles per hour in one metre per second

enum class CarClass { Road, OffRoad, Buggy, Italy, TracksAndLaps };

// A value without and with all upgrades.
struct Range {
    float base, upgraded;
    float At(float progress) const { return Lerp(base, upgraded, progress); }
};

// Physics values of one model.
struct Model {
    const char* name;
    CarClass carClass;
    int tier;
    float topSpeedMph;
    Range torque;            // newton metres on each wheel
    Range driftAssistSpeed;  // newtons of push per radian of sideways slip
    Range boostDuration;     // seconds
    Range boostForce;        // newtons
    Range drag;              // per second
    Range road, mud;         // of the forward friction
};
const std::vector<Model>& Models();  // one for each class and tier

struct Steering {
    float maxSteerAngle;  // degrees
    Curve maxSteerAngleCurve;
    float rateChange;  // degrees per second
    float rateMultiplier;
    Curve rateChangeCurve;
};

// A car's progress along a spline.
class Progress {
public:
    explicit Progress(const Spline& spline) : m_spline(&spline) {}
    void Reset(const Vector3& position, bool resetLap);
    void Update(const Vector3& position);

    const Spline& Course() const { return *m_spline; }
    const Spline::Frame& Frame() const { return m_frame; }
    float TF() const { return m_tf; }
    float Distance() const { return m_distance; }
    float LastDistance() const { return m_lastDistance; }
    // Degrees from the car's heading to the point that far ahead, positive to the right.
    float AngleTo(const Node& car, float lookAhead) const;

private:
    void MoveTo(float tf);

    const Spline* m_spline;
    Spline::Frame m_frame;
    float m_tf = 0, m_distance = 0, m_lastDistance = 0;
    int m_lap = 0;
};

enum class RaceState { Intro, Racing, Restarting, Finishing };

class Car : public Component {
    REGISTERED(Car)
public:
    // On its wheels at the pose.
    static Ref<Car> Make(const Track& track, const Model& model, float upgrades, const Pose& start,
                         bool isLocal);

    void UpdateWheelForces(float steering, float throttle, float brake);  // by its driver, in each fixed step
    void OnFixedUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnContactBegin(const Contact& contact) override;

    void StartRace();
    void Boost();
    void PlaceOnTrack(const Pose& pose);
    void Restart();

    const Steering& CurrentSteering() const;
    const Progress& Way() const { return *m_progress; }
    const Rigidbody& Body() const { return *m_body; }
    const Track& OnTrack() const { return *m_track; }
    const Model& GetModel() const { return *m_model; }
    bool IsLocal() const { return m_isLocal; }

    // ---- state that others read
    RaceState raceState = RaceState::Intro;
    bool isDrifting = false;
    float driftTime = 0;  // since that changed
    float speed = 0;      // m/s
    float Mph() const { return speed * kMph; }
    float sideSlip = 0;  // mean of the rear wheels on the ground, radians
    int wheelsOnGround = 4;
    float steerAngle = 0, targetSteerAngle = 0;
    bool isBoosting = false;
    int lap = -1, laps = 2;
    float raceTime = 0;
    std::vector<float> lapTimes;
    int restarts = 0, wallTouches = 0, carTouches = 0;

    // ---- set by its driver
    bool isSteeringHeld = false;  // the player's thumb is down: only then does his car begin to drift
    float brakePercent = 0;
    std::function<void(const Car& other)> onKnock;
    std::function<void(const std::string& volume)> onVolume;

private:
    struct Surface {
        float forward, sideways, drag;
    };
    Surface SurfaceBelow(const WheelCollider& wheel) const;
    void Steer(float steering);
    void UpdateDrift();
    void PushDrift();
    void Fly();
    void DrainBoost();
    void UpdateBody();
    void GripWheels();
    void CheckRestart();
    float AutoBrake();
    float SpeedLimitInZone() const;
    float WheelRpm() const;
    float RpmCurveRatio(float mph) const;

    const Track* m_track = nullptr;
    const Model* m_model = nullptr;
    float m_upgrades = 0;
    bool m_isLocal = false;
    Ref<Rigidbody> m_body;
    std::vector<Ref<WheelCollider>> m_wheels;
    std::optional<Progress> m_progress;

    float m_motorTorque = 0, m_drag = 0, m_boostDuration = 1, m_rpmCurveRatio = 1;
    float m_startTorqueTime = 0, m_boost = 1, m_airTime = 0;
    int m_driftZone = -1, m_lastDriftZone = -1;
    bool m_hasDrifted = false;  // since the last placing

    const BrakingZone* m_brakingZone = nullptr;
    float m_brakeLastMph = 0, m_brakeLastStrength = 0;
    std::array<float, 6> m_brakeSamples{};
    size_t m_brakeSampleCount = 0;
    float m_stuckTime = 0, m_wrongWayTime = 0, m_roofTime = 0, m_lapStart = 0;
};

}  // namespace torvex::driving
