/*
 * Lists the fields that a race's data file can set and loads such a file by its name, taking it
 * from the Events folder alone.
 */
#include "game/race/race_event.h"

namespace torvex::game {

DESCRIBE(RaceEvent, DataAsset) {
    FIELDS(ID, TrackScene, DifficultyOverride, BossIndex, FuelCost, MinPP, MinBossesBeaten,
           TimePeriodMaxRaces, TimePeriodInMins, PlayerCarVariant, PlayerUpgradePercent);
    FIELDS(NumOpponents, OpponentCarVariants, OpponentGridWidth, OpponentGridSpacing,
           OpponentForwardTorqueFrontBase, OpponentForwardTorqueRearBase, OpponentForwardTorqueFrontUpgraded,
           OpponentForwardTorqueRearUpgraded);
}

// A resource is found by its file's name, in whichever folder it lies.
Shared<RaceEvent> RaceEvent::Load(const std::string& eventName) {
    const std::string path = Format("Events/{0}", eventName);
    // The lookup goes by name, so the path found must end in /Events/NAME.yaml. A file of that
    // name elsewhere counts as missing: it logs the error and gives null.
    const bool isReady = Resources::PathOf(kFolder, eventName).ends_with("/" + path + ".yaml");
    const Shared<RaceEvent> event = isReady ? Resources::Load<RaceEvent>(eventName) : nullptr;
    if (!event) Debug::LogError(Topic::Events, "Failed to load RaceEvent resource \"{0}\"", path);
    return event;
}

}  // namespace torvex::game
