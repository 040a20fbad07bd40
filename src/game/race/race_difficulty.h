// The difficulty that the map and the race popups show.
#pragma once

#include "game/data/races/event_difficulties.h"

namespace torvex::game {

class RaceEventPayload;

// For the given car, or else for the selected one. Easy money and the laps class always count as easy.
int32_t GetRaceEventDifficultyIndex(const RaceEventPayload& payload, Shared<UserCar> playerCar = nullptr);

}  // namespace torvex::game
