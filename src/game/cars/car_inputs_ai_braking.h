// One reason for a computer driver to brake: a car close ahead, the player about to be hit, a knock just taken.
#pragma once

#include "game/cars/ai_car_params.h"

namespace torvex::game {

class CarController;

class CarInputsAIBraking {
public:
    enum class DetectionMode : uint8_t {
        PlayerHeadOnCollison,
        AIHeadOnCollison,
        PlayerPredictiveCollision,
        PlayerSideOnCollision
    };

    // Draws how hard this driver brakes, once.
    CarInputsAIBraking(const AICarParams::CarAvoidanceBrakingParams& params, DetectionMode mode);

    void UpdateBraking(const CarController& own, const CarController& player);  // in each fixed step
    void Reset();
    // The player's rear is where this car will be in a moment, or no longer.
    void PlayerEnteredCollisionDetectionTrigger() { m_player_car_in_collision_trigger = true; }
    void PlayerLeftCollisionDetectionTrigger();

    bool CarInAvoidanceZone() const { return m_car_in_avoidance_zone; }
    bool IsBraking() const { return m_is_braking; }
    float CurrentBrakePercent() const { return m_current_brake_pct; }

    // Places ahead that are looked at, the farthest first.
    int GetNumAvoidanceBrakingTestPoints() const;
    Vector3 GetAvoidanceBrakingTestPoint(const CarController& own, int index) const;
    bool IsPositionWithinAvoidanceBrakingZone(const CarController& own, const Vector3& position) const;

private:
    float GetBrakingManouverForcePct() const;
    // ---- each gives the car to avoid, or none
    const CarController* FindCarToAvoid(const CarController& own, const CarController& player) const;
    const CarController* TestPlayerInAvoidanceZone(const CarController& own,
                                                   const CarController& player) const;
    const CarController* TestAIInAvoidanceZone(const CarController& own) const;
    const CarController* TestPlayerInCollisionDetectionTrigger(const CarController& player) const;
    static const CarController* TestPlayerSideOnCollisionSteeringActive(const CarController& own,
                                                                        const CarController& player);

    bool IsHeadOn() const {
        return m_mode == DetectionMode::PlayerHeadOnCollison || m_mode == DetectionMode::AIHeadOnCollison;
    }
    bool ShouldStart(const CarController& own) const;
    void UpdateBrakingManouver(const CarController& own);

    AICarParams::CarAvoidanceBrakingParams m_params;
    DetectionMode m_mode;
    float m_braking_manouver_force_pct;
    double m_last_mavouver_test_time = 0;  // game time of the last decision; 0 for never
    bool m_car_in_avoidance_zone = false;
    float m_car_in_avoidance_zone_velocity_ms = 0;
    bool m_is_braking = false;
    float m_current_brake_pct = 0;  // counts while braking
    bool m_player_car_in_collision_trigger = false;
};

}  // namespace torvex::game
