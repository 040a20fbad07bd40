// Compares two cars on one track, the second as a ghost: each as it is upgraded here, or as a recorded drive.
#pragma once

#include "tools/test_races/pvg_test_race_payload.h"
#include "tools/test_races/tool_screen.h"
#include "tools/test_races/upgrade_rows.h"

namespace torvex::game {

// The upgrades and augments of one of the two cars.
class PvGTestRaceCarConfigurePanel : public Component {
    REGISTERED(PvGTestRaceCarConfigurePanel)
public:
    // Both keys are patterns with a place for the car, so the two cars never share a stored entry.
    // The augment key has one place more, because one upgrade type can hold several slots.
    static constexpr const char *kPvGTestRaceUpgradesLevelKey = "PvGTestRaceCar{0}Upgrade{1}Level",
                                *kPvGTestRaceAugmentKey = "PvGTestRaceCar{0}Augment{1}{2}";

    void RefreshData(const Shared<PvGTestRacePayload>& payload, int carIndex);
    // Takes no car index, so it works on the car that the last RefreshData chose.
    void RefreshFromGhost(const Ghost& ghost);  // as the car of that drive was upgraded
    void OnResetSliders() { m_upgradeRows->Reset(); }

private:
    // Const although the levels can be changed through the result: the panel has no levels of its
    // own, only a pointer to the payload and the index of its car.
    CarDebugUpgradeLevels& Levels() const;
    void RestoreAugments(CarUpgradeType type);
    std::string AugmentKey(CarUpgradeType type, int32_t slot) const;
    void SaveUpgradeLevel(CarUpgradeType type, int32_t level) const;
    void SaveAugmentID(CarUpgradeType type, int32_t slot, const Guid& augment) const;

    Ref<UpgradeRows> m_upgradeRows;

    Shared<PvGTestRacePayload> m_pvgTestRacePayload;
    int m_carIndex = 0;
};

// One screen serves both cars: handlers with a carIndex are shared by the two sets of controls,
// and the widgets sit in vectors with an entry for each car. What is chosen is kept in a shared
// payload, which also has room for the times of the last race.
class PvGTestRaceScreen : public TestRaceToolScreen {
    REGISTERED(PvGTestRaceScreen)
public:
    static constexpr const char *kPvGTestRaceTrackNameKey = "PvGTestRaceTrackName",
                                *kPvGTestRaceCarGUIDKey = "PvGTestRaceCar{0}GUID";

    void OnUpdate() override;
    void RefreshContent(const Value& payload) override;
    void OnWillTransitionIn() override;

    void OnRaceClicked();
    void OnTrackDropdownValueChanged(int32_t index);
    // Receives the car and not the chosen entry, unlike the track's handler, so the entry has to
    // be read from that car's dropdown.
    void OnCarDropdownValueChanged(int32_t carIndex);
    void OnCarConfigurePanelClicked(int32_t carIndex);
    void OnCarGhostDropdownValueChanged(int32_t carIndex);
    void OnCarUseGhostRecordingToggled(int32_t carIndex);
    void OnCarLoadSettingsFromGhostClicked(int32_t carIndex);

private:
    // Has to match the size of the payload's pairs, where SetCar and SetGhost throw for an index
    // above 1.
    static constexpr size_t kCars = 2;

    void Setup();
    void StoreTrack(int index);
    void OnCarConfigureValueChanged(const Value& payload);
    void ShowGhost(size_t carIndex);
    void ClearGhost(size_t carIndex);
    void ShowLastResults();

    Ref<VantorDropdown> m_trackDropDown;
    // ---- one for each car
    std::vector<Ref<VantorDropdown>> m_carDropDowns, m_carGhostDropDowns;
    std::vector<Ref<Label>> m_carPPLabels, m_carGhostTimes;
    std::vector<Ref<PvGTestRaceCarConfigurePanel>> m_carConfigurePanels;
    std::vector<Ref<Node>> m_carConfigurePanelArrows, m_carConfigurePanelButtons;
    std::vector<Ref<Toggle>> m_carUseGhostRecordingToggles;
    std::vector<Ref<Node>> m_carLoadSettingsButtons;
    Ref<Label> m_lastResult1Label, m_lastResult2Label, m_lastResult3Label;

    bool m_setup = false;
    std::vector<std::string> m_trackNames, m_ghostNames;
    Shared<PvGTestRacePayload> m_pvgTestRacePayload;
};

}  // namespace torvex::game
