/*
 * Turns the node on each update; the new turn multiplies from the left, so m_axis is the world's.
 */
#include "engine/object/rotate_object.h"

#include "engine/app/clock.h"

namespace torvex {

DESCRIBE(RotateObject, Component) { FIELDS(m_axis, m_speed); }

void RotateObject::OnUpdate() {
    const Ref<Node>& node = GetNode();
    node->SetRotation(FromEuler(m_axis * Clock::Step() * m_speed) * node->Rotation());
}

}  // namespace torvex
