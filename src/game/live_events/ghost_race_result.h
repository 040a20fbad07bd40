// What the end of a race against a ghost reports beside the result: the car's look, the track, and the player's own
// drive, which others will meet.
#pragma once

#include "game/cars/current_race.h"
#include "game/data/api/races.h"
#include "game/player/race_opponents.h"

namespace torvex::game {

// Fills everything but the seal. False, with an error, without a selected car.
bool FillGhostRaceResult(const CurrentRace& race, const GhostOpponent& opponent, const Guid& ghostId,
                         const std::optional<std::string>& ghostUrl, GhostRaceResult& result);

}  // namespace torvex::game
