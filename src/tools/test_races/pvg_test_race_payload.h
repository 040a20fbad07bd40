// Two cars that a developer compares: the first as the player's, the second as the ghost that it races. Each follows a
// recorded drive or a computer driver. Every array has the first car at 0 and the second at 1.
#pragma once

#include "game/cars/car_debug_upgrade_levels.h"
#include "game/data/ghosts/ghost.h"

namespace torvex::game {

struct PvGTestRacePayload : Record {
    REGISTERED(PvGTestRacePayload)
public:
    template <class T>
    using Pair = std::array<T, 2>;

    Pair<Shared<CarData>> Cars;
    Pair<game::CarDebugUpgradeLevels> CarDebugUpgradeLevels;
    Pair<Shared<Ghost>> Ghosts;
    Pair<bool> UseGhostRecordings{};     // the car follows its ghost
    std::string TrackName, TrackPrefab;  // the scene, and the layout in it

    void SetCar(const Shared<CarData>& car, int carIndex);  // also sets up its upgrade levels
    void SetGhost(const Shared<Ghost>& ghost, int carIndex);
    void ClearGhost(int carIndex) { SetGhost(nullptr, carIndex); }

    // ================ the last race

    void RaceStarted();  // called by the race: the results begin anew

    Pair<std::string> LastCarNames, LastCarUpgrades;
    Pair<float> LastTimes{};  // seconds
    Pair<float> LastTimesToSixty{},
        LastTimesToHundred{};  // seconds to that many mph; 0 when it never got there
    const std::string& LastTrackName() const { return m_lastTrackName; }
    const std::string& LastTrackPrefab() const { return m_lastTrackPrefab; }

private:
    std::string m_lastTrackName, m_lastTrackPrefab;
};

}  // namespace torvex::game
