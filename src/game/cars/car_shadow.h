// The dark spot on the ground under a car. It stays where the sun's own shadow is too dear or too sharp.
#pragma once

#include "engine/engine.h"
#include "engine/physics/physics.h"

namespace torvex {
class MeshRenderer;
}

namespace torvex::game {

// Lies flat on the ground below the car and fades while the car flies.
class CarShadow : public Component {
    REGISTERED(CarShadow)
public:
    // From which side of the car the ground is looked for: behind it, or ahead while the camera looks back.
    NESTED_ENUM(Orientation, int32_t, Back, Forward)

    Ref<Node> RigidBody;              // the car's body
    float MinOpacityDistance = 0.3f;  // metres above the ground where it has faded out
    float MaxOpacityDistance = 0.15f;
    bool IsPlayer = false;  // more rays, so that it tilts smoothly with the road

    void Enable(bool isShown);
    static void EnableAll(bool areShown);
    void SetOrientation(Orientation orientation);
    void SetRayPosition(Orientation orientation);
    static float GetRayOrientationOffset(Orientation orientation);
    void Reset() { SetOrientation(Orientation::Back); }

    void OnCreate() override;
    void OnStart() override;
    void OnLateUpdate() override;

private:
    RayHit FindFloor(const Vector3& from) const;  // from a point in the body's space
    void TiltWithTheRoad(const RayHit& main);
    void Place();

    Ref<MeshRenderer> m_meshRenderer;
    uint32_t RaycastLayerMask = 0;
    Vector3 StartPosition{0}, RayPosition{0};  // in the body's space
    Vector3 Normal = kUp, HitPoint{0};
    float DistToFloor = 1;  // metres
    float m_opacityOriginal = 1, m_opacity = 1;
    Vector3 m_previousPosition{0};
    Orientation m_orientation = Orientation::Back;
};

}  // namespace torvex::game
