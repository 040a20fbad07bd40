// One car alone on a track, lap after lap: ./play --scene TestDrive --track Tier1_1_CliffBeach --car Tarn_Dunlin_1_Star
// "--film" shows the start's film first; "--film ghost" as if a ghost stood beside the car, "--film smash" a smash race's.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class TestDrive : public Component {
    REGISTERED(TestDrive)
public:
    void OnCreate() override { Start(Open()); }

private:
    Routine Open();
};

}  // namespace torvex::game
