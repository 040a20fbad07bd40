// A single race as a file of its own, content/data/Events/NAME.yaml. The races of the map come from the tables.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

class RaceEvent : public DataAsset {
    REGISTERED(RaceEvent)
public:
    static Shared<RaceEvent> Load(const std::string& eventName);  // none, with an error, when there is none

    Guid ID;
    std::string TrackScene;
    int32_t DifficultyOverride = -1;  // 0 to 3; -1 for none
    int32_t BossIndex = 0;

    // ---- who may enter
    int32_t FuelCost = 1, MinPP = 0, MinBossesBeaten = 0;
    int32_t TimePeriodMaxRaces = 0, TimePeriodInMins = 0;

    // ---- the car that it lends, by the name of its look; empty when the player brings his own
    std::string PlayerCarVariant;
    float PlayerUpgradePercent = 0;

    int32_t NumOpponents = 9;
    std::vector<std::string> OpponentCarVariants;
    float OpponentGridWidth = 10, OpponentGridSpacing = 20;  // metres
    float OpponentForwardTorqueFrontBase = 0, OpponentForwardTorqueRearBase = 0;
    float OpponentForwardTorqueFrontUpgraded = 0, OpponentForwardTorqueRearUpgraded = 0;
};

}  // namespace torvex::game
