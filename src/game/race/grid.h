// How cars come to the start of a race.
#pragma once

#include "game/cars/car_controller.h"

namespace torvex::game {

class RaceController;

inline constexpr float kPlayerStartDistance = 5;  // metres along the course

// On the course, facing along it; the offset is positive to the right. Both in metres.
CarController::CarTransformSettings CreateCarTransformSettings(const SplinePath& course, float distance,
                                                               float offset);
// With what all cars of a race have in common.
CarController::Setup SetupForCarOf(const RaceController& race);

}  // namespace torvex::game
