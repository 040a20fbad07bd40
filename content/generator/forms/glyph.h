// Letters of the font that the game's titles use, as outlines of straight pieces. A capital is 1 high.
#pragma once

#include "generator/forms/numbers.h"

namespace torvex::generator {

struct Glyph {
    struct Edge {
        Vector2 from, to;
        bool Crosses(float y) const { return (from.y < y) != (to.y < y); }
        float XAt(float y) const { return Lerp(from.x, to.x, (y - from.y) / (to.y - from.y)); }
        int Winding() const { return from.y < to.y ? 1 : -1; }
    };
    std::vector<Edge> edges;
    float advance = 0;  // to the next letter

    static Glyph Of(char letter, int stepsACurve);
    float Distance(const Vector2& p) const;  // negative inside
};

}  // namespace torvex::generator
