// Measures one car on one track: a computer drives it alone, once for each upgrade level, from none to all. Every race
// adds a line to the results.
#pragma once

#include "tools/test_races/test_race_controller_base.h"
#include "tools/test_races/test_race_payload.h"

namespace torvex::game {

class RepeatedTestRaceController : public TestRaceControllerBase {
    REGISTERED(RepeatedTestRaceController)
public:
    // The first line of the results; whoever sets up the test writes it.
    static constexpr const char* kResultsHeader =
        "Car,Scene,Track,Upgrade,Time,TopSpeed,0To60Time,0To100Time,CollidedWithWall";

    static const Shared<TestRacePayload>& RepeatedTestRacePayload() { return g_payload; }
    static void SetRepeatedTestRacePayload(const Shared<TestRacePayload>& payload);

    void SetupRaceEvent() override;
    void GatherCarData() override;
    void CreateCars(int playerLod, int rivalLod, int opponentLod) override;
    bool ShouldRestartRaceWhenFinished() const override { return m_num_iterations != m_total_iterations; }
    void PerformRaceEndedSceneChange() override { PerformRaceExitSceneChange(); }
    void PerformRaceExitSceneChange() override;
    void RaceStarted() override;
    void Measure() override;
    void RaceFinished(int playerPosition, int rivalPosition, float totalDistance) override;
    void OnCarCollidedWithWall(const Ref<CarController>& car, float kiloNewtons) override;

private:
    float m_current_upgrade_percent = 0, m_upgrade_percent_increment = 0;  // 0 to 1
    int m_total_iterations = 0, m_num_iterations = 0;                      // races to run, and finished ones
    bool m_car_collided_with_wall_this_race = false;

    static inline Shared<TestRacePayload> g_payload;
};

}  // namespace torvex::game
