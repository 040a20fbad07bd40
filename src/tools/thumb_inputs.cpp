/*
 * Steers the car by its Thumb in each fixed step and, if allowed, clicks boost while
 * HasHitFirstBoostVolume holds.
 */
#include "tools/thumb_inputs.h"

#include "game/cars/car_controller.h"

namespace torvex::game {

DESCRIBE(ThumbInputs, CarInputsLocal) {}

void ThumbInputs::OnFixedUpdate() {
    Drive(thumb.Steer(*Controller));
    if (boosts && Controller->HasHitFirstBoostVolume) Controller->OnBoostClick();
}

}  // namespace torvex::game
