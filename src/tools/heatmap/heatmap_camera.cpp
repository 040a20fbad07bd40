/*
 * Turns finger drags into a smoothed velocity and moves the camera with it, frame by frame. Setup
 * has to supply the bounds and zoom limits first. The point looked at is tracked beside the node's
 * position, and it is the one held within the bounds.
 */
#include "tools/heatmap/heatmap_camera.h"

#include "engine/app/display.h"
#include "engine/input/global_touch_input.h"
#include "engine/input/keys.h"

namespace torvex::game {

DESCRIBE(HeatmapCamera, Component) { FIELDS(ZoomSpeed, DragPanningForce, DragPanningDamping); }

void HeatmapCamera::OnCreate() {
    Camera = Find<torvex::Camera>();
    GlobalTouchInput::EnsureExists();
}

void HeatmapCamera::Setup(const HeatmapView::Bounds& bounds, float orthographicSize) {
    PanningBounds = bounds;
    LookAtPoint = bounds.Centre();
    ZoomMinOrthographicSize = 0.1f * orthographicSize;
    ZoomMaxOrthographicSize = orthographicSize;
    PanningVel = Vector3(0);
}

void HeatmapCamera::OnUpdate() {
    if (!Camera) return;
    PPIScale = 300 / Display::Dpi();
    Pan();
    if (Keys::IsDown("Z")) Zoom();
}

void HeatmapCamera::Pan() {
    const Vector2 drag = GetTouchDrag();
    const float kept = GetTimeAdjustedFilterDamping();
    // Old velocity and new drag are blended with shares that add up to 1. Without a drag the
    // velocity just decays, which is the glide.
    PanningVel *= kept;
    PanningVel += Vector3(-drag.x, 0, drag.y) * ((1 - kept) * DragPanningForce);

    Vector3 position = GetNode()->Position();
    // Each axis is tested alone, so the view can still slide along an edge that it has reached.
    for (const int axis : {0, 2}) {
        const float step = PanningVel[axis] * Clock::Step();
        const float low = PanningBounds.low[axis], high = PanningBounds.high[axis];
        LookAtPoint[axis] += step;
        if (LookAtPoint[axis] > low && LookAtPoint[axis] < high)
            position[axis] += step;
        else
            LookAtPoint[axis] = std::clamp(LookAtPoint[axis], low, high);
    }
    GetNode()->SetPosition(position);
}

// Pixels to the right and down, the mean of all fingers. One that moves nearly along an axis counts only for that one.
Vector2 HeatmapCamera::GetTouchDrag() const {
    constexpr float kSlack = 30;  // degrees
    Vector2 sum(0), count(0);
    for (const Touch& touch : GlobalTouchInput::Touches) {
        if (touch.phase != TouchPhase::Moved) continue;
        const Touch* const before = GlobalTouchInput::FindLast(touch.fingerId);
        const Vector2 delta = before ? touch.position - before->position : Vector2(0);
        // Measured from the vertical. A move by (10, 2) gives about 79 degrees: it counts for x,
        // but being within 30 degrees of the horizontal, not for y.
        const float angle = Degrees(std::atan2(std::abs(delta.x), std::abs(delta.y)));
        if (angle > kSlack) sum.x += delta.x, ++count.x;
        if (std::abs(angle - 90) > kSlack) sum.y -= delta.y, ++count.y;
    }
    // The lower limit of 1 avoids dividing by zero when no finger counted.
    return sum / glm::max(count, Vector2(1)) * PPIScale;
}

float HeatmapCamera::GetTimeAdjustedFilterDamping() const {
    // Makes the decay nearly independent of the frame rate. With a damping of 0.95, k is about
    // 0.317, which keeps 0.95 at a step of 1/60 second and about 0.905 at 1/30. The damping must
    // stay below 1.
    const float k = DragPanningDamping / 60 / (1 - DragPanningDamping);
    return k / (k + Clock::Step());
}

void HeatmapCamera::Zoom() {
    const float size = Camera->m_height / 2;
    const float change = ZoomSpeed * kScrollWheelSensitivity * Touches::Wheel().y * Clock::Step();
    if (change != 0)
        Camera->m_height = 2 * std::clamp(size + change, ZoomMinOrthographicSize, ZoomMaxOrthographicSize);
}

}  // namespace torvex::game
