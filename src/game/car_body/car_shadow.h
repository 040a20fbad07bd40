// What a car lays on the ground: a dark spot below it, and the light of its lamps before and behind it.
#pragma once

#include "core/signal.h"
#include "engine/engine.h"
#include "engine/physics/physics.h"

namespace torvex {
class Material;
class MeshRenderer;
}  // namespace torvex

namespace torvex::game {

// A square that lies flat on the ground and fades while the car flies.
class CarGroundQuad : public Component {
    REGISTERED(CarGroundQuad)
public:
    // From which side of the car the ground is looked for: behind it, or ahead while the camera looks back.
    NESTED_ENUM(Orientation, int32_t, Back, Forward)

    Ref<Node> RigidBody;              // the car's body
    float MinOpacityDistance = 0.3f;  // metres above the ground where it has faded out
    float MaxOpacityDistance = 0.15f;
    bool IsPlayer = false;  // more rays, so that it tilts smoothly with the road

    void Enable(bool isShown);
    void Opacity(float most) { m_opacityMax = most; }  // a glow is as bright as its lamps are
    void SetOrientation(Orientation orientation);
    void SetRayPosition(Orientation orientation);
    float GetRayOrientationOffset(Orientation orientation) const;
    void Reset() { SetOrientation(Orientation::Back); }

    void OnCreate() override;
    void OnStart() override;
    void OnLateUpdate() override;

protected:
    // Metres.
    struct Measures {
        float rayBehind, rayAhead;
        float height, heightAtSpeed;  // above the ground, against flicker
    };
    explicit CarGroundQuad(const Measures& measures) : m_measures(measures) {}

    float m_opacityMax = std::numeric_limits<float>::infinity();

private:
    RayHit FindFloor(const Vector3& from) const;  // from a point in the body's space
    void TiltWithTheRoad(const RayHit& main);
    void Place();

    const Measures m_measures;
    Ref<MeshRenderer> m_meshRenderer;
    Shared<Material> m_material;
    uint32_t RaycastLayerMask = 0;
    Vector3 StartPosition{0}, RayPosition{0};  // in the body's space
    Vector3 Normal = kUp, HitPoint{0};
    float DistToFloor = 1;  // metres
    float m_opacityOriginal = 1, m_opacity = 1;
    Vector3 m_previousPosition{0};
    Orientation m_orientation = Orientation::Back;
};

// It stays where the sun's own shadow is too dear or too sharp.
class CarShadow : public CarGroundQuad {
    REGISTERED(CarShadow)
public:
    static constexpr float k_rayOffsetForward = -3,
                           k_rayOffsetBackward = 2.5f;  // by the way the camera looks

    CarShadow() : CarGroundQuad({k_rayOffsetForward, k_rayOffsetBackward, 0.01f, 0.025f}) {}
    static void EnableAll(bool areShown) { OnEnableAll(areShown); }

    void OnCreate() override;
    void OnStart() override;

private:
    static inline Signal<bool> OnEnableAll;
};

class CarLightGroundGlow : public CarGroundQuad {
    REGISTERED(CarLightGroundGlow)
public:
    static constexpr float k_heightOffsetMin = 0.02f, k_heightOffsetMax = 0.05f;  // above the shadow

    CarLightGroundGlow() : CarGroundQuad({-1.5f, 1.5f, k_heightOffsetMin, k_heightOffsetMax}) {
        m_opacityMax = 1;
    }
    static void EnableAll(bool areShown);
};

}  // namespace torvex::game
