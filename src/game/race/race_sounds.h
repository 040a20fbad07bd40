// What a race sounds like: its music, and before the start the crowd and the engines that are on the grid.
#pragma once

#include "game/audio/sfx.h"

namespace torvex::game {

// The template for the engines of all cars, the player's too: "SFXRaceBuggyAndElectricMultiple".
std::string ChooseRaceAmbience(const std::vector<SFX::Engine>& engines);

// Each kind of place has its own piece, and another one that takes turns with it: never the last race's again.
std::string ChooseRaceMusic(std::string_view scene, std::string_view last);

}  // namespace torvex::game
