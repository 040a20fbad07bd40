// Shows over the map which car would race.
#pragma once

#include "engine/uikit/screens/screen_base.h"

namespace torvex::game {

class CarSelectElement;

class CarBar : public VantorScreenBase {
    REGISTERED(CarBar)
public:
    void OnWillTransitionIn() override;

private:
    void ShowSelectedCar();

    Ref<CarSelectElement> m_carInfoBar;
};

}  // namespace torvex::game
