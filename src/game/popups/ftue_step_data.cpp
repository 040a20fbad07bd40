/*
 * Describes the tutorial's data: the steps as records, the information as popup data.
 */
#include "game/popups/ftue_step_data.h"

namespace torvex::game {

DESCRIBE(FTUEStepData, Record) {}
DESCRIBE(FTUEPhoneStepData, Record) {}
DESCRIBE(FTUEInfoPopupData, VantorPopupData) {}

}  // namespace torvex::game
