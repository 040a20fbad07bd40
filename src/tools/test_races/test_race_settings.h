// Keeps what a developer has set up for a test race in a JSON file, to load it again here or on another machine.
#pragma once

#include "core/json.h"
#include "tools/test_races/test_race_payload.h"

namespace torvex::game {

// The file. Cars, augments and races are named by their ids, looks by their resource. What was not chosen is null.
struct TestRaceSaveData : Record {
    REGISTERED(TestRaceSaveData)
public:
    using Id = std::optional<std::string>;
    using Levels = List<int32_t>;     // by CarUpgradeType, from 0
    using Augments = List<List<Id>>;  // by CarUpgradeType and slot

    struct OpponentData : Record {
        REGISTERED(OpponentData)
    public:
        Id CarDataGuid, CarVariantName, OpponentParams;
        int32_t GridSlot = 0;  // from 1

        void SetSaveData(const TestRacePayload::OpponentData& opponent);
        void LoadSaveData(TestRacePayload::OpponentData& opponent) const;
    };

    TestRaceSaveData();
    explicit TestRaceSaveData(const Shared<TestRacePayload>& payload);
    // Throws Error at what makes no sense; all before it is then in the payload.
    void LoadTestRacePayload(TestRacePayload& payload) const;

    Id m_carDataGuid, m_ghostCarDataGuid, m_carVariantName, m_raceEventGuid;
    Levels m_carUpgradeLevelsPerType, m_ghostCarUpgradeLevelsPerType;
    Augments m_carUpgradeAugmentPerType, m_ghostCarUpgradeAugmentPerType;
    Id m_trackName, m_trackPrefab;
    bool m_playerControlled = false, m_oneVersusOne = false, m_fullRace = false, m_showHUD = false,
         m_useFastestRacingLine = false, m_ghostMode = false, m_ghostModeMatchUpgrades = false,
         m_matchPlayerUpgrades = false, m_forceFactoryWheelColor = false, m_pickSplineSide = false,
         m_isSuperBoostBossEvent = false, m_seeRaceStartCameras = false,
         m_simulateStartlineGhostOffset = false, m_seeRaceFinish = false,
         m_playerSuperBoostModeActive = false, m_smashRace = false;
    List<Shared<OpponentData>> m_race_opponents;
};

class TestRaceDataLoader {
public:
    static constexpr const char* kDefaultFileName = "TestRaceSettings.json";

    // A new payload; none without a file or with a broken one. A file that makes no sense from some place on gives what
    // stands before it, with an error in the log.
    static Shared<TestRacePayload> LoadData(const std::string& filePath);
    static bool SaveData(const Shared<TestRacePayload>& payload, const std::string& filePath);
    static bool TrySaveData(const Shared<TestRacePayload>& payload, const std::string& filePath) {
        return !filePath.empty() && SaveData(payload, filePath);
    }

    // These two ask for a file first; the path is empty when the developer cancels. It also comes when the file couldn't
    // be loaded or saved.
    static void TryLoadData(
        std::function<void(const Shared<TestRacePayload>& payload, const std::string& path)> done);
    static void TrySaveAsData(const Shared<TestRacePayload>& payload,
                              std::function<void(bool isSaved, const std::string& path)> done);
};

}  // namespace torvex::game
