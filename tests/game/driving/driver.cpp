#include "game/driving/driver.h"

#include "game/cars/car_racing_spline_generator.h"

namespace torvex::game {
namespace {

constexpr float kStep = Clock::kFixedStep;

bool IsWall(const Contact& contact) { return contact.other->GetNode()->Name() == "WallCollision"; }
bool IsRacing(const CarController& car) { return car.RaceState == CarController::eRaceState::Racing; }

}  // namespace

DESCRIBE(TestDriver, CarInputs) {}
DESCRIBE(TestPlayer, CarInputsLocal) {}

void TestDriver::Begin(int index, uint32_t seed) {
    Random& random = Random::Game();
    const uint64_t before = random.Save();
    random.Seed(seed ^ static_cast<uint32_t>(index));
    const auto& volumes = RaceController::Get()->TrackBoostVolumes;
    if (!volumes.empty())
        m_boostVolume = volumes[static_cast<size_t>(random.Index(static_cast<int>(volumes.size())))];
    m_steerAwayDuration = random.Range(0.2f, 1);
    const auto lines = CarRacingSplineGenerator::GenerateRacingSplines(
        index, {RaceController::Get()->Spline}, GetNode()->Position(), 0, 0.03f, false);
    m_line.emplace(Controller, lines.front());
    m_steering.Setup(3, 1, 1.5f);
    random.Restore(before);
}

void TestDriver::RestartCarOnTrack() {
    ++restarts;
    m_line->Reset(false);
}
void TestDriver::UpdateCurrentSplineSegment() { m_line->UpdateSpline(); }

void TestDriver::OnTriggerEnter(Ref<Collider> other) {
    if (m_boostVolume && other->GetNode() == m_boostVolume->GetNode() && !m_isBraking)
        Controller->OnBoostClick();
}

void TestDriver::OnContactBegin(const Contact& contact) {
    if (const Ref<CarController> other = contact.other->FindInParents<CarController>()) {
        ++carTouches;
        KnockedBy(*other);
    } else if (IsRacing(*Controller) && IsWall(contact)) {
        ++wallTouches;
    }
}

void TestDriver::KnockedBy(const CarController& other) {
    const bool isPlayer = other.PlayerType == CarController::ePlayerType::Local;
    if (m_steerAwayTime > 0 || Controller->NumWheelsOnGround < CarWheel::Count || !isPlayer) return;
    const Vector3 to = other.GetNode()->Position() - GetNode()->Position();
    const float angle = std::atan2(Dot(to, GetNode()->Right()), Dot(to, GetNode()->Forward()));
    if (std::abs(angle) > Radians(150)) return;  // from behind
    m_steerAwayTime = m_steerAwayDuration;
    m_steerAwaySide = angle >= 0 ? -1.0f : 1.0f;
}

float TestDriver::Steer() {
    const bool isDrifting = Controller->DriftingState == CarController::eDriftingState::Drifting;
    const float most = Controller->CurrentSteeringSettings().MaxSteerAngle;
    const float steering =
        m_steering.Update(m_line->GetCarRelativeSplineAngle(isDrifting ? 14.0f : 25.0f), kStep) / most;
    m_steerAwayTime -= kStep;
    return m_steerAwayTime > 0 && !isDrifting ? m_steerAwaySide * 4 / most : steering;
}

void TestDriver::BrakeBehind() {
    Controller->AiBrakePercent = 0;
    if (Controller->DriftingState == CarController::eDriftingState::Drifting) {
        m_isBraking = false;
        return;
    }
    constexpr float kDistance = 5, kRadius = 2;
    constexpr int kPoints = 2;
    const Vector3 velocity = Controller->Rigidbody->Velocity(), position = GetNode()->Position();
    const Vector3 ahead = Length(velocity) > 0.03f ? Normalised(velocity) : GetNode()->Forward();
    const CarController* found = nullptr;
    for (const Ref<CarController>& other : m_others)
        for (int i = 0; i < kPoints && !found; ++i) {
            const Vector3 point = position + ahead * (kDistance * static_cast<float>(kPoints - i) / kPoints);
            if (other != Controller && Length(point - other->GetNode()->Position()) <= kRadius)
                found = other.Get();
        }
    const float overspeed = found ? Controller->SpeedMS - found->SpeedMS : 0;
    m_sinceDecision += kStep;
    if (!m_isBraking && m_sinceDecision >= 0.1f) {
        m_isBraking = overspeed > 0;
        m_sinceDecision = 0;
    }
    if (overspeed <= 0) m_isBraking = false;
    if (m_isBraking) Controller->AiBrakePercent = (1 - std::cos(kPi * Clamp01(overspeed / 10))) / 2 * 0.01f;
}

void TestDriver::OnFixedUpdate() {
    if (m_others.empty()) m_others = All<CarController>();
    float steering = 0;
    if (IsRacing(*Controller)) {
        BrakeBehind();
        steering = Steer();
    }
    Controller->UpdateWheelForces(std::clamp(steering, -1.0f, 1.0f), 1, 0);
}

// ---------------------------------------------------------------- a person

float Thumb::Steer(const CarController& car) {
    const float ahead = std::max(10.0f, 0.7f * car.SpeedMS);
    const Spline& course = car.SplineTracker->Spline()->InWorld();
    const Vector3 aim = course.At(course.TF(car.SplineTracker->CurrentSplineDistance() + ahead)).position;
    const Vector3 to = aim - car.GetNode()->Position(), motion = car.Rigidbody->Velocity();

    const float direction = std::atan2(motion.x, motion.z);
    const float turn = std::remainder(direction - m_course, 2 * kPi) / kStep;
    const float angle = std::remainder(std::atan2(to.x, to.z) - direction, 2 * kPi);
    const float missing = Degrees(2 * car.SpeedMS * std::sin(angle) / ahead - turn);
    m_course = direction;

    m_wishes[m_next] = missing > kTolerance ? 1.0f : missing < -kTolerance ? -1.0f : 0.0f;
    m_next = (m_next + 1) % m_wishes.size();
    if (++m_held >= kShortestPress && m_wishes[m_next] != m_steering) {
        m_steering = m_wishes[m_next];
        m_held = 0;
        presses += m_steering != 0;
    }
    return m_steering;
}

void TestPlayer::OnFixedUpdate() {
    if (thumb)
        Drive(thumb->Steer(*Controller));
    else
        Controller->UpdateWheelForces(steering, throttle, brake);
    if (watch) watch();
}

void TestPlayer::OnTriggerEnter(Ref<Collider> other) {
    if (boosts && other->GetNode()->Name() == "Boost0") Controller->OnBoostClick();
}

void TestPlayer::OnContactBegin(const Contact& contact) {
    wallTouches += IsRacing(*Controller) && IsWall(contact);
}

}  // namespace torvex::game
