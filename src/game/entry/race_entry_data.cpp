/*
 * Describes the popups' data types, each with its base and with nothing listed between the braces.
 */
#include "game/entry/race_entry_data.h"

namespace torvex::game {

DESCRIBE(RacePopupData, VantorPopupData) {}
DESCRIBE(RaceEventInfoPopupData, RacePopupData) {}
DESCRIBE(LiveEventRacePopupData, RacePopupData) {}
DESCRIBE(CarSelectPopupData, RacePopupData) {}
DESCRIBE(CarRequiredPopupData, VantorPopupData) {}

}  // namespace torvex::game
