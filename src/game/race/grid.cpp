#include "game/race/grid.h"

namespace torvex::game {

CarController::CarTransformSettings CreateCarTransformSettings(const SplinePath& course, float distance,
                                                               float offset) {
    const Spline& spline = course.InWorld();
    const Spline::Frame frame = spline.At(spline.TF(distance));
    return {nullptr, frame.position + frame.right * offset, frame.Rotation()};
}

}  // namespace torvex::game
