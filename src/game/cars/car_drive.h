// Engine, steering and tyres: how fast a car is, where it steers, and what its upgrades make of it.
#pragma once

#include "core/motion.h"
#include "game/cars/car_setup.h"

namespace torvex::game {

class CarController;

struct CarDriving {
    static constexpr float MaxSpeedMS = 135;

    // ---- from the driver's hands and foot
    float Throttle = 0;        // 0 to 1, after the track has had its say
    float AiBrakePercent = 0;  // written by computer drivers: of the speed, lost in each step
    float SteerAngle = 0, TargetSteerAngle = 0;  // degrees, positive to the right
    float VisualSteerAngle = 0, VisualSteerAngleL = 0, VisualSteerAngleR = 0;

    // ---- what comes of it
    float SpeedMS = 0, SpeedMPH = 0;
    float CarWorldAngle = 0;  // degrees
    float SpeedFraction(float minMPH, float maxMPH) const { return Fraction(SpeedMPH, minMPH, maxMPH); }

    // ---- what the upgrades make of the car
    CarUpgrades m_upgrades;
    const CarUpgrades& Upgrades() const { return m_upgrades; }
    float Drag = 0, DampingRate = 0, MotorTorque = 0, DriftAssistSpeed = 0, BoostForce = 0;
    bool EnableSpeedLimit = false;    // the torque curve runs out at the car's own top speed
    float RPMCurveAdjustedRatio = 1;  // by this it is stretched to get there

    // ---- the start: wheels spin, and for a moment there is more torque; times are the seconds left
    bool m_startlineWheelSpin = false;
    float m_startlineWheelSpinTime = -1;
    float m_startlineWheelSpeedNormalised = 0;  // as shown, 0 to 1
    float RaceStartTorqueBoost = 0, RaceStartTorqueBoostTime = 0;
    bool StartlineWheelSpin() const { return m_startlineWheelSpin; }
    void PlayStartlineWheelSpin() { m_startlineWheelSpin = true; }
};

void SetWheelTorques(CarController& car, float motorTorque, float brakeTorque);
void Steer(CarController& car, float steering);  // car_steering.cpp

// ---- in each fixed step
void UpdateSideSlip(CarController& car);
void UpdateAirTime(CarController& car);  // car_flight.cpp
void UpdateWheelHitInfo(CarController& car);
void UpdateRigidbody(CarController& car);
void UpdateWheelFriction(CarController& car);
void UpdateSpeed(CarController& car);

}  // namespace torvex::game
