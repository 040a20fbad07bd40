// A car that only stands somewhere to be looked at: no driver, no physics.
#pragma once

#include "game/cars/car_visuals.h"

namespace torvex::game {

// Dresses the CarVisuals of its node and gives it the light of the place.
class DisplayCar : public Component {
    REGISTERED(DisplayCar)
public:
    std::string m_variant;
    int32_t m_lod = 0;
    bool m_headlights = false, m_brakelights = false;

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    Ref<CarVisuals> m_visuals;
    std::vector<Ref<SplineLightingNode>> m_lightingNodes;
};

}  // namespace torvex::game
