// Things that cars run into; they lie on the layer "Prop". So far they tell what a hit sounds like, and go back to their
// places for a restart.
#pragma once

#include "engine/engine.h"

namespace torvex::game {

ENUM(PropMaterial, int32_t, Metal, Wood, Pumpkin)  // what a hit sounds like

// Remembers where it and its parts stood.
class TrackProp : public Component {
    REGISTERED(TrackProp)
public:
    void OnCreate() override;

protected:
    void PutBack() const;

private:
    std::vector<std::pair<Ref<Node>, Pose>> m_startPoses;
};

// One piece, such as a cone.
class PhysicalProp : public TrackProp {
    REGISTERED(PhysicalProp)
public:
    game::PropMaterial PropMaterial = game::PropMaterial::Metal;

    void ResetPos() const { PutBack(); }
};

// Made of several, such as a fence.
class PropController : public TrackProp {
    REGISTERED(PropController)
public:
    PropMaterial m_propMaterial = PropMaterial::Metal;

    void ResetProp() const { PutBack(); }
};

}  // namespace torvex::game
