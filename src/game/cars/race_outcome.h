// How a race went: who finished when and where, and what the player dared. The race fills it; results and reports read it.
#pragma once

#include "game/data/cars/car_data.h"

namespace torvex::game {

class CarController;

struct RaceOutcome {
    // How a car finished.
    struct FinishingRecord {
        float Time = 0;  // seconds since the start
        Guid CarDataGUID;
        std::string CarVariantName;  // empty for the player's car
        Ref<game::CarController> CarController;
    };

    double RaceEndTime = 0;  // game time; 0 before
    float RaceDuration = 0;  // seconds
    int RacePlayerFinishPosition = -1,
        RaceRivalFinishPosition = -1;  // from 1; -1 before, and without a rival
    bool RaceWon = false, RaceTimedOut = false;
    int Restarts = 0;
    float RaceTopSpeedMPH = 0;
    std::vector<FinishingRecord> FinishingRecords;  // in the order of the finish
    int NumWallCollisions = 0, NumOpponentCollisions = 0;

    // ---- what the player dared; known at the finish
    int OvertakesTracked = 0, OvertakingPoints = 0, DraftingPoints = 0, DriftingPoints = 0, AirTimePoints = 0,
        TotalTorvexPoints = 0;
    float DraftingDistance = 0, DriftingDistance = 0;  // metres
    float AirTime = 0;                                 // seconds

    const FinishingRecord* GetCarFinishingRecord(const Ref<CarController>& car) const;  // none before
};

}  // namespace torvex::game
