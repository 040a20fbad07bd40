/*
 * Turns a car's motion into steering of -1, 0 or 1. Each call of Steer aims at a point further
 * along the course, compares the turn needed to reach it with the turn being made, and stores the
 * answer in a ring of wishes. The steering follows the oldest wish, which makes the delay.
 */
#include "tools/thumb.h"

#include "game/cars/car_controller.h"

namespace torvex::game {

// The ring has one place for each step of the delay: 0.16 s at steps of 0.02 s makes 8. The time
// must round to at least one step, as Steer indexes the ring.
Thumb::Thumb(float reactionTime, float tolerance)
    : m_tolerance(tolerance), m_wishes(static_cast<size_t>(std::lround(reactionTime / Clock::FixedStep()))) {}

float Thumb::Steer(const CarController& car) {
    const float ahead = std::max(10.0f, 0.7f * car.SpeedMS);
    const Spline& course = car.SplineTracker->Spline()->InWorld();
    const Spline::Frame there = course.At(course.TF(car.SplineTracker->CurrentSplineDistance() + ahead));
    const Vector3 aim = there.position + there.right * aside;
    const Vector3 to = aim - car.GetNode()->Position(), motion = car.Rigidbody->Velocity();

    const float direction = std::atan2(motion.x, motion.z);
    const float turn = std::remainder(direction - m_course, 2 * kPi) / Clock::FixedStep();
    const float angle = std::remainder(std::atan2(to.x, to.z) - direction, 2 * kPi);
    // An arc through the aim needs a turn of 2 * speed * sin(angle) / distance. At 20 m/s, 14 m
    // ahead and 0.1 rad off, that is about 0.29 rad/s or 16 degrees per second, less the present
    // turn.
    const float missing = Degrees(2 * car.SpeedMS * std::sin(angle) / ahead - turn);
    m_course = direction;

    m_wishes[m_next] = missing > m_tolerance ? 1.0f : missing < -m_tolerance ? -1.0f : 0.0f;
    m_next = (m_next + 1) % m_wishes.size();
    // m_next has moved on and now points at the oldest wish. A change also waits until the present
    // steering has lasted kShortestPress steps.
    if (++m_held >= kShortestPress && m_wishes[m_next] != m_steering) {
        m_steering = m_wishes[m_next];
        m_held = 0;
        presses += m_steering != 0;
    }
    return m_steering;
}

}  // namespace torvex::game
