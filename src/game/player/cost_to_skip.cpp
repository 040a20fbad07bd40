// The price of a countdown on a screen.
#include "engine/engine.h"
#include "game/data/levels.h"

namespace torvex::game {

CostToSkipGenerator::CostToSkipGenerator(float secondsLeft)
    : CostToSkipGenerator(CostToSkipDatabase::Get(), secondsLeft, &Clock::RealTime) {}

}  // namespace torvex::game
