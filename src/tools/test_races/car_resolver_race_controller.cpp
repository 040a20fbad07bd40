/*
 * Drives one car through a test race once for each chosen upgrade percentage, adds a line of
 * figures to a results file after each race, and ends the program with a code for success or
 * failure. GatherCarData picks the car, CreateCars builds it and fills the percentages,
 * RaceStarted applies the current one, and RaceFinished stores the result and moves on. Drives can
 * also be recorded as ghosts or run against one. g_payload brings the request in and holds the
 * latest figures, while m_hasFailed remembers a failure until the exit.
 */
#include "tools/test_races/car_resolver_race_controller.h"

#include "core/files.h"
#include "core/list.h"
#include "engine/app/app.h"
#include "engine/store/data_folder.h"
#include "game/base/login_manager.h"
#include "game/cars/ghost_recording.h"
#include "game/data/cars/car_rules.h"

namespace torvex::game {

DESCRIBE(CarResolverRaceController, TestRaceControllerBase) {}

std::string CarResolverRaceController::ResultsPath(const std::string& fileName) {
    return DataFolder() + "/" + fileName;
}

// ---------------------------------------------------------------- the race and its car

void CarResolverRaceController::SetupRaceEvent() {
    SetupTestRace(g_payload->RaceEventData ? g_payload->RaceEventData
                                           : RaceEventsDatabase::GetRaceEventByName(kEmptyRaceName));
}

// In a race event the car of the opponent whose place it takes: the wanted one, else the one who has to be beaten.
void CarResolverRaceController::GatherCarData() {
    PlayerCarData = g_payload->CarData();
    OpponentCarData.clear();
    if (!g_payload->RaceEventData) return;

    m_playerCarOpponentIndex = g_payload->OverrideStartPositionIndex;
    // Param counts places from 1 and the list from 0, so a Param of 3 picks the opponent at index
    // 2. Without a win condition the index stays -1, which is treated as 0 below.
    if (m_playerCarOpponentIndex == -1 && RaceEvent->WinCondition)
        m_playerCarOpponentIndex = RaceEvent->WinCondition->Param - 1;
    GatherOpponentCarData();
    const auto index = static_cast<size_t>(std::max(m_playerCarOpponentIndex, 0));
    // PlayerCarData then remains what the payload gave, and CreateCars does nothing if that is
    // null.
    if (index >= OpponentCarData.size()) {
        Debug::LogError("{0} has {1} opponents, none of them at {2}.", RaceEvent->Name,
                        OpponentCarData.size(), index);
        OpponentCarData.clear();
        return;
    }
    // A copy, because the list it comes from is emptied on the next line.
    const Opponent opponent = OpponentCarData[index];
    OpponentCarData.clear();
    PlayerCarData = opponent.Data;
    PlayerCarVariant = opponent.Variant;
}

void CarResolverRaceController::CreateCars(int playerLod, int /*rivalLod*/, int opponentLod) {
    if (!PlayerCarData) return;
    if (g_payload->RaceEventData)
        CreatePlayerFromRaceEvent(playerLod);
    else
        CreatePlayerAlone(playerLod);
    if (!PlayerCar) return;
    PlayerInputsAI = PlayerCar->Find<CarInputsAI>();

    // Needs the finished car, since a race event reads the percentage from it. It also has to come
    // before the ghost, whose file name depends on the iteration and the upgrade level.
    FillUpgradePercentages();
    m_current_iteration = 0;
    if (g_payload->PlayGhostFile) CreateGhostOpponent(opponentLod);
}

void CarResolverRaceController::CreatePlayerFromRaceEvent(int lod) {
    PlayerCar =
        CreateAICar({PlayerCarData, PlayerCarVariant}, std::max(m_playerCarOpponentIndex, 0), lod, "", false);
}

void CarResolverRaceController::CreatePlayerAlone(int lod) {
    CarController::Setup setup = SetupOfCar(PlayerCarData, lod);
    setup.Transform = StartPlace();
    if (g_payload->RecordGhostFile)
        setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::RecordGhostData, nullptr};
    PlayerCar = CarController::Create(setup);
    if (!PlayerCar) return;
    CarInputsAI::Setup driver = SetupOfDriver(PlayerCar);
    driver.ForceFastestRacingLine = g_payload->UseFastestRacingLine;
    AddDriver(PlayerCar, driver);
}

