/*
 * Sets up a race that costs no fuel and sends no analytics, and measures it at fixed steps.
 * SetupTestRace fills the controller from a copy of the race event; SetupOfCar and SetupOfDriver
 * give derived classes settings that they can still alter before AddDriver puts a driver on the
 * car. Once the race runs, OnFixedUpdate corrects the start time, keeps the top speed and calls
 * Measure, where a derived class can use NoteAcceleration.
 */
#include "tools/test_races/test_race_controller_base.h"

#include "engine/object/scene.h"
#include "game/race/grid.h"

namespace torvex::game {

DESCRIBE(TestRaceControllerBase, RaceController) {}

void TestRaceControllerBase::SpeedUp() { Clock::SetScale(Clock::IsHeadless() ? 1 : UnattendedTimeScale); }

void TestRaceControllerBase::RaceStarted() {
    RaceController::RaceStarted();
    // Lets the first fixed step of this race set RaceStartTime anew, even if the controller has
    // measured before.
    m_hasMeasured = false;
}

void TestRaceControllerBase::OnFixedUpdate() {
    if (!PlayerCar || RaceStartTime == 0 || RaceEndTime > 0) return;
    // The race began in a frame, between two steps.
    if (!std::exchange(m_hasMeasured, true)) RaceStartTime = Clock::Time() - Clock::FixedStep();
    // Comes before Measure, so an override already finds this step's speed in it.
    RaceTopSpeedMPH = std::max(RaceTopSpeedMPH, PlayerCar->SpeedMPH);
    Measure();
}

void TestRaceControllerBase::NoteAcceleration(const CarController& car, float& toSixty,
                                              float& toHundred) const {
    const auto note = [&](float mph, float& seconds) {
        // Only the first crossing counts: a car that goes from 58 to 61 mph at 4.2 s keeps 4.2,
        // even if it slows down and passes 60 again.
        if (car.SpeedMPH >= mph && seconds == 0) seconds = ElapsedTime();
    };
    note(60, toSixty);
    note(100, toHundred);
}

void TestRaceControllerBase::SetupTestRace(const Shared<RaceEventData>& race) {
    IsTestRace = true;
    IsPlayingFromScene = WillBroadcastAnalytics = RaceWaitingForIntro = false;
    RaceEvent = race.Clone();
    // Without a race the flags above are set all the same, and RaceEvent stays null.
    if (!RaceEvent) return;
    RaceEvent->FuelCost = 0;
    RaceEvent->TrackScene = Scenes::Current();  // the track is dressed for this time of day
    if (RaceEvent->LapCount == 0) RaceEvent->LapCount = DefaultLapCount;
}

CarController::Setup TestRaceControllerBase::SetupOfCar(const Shared<CarData>& car, int lod) const {
    CarController::Setup setup = SetupForCarOf(*this);
    setup.PlayerType = ePlayerType::AI;
    setup.CarData = car;
    setup.CarVariant = car->BaseVariantName;
    setup.Lod = lod;
    setup.Splines = {Spline};
    setup.Transform = CreateCarTransformSettings(*Spline, kPlayerStartDistance, 0);
    return setup;
}

CarInputsAI::Setup TestRaceControllerBase::SetupOfDriver(const Ref<CarController>& playerCar) const {
    CarInputsAI::Setup driver;
    driver.MainSplines = {Spline};
    driver.PlayerCar = playerCar;
    return driver;
}

void TestRaceControllerBase::AddDriver(const Ref<CarController>& car, const CarInputsAI::Setup& driver) {
    if (car->IsReplayingRealGhost)
        car->GetNode()->Add<CarInputsGhost>();
    else
        car->GetNode()->Add<CarInputsAI>()->Init(driver);
}

bool TestRaceControllerBase::HasHitWall(const Ref<CarController>& car, float kiloNewtons) const {
    return car == PlayerCar && kiloNewtons > car->GlobalParams->WallCollisionImpactForceThresholdKiloNewtons;
}

}  // namespace torvex::game
