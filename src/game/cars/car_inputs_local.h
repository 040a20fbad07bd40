// The player drives: the car accelerates by itself, he steers with a thumb in either bottom corner of the screen. On a
// keyboard the arrows or A and D are these thumbs.
#pragma once

#include "engine/input/touches.h"
#include "game/cars/car_inputs.h"

namespace torvex::game {

class CarInputsLocal : public CarInputs {
    REGISTERED(CarInputsLocal)
public:
    struct SteeringTouch {
        int FingerId = 0;
        Vector2 Position{0};  // pixels from the lower left corner
        bool IsValid = true;
    };
    // Pixels of a screen of 1334 x 750.
    static constexpr float kReferenceResolutionWidth = 1334, kReferenceResolutionHeight = 750;
    static constexpr float kReferenceResolutionTouchAreaWidth = 445,
                           kReferenceResolutionTouchAreaHeight = 300;
    static constexpr float kReferenceResolutionTouchAreaMarginWidth = 0,
                           kReferenceResolutionTouchAreaMarginHeight = 0;

    void OnCreate() override;
    void OnFixedUpdate() override;
    void OnUpdate() override;
    void Reset() override;

    float Steering() const { return m_steering; }  // -1 full left to 1 full right
    bool IsSteering() const { return m_isSteering; }
    double SteeringStartTime() const { return m_steeringStartTime; }  // game time
    float SteeringDuration() const { return m_steeringDuration; }     // seconds, also of the last one

    static bool IsSteeringKeyPressed(bool isLeft);  // in this frame, also while time stands still

    const std::vector<SteeringTouch>& SteeringTouches() const { return m_steeringTouches; }
    int GetIndexOfSteeringTouchByTouchFingerId(int fingerId) const;  // -1 when it doesn't steer
    // The finger that confirmed the drifting tutorial goes on to steer.
    void StoreDriftingTutorialConfirmationTouch(int fingerId, const Vector2& position);

    // Of each corner, in pixels of this screen from its edges: touches count between the margin and the size.
    struct TouchArea {
        Vector2 size, margin;
    };
    static TouchArea GetTouchAreaDimensionsScaledForScreenSize();
    static bool IsValidLeftTouch(const Vector2& position);
    static bool IsValidRightTouch(const Vector2& position);

protected:
    void Drive(float steering);  // once in each fixed step

private:
    void MakeCollisionDetector();
    void FollowTouches();
    void FollowKeys();
    float TouchSteering() const;

    std::vector<SteeringTouch> m_steeringTouches;  // in the order in which the fingers came down
    float m_steering = 0, m_throttle = 1, m_brake = 0;
    bool m_isSteering = false;
    double m_steeringStartTime = 0;
    float m_steeringDuration = 0;
};

}  // namespace torvex::game
