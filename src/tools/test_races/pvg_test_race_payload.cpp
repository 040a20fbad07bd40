/*
 * Keeps what belongs to one car in step: a new car sets up its upgrade levels, and a new ghost
 * switches its recording on.
 */
#include "tools/test_races/pvg_test_race_payload.h"

namespace torvex::game {

DESCRIBE(PvGTestRacePayload, Record) {}

void PvGTestRacePayload::SetCar(const Shared<CarData>& car, int carIndex) {
    const auto index = static_cast<size_t>(carIndex);
    // A wrong index throws here, even a negative one, which the cast makes huge; so the plain
    // index on the next line is in range.
    Cars.at(index) = car;
    CarDebugUpgradeLevels[index].Setup(car);
}

void PvGTestRacePayload::SetGhost(const Shared<Ghost>& ghost, int carIndex) {
    const auto index = static_cast<size_t>(carIndex);
    Ghosts.at(index) = ghost;
    UseGhostRecordings[index] = static_cast<bool>(ghost);
}

void PvGTestRacePayload::RaceStarted() {
    for (size_t i = 0; i < Cars.size(); ++i) {
        LastCarNames[i] = Cars[i] ? Cars[i]->ModelName : "";
        LastCarUpgrades[i] = CarDebugUpgradeLevels[i].GetUpgradesString();
        LastTimes[i] = LastTimesToSixty[i] = LastTimesToHundred[i] = 0;
    }
    m_lastTrackName = TrackName;
    m_lastTrackPrefab = TrackPrefab;
}

}  // namespace torvex::game
