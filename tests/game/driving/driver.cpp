/*
 * Gives the tests' cars their drivers. AddDriver enters a car in the race and attaches a computer
 * driver; TestPlayer steers by a thumb, a held side or plain pedal values. Both count touches,
 * those with walls just while the car is racing.
 */
#include "game/driving/driver.h"

namespace torvex::game {
namespace {

// BuildGround names its wall node after the layer, which is what makes this match on a TestTrack.
bool IsWall(const Contact& contact) { return contact.other->GetNode()->Name() == "WallCollision"; }
bool IsRacing(const CarController& car) { return car.RaceState == CarController::eRaceState::Racing; }

}  // namespace

DESCRIBE(TestDriver, CarInputsAI) {}
DESCRIBE(TestPlayer, CarInputsLocal) {}

Ref<TestDriver> AddDriver(const Ref<CarController>& car) {
    RaceController& race = *RaceController::Get();
    // The car enters the race before Init, which is given the player's car and an index from the
    // race.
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

void TestPlayer::OnFixedUpdate() {
    if (thumb)
        Drive(thumb->Steer(*Controller));
    else if (m_held != 0)
        Drive(m_held);
    else
        Controller->UpdateWheelForces(steering, throttle, brake);
    // Runs after this step's controls, so what a watch changes takes effect in the next step.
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
