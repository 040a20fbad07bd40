// What the screens have in common that put a single test race together: its cars, the switches that each of them has,
// what they remember of it, and the figures of the car and of the last race.
#pragma once

#include "engine/uikit/widgets/wrappers.h"
#include "tools/test_races/choices.h"
#include "tools/test_races/test_race_payload.h"
#include "tools/test_races/tool_screen.h"

namespace torvex::game {

class TestRaceSetupScreen : public TestRaceToolScreen {
    REGISTERED(TestRaceSetupScreen)
public:
    void RefreshContent(const Value& payload) override;

    void OnPlayerCarDropdownValueChanged(int32_t index);
    void OnGhostCarDropdownValueChanged(int32_t index) { SetGhostCar(CarDatabase::Get(index)); }

    // ---- switches; they only count when the screen is set up
    virtual void OnPlayerControlledToggleChanged(bool isOn);
    virtual void OnFastestRacingLineToggleChanged(bool isOn);
    virtual void OnGhostModeToggleChanged(bool isOn);
    virtual void OnSeeStartCamerasToggleChanged(bool isOn);
    void OnUsePlayerSuperBoostModeToggle(bool isOn);
    void OnSeeRaceFinishToggleChanged(bool isOn);
    void OnSimulateStartlineGhostOffsetToggleChanged(bool isOn);
    void OnIgnoreDifficultyOverridesToggleChanged(bool) { UpdateDifficulty(); }

protected:
    // What was chosen in an earlier run of the game.
    virtual void LoadSavedVantorPrefs();
    // Shows what the payload holds; no switch acts meanwhile.
    virtual void Setup();
    void SetupFor(const Shared<TestRacePayload>& test);

    virtual void OnPlayerCarChanged() = 0;  // before the figures follow
    void SetGhostCar(const Shared<CarData>& car);

    void UpdateDifficulty();
    void UpdateCarPP();
    virtual void UpdateSavePath() { m_testRacePayload->UpdateStatsSavePath(); }
    virtual void ShowLastResults() = 0;
    // A line in each label, or that there are none yet.
    void ShowLastResults(const std::vector<Ref<Label>>& labels, const std::vector<std::string>& lines) const;

    Ref<VantorDropdown> m_carDropDown, m_ghostCarDropDown;
    Ref<Label> m_raceDifficultyNA, m_carPPLabel;
    Ref<Image> m_raceDifficultyImage;
    Ref<Toggle> m_playerControlledToggle, m_fastestRacingLineToggle, m_ghostModeToggle,
        m_usePlayerSuperBoostToggle, m_seeRaceFinishToggle, m_seeStartCamerasToggle,
        m_simulateStartlineGhostOffsetToggle, m_ignoreDifficultyOverridesToggle;

    bool m_setup = false;
    Shared<TestRacePayload> m_testRacePayload;
};

}  // namespace torvex::game