// The player's car and the ghost both ask here, so they start from the same place. With two
// positions in the grid, index 1 gives the second; index 2 or -1 gives the place that SetupOfCar
// chooses.
CarController::CarTransformSettings CarResolverRaceController::StartPlace() const {
    const auto index =
        static_cast<size_t>(g_payload->OverrideStartPositionIndex);  // -1 lies beyond every grid
    if (!RaceStartData || index >= RaceStartData->RaceStartPositions().size())
        return *SetupOfCar(PlayerCarData, 0).Transform;
    const Ref<RaceStartPosition>& start = RaceStartData->RaceStartPositions()[index];
    return {nullptr, start->Position(), start->Rotation()};
}

// A run with an augment only uses the levels that open a slot for it.
bool CarResolverRaceController::FitsAugment(int32_t level) const {
    const Shared<UpgradeAugmentsData>& augment = g_payload->PlayerCarAugment;
    if (!augment) return true;
    const auto stage = m_upgrades->GetUpgradeStage(augment->carupgradetype, level);
    return stage && stage->Slot && stage->Admits(*augment);
}

// The first and the last of what is possible: without upgrades and with all. A race event decides itself.
void CarResolverRaceController::FillUpgradePercentages() {
    m_upgrade_percentages.clear();
    m_upgrades = CarUpgradesDatabase::GetUpgradesData(PlayerCarData->Tier);
    if (m_upgrades) m_maxUpgradeLevel = m_upgrades->NumLevels(PlayerCarData->Stars);
    // One percentage means one race, with the upgrades that the opponent's car already has.
    if (g_payload->RaceEventData) {
        m_upgrade_percentages = {PlayerCar->Upgrades().EngineUpgradePercent};
        return;
    }
    for (int32_t level = 0; level < m_maxUpgradeLevel; ++level)
        if (FitsAugment(level))
            m_upgrade_percentages.push_back(m_upgrades->GetUpgradePercent(level, PlayerCarData->Stars));
    if (m_upgrade_percentages.empty()) {
        Debug::LogWarning("No upgrade level of {0} fits the run; it drives once without upgrades.",
                          PlayerCarData->ModelName);
        m_upgrade_percentages = {0};
    }
    // The levels were added in rising order, so front and back are the lowest and highest that
    // fit. If an augment fits only levels 3, 4 and 5, the car drives with 3 and then 5. A single
    // entry is left alone, or the same race would be driven twice.
    if (m_upgrade_percentages.size() > 1)
        m_upgrade_percentages = {m_upgrade_percentages.front(), m_upgrade_percentages.back()};
}

// ---------------------------------------------------------------- ghosts

void CarResolverRaceController::CreateGhostOpponent(int lod) {
    const Shared<Ghost> ghost = LoadGhost();
    // A missing ghost doesn't end the run: the car drives without it.
    if (!ghost) return;
    CarController::Setup setup = SetupOfCar(PlayerCarData, lod);
    setup.Transform = StartPlace();
    setup.GhostConfig = GhostConfig{GhostConfig::GhostMode::ReplayGhostData, ghost};
    const Ref<CarController> car = CarController::Create(setup);
    if (!car) return;
    car->GetNode()->Add<CarInputsGhost>();
    // The ghost becomes the only entry, and RaceStarted relies on finding it at the front.
    OpponentCars = {car};
}

