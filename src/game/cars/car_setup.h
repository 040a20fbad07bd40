// What a car is made from: whose it is, how it looks, how far it is upgraded, and the race that it drives.
#pragma once

#include "engine/object/spline_path.h"
#include "game/car_body/car_player_type.h"
#include "game/data/cars/car_data.h"
#include "game/data/cars/car_variant.h"
#include "game/data/ghosts/ghost_config.h"
#include "game/data/races/race_database.h"
#include "game/data/races/race_event_data.h"

namespace torvex::game {

// How far each part is upgraded: 0 as the car comes, 1 with everything. Augments add to the whole.
struct CarUpgrades {
    float IntakeUpgradePercent = 0, EngineUpgradePercent = 0, ExhaustUpgradePercent = 0;
    float BoostUpgradePercent = 0, GearboxUpgradePercent = 0, TiresUpgradePercent = 0;
    float TorqueAugmentsBonus = 0;         // fraction of the base torque
    float BoostDurationAugmentsBonus = 0;  // seconds

    static CarUpgrades All(float percent) { return {percent, percent, percent, percent, percent, percent}; }
};

struct CarTransformSettings {
    Ref<Node> ParentTransform;
    Vector3 Position{0};
    Quaternion Orientation{1, 0, 0, 0};
    Vector3 Scale{1};
};

struct CarSetup {
    ePlayerType PlayerType = ePlayerType::Local;
    Shared<game::CarData> CarData;
    std::string CarVariant;  // name of a look; without it, the car as it leaves the factory
    Shared<game::CarVariant>
        Variant;  // a look that has no name of its own, such as the player's; comes first
    int Lod = 0;  // the level that it is drawn at; 0 is the finest
    std::optional<game::GhostConfig> GhostConfig;
    CarUpgrades Upgrades;
    Shared<game::TierData> TierData;                // in which an opponent races
    Shared<RaceEventData> RaceEvent;                // none outside races
    std::vector<Ref<SplinePath>> Splines;           // followed in order; the last one is the race's own
    std::optional<CarTransformSettings> Transform;  // else it stands at the scene's root
    bool CarHeadlightsOnInRace = false;
    bool EnableCarSpecificSpeedLimit = false;  // its torque runs out at its own top speed
    bool EnableFinishingSkidz = true;
};

}  // namespace torvex::game
