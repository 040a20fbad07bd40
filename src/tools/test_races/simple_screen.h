// Sets up a test race on panels: where it runs, how the cars are upgraded, how they look and who else drives. A set-up
// can be kept in a file.
#pragma once

#include "core/date.h"
#include "tools/test_races/customisation_panel.h"
#include "tools/test_races/opponent_panel.h"
#include "tools/test_races/tool_screen.h"
#include "tools/test_races/track_panel.h"
#include "tools/test_races/upgrades_panel.h"

namespace torvex::game {

class TestRaceSimpleScreen : public TestRaceToolScreen {
    REGISTERED(TestRaceSimpleScreen)
public:
    NESTED_ENUM(SaveState, int32_t, None, Loaded, LoadFailed, Saved)
    static constexpr const char *kTestRacePlayerControlledNameKey = "TestRacePlayerControlled",
                                *kTestRaceUseFastestRacingLineKey = "TestRaceUseFastestRacingLine",
                                *kTestRaceGhostModeKey = "TestRaceGhostMode",
                                *kTestRaceGhostModeMatchUpgradesKey = "TestRaceGhostModeMatchUpgrades";

    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

    void OnRaceClicked();
    void OnPlayerCarDropdownValueChanged(int32_t index);
    void OnGhostCarDropdownValueChanged(int32_t index);
    void OnPlayerCarSelectorPressed();
    void OnOpponentCarSelectorPressed();
    void OnSavePressed();
    void OnSaveAsPressed();
    void OnLoadPressed();

    void OnPlayerControlledToggleChanged(bool isOn);
    void OnFastestRacingLineToggleChanged(bool isOn);
    void OnGhostModeToggleChanged(bool isOn);
    void OnGhostUseSameUpgradesToggleChanged(bool isOn);
    void OnUsePlayerSuperBoostModeToggle(bool isOn);
    void OnSeeRaceFinishToggleChanged(bool isOn);
    void OnIgnoreDifficultyOverridesToggleChanged(bool) { UpdateDifficulty(); }
    void OnSeeStartCamerasToggleChanged(bool isOn);
    void OnSimulateStartlineGhostOffsetToggleChanged(bool isOn);

private:
    void LoadSavedVantorPrefs();
    void Setup();
    void ShowGhostSettings();

    void OnPlayerCarChanged(const Shared<CarData>& car);
    void SetGhostCar(const Shared<CarData>& car);
    void OpenCarPicker(const Shared<CarData>& chosen, const Ref<VantorDropdown>& list);
    void OnCarVariantSet(const Shared<CarVariant>& look);

    void OnRaceEventChanged();
    void OnEventModeChanged(bool isRaceEvent);
    void OnSmashEventToggle(bool isOn);

    void UpdateDifficulty();
    void UpdateCarPP();
    void ShowLastResults();
    void ShowSaveState(SaveState state, const std::string& path);

    Ref<VantorDropdown> m_carDropDown, m_ghostCarDropDown;
    Ref<Node> m_ghostCar;  // its list and the button beside it
    Ref<TestRaceUpgradesPanel> m_testRaceUpgradesPanel;
    Ref<TestRaceTrackPanel> m_testRaceTrackPanel;
    Ref<TestRaceOpponentPanel> m_testRaceOpponentPanel;
    Ref<TestRaceCustomizationPanel> m_testRaceCustomizationPanel;
    Ref<Label> m_lastResult1Label, m_lastResult2Label, m_lastResult3Label, m_lastResult4Label,
        m_raceDifficultyNA, m_carPPLabel, m_saveStateText;
    Ref<Image> m_raceDifficultyImage;
    Ref<Toggle> m_playerControlledToggle, m_fastestRacingLineToggle, m_ghostModeToggle,
        m_ghostModeUseSameUpgradesToggle, m_usePlayerSuperBoostToggle, m_seeRaceFinishToggle,
        m_seeStartCamerasToggle, m_simulateStartlineGhostOffsetToggle, m_ignoreDifficultyOverridesToggle;
    Ref<Node> m_ghostCarUpgrades;  // leads to the upgrades of the ghost car

    bool m_setup = false;  // its switches only count then
    Shared<TestRacePayload> m_testRacePayload;
    std::string m_lastSavePath;  // that was saved or loaded
};

}  // namespace torvex::game
