// How strong the opponents of a race are: its difficulty on the map, and the PP that the results name.
#pragma once

#include "game/data/races/event_difficulties.h"

namespace torvex::game {

class CarController;
class RaceEventPayload;

// Whatever the opponents drive.
bool AlwaysCountsAsEasy(const RaceEventPayload& payload);
// For the given car, or else for the selected one. Easy money and the laps class always count as easy.
int32_t GetRaceEventDifficultyIndex(const RaceEventPayload& payload, Shared<UserCar> playerCar = nullptr);

// Of the rival's car as it raced, on the scale of the player's car. A ghost brings its own; the boss of a super boost
// race has that of the car which he stakes.
int32_t GetOpponentPP(const RaceEventPayload& payload, const CarController& rival,
                      const Shared<UserCar>& playerCar);

}  // namespace torvex::game
