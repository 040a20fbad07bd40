// The next track scene runs one race. So whoever asks for one takes back what others have asked for; asking for none
// leaves the others alone.
#pragma once

#include "game/race/race.h"

namespace torvex::game {

std::span<const Race::TestRace> TestRaces();  // the first that waits is run
void ForgetTestRaces();

}  // namespace torvex::game
