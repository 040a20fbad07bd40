// What a race sounds like before it starts: the crowd, and the engines that are on the grid.
#pragma once

#include "game/audio/sfx.h"

namespace torvex::game {

// The template for the engines of all cars, the player's too: "SFXRaceBuggyAndElectricMultiple".
std::string ChooseRaceAmbience(const std::vector<SFX::Engine>& engines);

}  // namespace torvex::game
