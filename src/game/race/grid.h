// Where cars stand before the start.
#pragma once

#include "game/cars/car_controller.h"

namespace torvex::game {

inline constexpr float kPlayerStartDistance = 5;  // metres along the course

// On the course, facing along it; the offset is positive to the right. Both in metres.
CarController::CarTransformSettings CreateCarTransformSettings(const SplinePath& course, float distance,
                                                               float offset);

}  // namespace torvex::game
