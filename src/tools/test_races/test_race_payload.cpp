/*
 * Keeps the parts of a test race's settings in step that follow from others. A new car sets up its
 * upgrade levels again, and UpdateStatsSavePath spells the current settings out in a file name and
 * announces it through EventRouter. RaceStarted clears the last results and notes the car, track
 * and upgrades that the new ones will belong to, so later changes to the settings don't relabel
 * them.
 */
#include "tools/test_races/test_race_payload.h"

#include "core/events/event_router.h"
#include "engine/app/time_utils.h"
#include "game/data/cars/car_rules.h"

namespace torvex::game {

namespace {

// A car that has fewer levels than the last one is upgraded as far as it goes.
void SetUpLevels(CarDebugUpgradeLevels& levels, const Shared<CarData>& car) {
    levels.Setup(car);
    if (!car || !levels.TierUpgrades()) return;
    // Levels count from 0: with 4 of them the highest is 3, and a level of 5 comes down to 3. A
    // car without any gets 0 rather than -1.
    const int32_t highest = std::max(levels.TierUpgrades()->NumLevels(car->Stars) - 1, 0);
    for (const CarUpgradeType type : CarRules::kCarUpgradeTypes)
        levels.SetUpgradeLevel(type, std::min(levels.GetUpgradeLevel(type), highest));
}

}  // namespace

DESCRIBE(TestRacePayload, Record) {}

void TestRacePayload::SetCarData(const Shared<game::CarData>& car) {
    m_carData = car;
    SetUpLevels(CarDebugUpgradeLevels, car);
}

void TestRacePayload::SetGhostCarData(const Shared<game::CarData>& car) {
    m_ghostCarData = car;
    SetUpLevels(CarDebugGhostUpgradeLevels, car);
}

std::string TestRacePayload::GhostCarName() const {
    return m_ghostCarData ? Format("{0}_{1}_STAR", m_ghostCarData->ModelName, m_ghostCarData->Stars) : "";
}

// "Halden_Coupe_OffRoad_Tier1_111111_PC_1V1_FASTLINE_03-03-2024-14-05-09.csv"
void TestRacePayload::UpdateStatsSavePath() {
    std::string name = CarName();
    if (RaceEventData)
        name += "_RACEEVENT_" + RaceEventData->Name;
    else
        name += "_" + TrackName + (TrackPrefab.empty() ? "" : "_" + TrackPrefab);
    name += "_" + CarDebugUpgradeLevels.GetUpgradesString();
    if (PlayerControlled) name += "_PC";

    const bool hasOpponents = FullRace || OneVersusOne || GhostMode;
    if (FullRace)
        name += "_FULL";
    else if (OneVersusOne)
        name += "_1V1";
    else if (GhostMode)
        name += "_GHOST_" + GhostCarName();

    if (UseFastestRacingLine) name += "_FASTLINE";
    if (MatchPlayerUpgrades) name += "_MATCH_UPGRADES";
    if (PickSplineSide) name += "_PICK_SPLINE_SIDE";
    if (PlayerSuperBoostModeActive) name += "_SUPERBOOST";
    if (SmashRace) name += "_SMASH";
    // The drivers' set matters only if a computer drives at all, so a player who drives alone gets
    // a name without it.
    if (!AIParamsName.empty() && (!PlayerControlled || hasOpponents)) name += "_" + AIParamsName;

    // The time is UTC and goes down to the second, so the same settings give a new name in a later
    // second.
    SavePath = name + Format("_{0:dd-MM-yyyy-HH-mm-ss}.csv", TimeUtils::UtcNow());
    EventRouter::Route(TestRaceUIEventCode::StatsSavePathChanged);
}

void TestRacePayload::RaceStarted() {
    LastTopSpeed = LastTimeToSixty = LastTimeToHundred = LastTime = LastDistance = 0;
    m_lastCarName = CarName();
    m_lastTrackName = TrackName;
    m_lastTrackPrefab = TrackPrefab;
    m_lastCarUpgrades = CarDebugUpgradeLevels.GetUpgradesString();
}

}  // namespace torvex::game
