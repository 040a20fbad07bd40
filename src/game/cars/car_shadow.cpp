/*
 * Keeps a flat dark square on the ground below a car. In each late update a ray goes down from a
 * point behind or in front of the body, and its hit gives the square its place, tilt and wanted
 * opacity. Three more rays smooth the tilt for a shadow marked as the player's. The opacity
 * follows gradually, so the spot fades out once the car takes off or the ray finds nothing.
 * Placing relies on OnStart, which sets where the ray starts and reads the material's own opacity.
 */
#include "game/cars/car_shadow.h"

#include "engine/object/layers.h"
#include "engine/render/mesh.h"
#include "game/cars/car_physics.h"
#include "game/cars/global_car_params.h"

namespace torvex::game {
namespace {

constexpr float k_fadeSpeed = 5;  // per second
constexpr float k_rayOffsetUp = 1, k_rayOffsetForward = -3, k_rayOffsetBackward = 2.5f;
constexpr float k_rayOffsetRight = 1, k_rayOffsetFront = 5;
constexpr float kRayLength = 20;
constexpr float kHeight = 0.01f, kHeightAtSpeed = 0.025f;  // metres above the ground, against flicker
constexpr float kFullSpeed = 30;                           // m/s
constexpr float kSoftEdge = 0.35f;                         // metres that it reaches beyond the body

// A square of 1 m that is seen from behind.
Shared<Mesh> Square() {
    // The visible side looks along -kForward, which is why Place turns kForward into the ground.
    MeshData square;
    for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
        square.vertices.push_back({Vector3(corner - 0.5f, 0), -kForward, corner});
    square.parts.push_back({"CarShadow", {0, 1, 2, 0, 2, 3}});
    return Make<Mesh>(std::move(square));
}

// Height of a hit over the plane through the point. A hit below that plane gives 0, so the shadow
// is raised by it but not lowered.
float Above(const RayHit& hit, const Vector3& point, const Vector3& normal) {
    return std::max(0.0f, Dot(hit.point - point, normal));
}

}  // namespace

DESCRIBE(CarShadow, Component) { FIELDS(RigidBody, MinOpacityDistance, MaxOpacityDistance); }

void CarShadow::OnCreate() {
    GetNode()->SetLayer(*Layers::Find("CarBody"));
    RaycastLayerMask =
        Layers::Mask({"Default", "FrontendEnv", "Road", "RoadRunOff", "Beach", "BeachRunOff", "Mud",
                      "MudRunOff", "Water", "WaterRunOff", "DeepMud", "Ignore Raycast"});
}

void CarShadow::OnStart() {
    StartPosition = GetNode()->LocalPosition();
    m_previousPosition = RigidBody->Position();
    Reset();
    m_meshRenderer = Find<MeshRenderer>();
    if (!m_meshRenderer) return;
    static const Shared<Mesh> square = Square();
    if (!m_meshRenderer->GetMesh()) m_meshRenderer->SetMesh(square);
    if (const Ref<CarPhysics> car = RigidBody->Find<CarPhysics>(); car && car->BodyCollider->Mesh()) {
        const auto [low, high] = car->BodyCollider->Mesh()->data.Bounds();
        const Vector3 size = high - low;
        // The square is turned to lie flat, so the body's length along z becomes its y. A body of
        // 2 by 4.5 m gets 2.7 by 5.2 m.
        GetNode()->SetLocalScale({size.x + 2 * kSoftEdge, size.z + 2 * kSoftEdge, 1});
    }
    // Read before Place runs, which overwrites the number in the material.
    if (const Shared<Material> material = m_meshRenderer->OwnMaterial(0))
        m_opacityOriginal = m_opacity = material->GetNumber("_Opacity");
    Place();
}

void CarShadow::OnLateUpdate() { Place(); }

void CarShadow::Enable(bool isShown) {
    if (m_meshRenderer) m_meshRenderer->SetEnabled(isShown);
}
void CarShadow::EnableAll(bool areShown) {
    for (const Ref<CarShadow>& shadow : All<CarShadow>(Inactive::Too)) shadow->Enable(areShown);
}

float CarShadow::GetRayOrientationOffset(Orientation orientation) {
    return orientation == Orientation::Back ? k_rayOffsetForward : k_rayOffsetBackward;
}
void CarShadow::SetOrientation(Orientation orientation) {
    // Place shifts the square by this same orientation, so it must agree with the ray's start.
    m_orientation = orientation;
    SetRayPosition(orientation);
}
void CarShadow::SetRayPosition(Orientation orientation) {
    RayPosition = StartPosition + Vector3(0, k_rayOffsetUp, GetRayOrientationOffset(orientation));
}

RayHit CarShadow::FindFloor(const Vector3& from) const {
    return Physics::RayCast(RigidBody->WorldPose().Point(from), -RigidBody->Up(), kRayLength,
                            RaycastLayerMask);
}

void CarShadow::Place() {
    if (!RigidBody) return;
    const RayHit floor = FindFloor(RayPosition);
    if (floor) {
        HitPoint = floor.point;
        Normal = floor.normal;
        DistToFloor = floor.distance - k_rayOffsetUp;
        if (IsPlayer) TiltWithTheRoad(floor);
    }

    const Vector3 position = RigidBody->Position();
    // The lower bound keeps a clock that stands still from dividing by zero.
    const float speed = Length(position - m_previousPosition) / std::max(Clock::Step(), 0.001f);
    m_previousPosition = position;
    const Vector3 ahead = Normalised(Cross(RigidBody->Right(), Normal));
    GetNode()->SetRotation(LookRotation(-Normal, ahead));
    if (floor) {
        const Shared<GlobalCarParams> params = Resources::Load<GlobalCarParams>("GlobalCarParams");
        const float height = Lerp(kHeight, kHeightAtSpeed, Clamp01(speed / kFullSpeed)) +
                             (params ? params->GetFloorMaterial(floor.collider).BlobShadowOffset : 0);
        // Undoes the offset of the ray. Looking back, the ray starts 3 m behind, so the square
        // moves 3 m ahead along the ground from the hit.
        GetNode()->SetPosition(HitPoint + Normal * height - ahead * GetRayOrientationOffset(m_orientation));
    }

    const float flying = Fraction(DistToFloor, MaxOpacityDistance, MinOpacityDistance);
    const float wanted = floor ? m_opacityOriginal * (1 - flying) : 0;
    // Closes part of the gap in each frame: a tenth of it at a step of 0.02 s. The clamp stops a
    // step above 0.2 s from overshooting.
    m_opacity = Lerp(m_opacity, wanted, Clamp01(Clock::Step() * k_fadeSpeed));
    if (m_meshRenderer)
        if (const Shared<Material> material = m_meshRenderer->OwnMaterial(0))
            material->Set("_Opacity", m_opacity);
}

// Three more rays, left, right and ahead, keep it out of slopes and curbs beside the car.
void CarShadow::TiltWithTheRoad(const RayHit& main) {
    const RayHit left = FindFloor(RayPosition - kRight * k_rayOffsetRight);
    const RayHit right = FindFloor(RayPosition + kRight * k_rayOffsetRight);
    const RayHit ahead = FindFloor(RayPosition + kForward * k_rayOffsetFront);
    if (left || right) {
        Normal =
            Normalised(main.normal + (left ? left.normal : Vector3(0)) + (right ? right.normal : Vector3(0)));
        // The right side is measured from the point that the left has already raised, so the
        // higher one wins: 0.1 m on the left and 0.15 m on the right raise it by 0.15 m, not 0.25
        // m.
        if (left) HitPoint += Normal * Above(left, HitPoint, Normal);
        if (right) HitPoint += Normal * Above(right, HitPoint, Normal);
    }
    const Vector3 back = main.point - ahead.point;
    // True where the road bends upwards ahead, as at the foot of a ramp. On an even slope both
    // products are equal, and past a crest the left one is smaller, so the normal stays.
    if (ahead && Dot(back, ahead.normal) > Dot(back, main.normal)) Normal = Normalised(Normal + ahead.normal);
}

}  // namespace torvex::game
