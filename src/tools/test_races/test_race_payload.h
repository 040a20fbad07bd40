// What a developer's test race is to be: which cars on which track, in which mode, driven by whom. The race writes its
// results back, and the screen that set it up shows them.
#pragma once

#include "game/cars/car_debug_upgrade_levels.h"
#include "game/data/races/race_event_data.h"

namespace torvex::game {

struct TestRacePayload : Record {
    REGISTERED(TestRacePayload)
public:
    struct OpponentData : Record {
        Shared<game::CarData> CarData;
        Shared<game::CarVariant> CarVariant;  // its look
        std::string OpponentParams;           // how it drives; races don't read it yet
        int32_t GridSlot = 0;                 // from 1
    };
    static constexpr int kNumOpponents = 8;

    TestRacePayload() : RaceOpponents(std::vector<Shared<OpponentData>>(kNumOpponents)) {}

    // ---- the cars. A new car also sets up its upgrade levels.
    const Shared<game::CarData>& CarData() const { return m_carData; }
    void SetCarData(const Shared<game::CarData>& car);
    const Shared<game::CarData>& GhostCarData() const { return m_ghostCarData; }
    void SetGhostCarData(const Shared<game::CarData>& car);
    game::CarDebugUpgradeLevels CarDebugUpgradeLevels, CarDebugGhostUpgradeLevels;
    Shared<game::CarVariant> CarVariant;           // the look of the player's car; comes before every other
    Shared<UpgradeAugmentsData> PlayerCarAugment;  // one for the player's car, in runs of the car resolver
    List<Shared<OpponentData>> RaceOpponents;      // none for a place that stays empty
    std::string CarName() const { return m_carData ? m_carData->ModelName : ""; }
    std::string GhostCarName() const;  // "Halden_Coupe_2_STAR"

    // ---- the race
    Shared<game::RaceEventData> RaceEventData;  // a race of the tables; else one that is made for the test
    std::string TrackName, TrackPrefab;         // the scene, and the layout in it
    bool OneVersusOne = false, FullRace = false, SmashRace = false;
    bool GhostMode = false;  // against a computer's car that looks like a ghost
    bool IsSuperBoostEvent = false, PlayerSuperBoostModeActive = false;

    // ---- the drivers
    bool PlayerControlled = false;  // else a computer drives the player's car
    std::string AIParamsName;       // of all computer drivers; empty for each one's own
    bool UseFastestRacingLine = false, PickSplineSide = false;
    bool MatchPlayerUpgrades = false;     // opponents are upgraded like the player's car
    bool GhostModeMatchUpgrades = true;   // the same for the ghost
    bool ForceFactoryWheelColor = false;  // opponents keep the wheels that they left the factory with

    // ---- what is shown
    bool ShowHUD = false;
    bool SeeRaceStartCameras = false;
    bool SimulateStartlineGhostOffset = false;  // those films show the car as if it were a ghost
    bool SeeRaceFinish = false;                 // the results, instead of leaving at once
    bool FromFrontend = false;                  // it came from the menus and leads back there

    // ---- runs of the car resolver
    int32_t OverrideStartPositionIndex = -1;  // on the grid; -1 for the race event's own
    bool PlayGhostFile = false, RecordGhostFile = false;

    // Of the file for the results, in the data folder; empty for none.
    std::string SavePath;
    void UpdateStatsSavePath();  // after a setting changed that is part of the name

    // ================ the last race

    void RaceStarted();  // called by the race: the results begin anew

    float FirstLapTime = 0;                            // seconds; only of runs of the car resolver
    float LastTime = 0;                                // seconds
    float LastDistance = 0;                            // metres
    float LastTopSpeed = 0;                            // mph
    float LastTimeToSixty = 0, LastTimeToHundred = 0;  // seconds to that many mph; 0 when it never got there
    const std::string& LastCarName() const { return m_lastCarName; }
    const std::string& LastTrackName() const { return m_lastTrackName; }
    const std::string& LastTrackPrefab() const { return m_lastTrackPrefab; }
    const std::string& LastCarUpgrades() const { return m_lastCarUpgrades; }

private:
    Shared<game::CarData> m_carData, m_ghostCarData;
    std::string m_lastCarName, m_lastTrackName, m_lastTrackPrefab, m_lastCarUpgrades;
};

}  // namespace torvex::game
