// Looks down at the map at a fixed pitch. One finger pans, two zoom, and the map's screen flies it to a race.
#pragma once

#include "game/hub/touch_camera.h"

namespace torvex::game {

// Heights count in the frame of its node's parent, and are above 0.
class WorldMapCamera : public TouchVirtualCameraBase {
    REGISTERED(WorldMapCamera)
public:
    using Callback = std::function<void()>;
    struct Bounds {
        REGISTERED_VALUE(Bounds)
        Vector3 centre{0}, extents{0};
    };

    bool StaticCamera = false;  // nothing moves it
    float ZoomForce = 0.08f, ZoomDamping = 0.65f;
    float ZoomDistance = 50;         // metres along the view, from nearest to farthest
    float ZoomClampDamping = 0.05f;  // seconds in which a limit is reached
    float DragPanningForce = 5.5f, DragPanningDamping = 0.95f;
    Bounds DragPanningBounds;
    float DragPanningBoundsOverrunPercent = 0;  // of their size: how far beyond them it may go when zoomed in
    float TimeToMoveToNextPosition = 1.5f;      // seconds
    bool LockCameraControls = false;

    void Setup(float localDesiredCameraY);  // its height at the nearest zoom
    void UpdateDragPanningBoundsOverrun();
    void SetCameraPosition(const Vector3& lookAtPoint);  // at once, half zoomed
    // During a flight another one is refused, and calls nothing.
    void MoveTo(const Vector3& nextLookAtPoint, Callback midwayCallback = {}, Callback moveEndCallback = {});
    bool IsMovingToNextPosition() const { return MovingToNextPosition; }

    void OnUpdate() override;

private:
    float Steepness() const { return -GetNode()->Forward().y; }  // the sine of its pitch
    float HeightOf(const Vector3& point) const;
    void Frame(const Vector3& point);
    void Fly();
    void Pan(const Vector2& drag);
    void Zoom(float input);

    float LocalDesiredCameraY = 0;
    float DragPanningBoundsOverrunX = 0, DragPanningBoundsOverrunZ = 0;  // metres
    float ZoomVel = 0;
    float ZoomTargetDist = 0, ZoomMinTargetDist = 0, ZoomMaxTargetDist = 0;  // along the view
    Vector3 PanningVel{0};
    Vector3 LookAtPoint{0}, NextLookAtPoint{0};
    bool MovingToNextPosition = false;
    float CurrentTime = 0;  // seconds of the flight
    Callback MidwayCallback, MoveEndCallback;
};

}  // namespace torvex::game
