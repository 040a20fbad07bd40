// One car alone on a track, lap after lap: ./play --scene TestDrive --track Tier1_1_CliffBeach --car Tarn_Dunlin_1_Star
#pragma once

#include "game/race/race_controller.h"

namespace torvex::game {

class TestDrive : public RaceController {
    REGISTERED(TestDrive)
public:
    void OnCreate() override;
    void OnStart() override {}  // once the track is there

    void SetupRaceEvent() override;
    void GatherCarData() override;
    int GetRaceCountdownTime() const override { return 1; }
    bool ShouldRestartRaceWhenFinished() const override { return true; }

private:
    Routine Open();
};

}  // namespace torvex::game
