/*
 * Lays a flat quad on the ground under a car, for its dark spot and for the glow of its lamps. At
 * the start the quad notes its place in the body's space. Late in a frame Place casts a ray down
 * from the body, turns and moves the quad to what it hit, and eases its opacity by the height
 * above the ground. The last hit stays in the fields, so a frame without ground still has a normal
 * to turn by.
 */
#include "game/car_body/car_shadow.h"

#include "engine/object/layers.h"
#include "engine/render/mesh.h"
#include "engine/render/renderer.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/global_car_params.h"

namespace torvex::game {
namespace {

constexpr float k_fadeSpeed = 5;  // per second
constexpr float k_rayOffsetUp = 1, k_rayOffsetRight = 1, k_rayOffsetFront = 5;
constexpr float kRayLength = 20;
constexpr float kFullSpeed = 30;    // m/s
constexpr float kSoftEdge = 0.35f;  // metres that the shadow reaches beyond the body

float Above(const RayHit& hit, const Vector3& point, const Vector3& normal) {
    return std::max(0.0f, Dot(hit.point - point, normal));
}

}  // namespace

DESCRIBE(CarGroundQuad, Component) { FIELDS(RigidBody, MinOpacityDistance, MaxOpacityDistance); }
DESCRIBE(CarShadow, CarGroundQuad) {}
DESCRIBE(CarLightGroundGlow, CarGroundQuad) {}

void CarShadow::OnCreate() {
    GetNode()->SetLayer(*Layers::Find("CarBody"));
    CarGroundQuad::OnCreate();
    OnEnableAll.Add(this, &CarShadow::Enable);
}

void CarShadow::OnStart() {
    // The quad's own y runs along the car, so the body's length goes into y: a body 1.8 wide and
    // 4.2 long gives 2.5 by 4.9.
    if (const Ref<CarPhysics> car = RigidBody ? RigidBody->Find<CarPhysics>() : nullptr;
        car && car->BodyCollider->Mesh()) {
        const auto [low, high] = car->BodyCollider->Mesh()->data.Bounds();
        const Vector3 size = high - low;
        GetNode()->SetLocalScale({size.x + 2 * kSoftEdge, size.z + 2 * kSoftEdge, 1});
    }
    CarGroundQuad::OnStart();
}

void CarLightGroundGlow::EnableAll(bool areShown) {
    for (const Ref<CarLightGroundGlow>& glow : All<CarLightGroundGlow>(Inactive::Too)) glow->Enable(areShown);
}

// ---------------------------------------------------------------- what both do

void CarGroundQuad::OnCreate() {
    m_meshRenderer = Find<MeshRenderer>();
    // CarBody, the layer the shadow puts itself on, is not in this list, so the rays pass through
    // what lies there.
    RaycastLayerMask =
        Layers::Mask({"Default", "FrontendEnv", "Road", "RoadRunOff", "Beach", "BeachRunOff", "Mud",
                      "MudRunOff", "Water", "WaterRunOff", "DeepMud", "Ignore Raycast"});
}

void CarGroundQuad::OnStart() {
    // Must come before Reset, which works out the ray's start from it.
    StartPosition = GetNode()->LocalPosition();
    // Without this the first Place would measure a speed from the world's origin.
    if (RigidBody) m_previousPosition = RigidBody->Position();
    Reset();
    if (m_meshRenderer && m_meshRenderer->SlotCount() > 0) m_material = m_meshRenderer->OwnMaterial(0);
    if (m_material) m_opacityOriginal = m_opacity = m_material->GetNumber("_Opacity");
    Place();
}

void CarGroundQuad::OnLateUpdate() {
    if (Renderer::isExpected) Place();
}

void CarGroundQuad::Enable(bool isShown) {
    if (m_meshRenderer) m_meshRenderer->SetEnabled(isShown);
}

float CarGroundQuad::GetRayOrientationOffset(Orientation orientation) const {
    // Added to the ray's start and taken back in Place. The shadow's -3 casts the ray 3 m behind,
    // then moves the quad 3 m forward from the hit.
    return orientation == Orientation::Back      ? m_measures.rayBehind
           : orientation == Orientation::Forward ? m_measures.rayAhead
                                                 : 0;
}
void CarGroundQuad::SetOrientation(Orientation orientation) {
    m_orientation = orientation;
    SetRayPosition(orientation);
}
void CarGroundQuad::SetRayPosition(Orientation orientation) {
    // Moves only the ray. Place takes back the offset of m_orientation, so a caller who wants both
    // in step uses SetOrientation.
    RayPosition = StartPosition + Vector3(0, k_rayOffsetUp, GetRayOrientationOffset(orientation));
}

RayHit CarGroundQuad::FindFloor(const Vector3& from) const {
    // Down is the body's own down, so the ray leans with a rolling car.
    return Physics::RayCast(RigidBody->WorldPose().Point(from), -RigidBody->Up(), kRayLength,
                            RaycastLayerMask);
}

void CarGroundQuad::Place() {
    if (!RigidBody) return;
    const RayHit floor = FindFloor(RayPosition);
    if (floor) {
        HitPoint = floor.point;
        Normal = floor.normal;
        // The ray starts k_rayOffsetUp higher than the quad's place, which must not count as
        // height.
        DistToFloor = floor.distance - k_rayOffsetUp;
        if (IsPlayer) TiltWithTheRoad(floor);
    }

    const Vector3 position = RigidBody->Position();
    // The lower limit keeps a step of zero from dividing by zero.
    const float speed = Length(position - m_previousPosition) / std::max(Clock::Step(), 0.001f);
    m_previousPosition = position;
    const Vector3 ahead = Normalised(Cross(RigidBody->Right(), Normal));
    GetNode()->SetRotation(LookRotation(-Normal, ahead));
    if (floor) {
        const Shared<GlobalCarParams> params = Resources::Load<GlobalCarParams>("GlobalCarParams");
        // Between the two heights by speed: at 15 m/s the shadow lies halfway from 0.01 to 0.025,
        // at 0.0175, before the surface adds its own offset.
        const float height = Lerp(m_measures.height, m_measures.heightAtSpeed, Clamp01(speed / kFullSpeed)) +
                             (params ? params->GetFloorMaterial(floor.collider).BlobShadowOffset : 0);
        GetNode()->SetPosition(HitPoint + Normal * height - ahead * GetRayOrientationOffset(m_orientation));
    }

    // With the default distances it is whole at 0.15 m, half at 0.225 and gone at 0.3.
    const float flying = Fraction(DistToFloor, MaxOpacityDistance, MinOpacityDistance);
    const float wanted = floor ? m_opacityOriginal * (1 - flying) : 0;
    // At 60 frames a second each frame closes about a twelfth of the gap. The upper limit is not
    // eased, so a lamp that dims takes its glow down at once.
    m_opacity = std::min(Lerp(m_opacity, wanted, Clamp01(Clock::Step() * k_fadeSpeed)), m_opacityMax);
    static const PropertyID opacity("_Opacity");
    if (m_material) m_material->Set(opacity, m_opacity);
}

// Three more rays, left, right and ahead, keep it out of slopes and curbs beside the car.
void CarGroundQuad::TiltWithTheRoad(const RayHit& main) {
    const RayHit left = FindFloor(RayPosition - kRight * k_rayOffsetRight);
    const RayHit right = FindFloor(RayPosition + kRight * k_rayOffsetRight);
    const RayHit ahead = FindFloor(RayPosition + kForward * k_rayOffsetFront);
    if (left || right) {
        Normal =
            Normalised(main.normal + (left ? left.normal : Vector3(0)) + (right ? right.normal : Vector3(0)));
        // The second lift starts from the raised point, so only the rest is added: sides 0.05 and
        // 0.08 above the plane lift it by 0.05 and then 0.03.
        if (left) HitPoint += Normal * Above(left, HitPoint, Normal);
        if (right) HitPoint += Normal * Above(right, HitPoint, Normal);
    }
    const Vector3 back = main.point - ahead.point;
    // True where the road bends upwards ahead, as at the foot of a ramp. Over a crest the normal
    // stays as it is, or the quad would dip into the road.
    if (ahead && Dot(back, ahead.normal) > Dot(back, main.normal)) Normal = Normalised(Normal + ahead.normal);
}

}  // namespace torvex::game