std::string CarResolverRaceController::GhostName(int32_t level) const {
    return Format("{0}_{1}_{2}_{3}_{4}", m_current_iteration, PlayerCarData->Guid, g_payload->TrackName,
                  g_payload->TrackPrefab, level);
}

// A file is named after its race and the upgrade level, or, when somebody has put it there by hand, the race twice.
Shared<Ghost> CarResolverRaceController::LoadGhost() const {
    // In iteration 1 at level 5 both names begin with 1, but byRace ends in 1 and byLevel in 5. In
    // iteration 0 at level 0 they are the same.
    const std::string byRace = GhostName(m_current_iteration), byLevel = GhostName(CurrentUpgradeLevel());
    for (const std::string& name : {byRace, byLevel}) {
        if (!ReadFile(GhostFiles::GhostPath(name))) continue;
        Debug::Log("Loading ghost: {0}", name);
        // A file that is there but can't be turned into a ghost doesn't end the search; the next
        // name is still tried.
        if (const Shared<Ghost> ghost = GhostFiles::DeserialiseFromFile(name)) return ghost;
    }
    Debug::LogError("Failed to load ghost: {0}", byRace);
    return nullptr;
}

// False tells RaceFinished that a wanted ghost was lost, which makes the whole run count as
// failed.
bool CarResolverRaceController::KeepGhost() {
    if (!PlayerCar->IsRecordingGhost) return true;  // in a race event the car drives as an opponent
    PlayerCar->CreateGhost();
    const Shared<Ghost> ghost = PlayerCar->RecordedGhost();
    if (!ghost) {
        Debug::LogError("The drive gave no ghost: the car was put back on the road.");
        return false;
    }
    const int32_t level = CurrentUpgradeLevel();
    // The run sets all upgrades by one percentage, so every type gets the same level.
    ghost->UpgradeLevels.assign(CarRules::kNumCarUpgradeTypes, static_cast<uint8_t>(level));
    ghost->AugmentBoost = ghost->AugmentTorque = 0;
    if (LoginManager::Exists()) ghost->DataVersion = static_cast<uint8_t>(LoginManager::Get()->DataVersion());
    // This is the second name that LoadGhost tries, so a later run finds the ghost in the same
    // iteration at the same level.
    const std::string name = GhostName(level);
    if (!GhostFiles::SerialiseToFile(*ghost, name)) return false;
    Debug::Log("Wrote ghost file to: {0}", GhostFiles::GhostPath(name));
    return true;
}

// ---------------------------------------------------------------- from the start to the results

void CarResolverRaceController::RaceStarted() {
    TestRaceControllerBase::RaceStarted();
    SpeedUp();
    // The flag only ever gathers hits during a race, so it has to be cleared here, or a hit in the
    // first race would show in the second one's result.
    m_car_collided_with_wall_this_race = false;
    // The ghost for iteration 0 was loaded with the cars. There are at most two iterations, so
    // only the second needs another, and if none can be loaded the car keeps the ghost it had.
    if (g_payload->PlayGhostFile && m_current_iteration == 1 && !OpponentCars.empty())
        if (const Shared<Ghost> ghost = LoadGhost())
            OpponentCars.front()->SetGhostConfig({GhostConfig::GhostMode::ReplayGhostData, ghost});

    CarUpgrades upgrades = CarUpgrades::All(CurrentUpgradePercent());
    if (const auto& augment = g_payload->PlayerCarAugment) {
        upgrades.TorqueAugmentsBonus = augment->torque;
        upgrades.BoostDurationAugmentsBonus = augment->boostduration;
    }
    PlayerCar->UpdateCarUpgradeSettings(upgrades);
    g_payload->RaceStarted();
}

void CarResolverRaceController::Measure() {
    NoteAcceleration(*PlayerCar, g_payload->LastTimeToSixty, g_payload->LastTimeToHundred);
}

