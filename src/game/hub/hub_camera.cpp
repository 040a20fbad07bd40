/*
 * Turns touches, or a mouse with keys, into an orbit, zoom and roll round a target, and holds the
 * camera clear of car bodies. In each permitted frame HubCamera blends its weight for the car's
 * height, filters the gestures into velocities, limits these and moves. Move turns first, then
 * sets the distance, then corrects the result against bodies, so its steps can't be swapped.
 * CustomisationCamera frames a close-up by the car's height and yields to the default camera when
 * dragged. PhotoCamera shifts from a remembered position to suit the screen's shape.
 */
#include "game/hub/hub_camera.h"

#include "engine/app/display.h"
#include "engine/input/keys.h"
#include "engine/object/layers.h"
#include "engine/physics/physics.h"
#include "game/hub/hub.h"

namespace torvex::game {
namespace {

// Whether it is the car that the camera looks at. It may look just below a high body.
bool Holds(const Collider& body, const Vector3& target) {
    constexpr float kBeside = 0.5f;  // metres
    // A target 0.3 metres below the body still belongs to it; a body 0.7 metres away counts as
    // another car.
    return glm::distance(Physics::ClosestPoint(body, target), target) <= kBeside;
}

}  // namespace

DESCRIBE(HubCamera, TouchVirtualCameraBase) {
    FIELDS(Target, DragRotationForce, DragRotationMaxVel, DragRotationTouchDamping,
           DragRotationNoTouchDamping, CameraMinHeight, VerticalRotationMaxAngle,
           VerticalRotationClampDamping, VerticalRotationHeightClampDamping, RollRotationForce,
           RollRotationDamping, RollRotationMaxAngle, RollRotationClampDamping);
    FIELDS(DefaultZoom, ZoomForce, ZoomDamping, ZoomMinTargetDist, ZoomMaxTargetDist, ZoomMinTargetDistHigh,
           ZoomMaxTargetDistHigh, CameraWeightBlendDuration, CameraWeightBlendCurve, ZoomMinColliderDist,
           RaycastOffset, RaycastSize);
}
DESCRIBE(CustomisationCamera, TouchVirtualCameraBase) {
    FIELDS(m_distanceLow, m_distanceHigh, m_screenYLow, m_screenYHigh);
}
DESCRIBE(PhotoCamera, Component) { FIELDS(m_camera, m_magnitudeAdjust); }

// ---------------------------------------------------------------- round the car

void HubCamera::OnCreate() {
    TouchVirtualCameraBase::OnCreate();
    CarCollisionLayerMask = Layers::Mask({"CarBody"});
    SetupCamera();
    ResetValues();
}

void HubCamera::SetupCamera() {
    Camera = Find<VirtualCamera>();
    FitLensToScreen(Camera);
}

void HubCamera::Setup() {
    SetupCamera();
    ResetValues();
    if (Target) Move();
}

void HubCamera::Setup(const Vector3& position, float roll) {
    GetNode()->SetPosition(position);
    RollRotationAng = roll;
    Setup();
}

void HubCamera::ResetValues() {
    StopMoving();
    ZoomFactor = DefaultZoom;
    // A negative start means that no blend is running, so BlendWeight goes straight to the target
    // weight.
    CameraWeightBlendStartTime = -1;
    BlendWeight();
}

void HubCamera::StopMoving() {
    RollRotationVel = ZoomVel = 0;
    RotationVel = Vector2(0);
}

void HubCamera::SetVehicleHeight(float vehicleHeight) {
    // Starts from the weight reached so far, so changing cars in the middle of a blend causes no
    // jump.
    CameraWeightPrev = CameraWeight;
    CameraWeightTarget = Fraction(vehicleHeight, LowestVehicle, HighestVehicle);
    CameraWeightBlendStartTime = Clock::Time();
}

Vector3 HubCamera::GetZoomPosition(float zoomFactor) const {
    // Factor 0 is the nearest distance and 1 the farthest: between 4 and 8 metres, 0.25 gives 5.
    // The direction from target to camera is kept.
    const float distance = Lerp(GetMinTargetDistance(), GetMaxTargetDistance(), Clamp01(zoomFactor));
    return Target->Position() + Normalised(GetNode()->Position() - Target->Position()) * distance;
}

void HubCamera::OnUpdate() {
    constexpr float kPinchDpi = 160;
    TouchVirtualCameraBase::OnUpdate();
    // At 320 dpi this is 0.5, so a pinch of the same length on the glass, which spans twice the
    // pixels, zooms equally far.
    m_dpiScale = kPinchDpi / Display::Dpi();
    // Without permission the weight blend and the stops against bodies rest too, not just the
    // gestures.
    if (!Camera || !Target || !ControlsPermittedOnScreen) return;
    BlendWeight();
    ReadGestures();
    LimitVelocities();
    Move();
}

void HubCamera::BlendWeight() {
    const auto seconds = static_cast<float>(Clock::Time() - CameraWeightBlendStartTime);
    // A blend that is over takes a share of exactly 1, whatever the curve ends on. A duration of 0
    // also ends here, before the division below.
    if (seconds >= CameraWeightBlendDuration) CameraWeightBlendStartTime = -1;
    const float share =
        CameraWeightBlendStartTime < 0 ? 1 : CameraWeightBlendCurve.At(seconds / CameraWeightBlendDuration);
    CameraWeight = Lerp(CameraWeightPrev, CameraWeightTarget, Clamp01(share));
}

// With a mouse, the keys 6 and 7 turn a drag into a zoom and a roll.
void HubCamera::ReadGestures() {
    Vector2 drag = GetTouchDrag();
    float roll = 0, zoom = 0;
    if (const std::optional<Pinch> pinch = GetPinch()) {
        // Dividing by the step makes a speed out of one frame's change, and Move multiplies by the
        // step again: a twist of 3 in 0.02 seconds is 150 a second, before the force.
        roll = pinch->twist * RollRotationForce / Clock::Step();
        zoom = pinch->spread * ZoomForce * m_dpiScale / Clock::Step();
        // Two fingers would otherwise orbit the camera while they zoom and roll it.
        drag = Vector2(0);
    } else if (Keys::IsDown("6")) {
        zoom = std::exchange(drag, Vector2(0)).x / 2;
    } else if (Keys::IsDown("7")) {
        roll = std::exchange(drag, Vector2(0)).x;
    }
    Filter(RollRotationVel, roll, RollRotationDamping);
    Filter(ZoomVel, zoom, ZoomDamping);
    // The damping goes by the drag and not by the touch, so a resting finger or a pinch gets the
    // no-touch value as well.
    Filter(RotationVel, drag * DragRotationForce,
           drag == Vector2(0) ? DragRotationNoTouchDamping : DragRotationTouchDamping);
}

void HubCamera::LimitVelocities() {
    Node& node = *GetNode();
    RotationVel = glm::clamp(RotationVel, -DragRotationMaxVel, DragRotationMaxVel);

    const float tooLow = CameraMinHeight - node.Position().y;
    if (tooLow > 0) node.SetPosition(node.Position() + kUp * tooLow);
    // Brakes the way down. Half a metre above the minimum, with a damping of 0.1, y may not fall
    // below -5; at the minimum the bound is 0.
    RotationVel.y = std::max(RotationVel.y, std::min(tooLow, 0.0f) / VerticalRotationHeightClampDamping);
    // 90 is a level view and 180 straight down. The clamp keeps a rounding error just beyond 1
    // from making acos return NaN.
    const float steepness = Degrees(std::acos(std::clamp(node.Forward().y, -1.0f, 1.0f)));
    // Brakes the way up: at 140 degrees with a maximum of 150 and a damping of 0.1, y may reach
    // 100. Past the maximum the bound turns negative and leads the camera back.
    RotationVel.y =
        std::min(RotationVel.y, (VerticalRotationMaxAngle - steepness) / VerticalRotationClampDamping);

    // Each side has its own bound: at a roll of 20 with a maximum of 25 and a damping of 0.5, the
    // velocity may lie between -90 and 10.
    RollRotationVel =
        std::clamp(RollRotationVel, (-RollRotationMaxAngle - RollRotationAng) / RollRotationClampDamping,
                   (RollRotationMaxAngle - RollRotationAng) / RollRotationClampDamping);
}

void HubCamera::Move() {
    Node& node = *GetNode();
    const float step = Clock::Step();
    const Vector3 target = Target->Position();
    // The turn about kUp acts in world space and the pitch about the camera's own right.
    // LookRotation starts afresh from the position, so last frame's roll doesn't leak into the
    // orbit.
    const Quaternion look = AngleAxis(RotationVel.x * step, kUp) * LookRotation(target - node.Position()) *
                            AngleAxis(RotationVel.y * step, kRight);
    RollRotationAng += RollRotationVel * step;
    // One unit from the target is provisional; only the direction matters, because GetZoomPosition
    // sets the distance next.
    node.SetWorldPose({target - look * kForward, look * AngleAxis(RollRotationAng, kForward)});

    // A positive velocity brings the camera closer. Over a range of 4, a velocity of 2 in 0.02
    // seconds lowers the factor by 0.01.
    if (ZoomRange() > 0) ZoomFactor = Clamp01(ZoomFactor - ZoomVel * step / ZoomRange());
    node.SetPosition(GetZoomPosition(ZoomFactor));
    StopAtOwnCar();
    StopAtCarBehind();
}

// The car that it looks at is felt for from outside, along the line of sight; from below, that would miss the body.
void HubCamera::StopAtOwnCar() {
    constexpr float kOutside = 4;  // metres from the middle of any car
    constexpr float kGap = 0.9f;   // metres before its body
    const Vector3 target = Target->Position(), view = GetNode()->Forward();
    const Vector3 way = Normalised({view.x, std::min(view.y, 0.0f), view.z});
    const RayHit body = Physics::RayCast(target - way * kOutside, way, kOutside, CarCollisionLayerMask);
    if (!body || !Holds(*body.collider, target)) return;
    // The surface lies kOutside less the hit distance before the target. A hit after 2 metres
    // gives 2.9 with the gap; the division converts that to the line of sight, so a dot of 0.5
    // makes it 5.8.
    const float nearest = (kOutside - body.distance + kGap) / Dot(way, view);
    if (Length(GetNode()->Position() - target) >= nearest) return;
    GetNode()->SetPosition(target - view * nearest);
    // Zooming goes on from where the camera really stands; otherwise the next frame would start
    // from a factor inside the limit.
    ZoomFactor = Fraction(nearest, GetMinTargetDistance(), GetMaxTargetDistance());
    // Only inward speed is taken away, so the player can still back off.
    ZoomVel = std::min(ZoomVel, 0.0f);
}

// Backing into another car, it stays before that one's side. At a slant to a row of cars there is more room.
void HubCamera::StopAtCarBehind() {
    const Vector3 target = Target->Position(), view = GetNode()->Forward(), eye = GetNode()->Position();
    std::array<Ref<Collider>, 8> bodies;
    // The sphere reaches from RaycastOffset behind the eye to the rest of RaycastSize ahead: a
    // size of 2 with an offset of 0.5 covers 0.5 metres behind and 1.5 ahead.
    const size_t count = Physics::OverlapSphere(eye + view * (RaycastSize / 2 - RaycastOffset),
                                                RaycastSize / 2, CarCollisionLayerMask, bodies);
    for (const Ref<Collider>& body : std::span(bodies).first(count)) {
        if (Holds(*body, target)) continue;
        const Vector3 way = Physics::ClosestPoint(*body, target) - target;
        // The distance back along the view to a plane through the body's nearest point. For a body
        // 3 metres off, straight behind gives 9 / 3 = 3, and a slant of 60 degrees 9 / 1.5 = 6.
        // The floor of 0.01 gives a body beside or ahead ample room.
        const float room = Dot(way, way) / std::max(Dot(way, -view), 0.01f);
        if (room >= Length(eye - target)) continue;
        GetNode()->SetPosition(target + view * (ZoomMinColliderDist - room));
        ZoomVel = std::min(ZoomVel, 0.0f);
        return;
    }
}

// ---------------------------------------------------------------- close to it

void CustomisationCamera::Setup() {
    Camera = Find<VirtualCamera>();
    ControlsEnabled = true;
}

void CustomisationCamera::SetVehicleHeight(float vehicleHeight) {
    if (!Camera) return;
    const float weight = Fraction(vehicleHeight, LowestVehicle, HighestVehicle);
    Camera->m_screenY = Lerp(m_screenYLow, m_screenYHigh, weight);
    Camera->m_cameraDistance = Lerp(m_distanceLow, m_distanceHigh, weight);
}

void CustomisationCamera::OnUpdate() {
    TouchVirtualCameraBase::OnUpdate();
    // The drag itself isn't used up here; it only hands over to the default camera, which switches
    // this one's node off.
    if (Camera && ControlsPermittedOnScreen && GetTouchDrag() != Vector2(0) && Hub::Exists())
        Hub::Get()->SetDefaultCamera();
}

// ---------------------------------------------------------------- photographs

void PhotoCamera::Setup() {
    m_originalPosition = GetNode()->Position();
    m_isSetup = true;
}

void PhotoCamera::ResetToOriginalPosition() {
    // Without an earlier Setup the present position becomes the original, so the node mustn't have
    // been moved before the first call.
    if (!m_isSetup) Setup();
    GetNode()->SetPosition(m_originalPosition);
}

void PhotoCamera::AdjustForAspectRatio() {
    if (!m_isSetup) Setup();
    // With an original ratio of 1.5, a screen of 1200 by 1000 gives 1.5 / 1.2 - 1 = 0.25, and the
    // camera backs off by a quarter of m_magnitudeAdjust. A wider screen gives a negative value
    // and moves it forward.
    const float narrower = kOriginalAspectRatio * Display::Size().y / Display::Size().x - 1;
    // Counted from the original position, so repeated calls don't add up.
    GetNode()->SetPosition(m_originalPosition - GetNode()->Forward() * (m_magnitudeAdjust * narrower));
}

}  // namespace torvex::game
