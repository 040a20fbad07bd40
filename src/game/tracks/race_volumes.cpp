/*
 * Sets up the trigger volumes of a track and tells whether a car is within a checkpoint. Each
 * volume gets its tag and layer on creation, and its collider becomes a trigger. A checkpoint
 * narrows its box to the part between two offsets, and does its sums in the space of its node.
 */
#include "game/tracks/race_volumes.h"

#include "game/tracks/collision_layers.h"

namespace torvex::game {

DESCRIBE(RaceVolume, Component) {}
DESCRIBE(RaceBoostVolume, RaceVolume) {}
DESCRIBE(RaceResetVolume, RaceVolume) {}
DESCRIBE(RaceCheckpointVolume, RaceVolume) {
    FIELDS(m_checkpointLeftOffset, m_checkpointRightOffset, m_collider);
}
DESCRIBE(RaceStartPosition, Component) {
    FIELDS(m_activate_on_player_distance_on_spline, m_activate_on_collider, m_initial_spline);
}
DESCRIBE(RaceStartData, Component) { FIELDS(m_positions); }

void RaceVolume::CheckSetup() {
    GetNode()->SetTag(Tag());
    GetNode()->SetLayer(CollisionLayers::kRaceVolume);
    if (const Ref<Collider> collider = Find<Collider>())
        collider->SetTrigger(true);
    else
        Debug::LogError(this, "No Collider found on gameObject {0} for RaceVolume.", GetNode()->Name());
}

void RaceCheckpointVolume::OnCreate() {
    // The base call does the tag, layer and trigger, so an override must keep it.
    RaceVolume::OnCreate();
    if (!m_collider) m_collider = Find<BoxCollider>();
}

RaceCheckpointVolume::Bounds RaceCheckpointVolume::GetLocalCheckpointBounds(const Vector3& centre,
                                                                            const Vector3& size) const {
    // Offsets 0.5 and 1 on a box 8 wide give middle 0.25 and share 0.5: the centre moves by 2, the
    // half width is 2, and the right half remains.
    const float middle = (m_checkpointLeftOffset + m_checkpointRightOffset) / 2 - 0.5f;
    const float share = m_checkpointRightOffset - m_checkpointLeftOffset;
    return {centre + Vector3(size.x * middle, 0, 0), size * Vector3(share, 1, 1) / 2.0f};
}

Vector3 RaceCheckpointVolume::GetCheckpointCenter() const {
    if (!m_collider) return Vector3(0);
    return GetNode()->ToWorld(GetLocalCheckpointBounds(m_collider->Centre(), m_collider->Size()).centre);
}

bool RaceCheckpointVolume::IsCarInsideCheckpoint(const Ref<Component>& car) const {
    if (!car || !m_collider) return false;
    const Bounds bounds = GetLocalCheckpointBounds(m_collider->Centre(), m_collider->Size());
    // Tests the car's origin, not its body; a point right on the edge is inside.
    const Vector3 gap = glm::abs(GetNode()->ToLocal(car->GetNode()->Position()) - bounds.centre);
    return glm::all(glm::lessThanEqual(gap, bounds.halfSize));
}

}  // namespace torvex::game
