// Puts a test race together by hand: car, track or race, upgrades, drivers and what is to be seen of it.
// The last test's results come back to it.
#pragma once

#include "tools/test_races/setup_screen.h"
#include "tools/test_races/upgrade_rows.h"

namespace torvex::game {

class TestRaceScreen : public TestRaceSetupScreen {
    REGISTERED(TestRaceScreen)
public:
    static constexpr const char *kTestRaceAIParamsNameKey = "TestRaceAIParamsName",
                                *kTestRaceRaceEventIndexKey = "TestRaceRaceEventIndex";

    void OnRaceClicked();
    void OnResetUpgradesClicked();

    // ---- lists; each gets the place of the choice
    void OnTrackDropdownValueChanged(int32_t index);
    void OnRaceEventDropdownValueChanged(int32_t index);
    void OnAIParamsDropdownValueChanged(int32_t index);

    // ---- switches
    void OnOneVersusOneToggleChanged(bool isOn);
    void OnFullRaceToggleChanged(bool isOn);
    void OnFastestRacingLineToggleChanged(bool isOn) override;
    void OnGhostModeToggleChanged(bool isOn) override;
    void OnMatchPlayerUpgradesToggleChanged(bool isOn);
    void OnPickSplineSideToggleChanged(bool isOn);
    void OnUseRaceEventToggle(bool isOn);

private:
    void LoadSavedVantorPrefs() override;
    void Setup() override;
    void OnPlayerCarChanged() override;
    void SetupUpgrades();
    void RestoreAugments(CarUpgradeType type);
    void StoreAIParams(int index);
    void StoreRaceEvent(int index);
    void RestoreRaceEvent();

    void UpdateSavePath() override;
    void UpdateEventUnlockedText();
    void ShowLastResults() override;

    Ref<VantorDropdown> m_trackDropDown, m_raceEventDropDown, m_aiParamsDropDown;
    Ref<UpgradeRows> m_upgradeRows;
    Ref<Label> m_saveNameLabel, m_saveFolderLabel, m_lastResult1Label, m_lastResult2Label,
        m_eventUnlockedLabel;
    Ref<Toggle> m_oneVersusOneToggle, m_fullRaceToggle, m_matchPlayerUpgradesToggle, m_pickSplineSideToggle;

    bool m_setInitialRaceEventDropDownIndex = false;  // the saved race has been chosen
    std::vector<std::string> m_trackNames, m_raceEventNames, m_aiParamsNames;
};

// Stays after a test race until somebody presses its button.
class TestRaceEndScreen : public VantorScreenBase {
    REGISTERED(TestRaceEndScreen)
public:
    void OnContinue();
};

}  // namespace torvex::game
