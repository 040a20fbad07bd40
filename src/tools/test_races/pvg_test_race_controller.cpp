/*
 * Races the payload's two cars against each other from a like start, the second one as a ghost.
 * GatherCarData takes the cars from the payload, CreateCar gives each either its recording or its
 * chosen upgrades, and the measured times go back into the same payload. The payload is static, so
 * it has to be set before the race gathers its cars.
 */
#include "tools/test_races/pvg_test_race_controller.h"

#include "game/race/player_upgrades.h"

namespace torvex::game {
namespace {

// Stays silent when neither bonus is above 0.
void LogBonuses(const char* who, const CarUpgrades& upgrades) {
    const float boost = upgrades.BoostDurationAugmentsBonus, torque = upgrades.TorqueAugmentsBonus;
    if (boost > 0 && torque > 0)
        Debug::Log("{0} receiving a {1}s boost duration bonus and a torque bonus of {2}", who, boost, torque);
    else if (boost > 0)
        Debug::Log("{0} receiving a {1}s boost duration bonus.", who, boost);
    else if (torque > 0)
        Debug::Log("{0} receiving a torque bonus of {1}", who, torque);
}

}  // namespace

DESCRIBE(PvGTestRaceController, TestRaceControllerBase) {}

void PvGTestRaceController::SetupRaceEvent() {
    SetupTestRace(RaceEventsDatabase::GetRaceEventByName(kOneVersusOneRaceName));
    Test.AllStartAlike = Test.IsGhostTest = true;
}

void PvGTestRaceController::GatherCarData() {
    const auto& [player, opponent] = g_payload->Cars;
    PlayerCarData = player;
    // The list is emptied first, so gathering again doesn't add the opponent twice. Without a
    // second car it stays empty, and CreateCars then creates nothing.
    OpponentCarData.clear();
    if (opponent) OpponentCarData.push_back({opponent, opponent->BaseVariantName});
}

void PvGTestRaceController::CreateCars(int playerLod, int /*rivalLod*/, int opponentLod) {
    if (!PlayerCarData || OpponentCarData.empty()) return;
    PlayerCar = CreateCar(0, playerLod);
    if (!PlayerCar) return;
    PlayerInputsAI = PlayerCar->Find<CarInputsAI>();
    PlayerInputsGhost = PlayerCar->Find<CarInputsGhost>();
    // If this car can't be created, the player's car races alone; Measure and the wait at the end
    // both allow for an empty list.
    if (const Ref<CarController> opponent = CreateCar(1, opponentLod)) OpponentCars = {opponent};
}

// Both start in the same place: one of them is a ghost.
Ref<CarController> PvGTestRaceController::CreateCar(size_t index, int lod) {
    const bool isPlayer = index == 0;
    const char* who = isPlayer ? "Player" : "Opponent";
    CarController::Setup setup = SetupOfCar(g_payload->Cars[index], lod);
    const CarDebugUpgradeLevels& levels = g_payload->CarDebugUpgradeLevels[index];
    // A recording is used only if there is one and its switch is on. A car with a ghost but the
    // switch off drives with its chosen upgrades.
    const bool isReplaying = g_payload->Ghosts[index] && g_payload->UseGhostRecordings[index];
    if (isReplaying) {
        Debug::Log("{0} is replaying a ghost.", who);
        setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::ReplayGhostData, g_payload->Ghosts[index]};
    } else {
        // Only the second car is made a ghost here; the player's car keeps the ghost settings that
        // SetupOfCar gave it.
        if (!isPlayer) setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::AIAsGhost, nullptr};
        if (levels.IsSetup())
            setup.Upgrades = UpgradesOf(levels);
        else
            Debug::LogWarning("CarDebugUpgradeLevels not setup for the {0}.",
                              isPlayer ? "player" : "opponent");
        LogBonuses(who, setup.Upgrades);
    }
    const Ref<CarController> car = CarController::Create(setup);
    if (!car) return nullptr;
    CarInputsAI::Setup driver = SetupOfDriver(car);
    // Both cars get the same driver settings, so a difference in time doesn't come from a
    // different choice of line or first boost.
    driver.ForceFastestRacingLine = driver.ForceFirstBoostVolume = true;
    AddDriver(car, driver);
    return car;
}

void PvGTestRaceController::RaceStarted() {
    TestRaceControllerBase::RaceStarted();
    // Zeroes the times of the race before, so it has to happen at the start, before Measure notes
    // new ones.
    g_payload->RaceStarted();
}

void PvGTestRaceController::Measure() {
    const auto note = [this](const Ref<CarController>& car, size_t index) {
        NoteAcceleration(*car, g_payload->LastTimesToSixty[index], g_payload->LastTimesToHundred[index]);
    };
    note(PlayerCar, 0);
    if (!OpponentCars.empty()) note(OpponentCars.front(), 1);
}

Routine PvGTestRaceController::WaitForBothCarsToFinish() {
    const Ref<CarController> opponent = OpponentCars.empty() ? nullptr : OpponentCars.front();
    while (!PlayerCar->Finished || (opponent && !opponent->Finished)) co_await NextFrame();
    g_payload->LastTimes = {PlayerCar->FinishTime, opponent ? opponent->FinishTime : 0};
    PerformRaceExitSceneChange();
}

void PvGTestRaceController::PerformRaceExitSceneChange() {
    LeaveTo<SplashScreenData::SceneToSwitchTo::PvGTestRace>();
}

}  // namespace torvex::game
