// Who is where in the race. The race keeps it fresh while the player drives.
#pragma once

#include "game/cars/race_outcome.h"

namespace torvex::game {

struct RaceRanking {
    // What ranks a car.
    struct RacePositionData {
        int CarIndex = -1;  // place in OpponentCars; the player's car has the next one
        int Lap = 0;
        float RaceDistance = 0;       // metres
        float FinishTime = 0;         // seconds; 0 until it finishes
        float FinishPenetration = 0;  // metres over the line at that moment
        Ref<game::CarController> CarController;
    };

    std::vector<RacePositionData> m_racePositionData, m_raceEndPositionData;  // first to last

    const std::vector<RacePositionData>& RacePositions() const { return m_racePositionData; }
    RacePositionData RacePositionDataForCar(
        const Ref<CarController>& car) const;                     // empty when it doesn't race
    int GetCarRacePosition(const Ref<CarController>& car) const;  // from 1; -1 for a car that doesn't race
    static float GetCarRaceEstimatedFinishTime(float percentComplete, float playerFinishTime) {
        return percentComplete == 0 ? 0 : playerFinishTime / percentComplete;
    }
};

}  // namespace torvex::game
