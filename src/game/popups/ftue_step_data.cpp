#include "game/popups/ftue_step_data.h"

namespace torvex::game {

DESCRIBE(FTUEStepData, Record) {}

}  // namespace torvex::game
