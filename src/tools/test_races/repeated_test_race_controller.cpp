/*
 * Drives one car alone over one track again and again, with a higher share of its upgrades each
 * time, and appends a line of results after every race. CreateCars works out how many races there
 * are and the step between them, RaceStarted applies the current share, and RaceFinished writes
 * the line and moves on. The count it keeps decides whether the race restarts or the tool's screen
 * comes back.
 */
#include "tools/test_races/repeated_test_race_controller.h"

#include "core/files.h"
#include "engine/store/data_folder.h"

namespace torvex::game {

DESCRIBE(RepeatedTestRaceController, TestRaceControllerBase) {}

void RepeatedTestRaceController::SetupRaceEvent() {
    SetupTestRace(RaceEventsDatabase::GetRaceEventByName(kEmptyRaceName));
}

void RepeatedTestRaceController::GatherCarData() {
    PlayerCarData = g_payload->CarData();
    OpponentCarData.clear();
}

void RepeatedTestRaceController::CreateCars(int playerLod, int /*rivalLod*/, int /*opponentLod*/) {
    if (!PlayerCarData) return;
    PlayerCar = CarController::Create(SetupOfCar(PlayerCarData, playerLod));
    if (!PlayerCar) return;
    CarInputsAI::Setup driver = SetupOfDriver(PlayerCar);
    driver.ForceFastestRacingLine = g_payload->UseFastestRacingLine;
    AddDriver(PlayerCar, driver);

    const Shared<TierUpgradesData> upgrades = CarUpgradesDatabase::GetUpgradesData(PlayerCarData->Tier);
    // A car without levels is measured once.
    m_total_iterations = std::max(upgrades ? upgrades->NumLevels(PlayerCarData->Stars) : 0, 1);
    // The first race has no upgrades and the last has all, so 5 races need 4 steps of 0.25: 0,
    // 0.25, 0.5, 0.75 and 1. A single race has no step, which also avoids dividing by 0.
    m_upgrade_percent_increment = m_total_iterations > 1 ? 1 / static_cast<float>(m_total_iterations - 1) : 0;
}

void RepeatedTestRaceController::RaceStarted() {
    TestRaceControllerBase::RaceStarted();
    SpeedUp();
    // Reset for each race, or one hit would mark all the later lines too.
    m_car_collided_with_wall_this_race = false;
    PlayerCar->UpdateCarUpgradeSettings(CarUpgrades::All(m_current_upgrade_percent));
    g_payload->RaceStarted();
}

void RepeatedTestRaceController::Measure() {
    NoteAcceleration(*PlayerCar, g_payload->LastTimeToSixty, g_payload->LastTimeToHundred);
}

void RepeatedTestRaceController::RaceFinished(int playerPosition, int rivalPosition, float totalDistance) {
    TestRaceControllerBase::RaceFinished(playerPosition, rivalPosition, totalDistance);
    g_payload->LastTime = RaceDuration;
    g_payload->LastDistance = totalDistance;
    g_payload->LastTopSpeed = RaceTopSpeedMPH;
    const std::string path = DataFolder() + "/" + g_payload->SavePath;
    // The values have to stay in the order of the columns in kResultsHeader.
    const std::string line = Format(
        "{0},{1},{2},{3},{4},{5},{6},{7},{8}\n", g_payload->CarName(), g_payload->LastTrackName(),
        g_payload->LastTrackPrefab(), m_current_upgrade_percent, g_payload->LastTime, g_payload->LastTopSpeed,
        g_payload->LastTimeToSixty, g_payload->LastTimeToHundred, m_car_collided_with_wall_this_race);
    if (!AppendToFile(path, line)) Debug::LogError("The result can't be added to {0}: {1}", path, line);
    ++m_num_iterations;
    // Raised only after the line is written, since the line names the share that this race was
    // driven with.
    m_current_upgrade_percent += m_upgrade_percent_increment;
}

void RepeatedTestRaceController::OnCarCollidedWithWall(const Ref<CarController>& car, float kiloNewtons) {
    if (car != PlayerCar) return;
    Debug::LogWarning("Detected wall collision.");
    // Adds to what was noted before, so a later light touch doesn't wipe out an earlier hit.
    m_car_collided_with_wall_this_race |= HasHitWall(car, kiloNewtons);
}

void RepeatedTestRaceController::PerformRaceExitSceneChange() {
    LeaveTo<SplashScreenData::SceneToSwitchTo::RepeatedTestRace>();
}

}  // namespace torvex::game
