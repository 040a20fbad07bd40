#pragma once

#include <cstddef>

namespace torvex::game {

// Places in every list of a car's wheels.
struct CarWheel {
    static constexpr size_t FrontLeft = 0, FrontRight = 1, RearLeft = 2, RearRight = 3, Count = 4;
};

}  // namespace torvex::game
