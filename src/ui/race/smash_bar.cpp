/*
 * Turns points into a place on the bar, evenly between the mark of the last star won and that of
 * the next, and kept within 0 and 1.
 */
#include "ui/race/smash_bar.h"

#include "core/math.h"

namespace torvex::game {

float SmashBarFill(int32_t points, int stars, std::span<const int32_t> steps, std::span<const float> places) {
    if (steps.empty()) return 0;
    struct Mark {
        int32_t points;
        float place;
    };
    const auto markOf = [&](int star, const Mark& otherwise) {
        const auto index = static_cast<size_t>(star);
        return star >= 0 && index < std::min(steps.size(), places.size()) ? Mark{steps[index], places[index]}
                                                                          : otherwise;
    };
    // Before the first star the bar starts at 0. With steps 100, 300, 600 and places 0.2, 0.5, 1,
    // one star and 200 points give 0.35. With all three stars both marks are 600, and the check
    // below avoids dividing by zero.
    const Mark low = markOf(stars - 1, {0, 0}), high = markOf(stars, {steps.back(), 1});
    const float share = high.points == low.points ? 0
                                                  : static_cast<float>(points - low.points) /
                                                        static_cast<float>(high.points - low.points);
    return Clamp01(low.place + (high.place - low.place) * share);
}

}  // namespace torvex::game
