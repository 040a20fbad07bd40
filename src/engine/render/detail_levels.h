// Levels of detail: fine meshes near the camera, coarse ones far away.
#pragma once

#include "engine/object/component.h"

namespace torvex {

// Shows one of several looks of a thing, by the distance from the main camera to its node. Behind the last one
// nothing is shown. Low quality makes all distances shorter. While it is disabled, the look stays as it is.
class DetailLevels : public Component {
    REGISTERED(DetailLevels)
public:
    struct Level {
        REGISTERED_VALUE(Level)
        std::vector<Ref<Node>> m_nodes;
        float m_maxDistance = 0;  // metres
    };

    void OnStart() override;
    void OnLateUpdate() override;

private:
    size_t Choose(float away) const;
    void Show(size_t level);

    std::vector<Level> m_levels;  // from the finest
    float m_radius = 0;           // of the thing: distances count from its rim
    std::optional<size_t> m_shown;
};

}  // namespace torvex
