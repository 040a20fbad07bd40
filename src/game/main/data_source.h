// Tells the tables of game/data, which know no resources, where their assets lie.
#pragma once

namespace torvex::game {

void UseBuiltInData();

}  // namespace torvex::game
