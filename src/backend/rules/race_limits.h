// What a race can have been, whatever its kind. The limits are wide: an honest result must never be refused.
#pragma once

#include "backend/tables.h"
#include "game/data/api/races.h"
#include "game/data/cars/car_data.h"

namespace torvex::backend {

struct RaceLimits {
    // laps: 0 for as many as the track says. Throws ContentError for an unknown track.
    RaceLimits(const Tables& tables, const std::string& trackPrefab, int32_t laps, int32_t opponents);
    void SetCar(const game::CarData& model, float upgradePercent);  // one that the race lends
    // A part that was still being upgraded at the start counts with its old level.
    void SetCar(const game::CarData& model, const game::UserCar& owned, DateTime start);

    float TrackMetres() const { return lapMetres * static_cast<float>(laps); }

    float lapMetres = 0;
    int32_t laps = 1, opponents = 0;
    float topSpeed = 0;  // metres a second, with boost
    bool hasSuperBoost = false;
    std::array<float, 6> upgradePercent{};  // by CarUpgradeType, 0 to 1
};

struct Impossibility {
    const char* message;  // for the player
    std::string detail;   // for the log
};
std::optional<Impossibility> WhyImpossible(const game::RaceResult& result, const RaceLimits& limits,
                                           double secondsSinceStart);

}  // namespace torvex::backend
