/*
 * Turns the state of a car into steering, throttle and braking in each fixed step. A computer
 * driver gets its own copy of the course, shifted sideways, and steers along it by feedback, while
 * slower cars ahead and knocks can intervene. Its choices come from one seeded generator, so the
 * order of the draws is part of the result. The thumb follows the unshifted course with full left,
 * full right or nothing.
 */
#include "engine/driving/driver.h"

namespace torvex::driving {
namespace {

constexpr float kStep = Clock::kFixedStep;

// The course, moved sideways differently for each car. A car keeps to the half of the road it starts on.
Spline RacingLine(const Spline& road, const Vector3& start, Dice& dice) {
    const float tf = road.Nearest(start);
    const Spline::Frame frame = road.At(tf);
    const Vector3 bounds = road.Value(kBounds, tf);
    const float first = Fraction(Dot(start - frame.position, frame.right), bounds.x, bounds.y);
    // The ranges overlap, so cars of both sides may use the middle: one that starts at 0.25 keeps
    // within 0 to 0.6.
    const float from = first < 0.5f ? 0.0f : 0.4f, to = first < 0.5f ? 0.6f : 1.0f;

    std::vector<SplinePoint> points = road.Points();
    const int count = static_cast<int>(points.size()), startPoint = road.SegmentOf(tf);
    std::vector<float> places(points.size(), first);
    const auto wander = [&](float last) {
        const float drift = dice.Range(0, 0.03f);
        // Within a tenth of an edge the way is inwards and no coin is drawn. On the right half,
        // 0.41 less 0.03 is 0.38, which the clamp raises to 0.4.
        const bool isLeft = last >= 0.9f || (last > 0.1f && dice.Index(2) == 0);
        return std::clamp(last + (isLeft ? -drift : drift), from, to);
    };
    for (int i = startPoint - 1; i >= 0; --i)
        places[static_cast<size_t>(i)] = wander(places[static_cast<size_t>(i) + 1]);
    for (int i = startPoint + 1; i < count; ++i)
        places[static_cast<size_t>(i)] = wander(places[static_cast<size_t>(i) - 1]);
    for (size_t i = 0; i < points.size(); ++i) {
        const float at = static_cast<float>(i) / static_cast<float>(road.Segments());
        const Vector3 here = points[i].values[kBounds];
        points[i].position += road.At(at).right * Lerp(here.x, here.y, places[i]);
    }
    return Spline(std::move(points), road.IsClosed());
}

}  // namespace

DESCRIBE(ComputerDriver, Component) { ORDER(-1); }

void ComputerDriver::Drive(const Ref<Car>& car, uint32_t index, uint32_t seed) {
    m_car = car;
    Dice dice(seed ^ index);
    // Index takes a remainder, so the count must not be zero.
    const size_t volumes = std::max<size_t>(1, car->OnTrack().GetPlan().boostVolumes.size());
    m_boostVolume = "Boost " + std::to_string(dice.Index(volumes));
    m_steerAwayDuration = dice.Range(0.2f, 1);
    m_line = RacingLine(car->OnTrack().Course(), car->GetNode()->Position(), dice);
    // Progress keeps a pointer to m_line, so the line must be in place first and stay there.
    m_progress.emplace(m_line);
    m_progress->Reset(car->GetNode()->Position(), true);
    car->onKnock = [this](const Car& other) { KnockedBy(other); };
    car->onVolume = [this](const std::string& volume) {
        if (volume == m_boostVolume && !m_isBraking) m_car->Boost();
    };
}

void ComputerDriver::KnockedBy(const Car& other) {
    if (m_steerAwayTime > 0 || m_car->wheelsOnGround < 4 || !other.IsLocal()) return;
    const Vector3 to = other.GetNode()->Position() - m_car->GetNode()->Position();
    const float angle = std::atan2(Dot(to, m_car->GetNode()->Right()), Dot(to, m_car->GetNode()->Forward()));
    if (std::abs(angle) > Radians(150)) return;  // from behind
    m_steerAwayTime = m_steerAwayDuration;
    // Away from the other car: one that is 2 m to the right and 1 m ahead is at 63 degrees, which
    // gives -1, left.
    m_steerAwaySide = angle >= 0 ? -1.0f : 1.0f;
}

float ComputerDriver::Steer() {
    const float error = m_progress->AngleTo(*m_car->GetNode(), m_car->isDrifting ? 14.0f : 25.0f);
    m_integral += error * kStep;
    // Proportional, integral and derivative terms, in degrees. A steady error of 2 gives 6 plus a
    // sum that grows by 0.04 a step; with a maximum of 30 degrees, 6 becomes 0.2.
    const float output = 3 * error + m_integral + 1.5f * (error - m_lastError) / kStep;
    m_lastError = error;
    return output / m_car->CurrentSteering().maxSteerAngle;
}

void ComputerDriver::BrakeBehind() {
    m_car->brakePercent = 0;
    if (m_car->isDrifting) {
        m_isBraking = false;
        return;
    }
    constexpr float kDistance = 5, kRadius = 2;
    constexpr int kPoints = 2;
    const Vector3 velocity = m_car->Body().Velocity(), position = m_car->GetNode()->Position();
    const Vector3 ahead = Length(velocity) > 0.03f ? Normalised(velocity) : m_car->GetNode()->Forward();
    const Car* found = nullptr;
    for (const Ref<Car>& other : m_others)
        for (int i = 0; i < kPoints && !found; ++i) {
            const Vector3 point = position + ahead * (kDistance * static_cast<float>(kPoints - i) / kPoints);
            if (other != m_car && Length(point - other->GetNode()->Position()) <= kRadius)
                found = other.Get();
        }
    const float overspeed = found ? m_car->speed - found->speed : 0;
    m_sinceDecision += kStep;
    // The decision to brake falls at most every 0.1 s, but braking ends at once when the car is no
    // longer faster.
    if (!m_isBraking && m_sinceDecision >= 0.1f) {
        m_isBraking = overspeed > 0;
        m_sinceDecision = 0;
    }
    if (overspeed <= 0) m_isBraking = false;
    // A smooth rise: 0.005 when 5 m/s too fast, 0.01 from 10 m/s on.
    if (m_isBraking) m_car->brakePercent = (1 - std::cos(kPi * Clamp01(overspeed / 10))) / 2 * 0.01f;
}

void ComputerDriver::OnFixedUpdate() {
    // Not in Drive, as Field calls that before the later cars exist. The list holds the own car
    // too.
    if (m_others.empty()) m_others = All<Car>();
    if (std::exchange(m_restarts, m_car->restarts) != m_car->restarts)
        m_progress->Reset(m_car->GetNode()->Position(), false);
    m_progress->Update(m_car->GetNode()->Position());
    float steering = 0;
    if (m_car->raceState == RaceState::Racing) {
        BrakeBehind();
        steering = Steer();
        m_steerAwayTime -= kStep;
        if (m_steerAwayTime > 0 && !m_car->isDrifting)
            steering = m_steerAwaySide * 4 / m_car->CurrentSteering().maxSteerAngle;
    }
    m_car->UpdateWheelForces(std::clamp(steering, -1.0f, 1.0f), 1, 0);
}

float Thumb::Steer(const Car& car) {
    const float ahead = std::max(10.0f, 0.7f * car.speed);
    const Spline& course = car.Way().Course();
    const Vector3 aim = course.At(course.TF(car.Way().Distance() + ahead)).position;
    const Vector3 to = aim - car.GetNode()->Position(), motion = car.Body().Velocity();

    const float direction = std::atan2(motion.x, motion.z);
    const float turn = std::remainder(direction - m_course, 2 * kPi) / kStep;
    const float angle = std::remainder(std::atan2(to.x, to.z) - direction, 2 * kPi);
    // The arc that meets the aim bends by 2 sin(angle) / ahead. At 20 m/s, 14 m and 0.1 rad that
    // asks for about 16 degrees per second; a car going straight misses all of it, so the wish is
    // right.
    const float missing = Degrees(2 * car.speed * std::sin(angle) / ahead - turn);
    m_course = direction;

    m_wishes[m_next] = missing > kTolerance ? 1.0f : missing < -kTolerance ? -1.0f : 0.0f;
    m_next = (m_next + 1) % m_wishes.size();
    // m_next now points at the oldest wish, made seven steps ago. The count comes first in the
    // condition, so it also grows while nothing changes.
    if (++m_held >= kShortestPress && m_wishes[m_next] != m_steering) {
        m_steering = m_wishes[m_next];
        m_held = 0;
        presses += m_steering != 0;
    }
    return m_steering;
}

}  // namespace torvex::driving
