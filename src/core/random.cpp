#include "core/random.h"

#include <bit>

#include "core/error.h"

namespace torvex {

Random& Random::Game() {
    static Random random(1);
    return random;
}
Random& Random::Effects() {
    static Random random(2);
    return random;
}

// A permuted congruential generator: 64 bits of state, 32 of them come out well mixed.
uint32_t Random::Next() {
    const uint64_t state = m_state;
    m_state = state * 6364136223846793005u + 1442695040888963407u;
    return std::rotr(static_cast<uint32_t>((state >> 18 ^ state) >> 27), static_cast<int>(state >> 59));
}

void Random::Seed(uint64_t seed) {
    m_state = seed + 1442695040888963407u;
    Next();  // parts seeds that are close to each other
}

float Random::Range(float from, float to) {
    const float share = static_cast<float>(Next() >> 8) * 0x1p-24f;
    return std::min(from + (to - from) * share, std::max(std::nextafter(to, from), from));
}

int Random::Index(int count) {
    if (count <= 0) throw RangeError("one of " + std::to_string(count) + " things can't be drawn");
    const uint32_t range = static_cast<uint32_t>(count);
    // The highest numbers are drawn again where they would favour the first items.
    const uint32_t uneven = (0 - range) % range;
    uint64_t product;
    do product = uint64_t{Next()} * range;
    while (static_cast<uint32_t>(product) < uneven);
    return static_cast<int>(product >> 32);
}

}  // namespace torvex
