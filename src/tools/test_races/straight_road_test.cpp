/*
 * Changes the material and the layer of a straight road while a car drives on it, and builds the
 * flat mesh of such a road. Once the race display opens, the overlay with the surface switches
 * follows a second later. The event it routes comes back to OnSurfaceChanged with the number of a
 * layer.
 */
#include "tools/test_races/straight_road_test.h"

#include "engine/render/material.h"
#include "game/tracks/collision_layers.h"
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
    // A payload that isn't a number is ignored, and so is any change while there is no renderer.
    if (!surface || !m_surfaceMeshRenderer) return;
    using Layers = CollisionLayers;
    const Asset<Material>* material = *surface == Layers::kWater   ? &m_waterSurfaceMaterial
                                      : *surface == Layers::kRoad  ? &m_roadSurfaceMaterial
                                      : *surface == Layers::kMud   ? &m_mudSurfaceMaterial
                                      : *surface == Layers::kBeach ? &m_beachSurfaceMaterial
                                                                   : nullptr;
    // A layer without a material here keeps the look of the last one, but the node still moves to
    // that layer.
    if (material) m_surfaceMeshRenderer->SetMaterial(0, material->Get());
    m_surfaceMeshRenderer->GetNode()->SetLayer(*surface);
}

DESCRIBE(RoadStrip, Component) { FIELDS(m_width, m_roadWidth, m_start, m_length); }

// The shader of roads reads metres from the texture's place, and from the colour where the racing line is, half the
// road's width in units of 20 m, and how worn it is.
void RoadStrip::OnCreate() {
    MeshData mesh;
    // With the default sizes the corners are (-20, 0), (20, 0), (-20, 1000) and (20, 1000) in x
    // and z, and the texture's place repeats them in metres. The second part of the colour is 14 /
    // 2 / 20 = 0.35.
    for (const float z : {m_start, m_start + m_length})
        for (const float x : {-m_width / 2, m_width / 2})
            mesh.vertices.push_back({{x, 0, z}, {0, 1, 0}, {x, z}, {0.5f, m_roadWidth / 2 / 20, 0.3f, 1}});
    // Both triangles run round in the same sense, so they face the same way; the order depends on
    // how the loops above lay out the corners.
    mesh.parts.push_back({"road", {0, 2, 1, 1, 2, 3}});
    if (const Ref<MeshRenderer> renderer = Find<MeshRenderer>())
        renderer->SetMesh(Make<Mesh>(std::move(mesh)));
}

}  // namespace torvex::game
