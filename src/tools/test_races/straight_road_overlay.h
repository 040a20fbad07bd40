// Chooses the ground under the car on the straight test road, over the race's display.
#pragma once

#include "engine/uikit/screens/screen_base.h"

namespace torvex {
class Toggle;
}

namespace torvex::game {

class HUDStraightRoadTestOverlay : public VantorScreenBase {
    REGISTERED(HUDStraightRoadTestOverlay)
public:
    static constexpr std::array<int32_t, 4> kSurfaces{9, 11, 13, 4};  // layers: road, mud, beach, water

    void RefreshContent(const Value& payload) override;
    void ChangeSurface(int32_t surface);  // routes StraightRoadTest_SurfaceChanged

private:
    std::vector<Ref<Toggle>> m_surfaceToggles;  // in the order of kSurfaces
    bool m_listenersSet = false;
};

}  // namespace torvex::game
