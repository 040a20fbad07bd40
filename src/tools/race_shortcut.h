// "--race NAME": boots straight into that race, with a starter car for a player who has none.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RaceShortcut {
public:
    static constexpr const char* kFirstRace = "Road D Easy Money Easy 1";  // the one that teaches drifting

    static void Start(const std::string& race);
};

}  // namespace torvex::game
