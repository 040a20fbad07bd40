/*
 * Dresses the CarVisuals once on creation, then on each update lights it from the lighting node
 * nearest to the car. The lighting nodes are gathered once in OnStart, so one that appears later
 * isn't considered, though the car itself may be moved.
 */
#include "game/cars/display_car.h"

#include "engine/render/mesh_lod.h"
#include "game/data/data_source.h"
#include "game/main/database_asset_manager.h"

namespace torvex::game {

DESCRIBE(DisplayCar, Component) { FIELDS(m_variant, m_lod, m_headlights, m_brakelights); }

void DisplayCar::OnCreate() {
    if (!HasDataSource())
        DatabaseAssetManager::Initialise();  // a scene may be shown without the game around it
    m_visuals = Find<CarVisuals>();
    const Shared<CarVariant> variant = CarVariant::Load(m_variant);
    // An unknown name is logged and the set-up carries on, with ApplyVariant receiving the null
    // variant.
    if (!variant) Debug::LogError({Topic::Cars, this}, "There is no car variant \"{0}\"", m_variant);
    m_visuals->SetLod(m_lod);
    m_visuals->ApplyVariant(variant);
    m_visuals->CreateDepthProxies();
    m_visuals->UpdateLights(m_brakelights, m_headlights, true);
    // Any camera may look at it, from any side.
    for (const Ref<MeshLod>& part : GetNode()->FindAllInChildren<MeshLod>(Inactive::Too))
        part->m_forceOn = true;
}

void DisplayCar::OnStart() { m_lightingNodes = All<SplineLightingNode>(); }

void DisplayCar::OnUpdate() {
    m_visuals->UpdateLighting(SplineLightingNode::Nearest(m_lightingNodes, GetNode()->Position()));
}

}  // namespace torvex::game
