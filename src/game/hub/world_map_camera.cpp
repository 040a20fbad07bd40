/*
 * Moves its node by drags, pinches and timed flights. Setup comes first: it derives the zoom
 * limits from a height and clears what an earlier showing left. OnUpdate then either advances a
 * flight, which shuts the fingers out, or feeds Pan and then Zoom. Distances run along the view
 * down to height 0, so the node's height divided by the sine of the pitch gives the current zoom.
 */
#include "game/hub/world_map_camera.h"

#include "core/easing.h"
#include "engine/input/keys.h"

namespace torvex::game {
namespace {

// Empties the callback before calling it, so it can't run twice and may itself store a new one.
void CallOnce(WorldMapCamera::Callback& callback) {
    if (const WorldMapCamera::Callback call = std::exchange(callback, {})) call();
}

// Across the ground only.
Vector3 Within(const Vector3& point, const Vector3& centre, const Vector3& extents) {
    // The height is clamped with the rest, then dropped in favour of the point's own.
    const Vector3 held = glm::clamp(point, centre - extents, centre + extents);
    return {held.x, point.y, held.z};
}

}  // namespace

DESCRIBE_VALUE(WorldMapCamera::Bounds) { FIELDS(centre, extents); }
DESCRIBE(WorldMapCamera, TouchVirtualCameraBase) {
    FIELDS(StaticCamera, ZoomForce, ZoomDamping, ZoomDistance, ZoomClampDamping, DragPanningForce,
           DragPanningDamping, DragPanningBounds, DragPanningBoundsOverrunPercent, TimeToMoveToNextPosition);
}

void WorldMapCamera::Setup(float localDesiredCameraY) {
    Camera = Find<VirtualCamera>();
    LocalDesiredCameraY = localDesiredCameraY;
    ZoomVel = CurrentTime = 0;
    PanningVel = LookAtPoint = NextLookAtPoint = Vector3(0);
    MovingToNextPosition = LockCameraControls = false;
    MidwayCallback = MoveEndCallback = {};
    // The view must point downwards, as the sine divides here. A height of 20 with a sine of 0.5
    // gives 40 as the nearest distance, and 90 as the farthest with a ZoomDistance of 50.
    ZoomMinTargetDist = LocalDesiredCameraY / Steepness();
    ZoomMaxTargetDist = ZoomMinTargetDist + ZoomDistance;
    UpdateDragPanningBoundsOverrun();
}

void WorldMapCamera::UpdateDragPanningBoundsOverrun() {
    // Twice the extents is the full size: extents of 100 and 10 percent give 20 metres. Call this
    // again after changing the bounds or the percentage.
    DragPanningBoundsOverrunX = 2 * DragPanningBounds.extents.x * DragPanningBoundsOverrunPercent / 100;
    DragPanningBoundsOverrunZ = 2 * DragPanningBounds.extents.z * DragPanningBoundsOverrunPercent / 100;
}

float WorldMapCamera::HeightOf(const Vector3& point) const {
    const Ref<Node> parent = GetNode()->Parent();
    return parent ? parent->ToLocal(point).y : point.y;
}

void WorldMapCamera::SetCameraPosition(const Vector3& lookAtPoint) {
    if (StaticCamera) return;
    LookAtPoint = lookAtPoint;
    Frame(lookAtPoint);
}

void WorldMapCamera::Frame(const Vector3& point) {
    ZoomTargetDist = ZoomMinTargetDist + ZoomDistance / 2;
    // A point above height 0 is met sooner along the view, so its share is taken off. With a
    // distance of 65, a sine of 0.5 and a point at height 4, the camera stands 57 away, at height
    // 32.5, the same as for a point on the ground.
    GetNode()->SetPosition(point - GetNode()->Forward() * (ZoomTargetDist - HeightOf(point) / Steepness()));
}

// ---------------------------------------------------------------- flights

void WorldMapCamera::MoveTo(const Vector3& nextLookAtPoint, Callback midwayCallback,
                            Callback moveEndCallback) {
    // With no way to go the callbacks still run, in their usual order, so a caller waiting for
    // them goes on.
    if (StaticCamera || Length(nextLookAtPoint - LookAtPoint) < 1e-4f) {
        CallOnce(midwayCallback);
        CallOnce(moveEndCallback);
        return;
    }
    if (MovingToNextPosition) return;

    MovingToNextPosition = true;
    CurrentTime = 0;
    MidwayCallback = std::move(midwayCallback);
    MoveEndCallback = std::move(moveEndCallback);
    PanningVel = Vector3(0);
    // The camera lies on its own line of sight, so framing its position keeps that line and only
    // sets the zoom to half.
    LookAtPoint = GetNode()->Position();
    // The bounds are the camera's; what it looks at lies ahead of it.
    const Vector3 ahead = kForward * (ZoomMinTargetDist * GetNode()->Forward().z);
    // Half the overrun, because a flight ends half zoomed, where Pan allows just that much: 10
    // metres out of 20.
    NextLookAtPoint = Within(
        nextLookAtPoint, DragPanningBounds.centre + ahead,
        DragPanningBounds.extents + Vector3(DragPanningBoundsOverrunX, 0, DragPanningBoundsOverrunZ) / 2.0f);
}

void WorldMapCamera::Fly() {
    // Taken before the time advances, so the first frame shows the start of the flight.
    const float share = Clamp01(EasingFunctions::SineEaseInOut(CurrentTime / TimeToMoveToNextPosition));
    CurrentTime += Clock::Step();
    const bool hasArrived = CurrentTime >= TimeToMoveToNextPosition;
    Frame(hasArrived ? NextLookAtPoint : Lerp(LookAtPoint, NextLookAtPoint, share));
    // Arrival counts as well, so one long frame can't skip the midway call, and it still comes
    // before the end call.
    if (share >= 0.5f || hasArrived) CallOnce(MidwayCallback);
    if (!hasArrived) return;

    CurrentTime = 0;
    // The flight is closed before the last callback, which may then start another; MoveTo would
    // refuse it while this is set.
    MovingToNextPosition = false;
    LookAtPoint = NextLookAtPoint;
    CallOnce(MoveEndCallback);
}

// ---------------------------------------------------------------- fingers

// With a mouse, the key 6 turns a drag into a zoom.
void WorldMapCamera::OnUpdate() {
    TouchVirtualCameraBase::OnUpdate();
    if (!Camera || StaticCamera) return;
    if (MovingToNextPosition) return Fly();
    // Zoom's input is divided by the frame's time below, so a frame without time must not get that
    // far.
    if (LockCameraControls || !ControlsPermittedOnScreen) return;

    const Vector2 drag = GetTouchDrag();
    const std::optional<Pinch> pinch = GetPinch();
    const bool isZooming = pinch || Keys::IsDown("6");
    // While zooming, Pan still runs with no drag, so an earlier swing dies away instead of
    // stopping dead.
    Pan(isZooming ? Vector2(0) : drag);
    // Pixels a frame become a speed: 10 pixels in 1/60 second are 600 a second, and 48 after a
    // force of 0.08 at scale 1.
    Zoom(isZooming ? (pinch ? pinch->spread : drag.x) * ZoomForce * PPIScale / Clock::Step() : 0);
}

// The map follows the finger. The nearer the camera, the further it may look past the edge.
void WorldMapCamera::Pan(const Vector2& drag) {
    Filter(PanningVel, Vector3(-drag.x, 0, drag.y) * DragPanningForce, DragPanningDamping);
    const float nearness = 1 - Fraction(ZoomTargetDist, ZoomMinTargetDist, ZoomMaxTargetDist);
    const Vector3 extents = DragPanningBounds.extents +
                            Vector3(DragPanningBoundsOverrunX, 0, DragPanningBoundsOverrunZ) * nearness;
    const Vector3 way = PanningVel * Clock::Step();
    LookAtPoint = Within(LookAtPoint + way, DragPanningBounds.centre, extents);
    GetNode()->SetPosition(Within(GetNode()->Position() + way, DragPanningBounds.centre, extents));
}

void WorldMapCamera::Zoom(float input) {
    Filter(ZoomVel, input, ZoomDamping);
    // Worked out afresh from the real height, since flights and SetCameraPosition move the node
    // too.
    ZoomTargetDist = HeightOf(GetNode()->Position()) / Steepness();
    // Positive is towards the map. The speed shrinks near a limit: 2 metres from the nearest zoom,
    // with a ZoomClampDamping of 0.05, it is at most 40 metres a second, and at the limit 0.
    // Beyond a limit the range forces the camera back.
    ZoomVel = std::clamp(ZoomVel, (ZoomTargetDist - ZoomMaxTargetDist) / ZoomClampDamping,
                         (ZoomTargetDist - ZoomMinTargetDist) / ZoomClampDamping);
    GetNode()->SetPosition(GetNode()->Position() + GetNode()->Forward() * (ZoomVel * Clock::Step()));
}

}  // namespace torvex::game
