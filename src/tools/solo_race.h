// Computer drivers on an empty track, each as if alone: they don't meet each other. For tools that measure or record.
#pragma once

#include "game/cars/car_controller.h"
#include "game/race/race_controller.h"

namespace torvex::game {

class SoloRace : public RaceController {
    REGISTERED(SoloRace)
public:
    // A track with a race of one lap on it, as long as this lives.
    struct Stage {
        explicit Stage(const std::string& trackPrefab);
        Stage(const Stage&) = delete;
        ~Stage();

        Ref<TrackData> track;
        Ref<SoloRace> race;
    };

    static void Prepare();  // once, before the first stage
    // Metres along the course. A car that is recorded is driven like a player's.
    Ref<CarController> LineUp(const Shared<CarData>& model, const CarUpgrades& upgrades, float distance,
                              const std::optional<GhostConfig>& ghost = {}) const;
    Routine StartCars(std::vector<Ref<CarController>> cars);  // once they stand still on their springs

    void OnStart() override {}
};

}  // namespace torvex::game
