// What the end of a race against a ghost reports beside the result: the car's look, the track, and the player's own
// drive, which others will meet. The drive is recorded until the report is sent, so it comes last; the seal leaves it out.
#pragma once

#include "game/cars/current_race.h"
#include "game/data/api/races.h"
#include "game/player/race_opponents.h"

namespace torvex::game {

// Fills everything but the seal and the drive. False, with an error, without a selected car.
bool FillGhostRaceResult(const CurrentRace& race, const GhostOpponent& opponent, const Guid& ghostId,
                         const std::optional<std::string>& ghostUrl, GhostRaceResult& result);
// Ends the recording. Empty without one, such as after a reset of the car.
std::string TakeRecordedDrive(const CurrentRace& race, const Guid& opponentGhostId);

}  // namespace torvex::game
