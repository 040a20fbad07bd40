// A body that moves by forces, with all colliders on its node and below.
#pragma once

#include "engine/object/component.h"

namespace torvex {

class Rigidbody : public Component {
    REGISTERED(Rigidbody)
private:
    float m_mass = 1;           // kilograms
    float m_drag = 0;           // per second: each step scales the velocity by 1 - drag * step
    float m_angularDrag = 0;    // the same for the spin
    Vector3 m_centreOfMass{0};  // in the node's space
    Vector3 m_inertiaSize{0};   // a box of this size and the body's mass turns alike; 0: the colliders' size
    bool m_useGravity = true;
    bool m_isKinematic = false;  // moved by the game alone
};

}  // namespace torvex
