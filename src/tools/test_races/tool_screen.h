// Base of the screens that set up test races. It lives on through the race, which writes its results into the screen's
// payload, and its way back leads to the hub.
#pragma once

#include "engine/uikit/screens/screen_base.h"

namespace torvex::game {

class TestRaceToolScreen : public VantorScreenBase {
    REGISTERED(TestRaceToolScreen)
public:
    void OnStart() override;
    void OnBackButton() override;
};

}  // namespace torvex::game
