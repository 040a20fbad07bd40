// Rotates its node continuously.
#pragma once

#include "engine/object/component.h"

namespace torvex {

class RotateObject : public Component {
    REGISTERED(RotateObject)
public:
    void OnUpdate() override;

    Vector3 m_axis{0, 1, 0};  // of the world
    float m_speed = 15;       // degrees in a second
};

}  // namespace torvex
