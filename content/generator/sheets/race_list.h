// Tells which races there are, as the game will find them.
#pragma once

#include "core/prelude.h"

namespace torvex::generator {

// Prints every class, tier and event with its races. False when a race lacks a track, an opponent, a reward or a rule
// that it names.
bool ListRaces(const std::string& output);

}  // namespace torvex::generator
