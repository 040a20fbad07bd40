#include "tools/test_races/straight_road_test.h"

#include "engine/render/material.h"
#include "game/physics/collision_layers.h"
#include "ui/race/hud.h"

namespace torvex::game {

DESCRIBE(StraightRoadTest, EventSubscriber) {
    FIELDS(m_roadSurfaceMaterial, m_mudSurfaceMaterial, m_beachSurfaceMaterial, m_waterSurfaceMaterial,
           m_surfaceMeshRenderer);
}

void StraightRoadTest::Subscribe() {
    EventSubscriber::Subscribe();
    SubscribeTo(VantorUIEventCode::ScreenOpened, [this](const Value& payload) {
        const auto screen = payload.If<Ref<VantorScreenBase>>();
        if (screen && screen->As<HUD>()) Start(OpenSurfaceOverlay());
    });
    SubscribeTo(GameUIEventCode::StraightRoadTest_SurfaceChanged, &StraightRoadTest::OnSurfaceChanged);
}

Routine StraightRoadTest::OpenSurfaceOverlay() {
    co_await Seconds(1);
    EventRouter::Route(VantorUIEventCode::OpenOverlay, OverlayNames::HUDStraightRoadTestOverlay);
}

void StraightRoadTest::OnSurfaceChanged(const Value& payload) {
    const auto surface = payload.If<int32_t>();
    if (!surface || !m_surfaceMeshRenderer) return;
    using Layers = CollisionLayers;
    const Asset<Material>* material = *surface == Layers::kWater   ? &m_waterSurfaceMaterial
                                      : *surface == Layers::kRoad  ? &m_roadSurfaceMaterial
                                      : *surface == Layers::kMud   ? &m_mudSurfaceMaterial
                                      : *surface == Layers::kBeach ? &m_beachSurfaceMaterial
                                                                   : nullptr;
    if (material) m_surfaceMeshRenderer->SetMaterial(0, material->Get());
    m_surfaceMeshRenderer->GetNode()->SetLayer(*surface);
}

}  // namespace torvex::game
