// Drivers for tests: a computer driver under observation, and a thumb that drives like a person.
#pragma once

#include "game/cars/car_inputs_ai.h"
#include "game/cars/car_inputs_local.h"
#include "game/driving/cars.h"

namespace torvex::game {

// Counts what happens to a computer driver.
class TestDriver : public CarInputsAI {
    REGISTERED(TestDriver)
public:
    void RestartCarOnTrack() override;
    void OnContactBegin(const Contact& contact) override;

    int restarts = 0, carTouches = 0, wallTouches = 0;
};
// The next one of the race. For the others, the first car counts as the player's.
Ref<TestDriver> AddDriver(const Ref<CarController>& car);

// All left, all right or nothing, and a moment late. It compares how the car's path bends with how it should.
class Thumb {
public:
    // Seconds until it reacts, and by how many degrees per second the path may be wrong before it does.
    explicit Thumb(float reactionTime = 0.16f, float tolerance = 8)
        : m_tolerance(tolerance), m_wishes(static_cast<size_t>(std::lround(reactionTime * kSecond))) {}
    float Steer(const CarController& car);
    int presses = 0;

private:
    static constexpr int kShortestPress = 4;  // steps
    float m_tolerance;
    std::vector<float> m_wishes;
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

    void Hold(float side) { m_held = side; }  // as a thumb that stays down

    float steering = 0, throttle = 1, brake = 0;
    std::optional<Thumb> thumb;  // steers when there is one
    bool boosts = false;         // at the first boost volume of each lap
    std::function<void()> watch;
    int restarts = 0, wallTouches = 0;

private:
    float m_held = 0;
};

}  // namespace torvex::game
