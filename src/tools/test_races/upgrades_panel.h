// The upgrades and augments of the test race's player car, or of its ghost car.
#pragma once

#include "engine/object/event_subscriber.h"
#include "game/data/ghosts/ghost.h"
#include "tools/test_races/test_race_payload.h"
#include "tools/test_races/upgrade_rows.h"

namespace torvex::game {

class TestRaceUpgradesPanel : public EventSubscriber {
    REGISTERED(TestRaceUpgradesPanel)
public:
    NESTED_ENUM(TargetCar, int32_t, MainCar, Ghost)
    static constexpr const char *kTestRaceGhostUpgradesLevelKey = "TestRaceGhostUpgrade{0}Level",
                                *kTestRaceGhostAugmentKey = "TestRaceGhostAugment{0}{1}";

    static void LoadVantorPrefs(const Shared<TestRacePayload>& payload);  // of both cars
    void Setup(const Shared<TestRacePayload>& payload);                   // begins with the player's car
    void OnResetUpgradesClicked() { m_upgradeRows->Reset(); }

    void OnCreate() override;

protected:
    void Subscribe() override;

private:
    void OnCarChanged() { TakeOther(TargetCar::MainCar); }
    void OnGhostCarChanged() { TakeOther(TargetCar::Ghost); }
    void OnOpenConfigureMainCar() { Edit(TargetCar::MainCar); }
    void OnOpenConfigureGhostCar() { Edit(TargetCar::Ghost); }

    static std::string LevelKey(TargetCar target, CarUpgradeType type);
    static std::string AugmentKey(TargetCar target, CarUpgradeType type, int32_t slot);
    CarDebugUpgradeLevels& LevelsOf(TargetCar target) const;
    void TakeOther(TargetCar target);  // another car was chosen
    void Edit(TargetCar target);
    void ShowTotal();

    Ref<UpgradeRows> m_upgradeRows;
    Ref<Label> m_upgradeTotal;  // of the levels as the sliders show them

    Shared<TestRacePayload> m_testRacePayload;
    TargetCar m_targetCar = TargetCar::MainCar;
};

}  // namespace torvex::game
