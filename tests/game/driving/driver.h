// Drivers for tests: a computer driver under observation, and a player who does as he is told.
#pragma once

#include "game/cars/car_inputs_ai.h"
#include "game/cars/car_inputs_local.h"
#include "game/driving/cars.h"
#include "tools/thumb.h"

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
