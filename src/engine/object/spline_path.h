// A spline in a scene: a track's course, a road on the map.
#pragma once

#include "core/spline.h"
#include "engine/object/component.h"

namespace torvex {

class SplinePath : public Component {
    REGISTERED(SplinePath)
public:
    // Where the node stood when it was first asked. A path stays where it is.
    const Spline& InWorld() const;
    void Set(Spline spline);  // in the node's space

private:
    Spline m_spline;
    mutable std::optional<Spline> m_inWorld;
};

}  // namespace torvex
