// The races of the car resolver: a computer drives one car alone, without upgrades and with all of them, or once in an
// opponent's place of a race event. Each race adds a line to the results; after the last one the program ends.
#pragma once

#include "tools/test_races/test_race_controller_base.h"
#include "tools/test_races/test_race_payload.h"

namespace torvex::game {

class CarResolverRaceController : public TestRaceControllerBase {
    REGISTERED(CarResolverRaceController)
public:
    // The first line of the results; whoever sets up the run writes it.
    static constexpr const char* kResultsHeader =
        "CarId,Scene,Track,Intake,Exhaust,Engine,Boost,Gearbox,Tyres,Time,TopSpeed,0To60Time,0To100Time,"
        "CollidedWithWall,Augment,RaceEvent,OverrideStartIndex,FirstLapTime";
    static std::string ResultsPath(const std::string& fileName);  // in the data folder

    static const Shared<TestRacePayload>& CarResolverTestRacePayload() { return g_payload; }
    static void SetCarResolverRepeatedTestRacePayload(const Shared<TestRacePayload>& payload);

    void SetupRaceEvent() override;
    void GatherCarData() override;
    void CreateCars(int playerLod, int rivalLod, int opponentLod) override;
    bool ShouldRestartRaceWhenFinished() const override { return m_current_iteration != TotalIterations(); }
    void PerformRaceEndedSceneChange() override { PerformRaceExitSceneChange(); }
    void PerformRaceExitSceneChange() override;
    void RaceStarted() override;
    void Measure() override;
    void RaceFinished(int playerPosition, int rivalPosition, float totalDistance) override;
    void OnCarCollidedWithWall(const Ref<CarController>& car, float kiloNewtons) override;

private:
    int TotalIterations() const { return static_cast<int>(m_upgrade_percentages.size()); }
    float CurrentUpgradePercent() const {
        return m_upgrade_percentages[static_cast<size_t>(m_current_iteration)];
    }
    int32_t CurrentUpgradeLevel() const;  // -1 without upgrades
    void FillUpgradePercentages();
    bool FitsAugment(int32_t level) const;
    CarController::CarTransformSettings StartPlace() const;
    void CreatePlayerFromRaceEvent(int lod);
    void CreatePlayerAlone(int lod);
    void CreateGhostOpponent(int lod);
    // The drive that an earlier run recorded for this race; none, with an error, when there is no such file.
    Shared<Ghost> LoadGhost() const;
    std::string GhostName(int32_t level) const;
    std::string ResultLine() const;
    bool KeepGhost();  // false when a drive that was to be recorded is lost

    std::vector<float> m_upgrade_percentages;  // 0 to 1, one for each race
    int m_current_iteration = 0;
    bool m_car_collided_with_wall_this_race = false;
    bool m_hasFailed = false;  // a result or a drive couldn't be written
    Shared<TierUpgradesData> m_upgrades;
    int32_t m_maxUpgradeLevel = -1;     // how many levels the car has, the stock part included
    int m_playerCarOpponentIndex = -1;  // whose place in the race event the car takes

    static inline Shared<TestRacePayload> g_payload;
};

}  // namespace torvex::game
