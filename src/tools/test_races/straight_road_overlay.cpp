/*
 * Turns a change of a surface switch into a routed event that carries the layer number paired with
 * that switch.
 */
#include "tools/test_races/straight_road_overlay.h"

#include "engine/uikit/control.h"
#include "ui/kit/screen_sample.h"

namespace torvex::game {

DESCRIBE(HUDStraightRoadTestOverlay, VantorScreenBase) {
    FIELDS(m_surfaceToggles);
    OPERATIONS(ChangeSurface);
}

void HUDStraightRoadTestOverlay::RefreshContent(const Value& payload) {
    VantorScreenBase::RefreshContent(payload);
    // The exchange gives back the old flag, false just the first time. Without it, each refresh
    // would add listeners again and one change would route several events.
    if (std::exchange(m_listenersSet, true)) return;
    // Pairs by position up to the shorter list: three switches would get 9, 11 and 13.
    for (size_t i = 0; i < std::min(m_surfaceToggles.size(), kSurfaces.size()); ++i)
        if (m_surfaceToggles[i])
            m_surfaceToggles[i]->m_onChanged.push_back({this, "ChangeSurface", Value(kSurfaces[i])});
}

void HUDStraightRoadTestOverlay::ChangeSurface(int32_t surface) {
    EventRouter::Route(GameUIEventCode::StraightRoadTest_SurfaceChanged, surface);
}

namespace {

const ScreenSample kSample({.name = OverlayNames::HUDStraightRoadTestOverlay,
                            .stage = ScreenSample::Stage::Race});

}  // namespace

}  // namespace torvex::game
