// A road whose surface can be chosen while a car drives on it: ./play --scene StraightRoadTest
#pragma once

#include "core/events/event_router.h"
#include "engine/object/event_subscriber.h"
#include "engine/render/mesh.h"

namespace torvex::game {

class StraightRoadTest : public EventSubscriber {
    REGISTERED(StraightRoadTest)
protected:
    void Subscribe() override;

private:
    Routine OpenSurfaceOverlay();
    void OnSurfaceChanged(const Value& payload);  // the number of the floor's layer

    Asset<Material> m_roadSurfaceMaterial, m_mudSurfaceMaterial, m_beachSurfaceMaterial,
        m_waterSurfaceMaterial;
    Ref<MeshRenderer> m_surfaceMeshRenderer;
};

// A flat strip along the node's z axis, with a road painted on its middle. All in metres.
class RoadStrip : public Component {
    REGISTERED(RoadStrip)
public:
    void OnCreate() override;  // becomes the mesh of the renderer beside it

private:
    float m_width = 40, m_roadWidth = 14;
    float m_start = 0, m_length = 1000;
};

}  // namespace torvex::game