void CarResolverRaceController::OnCarCollidedWithWall(const Ref<CarController>& car, float kiloNewtons) {
    // Combined with what was there, so a later light touch can't wipe out an earlier hit.
    m_car_collided_with_wall_this_race |= HasHitWall(car, kiloNewtons);
}

void CarResolverRaceController::RaceFinished(int playerPosition, int rivalPosition, float totalDistance) {
    TestRaceControllerBase::RaceFinished(playerPosition, rivalPosition, totalDistance);
    const std::vector<float>& laps = PlayerCar->LapTime;
    // Laps of 31, 29 and 28 seconds give a first lap of 31 and a last time of 28. In a race of one
    // lap, or when no lap was noted, both are the length of the whole race.
    const bool hasLaps = TotalLapCount() > 1 && !laps.empty();
    g_payload->FirstLapTime = hasLaps ? laps.front() : RaceDuration;
    g_payload->LastTime = hasLaps ? laps.back() : RaceDuration;
    g_payload->LastDistance = totalDistance;
    g_payload->LastTopSpeed = RaceTopSpeedMPH;
    // ResultLine reads its figures from the payload, so they have to be stored before this.
    const std::string path = ResultsPath(g_payload->SavePath), line = ResultLine();
    if (!AppendToFile(path, line)) {
        Debug::LogError("The result can't be added to {0}: {1}", path, line);
        // Only noted, so that the remaining races are still driven; the exit code reports it at
        // the end.
        m_hasFailed = true;
    }
    if (g_payload->RecordGhostFile && !KeepGhost()) m_hasFailed = true;
    // Counted last, because KeepGhost names its file after the iteration that was just driven.
    ++m_current_iteration;
}

// Turns the percentage back into a level. With 6 levels, 0.6 times 5 may come out as 2.9999998;
// the small addition lifts it over 3 before the floor. Without upgrade data the level is -1.
int32_t CarResolverRaceController::CurrentUpgradeLevel() const {
    constexpr float kRounding = 0.001f;  // a level's share times the levels may fall just short of it
    return m_upgrades ? static_cast<int32_t>(std::floor(
                            CurrentUpgradePercent() * static_cast<float>(m_maxUpgradeLevel - 1) + kRounding))
                      : -1;
}

std::string CarResolverRaceController::ResultLine() const {
    // A missing record gives an empty field, not a missing one, so the columns after it keep their
    // places.
    const auto idOf = [](const auto& record, auto id) { return record ? ((*record).*id).ToString() : ""; };
    const std::string level = std::to_string(CurrentUpgradeLevel());
    // No heading is written with the line, so whoever reads the file depends on this order.
    std::vector<std::string> fields{PlayerCarData->Guid.ToString(), g_payload->LastTrackName(),
                                    g_payload->LastTrackPrefab()};
    // One column for each upgrade type, all with the same level.
    fields.insert(fields.end(), CarRules::kNumCarUpgradeTypes, level);
    for (const float figure : {g_payload->LastTime, g_payload->LastTopSpeed, g_payload->LastTimeToSixty,
                               g_payload->LastTimeToHundred})
        fields.push_back(Format("{0}", figure));
    fields.push_back(Format("{0}", m_car_collided_with_wall_this_race));
    fields.push_back(idOf(g_payload->PlayerCarAugment, &UpgradeAugmentsData::id));
    fields.push_back(idOf(g_payload->RaceEventData, &RaceEventData::ID));
    fields.push_back(std::to_string(g_payload->OverrideStartPositionIndex));
    fields.push_back(Format("{0}", g_payload->FirstLapTime));
    return Join(fields, ",") + "\n";
}

void CarResolverRaceController::PerformRaceExitSceneChange() {
    // The test for more than 0 matters when no car could be made: 0 races of 0 would otherwise
    // pass as a complete run.
    const bool hasDrivenAll = m_current_iteration > 0 && m_current_iteration == TotalIterations();
    App::Quit(hasDrivenAll && !m_hasFailed ? 0 : 1);
}

}  // namespace torvex::game
