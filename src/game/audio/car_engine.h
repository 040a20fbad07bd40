// Revs and load of an engine, made up from speed and throttle. It has gears, of which the driving knows nothing.
#pragma once

#include "engine/object/component.h"

namespace torvex::game {

// How one kind of engine revs. Each kind has a template.
class CarEngineAudioParams : public Component {
    REGISTERED(CarEngineAudioParams)
public:
    struct Gear {
        REGISTERED_VALUE(Gear)
        float MinRPM = 0, DownshiftRPM = 0;
        float MinSpeedNormalised = 0, MaxSpeedNormalised = 0;  // 1 is the top speed

        float SpeedRangeNormalised() const { return MaxSpeedNormalised - MinSpeedNormalised; }
    };
    // The first one stands for standing still, the last one serves only as the endless top gear.
    std::vector<Gear> Gears{{},
                            {1200, 4500, 0, 0.3f},
                            {2250, 4500, 0.2f, 0.65f},
                            {3250, 4500, 0.55f, 0.97f},
                            {4000, 4500, 0.87f, 99}};
    float MinTopSpeedMPH = 100, MaxTopSpeedMPH = 180;
    float MinTorqueRange = 500, MaxTorqueRange = 2500;  // of the motor, for those top speeds

    float IdleRPM = 1000, MinRPM = 1200, MaxRPM = 6500, LimitRPM = 7000;
    float MaxRPMMinCeiling = 150, MaxRPMMaxCeiling = 300;  // how far a gear may go over MaxRPM
    float MinPeakTorqueRPM = 2000, MaxPeakTorqueRPM = 5000;

    bool InfiniteGears = false;  // at top speed it goes on shifting up
    float InfiniteGearBaseRPM = 5000;
    float InfiniteGearAcceleration = 450, InfiniteGearDeceleration = 1000;  // rpm per second
    float InfiniteGearMinRPMMinCeiling = 100, InfiniteGearMinRPMMaxCeiling = 250;

    // On the start line; rpm per second, and seconds.
    float RevvingAcceleration = 10500, RevvingDecceleration = 5000;
    float RevvingMaxPeakTorqueRPMCeiling = 500;
    float RevvingAccelerationMinDuration = 0.1f, RevvingAccelerationMaxDuration = 0.2f;
    float RevvingDeccelerationMinDuration = 0.15f, RevvingDeccelerationMaxDuration = 0.3f;

    bool PlayGearChangeSFX = true;

    float GuessTopSpeed(float motorTorque) const;  // mph, of a car that doesn't say it
    float DrawTopRPM() const;                      // for a gear that may go over MaxRPM
    float TorqueShape(float rpm) const;            // full between its peaks, next to nothing at the limit
};

// Standing with a nervous foot: the revs saw up and down.
class EngineRevving {
public:
    explicit EngineRevving(const CarEngineAudioParams& params) { DrawDurations(params); }
    float Update(const CarEngineAudioParams& params, float rpm, float step);  // returns the new revs
    bool IsAccelerating() const { return m_isAccelerating; }

private:
    void DrawDurations(const CarEngineAudioParams& params);

    float m_time = 0;
    bool m_isAccelerating = true;
    float m_accelerationDuration = 0, m_deccelerationDuration = 0;
};

// The top gear of an engine that seems to go on shifting up at top speed. Each virtual gear climbs more slowly.
class InfiniteGear {
public:
    // Returns the new revs.
    float Update(const CarEngineAudioParams& params, float rpm, float speedShare, float throttle, float step);
    int Count() const { return m_count; }  // virtual gears so far; 0 outside the top gear

private:
    float Enter(const CarEngineAudioParams& params);

    int m_count = 0;
    float m_minRPM = 0, m_maxRPM = 0, m_accelScale = 1;
};

class CarEngine {
public:
    NESTED_ENUM(eState, int32_t, None, Idle, Revving, Driving)
    NESTED_ENUM(eSpeedState, int32_t, None, Accelerating, Decelerating)
    static constexpr float kTimeBetweenGearChanges = 0.25f;  // seconds until a change of speed counts
    static constexpr float kDownshiftAcceleration = -25;  // mph per second; who brakes harder keeps the gear

    CarEngine(const Ref<CarEngineAudioParams>& params,
              float topSpeed);  // mph, at which it has run out of gears

    void SetState(eState state);
    // Throttle and pressure on the skid marks go from 0 to 1, the speed is in mph.
    void Update(float throttle, float speed, float skidPressure, float step);

    eState State() const { return m_engineState; }
    float RPM() const { return m_RPM; }
    float Load() const { return m_load; }
    int CurrentGear() const { return m_currentGear; }  // 0 while standing
    bool ChangedGearThisFrame() const { return m_changedGearThisFrame; }

private:
    void Stand(float rpm);
    void Drive(float throttle, float speed, float skidPressure, float step);
    void ChooseGear(float speedShare, float throttle, bool isInTopGear);
    void TakeGear(int gear, bool mayExceed);
    float RevsInGear(float speedShare) const;
    void TrackSpeed(float speed, float step);

    Ref<CarEngineAudioParams> m_engineAudioParams;
    eState m_engineState = eState::None;
    float m_RPM = 0, m_load = 0;
    float m_topSpeedEstimate = 0;  // mph

    float m_time = 0, m_prevSpeed = 0, m_acceleration = 0;
    eSpeedState m_speedState = eSpeedState::Accelerating, m_nextSpeedState = eSpeedState::None;
    bool m_startedSpeedChange = false;
    float m_startedSpeedChangeTime = 0;

    int m_currentGear = 0;
    float m_currentGearMinRPM = 0, m_currentGearMaxRPM = 0, m_currentGearDownshitfRPM = 0;
    bool m_changedGearThisFrame = false;
    InfiniteGear m_infiniteGear;
    std::optional<EngineRevving> m_revving;
};

}  // namespace torvex::game
