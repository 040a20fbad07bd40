// An arm, a damper or a shaft between the body and a wheel. It follows the wheel for the eye; the physics don't know it.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

// Works from the pose in which it finds itself and its target at the start.
class CarSuspensionController : public Component {
    REGISTERED(CarSuspensionController)
public:
    // Points at the target, swings towards it about one axis, or rides along with it.
    NESTED_ENUM(SuspensionType, int32_t, LookAt, HingeAlign, Track)

    Ref<Node> m_target;
    SuspensionType m_type = SuspensionType::LookAt;
    bool m_scaleX = false, m_scaleY = false, m_scaleZ = false;  // stretched with the distance to the target
    Vector3 m_hingeAxis = kForward;                             // in the parent's space
    bool m_prioritise = false;  // it moves early in the frame, and its prioritised children right after it

    void UpdateSuspension(bool captureDefaults);
    void SetAllDefaults();
    void ClearDefaults();

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    bool HasValidTarget();
    Vector3 HingeAxis() const;  // in the world

    bool m_defaultsSet = false;
    Ref<Node> m_prevTarget;
    float m_defaultScaleDistance = -1;
    Vector3 m_defaultTargetPosParent{0}, m_defaultTrackingOffsetPosition{0};
    Quaternion m_defaultLocalRotation{1, 0, 0, 0}, m_defaultTrackingOffsetRotation{1, 0, 0, 0};
    std::vector<Ref<CarSuspensionController>> m_prioritisedChildren;
};

}  // namespace torvex::game
