// One charge, spent at once and filled again on the next lap; and what is counted of each boost.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

class CarController;

struct CarBoost {
    float Boost = 1;  // charge, 0 to 1
    bool Boosting = false;
    float BoostDrainDuration = 1, BoostDrainDurationUnmodified = 1;  // seconds that a full charge lasts
    bool HasSuperBoosted = false, HasHitFirstBoostVolume = false, FinishedBoostStats = false;

    float CurrentBoostDuration = 0, TotalBoostActiveDuration = 0;  // seconds
    int CompletedBoostCount = 0, BoostActivatedAmount = 0;
    std::vector<int> BoostActivatedSpline;  // of each boost: percent of the laps driven
    std::vector<float> BoostActivatedTime;  // race time
    std::vector<float> BoostDuration;       // seconds; once it is over

    bool CanBoost() const { return Boost == 1; }
    bool HasBoosted() const { return CompletedBoostCount > 0; }
    void ResetBoost();
};

// ---- in each fixed step
void DrainBoost(CarController& car);
void RefillSuperBoost(CarController& car);

}  // namespace torvex::game
