// Things on the road that cars run into; they lie on the layer "Prop". So far they only tell what a hit sounds like.
#pragma once

#include "engine/object/component.h"

namespace torvex::game {

ENUM(PropMaterial, int32_t, Metal, Wood, Pumpkin)

// One of several parts, which lie on and below its node.
class PropController : public Component {
    REGISTERED(PropController)
public:
    PropMaterial m_propMaterial = PropMaterial::Metal;
};

// One of a single piece.
class PhysicalProp : public Component {
    REGISTERED(PhysicalProp)
public:
    game::PropMaterial PropMaterial = game::PropMaterial::Metal;
};

}  // namespace torvex::game
