// Looks straight down on a track. A finger drags the view, which glides on; the wheel zooms while Z is held.
#pragma once

#include "engine/engine.h"
#include "engine/render/camera.h"
#include "tools/heatmap/heatmap_view.h"

namespace torvex::game {

class HeatmapCamera : public Component {
    REGISTERED(HeatmapCamera)
public:
    static constexpr float kScrollWheelSensitivity = 20;

    // What it may look at, and half the height of the view that shows all of it.
    void Setup(const HeatmapView::Bounds& bounds, float orthographicSize);

    void OnCreate() override;
    void OnUpdate() override;

private:
    Vector2 GetTouchDrag() const;
    float GetTimeAdjustedFilterDamping() const;
    void Pan();
    void Zoom();

    float ZoomSpeed = 5, DragPanningForce = 25;
    float DragPanningDamping = 0.95f;  // of the speed that is left after a sixtieth of a second
    Ref<torvex::Camera> Camera;
    Vector3 PanningVel{0};  // metres a second
    HeatmapView::Bounds PanningBounds;
    Vector3 LookAtPoint{0};
    float ZoomMinOrthographicSize = 0, ZoomMaxOrthographicSize = 0;
    float PPIScale = 1;  // drags are as long as on a display with 300 pixels an inch
};

}  // namespace torvex::game
