// Steers like a person: all left, all right or not at all, and a moment late.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

class CarController;

// It compares how the car's path bends with how it should.
class Thumb {
public:
    // Seconds until it reacts, and by how many degrees per second the path may be wrong before it does.
    explicit Thumb(float reactionTime = 0.16f, float tolerance = 8);
    float Steer(const CarController& car);  // once in each fixed step; -1 is left
    int presses = 0;
    float aside = 0;  // metres right of the course that it steers for

private:
    static constexpr int kShortestPress = 4;  // steps
    float m_tolerance;
    std::vector<float> m_wishes;
    size_t m_next = 0;
    float m_steering = 0, m_course = 0;
    int m_held = 0;
};

}  // namespace torvex::game
