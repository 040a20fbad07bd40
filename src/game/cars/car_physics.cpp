/*
 * Describes CarPhysics to the engine as a component with four fields.
 */
#include "game/cars/car_physics.h"

namespace torvex::game {

DESCRIBE(CarPhysics, Component) { FIELDS(RigidBody, BodyCollider, AdditionalColliders, WheelColliders); }

}  // namespace torvex::game
