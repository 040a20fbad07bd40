// The levels of detail, and which of a car's parts are there.
#include "game/car_body/car_meshes.h"

#include "engine/object/node_operations.h"
#include "engine/render/camera.h"
#include "engine/render/quality.h"
#include "engine/render/renderer.h"
#include "game/scenery/light_glow.h"

namespace torvex::game {

DESCRIBE_VALUE(CarMeshes::LodMeshVariants::MeshInfo) { FIELDS(MeshFilter, MeshName); }
DESCRIBE_VALUE(CarMeshes::LodMeshVariants) {
    FIELDS(Parent, MeshInfos, Bases, Badges, Doors, WingMirrors, Skirts, Boots, Bonnets, Roofs, Spoilers,
           FrontBumpers, RearBumpers, FrontWings, RearWings);
}
DESCRIBE_VALUE(CarMeshes::WheelLodInfo::MeshInfo) { FIELDS(Mesh, Materials); }
DESCRIBE_VALUE(CarMeshes::WheelLodInfo) { FIELDS(OriginalLodIndex, MeshFilter, LodMeshInfos); }

const CarMeshes::LodMeshVariants& CarMeshes::MeshVariantsOf(int lod) const {
    return lod == 0 ? Lod0MeshVariants : lod == 1 ? Lod1MeshVariants : Lod2MeshVariants;
}

// A level outside the range counts as the nearest end, so 7 starts at 2. If levels 2 and 1 have no
// parent the answer is 0, which is returned even when it has no parent either.
int CarMeshes::FixMeshLod(int lod) const {
    lod = std::clamp(lod, 0, LodCount - 1);
    while (lod > 0 && !MeshVariantsOf(lod).Parent) --lod;
    return lod;
}

void CarMeshes::ResetWheelLods() {
    // The list is emptied before the loop, so a second call finds nothing to put back.
    for (const WheelLodInfo& part : std::exchange(WheelLodInfos, {})) {
        if (!part.MeshFilter) continue;
        const auto& [mesh, materials] = part.LodMeshInfos.at(static_cast<size_t>(part.OriginalLodIndex));
        part.MeshFilter->SwapMesh(mesh.Get());
        // The smaller count rules: a short list leaves the later slots as they are, and surplus
        // materials are ignored.
        for (int slot = 0; slot < std::min<int64_t>(std::ssize(materials), part.MeshFilter->SlotCount());
             ++slot)
            part.MeshFilter->SetMaterial(slot, materials[static_cast<size_t>(slot)].Get());
    }
}

void CarMeshes::LodMeshVariants::SetLayer(int layer) const {
    if (Parent) SetAllLayers(*Parent, layer);
}

CarMeshes::Renderers CarMeshes::AllRenderers(Inactive inactive) const {
    return VisualBodyTransform->Parent()->FindAllInChildren<MeshRenderer>(inactive);
}

void CarMeshes::SetVisible(bool isVisible) {
    for (const Ref<Node>& wheel : WheelMeshes)
        if (wheel) wheel->SetActive(isVisible);
    VisualBodyTransform->SetActive(isVisible);
}

// Lamps still glow there.
void CarMeshes::ChooseLookByDistance() {
    constexpr float kFrom = 50, kReturn = 0.9f;  // metres, and the share at which the whole car comes back
    const Ref<Camera> camera = Renderer::isExpected && DistantLook ? Camera::Main() : nullptr;
    if (!camera) return;
    const bool wasDistant = DistantLook->IsActiveSelf();
    const float away = glm::distance(camera->GetNode()->Position(), VisualBodyTransform->Position());
    // The way back is shorter than the way out, so a car near the limit doesn't flicker between
    // looks. With a detail of 1 it changes beyond 50 m and returns at 45 m or nearer.
    const bool isDistant = away > kFrom * Quality::Current().detail * (wasDistant ? kReturn : 1);
    if (isDistant == wasDistant) return;

    DistantLook->SetActive(isDistant);
    Nodes replaced = WheelMeshes;
    replaced.push_back(VisualBodyTransform);
    for (const Ref<Node>& part : replaced) {
        if (!part) continue;
        // Parts that are switched off now are marked too, or they would show up at a distance once
        // something switches them on. The mark leaves each node's active state alone, so the
        // choice of panels survives.
        for (const Ref<MeshRenderer>& renderer : part->FindAllInChildren<MeshRenderer>(Inactive::Too))
            renderer->m_isOccluded =
                isDistant && renderer->GetNode() != DistantLook && !renderer->GetNode()->Find<LightGlow>();
    }
}

Vector3 CarMeshes::GetVisualBodyCentre() const {
    // The offset is added in the body's space, so it leans with the car.
    return VisualBodyTransform->ToWorld(LocalBodyBounds.centre + kUp * m_visualBodyBoundsOffset);
}

}  // namespace torvex::game
