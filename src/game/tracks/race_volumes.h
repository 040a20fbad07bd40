// What the race finds on a track besides the road: places to start, volumes that boost, count or reset cars.
#pragma once

#include "engine/engine.h"
#include "engine/object/spline_path.h"
#include "engine/physics/collider.h"

namespace torvex::game {

// Needs a collider on its node; makes it a trigger with the volume's tag and layer.
class RaceVolume : public Component {
    REGISTERED(RaceVolume)
public:
    void OnCreate() override { CheckSetup(); }
    virtual const char* Tag() const = 0;
    void CheckSetup();
};

class RaceBoostVolume : public RaceVolume {
    REGISTERED(RaceBoostVolume)
public:
    static constexpr const char* kTag = "BoostVolume";
    const char* Tag() const override { return kTag; }
};

class RaceResetVolume : public RaceVolume {
    REGISTERED(RaceResetVolume)
public:
    static constexpr const char* kTag = "ResetVolume";
    const char* Tag() const override { return kTag; }
};

// The player has to pass between the two offsets, fractions of the box's width from its left side.
class RaceCheckpointVolume : public RaceVolume {
    REGISTERED(RaceCheckpointVolume)
public:
    static constexpr const char* kTag = "CheckpointVolume";
    void OnCreate() override;
    const char* Tag() const override { return kTag; }

    // In the space of the volume's node.
    struct Bounds {
        Vector3 centre{0}, halfSize{0};
    };
    Bounds GetLocalCheckpointBounds(const Vector3& centre, const Vector3& size) const;
    Vector3 GetCheckpointCenter() const;  // in the world; zero without a collider
    bool IsCarInsideCheckpoint(const Ref<Component>& car) const;

private:
    float m_checkpointLeftOffset = 0, m_checkpointRightOffset = 1;
    Ref<BoxCollider> m_collider;  // the node's own when none is set
};

// A marker where a car stands at the start.
class RaceStartPosition : public Component {
    REGISTERED(RaceStartPosition)
public:
    Vector3 Position() const { return GetNode()->Position(); }
    Quaternion Rotation() const { return GetNode()->Rotation(); }
    // For a computer driver that waits here: it sets off when the player is this far along the track (metres), or
    // enters the collider, and follows this spline first.
    float ActivateOnPlayerDistanceOnSpline() const { return m_activate_on_player_distance_on_spline; }
    const Ref<Collider>& ActivateOnCollider() const { return m_activate_on_collider; }
    const Ref<SplinePath>& InitialSpline() const { return m_initial_spline; }

private:
    float m_activate_on_player_distance_on_spline = 0;
    Ref<Collider> m_activate_on_collider;
    Ref<SplinePath> m_initial_spline;
};

// The starting grid, from the front.
class RaceStartData : public Component {
    REGISTERED(RaceStartData)
public:
    const std::vector<Ref<RaceStartPosition>>& RaceStartPositions() const { return m_positions; }

private:
    std::vector<Ref<RaceStartPosition>> m_positions;
};

}  // namespace torvex::game
