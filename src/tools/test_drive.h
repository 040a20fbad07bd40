// One car alone on a track: ./play --scene TestDrive --track Tier1_1_CliffBeach --car Tarn_Dunlin_1_Star
// Where another test waits for this scene, that one runs instead.
// "--opponents" races the track's default race in that car; the developer page "Race" then changes its upgrades.
// "--film" shows the start's film first; "--film ghost" as if a ghost stood beside the car, "--film smash" a smash race's.
#pragma once

#include "engine/engine.h"
#include "tools/quit_on_error.h"

namespace torvex::game {

class TestDrive : public Component {
    REGISTERED(TestDrive)
public:
    void OnCreate() override { Start(QuitOnError(Open())); }

private:
    Routine Open();
    void SetupDrive();
    void RaceOpponents();
    std::string m_trackPrefab;  // unless the command line names another
};

}  // namespace torvex::game
