// Drivers for tests: a computer driver with a line of its own, and a thumb that drives like a person.
#pragma once

#include "engine/driving/car.h"

namespace torvex::driving {

// A small generator: the same numbers on every machine.
class Dice {
public:
    explicit Dice(uint32_t seed) : m_state(seed * 2654435761u + 0x9E3779B9u) {}
    float Range(float from, float to) {
        return from + (to - from) * static_cast<float>(Next() >> 8) / 16777216.0f;
    }
    size_t Index(size_t count) { return Next() % count; }

private:
    uint32_t Next() {
        m_state ^= m_state << 13;
        m_state ^= m_state >> 17;
        return m_state ^= m_state << 5;
    }
    uint32_t m_state;
};

// Steers along its own racing line, brakes behind slower cars, gives way after a knock, boosts.
class ComputerDriver : public Component {
    REGISTERED(ComputerDriver)
public:
    void Drive(const Ref<Car>& car, uint32_t index, uint32_t seed);
    void OnFixedUpdate() override;

private:
    float Steer();
    void BrakeBehind();
    void KnockedBy(const Car& other);

    Ref<Car> m_car;
    std::vector<Ref<Car>> m_others;
    Spline m_line;
    std::optional<Progress> m_progress;
    float m_integral = 0, m_lastError = 0;
    std::string m_boostVolume;
    float m_steerAwayDuration = 0, m_steerAwayTime = 0, m_steerAwaySide = 0;
    float m_sinceDecision = 1;
    int m_restarts = 0;
    bool m_isBraking = false;
};

// All left, all right or nothing, and a moment late. It compares how the car's path bends with how it should.
class Thumb {
public:
    float Steer(const Car& car);
    int presses = 0;

private:
    static constexpr float kTolerance = 8;    // degrees per second
    static constexpr int kShortestPress = 4;  // steps
    std::array<float, 8> m_wishes{};          // 0.16 s of reaction time
    size_t m_next = 0;
    float m_steering = 0, m_course = 0;
    int m_held = 0;
};

}  // namespace torvex::driving
