// Puts a test race together by hand: car, track or race, upgrades, drivers and what is to be seen of it.
// The last test's results come back to it.
#pragma once

#include "tools/test_races/tool_screen.h"
#include "tools/test_races/upgrade_rows.h"

namespace torvex::game {

class TestRaceScreen : public TestRaceToolScreen {
    REGISTERED(TestRaceScreen)
public:
    static constexpr const char *kTestRaceAIParamsNameKey = "TestRaceAIParamsName",
                                *kTestRaceRaceEventIndexKey = "TestRaceRaceEventIndex";

    void RefreshContent(const Value& payload) override;

    void OnRaceClicked();
    void OnResetUpgradesClicked();

    // ---- lists; each gets the place of the choice
    void OnPlayerCarDropdownValueChanged(int32_t index);
    void OnGhostCarDropdownValueChanged(int32_t index);
    void OnTrackDropdownValueChanged(int32_t index);
    void OnRaceEventDropdownValueChanged(int32_t index);
    void OnAIParamsDropdownValueChanged(int32_t index);

    // ---- switches
    void OnPlayerControlledToggleChanged(bool isOn);
    void OnOneVersusOneToggleChanged(bool isOn);
    void OnFullRaceToggleChanged(bool isOn);
    void OnFastestRacingLineToggleChanged(bool isOn);
    void OnGhostModeToggleChanged(bool isOn);
    void OnMatchPlayerUpgradesToggleChanged(bool isOn);
    void OnPickSplineSideToggleChanged(bool isOn);
    void OnUseRaceEventToggle(bool isOn);
    void OnUsePlayerSuperBoostModeToggle(bool isOn);
    void OnSeeRaceFinishToggleChanged(bool isOn);
    void OnSeeStartCamerasToggleChanged(bool isOn);
    void OnSimulateStartlineGhostOffsetToggleChanged(bool isOn);
    void OnIgnoreDifficultyOverridesToggleChanged(bool) { UpdateDifficulty(); }

private:
    void Setup();
    void SetupUpgrades();
    void RestoreAugments(CarUpgradeType type);
    void StoreAIParams(int index);
    void StoreRaceEvent(int index);
    void RestoreRaceEvent();

    void UpdateDifficulty();
    void UpdateSavePath();
    void UpdateCarPP();
    void UpdateEventUnlockedText();
    void ShowLastResults();

    Ref<VantorDropdown> m_carDropDown, m_ghostCarDropDown, m_trackDropDown, m_raceEventDropDown,
        m_aiParamsDropDown;
    Ref<UpgradeRows> m_upgradeRows;
    Ref<Label> m_saveNameLabel, m_saveFolderLabel, m_lastResult1Label, m_lastResult2Label, m_carPPLabel,
        m_eventUnlockedLabel, m_raceDifficultyNA;
    Ref<Image> m_raceDifficultyImage;
    Ref<Toggle> m_playerControlledToggle, m_oneVersusOneToggle, m_fullRaceToggle, m_fastestRacingLineToggle,
        m_ghostModeToggle, m_matchPlayerUpgradesToggle, m_pickSplineSideToggle, m_usePlayerSuperBoostToggle,
        m_seeRaceFinishToggle, m_seeStartCamerasToggle, m_simulateStartlineGhostOffsetToggle,
        m_ignoreDifficultyOverridesToggle;

    bool m_setup = false;
    bool m_setInitialRaceEventDropDownIndex = false;  // the saved race has been chosen
    std::vector<std::string> m_trackNames, m_raceEventNames, m_aiParamsNames;
    Shared<TestRacePayload> m_testRacePayload;
};

// Stays after a test race until somebody presses its button.
class TestRaceEndScreen : public VantorScreenBase {
    REGISTERED(TestRaceEndScreen)
public:
    void OnContinue();
};

}  // namespace torvex::game
