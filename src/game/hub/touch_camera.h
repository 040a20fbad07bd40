// Base of the views of the menus, which follow the finger.
#pragma once

#include "engine/app/clock.h"
#include "engine/camera/virtual_camera.h"
#include "engine/input/touches.h"

namespace torvex {
class Camera;
class Rectangle;
}  // namespace torvex

namespace torvex::game {

class TouchVirtualCameraBase : public Component {
    REGISTERED(TouchVirtualCameraBase)
public:
    // Lenses are made for screens between these shapes, width by height.
    static constexpr float AspectRatioMin = 1.38f, AspectRatioMax = 2.334f;
    static constexpr float LowestVehicle = 0.48f, HighestVehicle = 1.3f;  // metres

    Ref<VirtualCamera> Camera;
    bool ControlsEnabled = true;
    float PPIScale = 1;  // makes a drag as long as it would be with 300 pixels an inch

    // Only touches inside it count: what a screen's panels leave free. None for the whole screen.
    // A region that stands in the world needs the camera that sees it.
    void SetTouchRegion(const Ref<Rectangle>& touchRegion,
                        const Ref<torvex::Camera>& touchRegionCamera = nullptr);

    // Of this frame, to the right and downwards. A stroke near an axis counts for that axis only.
    Vector2 GetTouchDrag() const;
    // A filter's factor for 60 frames a second, turned into the one for a frame of that many seconds.
    static float GetTimeAdjustedFilterDamping(float damping, float frameTime);
    // Degrees.
    static float GetHorizontalFov(float verticalFov, float aspect);
    static float GetVerticalFov(float horizontalFov, float aspect);

    void OnCreate() override;
    void OnUpdate() override;

protected:
    // What two fingers did since the last frame.
    struct Pinch {
        float spread = 0;  // pixels
        float twist = 0;   // degrees, clockwise
    };
    std::optional<Pinch> GetPinch() const;  // none unless exactly two are down and were so before

    static float ScreenAspect();
    // A screen of an unusual shape sees as much to the sides as the nearest usual one.
    void FitLensToScreen(const Ref<VirtualCamera>& camera);
    // Moves a value a frame's way towards what the fingers ask for.
    template <class T>
    static void Filter(T& value, const T& input, float damping) {
        value = input + (value - input) * GetTimeAdjustedFilterDamping(damping, Clock::Step());
    }

    Ref<Rectangle> TouchRegion;
    Ref<torvex::Camera> TouchRegionCamera;
    std::vector<Touch> FilteredTouches;
    bool ControlsPermittedOnScreen = false;  // never in a frame without time

private:
    bool IsInRegion(const Vector2& pixel) const;

    std::vector<std::pair<Ref<VirtualCamera>, float>> m_authoredLenses;  // fields of view before any fitting
};

}  // namespace torvex::game
