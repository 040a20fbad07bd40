// The figure at the wheel. It sits in cars that race, not in those on a stage.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class DriverController : public Component {
    REGISTERED(DriverController)
public:
    void Enable(bool isShown) { GetNode()->SetActive(isShown); }
};

}  // namespace torvex::game
