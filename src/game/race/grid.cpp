/*
 * Turns a distance along the course and a sideways offset into a starting pose, and copies from
 * the race the settings that the player's car and its opponents both begin with, before their own
 * are filled in.
 */
#include "game/race/grid.h"

#include "game/race/race_controller.h"

namespace torvex::game {

CarController::CarTransformSettings CreateCarTransformSettings(const SplinePath& course, float distance,
                                                               float offset) {
    const Spline& spline = course.InWorld();
    // TF takes the distance in metres and gives the parameter by which At samples the spline.
    const Spline::Frame frame = spline.At(spline.TF(distance));
    return {nullptr, frame.position + frame.right * offset, frame.Rotation()};
}

CarController::Setup SetupForCarOf(const RaceController& race) {
    CarController::Setup setup;
    setup.RaceEvent = race.RaceEvent;
    setup.CarHeadlightsOnInRace = race.CarHeadlightsOn;
    setup.EnableCarSpecificSpeedLimit = race.ApplyCarSpecificSpeedLimit;
    setup.EnableFinishingSkidz = race.EnableFinishingSkidz;
    return setup;
}

}  // namespace torvex::game
