// Compares two cars side by side: each follows a recorded drive or a computer driver, and the second looks like a ghost.
#pragma once

#include "tools/test_races/pvg_test_race_payload.h"
#include "tools/test_races/test_race_controller_base.h"

namespace torvex::game {

class PvGTestRaceController : public TestRaceControllerBase {
    REGISTERED(PvGTestRaceController)
public:
    static const Shared<game::PvGTestRacePayload>& PvGTestRacePayload() { return g_payload; }
    static void SetPvGTestRacePayload(const Shared<game::PvGTestRacePayload>& payload);

    void SetupRaceEvent() override;
    void GatherCarData() override;
    void CreateSFX() override { RaceController::CreateSFX(); }
    void CreateCars(int playerLod, int rivalLod, int opponentLod) override;
    int GetRaceCountdownTime() const override { return RaceCountdownTime; }
    bool IsRaceRestarting() const override { return RaceRestarting; }
    void PerformRaceEndedSceneChange() override { Start("End race", WaitForBothCarsToFinish()); }
    void PerformRaceExitSceneChange() override;
    void RaceStarted() override;
    void Measure() override;

private:
    Ref<CarController> CreateCar(size_t index, int lod);
    Routine WaitForBothCarsToFinish();

    static inline Shared<game::PvGTestRacePayload> g_payload;
};

}  // namespace torvex::game
