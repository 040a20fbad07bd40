/*
 * Gives points for props that the car hits, and notes where the last one was and how fast it
 * moved.
 */
#include "game/cars/car_smash_points_tracking.h"

#include "engine/uikit/screens/screen_base.h"
#include "game/tracks/collision_layers.h"
#include "game/tracks/smash_obstacles.h"

namespace torvex::game {

void CarSmashPointsTracking::CheckObstacleColision(const Contact& contact) {
    if (!contact.other || contact.other->GetNode()->Layer() != CollisionLayers::kProp) return;
    const Ref<RaceSmashObstacle> obstacle = contact.other->FindInParents<RaceSmashObstacle>();
    // An obstacle already smashed is skipped, so further contacts pay nothing.
    if (!obstacle || obstacle->Smashed()) return;

    const Ref<Rigidbody> body = contact.other->Body();
    obstacle->SetSmashed(true);
    CurrentPoints += obstacle->PointsValue();
    LastHitPosition = obstacle->GetNode()->ToWorld(obstacle->CentreOffset());
    // An obstacle without a body of its own counts as standing still.
    LastHitVelocity = body ? body->Velocity() : Vector3(0);
    PlaySound(obstacle->SoundClipName());
}

}  // namespace torvex::game
