// Drivers for tests: a computer driver with a line of its own, and a thumb that drives like a person.
#pragma once

#include "game/cars/car_inputs_local.h"
#include "game/driving/cars.h"

namespace torvex::game {

// Steers along its own racing line, brakes behind slower cars, gives way after a knock, boosts.
class TestDriver : public CarInputs {
    REGISTERED(TestDriver)
public:
    void Begin(int index, uint32_t seed);
    void OnFixedUpdate() override;
    void RestartCarOnTrack() override;
    void UpdateCurrentSplineSegment() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnContactBegin(const Contact& contact) override;

    int restarts = 0, carTouches = 0, wallTouches = 0;

private:
    float Steer();
    void BrakeBehind();
    void KnockedBy(const CarController& other);

    std::vector<Ref<CarController>> m_others;
    std::optional<CarSplineTracker> m_line;
    PIDController m_steering;
    Ref<RaceBoostVolume> m_boostVolume;
    float m_steerAwayDuration = 0, m_steerAwayTime = 0, m_steerAwaySide = 0;
    float m_sinceDecision = 1;
    bool m_isBraking = false;
};

// All left, all right or nothing, and a moment late. It compares how the car's path bends with how it should.
class Thumb {
public:
    float Steer(const CarController& car);
    int presses = 0;

private:
    static constexpr float kTolerance = 8;    // degrees per second
    static constexpr int kShortestPress = 4;  // steps
    std::array<float, 8> m_wishes{};          // 0.16 s of reaction time
    size_t m_next = 0;
    float m_steering = 0, m_course = 0;
    int m_held = 0;
};

// The player, as a test tells him to be.
class TestPlayer : public CarInputsLocal {
    REGISTERED(TestPlayer)
public:
    void OnFixedUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnContactBegin(const Contact& contact) override;
    void RestartCarOnTrack() override { ++restarts; }

    float steering = 0, throttle = 1, brake = 0;
    std::optional<Thumb> thumb;  // steers when there is one
    bool boosts = false;         // at the first boost volume of each lap
    std::function<void()> watch;
    int restarts = 0, wallTouches = 0;
};

}  // namespace torvex::game
