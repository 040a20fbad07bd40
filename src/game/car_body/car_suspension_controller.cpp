/*
 * Moves suspension parts so that they seem to stay joined to a wheel. The pose of the part and its
 * target is captured once, and each later update works out the new pose from that capture, so
 * errors don't add up over time. Prioritised parts capture at creation and move in the early
 * update, the others capture at the start and move in the late one. A change of target throws the
 * capture away, and the part then rests until defaults are captured again.
 */
#include "game/car_body/car_suspension_controller.h"

namespace torvex::game {
namespace {

// What is left of v in the plane at right angles to the axis, which must have length one.
Vector3 Across(const Vector3& v, const Vector3& axis) { return v - axis * Dot(v, axis); }

}  // namespace

DESCRIBE(CarSuspensionController, Component) {
    FIELDS(m_target, m_type, m_scaleX, m_scaleY, m_scaleZ, m_hingeAxis, m_prioritise);
    ORDER(10);  // after the car has placed its wheels
}

void CarSuspensionController::OnCreate() {
    if (m_prioritise) UpdateSuspension(true);
}
void CarSuspensionController::OnStart() {
    if (!m_prioritise) UpdateSuspension(true);
}
void CarSuspensionController::OnUpdate() {
    if (m_prioritise) UpdateSuspension(false);
}
void CarSuspensionController::OnLateUpdate() {
    if (!m_prioritise) UpdateSuspension(false);
}

void CarSuspensionController::UpdateSuspension(bool captureDefaults) {
    if (!HasValidTarget()) return;
    // Comes after the check, since the check clears the defaults whenever the target differs from
    // the captured one.
    if (captureDefaults) SetAllDefaults();
    if (!m_defaultsSet) return;

    Node& node = *GetNode();
    const Ref<Node> parent = node.Parent();
    const Quaternion rest = parent ? parent->Rotation() * m_defaultLocalRotation : m_defaultLocalRotation;
    // Points to where the target would be had it moved only with the parent.
    const Vector3 toRest =
        (parent ? parent->ToWorld(m_defaultTargetPosParent) : m_defaultTargetPosParent) - node.Position();
    Vector3 toTarget = m_target->Position() - node.Position();
    switch (m_type) {
        case SuspensionType::HingeAlign: {
            // No direction can be had from so short a vector; the turn, the scaling and the
            // children are all left out this time.
            if (Dot(toTarget, toTarget) < 1e-10f || Dot(toRest, toRest) < 1e-10f) return;
            const Vector3 axis = HingeAxis(), from = Across(toRest, axis);
            toTarget = Across(toTarget, axis);
            // The signed angle about the axis. Both arguments carry the same product of lengths,
            // so neither vector needs normalising.
            const float angle = Degrees(std::atan2(Dot(Cross(from, toTarget), axis), Dot(from, toTarget)));
            node.SetRotation(AngleAxis(angle, axis) * rest);
            break;
        }
        case SuspensionType::Track:
            // The captured offsets are in the target's space, so at the moment of capture this
            // gives back the very pose the node had.
            node.SetWorldPose({m_target->ToWorld(m_defaultTrackingOffsetPosition),
                               m_target->Rotation() * m_defaultTrackingOffsetRotation});
            break;
        case SuspensionType::LookAt: {
            const Quaternion toOwn = glm::conjugate(node.Rotation());
            node.SetRotation(rest * TurnFromTo(toOwn * toRest, toOwn * toTarget));
            break;
        }
    }

    Vector3 scale(1);
    // The axes chosen get the ratio of distances, 0.5 m now against 0.4 at rest giving 1.25; the
    // others keep their scale. With none chosen the scale becomes one.
    if ((m_scaleX || m_scaleY || m_scaleZ) && m_defaultScaleDistance > 0)
        scale = glm::mix(node.LocalScale(), Vector3(Length(toTarget) / m_defaultScaleDistance),
                         glm::bvec3(m_scaleX, m_scaleY, m_scaleZ));
    node.SetLocalScale(scale);
    // They hang on this node, so they are worked out again now that it has moved.
    for (const Ref<CarSuspensionController>& child : m_prioritisedChildren)
        if (child) child->UpdateSuspension(false);
}

// A component with a missing or misplaced target switches itself off.
bool CarSuspensionController::HasValidTarget() {
    if (!m_target)
        Debug::LogWarning(this, "No suspension target present on {0}", GetNode()->Name());
    else if (m_target->IsChildOf(*GetNode()))
        Debug::LogWarning(this, "The suspension target must not be a child of this object.");
    const bool isValid = m_target && !m_target->IsChildOf(*GetNode());
    if (!isValid || m_target != m_prevTarget) ClearDefaults();
    if (!isValid) SetEnabled(false);
    return isValid;
}

Vector3 CarSuspensionController::HingeAxis() const {
    const Ref<Node> parent = GetNode()->Parent();
    return Normalised(parent ? parent->Rotation() * m_hingeAxis : m_hingeAxis);
}

void CarSuspensionController::SetAllDefaults() {
    const Node& node = *GetNode();
    m_defaultLocalRotation = node.LocalRotation();
    m_prioritisedChildren.clear();
    // Only direct children count, and only where both ends are prioritised.
    for (const Ref<Node>& child : node.Children())
        if (const auto part = child->Find<CarSuspensionController>();
            m_prioritise && part && part->m_prioritise)
            m_prioritisedChildren.push_back(part);
    if (!m_target) return ClearDefaults();

    const Vector3 target = m_target->Position(), toTarget = target - node.Position();
    // Flattened for a hinge just as UpdateSuspension flattens toTarget, or the ratio would not be
    // one at rest.
    m_defaultScaleDistance =
        Length(m_type == SuspensionType::HingeAlign ? Across(toTarget, HingeAxis()) : toTarget);
    m_defaultTargetPosParent = node.Parent() ? node.Parent()->ToLocal(target) : target;
    m_defaultTrackingOffsetPosition = m_target->ToLocal(node.Position());
    m_defaultTrackingOffsetRotation = glm::conjugate(m_target->Rotation()) * node.Rotation();
    m_prevTarget = m_target;
    m_defaultsSet = true;
}

void CarSuspensionController::ClearDefaults() {
    // Below zero, so that no scaling divides by it.
    m_defaultScaleDistance = -1;
    m_defaultTargetPosParent = Vector3(0);
    m_defaultsSet = false;
}

}  // namespace torvex::game
