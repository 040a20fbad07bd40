// What a player would find wrong with a screen, wherever it is shown and whoever looks at it.
#pragma once

#include "engine/object/component.h"

namespace torvex {
class VantorScreenBase;
}

namespace torvex::game {

// One line for each problem, with the widget that has it:
//   - texts that show a key or placeholder, leave their box, are too small or too pale;
//   - controls outside the safe area, too small for a thumb or too close to another one;
//   - buttons of the race display that lie where a thumb steers.
// Lengths are those of a phone of 6 inches.
std::vector<std::string> FindScreenProblems(const VantorScreenBase& screen);

bool IsInSight(const Component& component);  // active, and not faded out

}  // namespace torvex::game
