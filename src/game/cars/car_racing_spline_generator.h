// A line of its own for each computer driver: the course, moved sideways across the road.
#pragma once

#include "engine/object/spline_path.h"

namespace torvex::game {

class CarRacingSplineGenerator {
public:
    static constexpr float LeftOfSplineOffsetMin = 0, LeftOfSplineOffsetMax = 0.6f;
    static constexpr float RightOfSplineOffsetMin = 0.4f, RightOfSplineOffsetMax = 1;
    static constexpr float EdgeAvoidanceThreshold = 0.1f;
    // Of the control points' values: how far racing cars may go to the left (x, negative) and to the right (y).
    static constexpr size_t kBoundsValue = 2;

    // One line for each spline, in the same order, drawn with the game's random numbers: seed them for a race that
    // repeats. From one control point to the next a line drifts by a share of the road between the two limits. The
    // fastest line keeps to the middle. The caller destroys their nodes.
    static std::vector<Ref<SplinePath>> GenerateRacingSplines(int carIndex,
                                                              const std::vector<Ref<SplinePath>>& splines,
                                                              const Vector3& startPosition, float driftMin,
                                                              float driftMax, bool useFastestLine);
};

}  // namespace torvex::game
