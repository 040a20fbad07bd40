/*
 * Gathers the frame's touches that fall in a region and turns them into a drag or a pinch for the
 * cameras built on it. OnUpdate fills the list and the pixel scale that GetTouchDrag and GetPinch
 * depend on, so a derived camera calls it before reading either. The rest is shared arithmetic:
 * damping that suits any frame length, and lenses fitted to the screen's shape.
 */
#include "game/hub/touch_camera.h"

#include "core/motion.h"
#include "engine/app/display.h"
#include "engine/engine.h"
#include "engine/input/global_touch_input.h"
#include "engine/render/camera.h"
#include "engine/render/quality.h"
#include "engine/uikit/canvas.h"

namespace torvex::game {

DESCRIBE(TouchVirtualCameraBase, Component) {
    FIELDS(Camera, ControlsEnabled, TouchRegion, TouchRegionCamera);
}

void TouchVirtualCameraBase::OnCreate() {
    Debug::Log(Topic::Cameras, "PPI is {0}", Display::Dpi());
    GlobalTouchInput::EnsureExists();
}

void TouchVirtualCameraBase::OnUpdate() {
    constexpr float kReferenceDpi = 300;
    // At 600 pixels an inch the scale is 0.5, so a drag of 200 pixels counts as 100.
    PPIScale = kReferenceDpi / Display::Dpi();  // a window may grow
    ControlsPermittedOnScreen = Clock::Step() > 0;
    FilteredTouches.clear();
    for (const Touch& touch : GlobalTouchInput::Touches)
        if (IsInRegion(touch.position)) FilteredTouches.push_back(touch);
    if (ControlsEnabled && !FilteredTouches.empty()) Quality::NoteDrag();
}

void TouchVirtualCameraBase::SetTouchRegion(const Ref<Rectangle>& touchRegion,
                                            const Ref<torvex::Camera>& touchRegionCamera) {
    TouchRegion = touchRegion;
    TouchRegionCamera = touchRegionCamera;
}

bool TouchVirtualCameraBase::IsInRegion(const Vector2& pixel) const {
    if (!TouchRegion) return true;
    const Ref<Canvas> canvas = TouchRegionCamera ? TouchRegion->FindInParents<Canvas>() : nullptr;
    // A region drawn straight on the screen can be compared with the pixel; one in the world needs
    // the ray below.
    if (!canvas || canvas->Top()->m_mode == Canvas::Mode::Screen) return TouchRegion->Holds(pixel);

    const Node& sheet = *TouchRegion->GetNode();
    const Ray ray = TouchRegionCamera->ToRay(pixel);
    // In the sheet's own frame its plane is z = 0. The ray meets it ahead only if eye.z and way.z
    // differ in sign, which also keeps way.z from being 0 in the division. With eye.z = -5 and
    // way.z = 0.5 the hit is eye + way * 10.
    const Vector3 eye = sheet.ToLocal(ray.from), way = sheet.ToLocal(ray.from + ray.direction) - eye;
    return eye.z * way.z < 0 && TouchRegion->Area().Holds(Vector2(eye - way * (eye.z / way.z)));
}

Vector2 TouchVirtualCameraBase::GetTouchDrag() const {
    constexpr float kOffAxis = 30;  // degrees
    if (!ControlsEnabled) return Vector2(0);
    Vector2 sum(0), fingers(0);
    for (const Touch& touch : FilteredTouches) {
        if (touch.phase != TouchPhase::Moved) continue;
        const Touch* last = GlobalTouchInput::FindLast(touch.fingerId);
        const Vector2 way = last ? touch.position - last->position : Vector2(0);
        // Measured from the vertical: x counts above 30 degrees and y below 60, so a slanting
        // stroke between them counts for both. A move of (10, 2) has about 79 degrees and counts
        // for x only.
        const float angle = Degrees(std::atan2(std::abs(way.x), std::abs(way.y)));
        const Vector2 counts(angle > kOffAxis, 90 - angle > kOffAxis);
        sum += Vector2(way.x, -way.y) * counts;
        fingers += counts;
    }
    // Each axis is averaged over the fingers that counted for it: 10 and 20 pixels to the right
    // give 15, and a third finger going straight down doesn't lessen that. The floor of 1 avoids
    // dividing by 0.
    return sum / glm::max(fingers, 1.0f) * PPIScale;
}

std::optional<TouchVirtualCameraBase::Pinch> TouchVirtualCameraBase::GetPinch() const {
    if (!ControlsEnabled || FilteredTouches.size() != 2) return std::nullopt;
    const Touch* first = GlobalTouchInput::FindLast(FilteredTouches[0].fingerId);
    const Touch* second = GlobalTouchInput::FindLast(FilteredTouches[1].fingerId);
    const bool isNew =
        FilteredTouches[0].phase == TouchPhase::Began || FilteredTouches[1].phase == TouchPhase::Began;
    // A finger that has just come down has no earlier place to measure from.
    if (!first || !second || isNew) return std::nullopt;
    const Vector2 before = second->position - first->position;
    const Vector2 now = FilteredTouches[1].position - FilteredTouches[0].position;
    // Spread is positive as the fingers part. A line between them that goes from (100, 0) to (0,
    // -100) gives a twist of 90.
    return Pinch{glm::length(now) - glm::length(before),
                 Utils::ClampAngle(Degrees(std::atan2(before.y, before.x) - std::atan2(now.y, now.x)))};
}

float TouchVirtualCameraBase::GetTimeAdjustedFilterDamping(float damping, float frameTime) {
    // The time constant that yields the given factor at 1/60 second; damping must stay below 1.
    // For 0.95 it is 0.317 seconds, so a frame of 1/30 second gets 0.905, close to 0.95 applied
    // twice.
    const float memory = damping / 60 / (1 - damping);  // seconds
    return memory / (memory + frameTime);
}

float TouchVirtualCameraBase::GetHorizontalFov(float verticalFov, float aspect) {
    // The tangent of the half angle grows with the width, not the angle itself: 60 degrees at an
    // aspect of 2 become about 98, not 120.
    return Degrees(2 * std::atan(std::tan(Radians(verticalFov / 2)) * aspect));
}
float TouchVirtualCameraBase::GetVerticalFov(float horizontalFov, float aspect) {
    return GetHorizontalFov(horizontalFov, 1 / aspect);
}

float TouchVirtualCameraBase::ScreenAspect() { return Display::Size().x / Display::Size().y; }

void TouchVirtualCameraBase::FitLensToScreen(const Ref<VirtualCamera>& camera) {
    if (!camera) return;
    // The lens is remembered at the first fitting, since the field is overwritten below. Fitting
    // again would otherwise start from a fitted value and widen or narrow it further.
    const auto known = std::find_if(m_authoredLenses.begin(), m_authoredLenses.end(),
                                    [&](const auto& lens) { return lens.first == camera; });
    const float authored = known != m_authoredLenses.end()
                               ? known->second
                               : m_authoredLenses.emplace_back(camera, camera->m_fieldOfView).second;
    const float aspect = ScreenAspect(), usual = std::clamp(aspect, AspectRatioMin, AspectRatioMax);
    // On a square screen, a lens of 60 degrees is taken at 1.38, where it sees 77.1 degrees
    // across. To keep that width, the vertical field becomes 77.1 too.
    camera->m_fieldOfView =
        aspect == usual ? authored : GetVerticalFov(GetHorizontalFov(authored, usual), aspect);
}

}  // namespace torvex::game
