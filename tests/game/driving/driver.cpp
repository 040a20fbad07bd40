#include "game/driving/driver.h"

namespace torvex::game {
namespace {

constexpr float kStep = Clock::kFixedStep;

bool IsWall(const Contact& contact) { return contact.other->GetNode()->Name() == "WallCollision"; }
bool IsRacing(const CarController& car) { return car.RaceState == CarController::eRaceState::Racing; }

}  // namespace

DESCRIBE(TestDriver, CarInputsAI) {}
DESCRIBE(TestPlayer, CarInputsLocal) {}

Ref<TestDriver> AddDriver(const Ref<CarController>& car) {
    RaceController& race = *RaceController::Get();
    if (race.PlayerCar)
        race.OpponentCars.push_back(car);
    else
        race.PlayerCar = car;
    CarInputsAI::Setup setup;
    setup.CarIndex = race.RaceNumOpponents();
    setup.MainSplines = {race.Spline};
    setup.PlayerCar = race.PlayerCar;
    const Ref<TestDriver> driver = car->GetNode()->Add<TestDriver>();
    driver->Init(setup);
    return driver;
}

void TestDriver::RestartCarOnTrack() {
    CarInputsAI::RestartCarOnTrack();
    ++restarts;
}

void TestDriver::OnContactBegin(const Contact& contact) {
    CarInputsAI::OnContactBegin(contact);
    if (contact.other->FindInParents<CarController>())
        ++carTouches;
    else if (IsRacing(*Controller) && IsWall(contact))
        ++wallTouches;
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

    m_wishes[m_next] = missing > m_tolerance ? 1.0f : missing < -m_tolerance ? -1.0f : 0.0f;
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
    else if (m_held != 0)
        Drive(m_held);
    else
        Controller->UpdateWheelForces(steering, throttle, brake);
    if (watch) watch();
}

void TestPlayer::OnTriggerEnter(Ref<Collider> other) {
    const auto& volumes = RaceController::Get()->TrackBoostVolumes;
    if (boosts && !volumes.empty() && volumes.front()->GetNode() == other->GetNode())
        Controller->OnBoostClick();
}

void TestPlayer::OnContactBegin(const Contact& contact) {
    wallTouches += IsRacing(*Controller) && IsWall(contact);
}

}  // namespace torvex::game
