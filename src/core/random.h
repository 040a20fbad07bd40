// Seeded random numbers: one seed gives the same sequence on every machine. The only source of randomness. Main
// thread only; a worker thread makes its own generator.
#pragma once

#include "core/prelude.h"

namespace torvex {

class Random {
public:
    explicit Random(uint64_t seed) { Seed(seed); }

    static Random& Game();     // for what must repeat: races, drivers, prizes
    static Random& Effects();  // for sparks, sounds and colours

    void Seed(uint64_t seed);
    uint64_t Save() const { return m_state; }
    void Restore(uint64_t state) { m_state = state; }

    float Range(float from, float to);  // from is possible, to is not
    int Index(int count);               // 0 to count - 1, all equally likely; throws RangeError without any
    bool Chance(float share) { return Range(0, 1) < share; }
    uint32_t Next();  // 32 random bits

    // Any order of the items is equally likely.
    template <class Items>
    void Shuffle(Items&& items) {
        for (int left = static_cast<int>(std::end(items) - std::begin(items)); left > 1; --left)
            std::swap(std::begin(items)[left - 1], std::begin(items)[Index(left)]);
    }

private:
    uint64_t m_state = 0;
};

}  // namespace torvex
