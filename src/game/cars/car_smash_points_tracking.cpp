#include "game/cars/car_smash_points_tracking.h"

#include "game/physics/collision_layers.h"
#include "game/race/smash_obstacles.h"

namespace torvex::game {

void CarSmashPointsTracking::CheckObstacleColision(const Contact& contact) {
    if (!contact.other || contact.other->GetNode()->Layer() != CollisionLayers::kProp) return;
    const Ref<RaceSmashObstacle> obstacle = contact.other->FindInParents<RaceSmashObstacle>();
    if (!obstacle || std::exchange(obstacle->Smashed, true)) return;

    const Ref<Rigidbody> body = contact.other->Body();
    CurrentPoints += obstacle->m_pointsValue;
    LastHitPosition = obstacle->GetNode()->ToWorld(obstacle->m_centreOffset);
    LastHitVelocity = body ? body->Velocity() : Vector3(0);
    if (const SoundClipNames sound = obstacle->m_soundClipName.Value(); sound != SoundClipNames::None)
        EventRouter::Route(VantorAudioEventCode::PlayOneShotSound, sound);
}

}  // namespace torvex::game
