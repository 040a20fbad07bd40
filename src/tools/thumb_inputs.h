// Hands for a player's car when nobody plays.
#pragma once

#include "game/cars/car_inputs_local.h"
#include "tools/thumb.h"

namespace torvex::game {

class ThumbInputs : public CarInputsLocal {
    REGISTERED(ThumbInputs)
public:
    void OnFixedUpdate() override;

    Thumb thumb{0.3f, 12};  // of middling skill
    bool boosts = true;     // where the computer drivers do
};

}  // namespace torvex::game
