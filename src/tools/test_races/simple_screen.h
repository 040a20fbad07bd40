// Sets up a test race on panels: where it runs, how the cars are upgraded, how they look and who else drives. A set-up
// can be kept in a file.
#pragma once

#include "core/date.h"
#include "tools/test_races/customisation_panel.h"
#include "tools/test_races/opponent_panel.h"
#include "tools/test_races/setup_screen.h"
#include "tools/test_races/track_panel.h"
#include "tools/test_races/upgrades_panel.h"

namespace torvex::game {

class TestRaceSimpleScreen : public TestRaceSetupScreen {
    REGISTERED(TestRaceSimpleScreen)
public:
    NESTED_ENUM(SaveState, int32_t, None, Loaded, LoadFailed, Saved, SaveFailed)
    static constexpr const char *kTestRacePlayerControlledNameKey = "TestRacePlayerControlled",
                                *kTestRaceUseFastestRacingLineKey = "TestRaceUseFastestRacingLine",
                                *kTestRaceGhostModeKey = "TestRaceGhostMode",
                                *kTestRaceGhostModeMatchUpgradesKey = "TestRaceGhostModeMatchUpgrades";

    void OnWillTransitionIn() override;

    void OnRaceClicked();
    void OnPlayerCarSelectorPressed();
    void OnOpponentCarSelectorPressed();
    void OnSavePressed();
    void OnSaveAsPressed();
    void OnLoadPressed();

    void OnPlayerControlledToggleChanged(bool isOn) override;
    void OnFastestRacingLineToggleChanged(bool isOn) override;
    void OnGhostModeToggleChanged(bool isOn) override;
    void OnGhostUseSameUpgradesToggleChanged(bool isOn);
    void OnSeeStartCamerasToggleChanged(bool isOn) override;

private:
    void LoadSavedVantorPrefs() override;
    void Setup() override;
    void ShowGhostSettings();

    void OnPlayerCarChanged() override;
    void OpenCarPicker(const Shared<CarData>& chosen, const Ref<VantorDropdown>& list);
    void OnCarVariantSet(const Shared<CarVariant>& look);

    void OnCarUpgradeLevelChanged();
    void OnCarUpgradeAugmentChanged();
    void OnTrackChanged() { UpdateDifficulty(); }
    void OnRaceEventChanged();
    void OnEventModeChanged(bool isRaceEvent);
    void OnSmashEventToggle(bool isOn);

    void ShowLastResults() override;
    void ShowSaveState(SaveState state, const std::string& path);

    Ref<Node> m_ghostCar;  // its list and the button beside it
    Ref<TestRaceUpgradesPanel> m_testRaceUpgradesPanel;
    Ref<TestRaceTrackPanel> m_testRaceTrackPanel;
    Ref<TestRaceOpponentPanel> m_testRaceOpponentPanel;
    Ref<TestRaceCustomizationPanel> m_testRaceCustomizationPanel;
    Ref<Label> m_lastResult1Label, m_lastResult2Label, m_lastResult3Label, m_lastResult4Label,
        m_saveStateText;
    Ref<Toggle> m_ghostModeUseSameUpgradesToggle;
    Ref<Node> m_ghostCarUpgradesLabel;  // leads to the upgrades of the ghost car

    std::string m_lastSavePath;  // that was saved or loaded
};

}  // namespace torvex::game
