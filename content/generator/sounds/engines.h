// Engines by revs and load. All loops of an engine come from one running model, so a blend of two of them sounds like
// the revs between.
#pragma once

#include "generator/description.h"
#include "generator/sounds/wave.h"

namespace torvex::generator {

struct Engine {
    std::vector<float>
        beats;          // how strong each cylinder fires, in the order of firing; none: an electric motor
    float pipe = 2.2f;  // metres from the valves to the open air
    float bright = 1, rough = 0.5f, clatter = 0.1f;
    std::vector<float> revs;  // per minute: one pair of loops for each

    static Engine Read(const Description& from);
};

Wave RunEngine(const Engine& engine, float revs, bool isPulling);
// An impatient driver on the grid, heard from some cars away.
Wave BlipThrottle(const Engine& engine);

}  // namespace torvex::generator
