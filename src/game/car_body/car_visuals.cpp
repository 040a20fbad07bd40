// A car finds its parts, takes its own copies of their materials, and gives the shared ones back at its end.
#include "game/car_body/car_visuals.h"

#include "engine/object/node_operations.h"
#include "engine/render/mesh_lod.h"
#include "game/car_body/car_resources.h"
#include "game/car_body/car_shadow.h"
#include "game/car_body/driver_controller.h"
#include "game/scenery/light_glow.h"

namespace torvex::game {
namespace {

// In any case of letters; the word is in small ones.
bool Mentions(std::string_view name, std::string_view word) {
    const auto isSame = [](char a, char b) { return std::tolower(static_cast<unsigned char>(a)) == b; };
    return std::search(name.begin(), name.end(), word.begin(), word.end(), isSame) != name.end();
}

bool IsDetail(const Material& material) {
    return material.GetShader()->Title().find("Car Detail") != std::string::npos;
}

std::vector<Shared<Material>> MaterialsOf(const MeshRenderer& renderer) {
    std::vector<Shared<Material>> materials;
    for (int slot = 0; slot < renderer.SlotCount(); ++slot)
        if (Shared<Material> material = renderer.SharedMaterial(slot))
            materials.push_back(std::move(material));
    return materials;
}

void AddOnce(std::vector<Shared<Material>>& set, const Shared<Material>& material) {
    if (std::find(set.begin(), set.end(), material) == set.end()) set.push_back(material);
}

void KillShaders(const Ref<MeshRenderer>& renderer) {
    for (int slot = 0; renderer && slot < renderer->SlotCount(); ++slot) renderer->SetMaterial(slot, nullptr);
}

}  // namespace

DESCRIBE_VALUE(CarVisuals::LodMeshVariants::MeshInfo) { FIELDS(MeshFilter, MeshName); }
DESCRIBE_VALUE(CarVisuals::LodMeshVariants) {
    FIELDS(Parent, MeshInfos, Bases, Badges, Doors, WingMirrors, Skirts, Boots, Bonnets, Roofs, Spoilers,
           FrontBumpers, RearBumpers, FrontWings, RearWings);
}
DESCRIBE_VALUE(CarVisuals::WheelLodInfo::MeshInfo) { FIELDS(Mesh, Materials); }
DESCRIBE_VALUE(CarVisuals::WheelLodInfo) { FIELDS(OriginalLodIndex, MeshFilter, LodMeshInfos); }
DESCRIBE(DriverController, Component) {}
DESCRIBE(CarVisuals, Component) {
    FIELDS(VisualBodyTransform, WheelMeshes, SuspensionMesh, ExhaustPoints, CameraLocationContainer,
           CameraLocationBonnet, CameraLocationGrill, CameraLocationLookBackClose,
           CameraLocationRearViewMirror, UseHighStartCameras);
    FIELDS(Lod0MeshVariants, Lod1MeshVariants, Lod2MeshVariants, WheelLodInfos, m_depthProxyMeshBody,
           m_depthProxyMeshWheel, m_visualBodyBoundsOffset, m_customiseSpareTyre);
    FIELDS(MaxWheelBlurSpeed, MaxWheelBlurOpacity, WheelAODepthScale, WheelAODepthOffset, WheelAOHeightScale,
           WheelAOHeightOffset, WheelDriftEmissionStartSlip, WheelDriftEmissionEndSlip,
           WheelDriftEmissionMaxDist, MaxWheelCompressionFront, MaxWheelCompressionRear, WheelBackfaceBlocker,
           WheelBackfaceBlockerPrefab);
    FIELDS(BodyPitchAccelForce, BodyPitchAccelMax, BodyPitchDecelMax, BodyPitchHeightScale,
           BodyPitchForceSmoothing, BodyPitchMaxForceSpeed, BodyPitchMaxSpeed, BodyRollForce, BodyRollMax,
           BodyRollHeightScale, BodyRollForceSmoothing);
    FIELDS(RearLightBrightness, HeadlightOffset, HeadlightWidthScale, BrakelightOffset, BrakelightWidthScale);
    ORDER(50);  // the proxies follow whoever else moves body and wheels late in the frame
}

CarVisuals::CarVisuals() = default;
CarVisuals::~CarVisuals() = default;

void CarVisuals::OnCreate() {
    WheelMeshes.resize(CarWheel::Count);
    if (!VisualBodyTransform) VisualBodyTransform = Node::Make("VisualBody", GetNode());
    InitShaderProperties();
    DuplicateMaterials();
    InitMaterialProperties();
    VisualBodyDefaultRotation = VisualBodyTransform->LocalRotation();
    VisualBodyDefaultPosition = VisualBodyTransform->LocalPosition();
    CarShadow = FindInChildren<game::CarShadow>();
    Driver = FindInChildren<DriverController>(Inactive::Too);
}

void CarVisuals::OnDestroy() {
    for (const Ref<CarLightGroundGlow>& glow : {CarHeadlightGroundGlow, CarBrakelightGroundGlow})
        if (glow) Destroy(glow->GetNode());
    for (const Ref<Node>& blocker : m_wheelBackFaceBlockers)
        if (blocker) Destroy(blocker);
    UnDuplicateMaterials();  // the copies go with this object, after that
    DestroyProxies();
    DestroyParticleSystems();
}

void CarVisuals::InitShaderProperties() {
    ReflectionCubemapPropertyIDs.clear();
    for (int slot = 1; slot <= ActiveReflectionCubemaps::MaxCubemaps; ++slot)
        ReflectionCubemapPropertyIDs.emplace_back(slot);
    ClearCachedLightingData();
}

// ---------------------------------------------------------------- which part is what

CarVisuals::Renderers CarVisuals::AllRenderers(Inactive inactive) const {
    return VisualBodyTransform->Parent()->FindAllInChildren<MeshRenderer>(inactive);
}

bool CarVisuals::IsPaint(const Material& material) {
    return material.GetShader()->Title().find("Car Paint") != std::string::npos;
}

CarVisuals::eShaderType CarVisuals::GetDetailShaderType(const Material& material) {
    for (int32_t number = 1; number < static_cast<int32_t>(eShaderType::LIGHT_GLASS_TINTED); ++number)
        if (const auto type = static_cast<eShaderType>(number); material.GetBool(NameOf(type))) return type;
    return eShaderType::DEFAULT;
}

bool CarVisuals::IsWheelMaterial(const Material& material) {
    const eShaderType type = GetDetailShaderType(material);
    return type == eShaderType::WHEEL || type == eShaderType::TYRE || type == eShaderType::BRAKE_CALIPER;
}

void CarVisuals::FindOriginalMaterials() {
    for (const Ref<MeshRenderer>& renderer : AllRenderers(Inactive::Too)) {
        for (const Shared<Material>& material : MaterialsOf(*renderer)) FindBodyMaterials(renderer, material);
        renderer->SetCastsShadows(false);  // the proxy does
    }
    if (!OriginalPaintMaterial) Error("Failed to find original paint material");
    for (size_t wheel = 0; wheel < CarWheel::Count; ++wheel)
        if (WheelMeshes[wheel]) FindWheelParts(wheel);
    if (!OriginalWheelMaterial) Error("Failed to find original wheel material");
    FoundOriginalMaterials = true;
}

void CarVisuals::FindBodyMaterials(const Ref<MeshRenderer>& renderer, const Shared<Material>& material) {
    constexpr float kBrakelightsFrom = 0.2f;  // metres; the node of the glows looks backwards
    const Node& node = *renderer->GetNode();
    if (IsPaint(*material)) {
        if (node.IsActive()) OriginalPaintMaterial = material;
    } else if (IsDetail(*material)) {
        const bool isSpare = m_customiseSpareTyre && node.Parent()->Parent() == VisualBodyTransform;
        if (isSpare || !IsWheelMaterial(*material)) AddOnce(BodyDetailMaterials, material);
    } else if (const Ref<LightGlow> glow = node.Find<LightGlow>(); glow && !glow->AlwaysOn) {
        const bool isBehind = node.LocalPosition().z > kBrakelightsFrom;
        (isBehind ? BrakelightGlows : HeadlightGlows).push_back(renderer);
        (isBehind ? OriginalBrakeLightGlowMaterial : OriginalHeadLightGlowMaterial) = material;
    }
}

void CarVisuals::FindWheelParts(size_t wheel) {
    const Ref<MeshRenderer> own = WheelMeshRenderers[wheel] = WheelMeshes[wheel]->Find<MeshRenderer>();
    if (own && (!OriginalWheelMaterial || !OriginalTyreMaterial)) {
        for (const Shared<Material>& material : MaterialsOf(*own)) {
            if (Mentions(material->Name(), "wheel"))
                OriginalWheelMaterial = material;
            else if (Mentions(material->Name(), "tyre"))
                OriginalTyreMaterial = material;
        }
    }
    for (const Ref<Node>& child : WheelMeshes[wheel]->Children()) {
        const Ref<MeshRenderer> renderer = child->Find<MeshRenderer>();
        WheelRenderers* const kind = Mentions(child->Name(), "blur")      ? &WheelSpokeBlurredMeshRenderers
                                     : Mentions(child->Name(), "spoke")   ? &WheelSpokeMeshRenderers
                                     : Mentions(child->Name(), "caliper") ? &BrakeCaliperMeshRenderers
                                                                          : nullptr;
        if (!renderer || !kind) continue;
        (*kind)[wheel] = renderer;
        AddMeshLodScript(*renderer, kind == &BrakeCaliperMeshRenderers);
    }

    // The blur switches nodes, since their renderers are the MeshLods' to switch.
    if (const Ref<MeshRenderer>& spokes = WheelSpokeMeshRenderers[wheel]) {
        if (!OriginalWheelMaterial && spokes->SlotCount() > 0)
            OriginalWheelMaterial = spokes->SharedMaterial(0);
        spokes->GetNode()->SetActive(true);
    }
    if (const Ref<MeshRenderer>& blurred = WheelSpokeBlurredMeshRenderers[wheel])
        blurred->GetNode()->SetActive(false);
    if (const Ref<MeshRenderer>& caliper = BrakeCaliperMeshRenderers[wheel];
        caliper && !OriginalBrakeCaliperMaterial)
        for (const Shared<Material>& material : MaterialsOf(*caliper))
            if (Mentions(material->Name(), "caliper")) OriginalBrakeCaliperMaterial = material;
}

// Spokes and calipers are seen only from outside the car.
void CarVisuals::AddMeshLodScript(const MeshRenderer& renderer, bool isCaliper) const {
    Node& node = *renderer.GetNode();
    const Ref<MeshLod> lod = GetOrAddComponent<MeshLod>(node);
    lod->m_enableDirectionalCull = lod->KeepEnabled = true;
    lod->m_worldSpaceDirection = false;
    lod->m_cullDistance = isCaliper ? 50 : 300;
    lod->m_direction = Dot(node.Right(), GetNode()->Position() - node.Position()) < 0 ? kRight : -kRight;
}

void CarVisuals::FindActiveMeshesAndMaterials() {
    ActiveBodyMeshes.clear();
    ActiveBodyPaintMaterials.clear();
    ActiveBodyDetailMaterials.clear();
    // A body that is hidden for a moment, or a car in a hidden room, is still what will be shown.
    const auto isShown = [&](const MeshRenderer& renderer) {
        for (Ref<Node> node = renderer.GetNode(); node != GetNode() && node != VisualBodyTransform;
             node = node->Parent())
            if (!node->IsActiveSelf()) return false;
        return true;
    };
    Vector3 low(0), high(0);
    for (const Ref<MeshRenderer>& renderer : AllRenderers(Inactive::Too)) {
        if (!isShown(*renderer)) continue;
        bool isBody = false;
        for (int slot = 0; slot < renderer->SlotCount(); ++slot) {
            const Shared<Material> material = renderer->SharedMaterial(slot);
            if (!material) {
                if (IsFirstOfItsKind(Format("{0} {1}", renderer->Path(), slot)))
                    Error("Null material at index {0} on mesh renderer \"{1}\"", slot, renderer->Path());
            } else if (IsPaint(*material)) {
                AddOnce(ActiveBodyPaintMaterials, material);
                isBody = true;
            } else if (IsDetail(*material) && !IsWheelMaterial(*material)) {
                AddOnce(ActiveBodyDetailMaterials, material);
                isBody = !Mentions(material->Name(), "wheel");
            }
        }
        if (!isBody) continue;
        const Shared<Mesh>& mesh = ActiveBodyMeshes.emplace_back(renderer->GetMesh());
        low = glm::min(low, mesh->Low());
        high = glm::max(high, mesh->High());
    }
    LocalBodyBounds = {(low + high) * 0.5f, (high - low) * 0.5f};
}

// A variant is applied with each change of level; what is missing is told once.
bool CarVisuals::IsFirstOfItsKind(std::string fault) {
    if (std::find(m_faults.begin(), m_faults.end(), fault) != m_faults.end()) return false;
    m_faults.push_back(std::move(fault));
    return true;
}

// ---------------------------------------------------------------- the car's own materials

void CarVisuals::DuplicateMaterials() {
    if (MaterialsDuplicated) return;
    if (!FoundOriginalMaterials) FindOriginalMaterials();
    if (OriginalPaintMaterial) {
        DefaultPaintMaterial = DuplicateBodyMaterial(OriginalPaintMaterial);
        for (Shared<Material>* panel :
             {&DoorPaintMaterial, &WingMirrorPaintMaterial, &SkirtPaintMaterial, &BootPaintMaterial,
              &BonnetPaintMaterial, &RoofPaintMaterial, &SpoilerPaintMaterial, &FrontBumperPaintMaterial,
              &RearBumperPaintMaterial, &FrontWingPaintMaterial, &RearWingPaintMaterial})
            *panel = OriginalPaintMaterial.Clone();
    }
    for (Shared<Material>& material : BodyDetailMaterials) {
        material = DuplicateBodyMaterial(material);
        const eShaderType type = GetDetailShaderType(*material);
        if (type == eShaderType::WHEEL && m_customiseSpareTyre) DetailsWheelMaterial = material;
        if (type != eShaderType::LIGHT) continue;
        if (Mentions(material->Name(), "head"))
            HeadLightMaterial = material;
        else if (Mentions(material->Name(), "brake"))
            BrakeLightMaterial = material;
    }

    constexpr size_t kFront = CarWheel::FrontLeft, kRear = CarWheel::RearLeft;
    FrontWheelMaterial = DuplicateWheelMaterial(OriginalWheelMaterial, WheelMeshRenderers, kFront);
    RearWheelMaterial = DuplicateWheelMaterial(OriginalWheelMaterial, WheelMeshRenderers, kRear);
    FrontWheelSpokesMaterial = DuplicateWheelMaterial(OriginalWheelMaterial, WheelSpokeMeshRenderers, kFront);
    RearWheelSpokesMaterial = DuplicateWheelMaterial(OriginalWheelMaterial, WheelSpokeMeshRenderers, kRear);
    FrontWheelSpokesBlurredMaterial =
        DuplicateWheelMaterial(OriginalWheelMaterial, WheelSpokeBlurredMeshRenderers, kFront, true);
    RearWheelSpokesBlurredMaterial =
        DuplicateWheelMaterial(OriginalWheelMaterial, WheelSpokeBlurredMeshRenderers, kRear, true);
    FrontTyreMaterial = DuplicateWheelMaterial(OriginalTyreMaterial, WheelMeshRenderers, kFront);
    RearTyreMaterial = DuplicateWheelMaterial(OriginalTyreMaterial, WheelMeshRenderers, kRear);
    BrakeCaliperMaterial = OriginalBrakeCaliperMaterial.Clone();
    for (const Ref<MeshRenderer>& caliper : BrakeCaliperMeshRenderers)
        ReplaceMaterial(caliper, OriginalBrakeCaliperMaterial, BrakeCaliperMaterial);

    if (OriginalBrakeLightGlowMaterial) {
        BrakeLightGlowMaterial = DuplicateBodyMaterial(OriginalBrakeLightGlowMaterial);
        BrakeLightGlowColor = OriginalBrakeLightGlowMaterial->GetVector(ColorPropertyID);
    }
    if (OriginalHeadLightGlowMaterial) {
        HeadLightGlowMaterial = DuplicateBodyMaterial(OriginalHeadLightGlowMaterial);
        HeadLightGlowColor = OriginalHeadLightGlowMaterial->GetVector(ColorPropertyID);
    }
    MaterialsDuplicated = true;
}

// On the wheels too, where a badge may sit.
Shared<Material> CarVisuals::DuplicateBodyMaterial(const Shared<Material>& source) {
    const Shared<Material> copy = source.Clone();
    for (const Ref<MeshRenderer>& renderer : AllRenderers(Inactive::Too))
        ReplaceMaterial(renderer, source, copy);
    if (Mentions(source->Name(), "badge")) copy->SetRenderQueue(BadgeRenderQueue);
    return copy;
}

// One copy for both wheels of an axle; none without a source.
Shared<Material> CarVisuals::DuplicateWheelMaterial(const Shared<Material>& source,
                                                    const WheelRenderers& renderers, size_t left,
                                                    bool forceBlending) {
    if (!source) return nullptr;
    const Shared<Material> copy = source.Clone();
    ReplaceMaterial(renderers[left], source, copy);
    ReplaceMaterial(renderers[left + 1], source, copy);
    copy->SetRenderQueue(forceBlending ? AlphaWheelRenderQueue : OpaqueWheelRenderQueue);
    return copy;
}

void CarVisuals::ReplaceMaterial(const Ref<MeshRenderer>& renderer, const Shared<Material>& old,
                                 const Shared<Material>& with) {
    if (!renderer || !old) return;
    for (int slot = 0; slot < renderer->SlotCount(); ++slot) {
        if (renderer->SharedMaterial(slot) != old) continue;
        renderer->SetMaterial(slot, with);
        DuplicateMaterialsUndoList.push_back({renderer, slot, old});
    }
}

void CarVisuals::UnDuplicateMaterials() {
    for (; !DuplicateMaterialsUndoList.empty(); DuplicateMaterialsUndoList.pop_back()) {
        const auto& [renderer, slot, material] = DuplicateMaterialsUndoList.back();
        if (!renderer || slot >= renderer->SlotCount()) continue;
        std::replace(BodyDetailMaterials.begin(), BodyDetailMaterials.end(), renderer->SharedMaterial(slot),
                     material);
        renderer->SetMaterial(slot, material);
    }
    MaterialsDuplicated = false;
}

std::array<Material*, 8> CarVisuals::WheelMaterials() const {
    if (!MaterialsDuplicated) return {OriginalWheelMaterial.Get(), OriginalTyreMaterial.Get()};
    return {FrontWheelMaterial.Get(),
            RearWheelMaterial.Get(),
            FrontTyreMaterial.Get(),
            RearTyreMaterial.Get(),
            FrontWheelSpokesMaterial.Get(),
            RearWheelSpokesMaterial.Get(),
            FrontWheelSpokesBlurredMaterial.Get(),
            RearWheelSpokesBlurredMaterial.Get()};
}

// Wheels grow darker into their arches; a spare wheel hangs in the open.
void CarVisuals::InitMaterialProperties() {
    for (Material* material : WheelMaterials())
        if (material)
            material->Set(AOPlaneScaleAndOffsetsPropertyID, Vector4(WheelAODepthScale, WheelAODepthOffset,
                                                                    WheelAOHeightScale, WheelAOHeightOffset));
    if (DetailsWheelMaterial)
        DetailsWheelMaterial->Set(AOPlaneScaleAndOffsetsPropertyID, Vector4(0, 100, 0, 100));
    WheelBlurEnabled =
        std::all_of(WheelSpokeBlurredMeshRenderers.begin(), WheelSpokeBlurredMeshRenderers.end(),
                    [](const auto& blurred) { return blurred && !MaterialsOf(*blurred).empty(); });
}

// ---------------------------------------------------------------- levels, layers, switches

const CarVisuals::LodMeshVariants& CarVisuals::MeshVariantsOf(int lod) const {
    return lod == 0 ? Lod0MeshVariants : lod == 1 ? Lod1MeshVariants : Lod2MeshVariants;
}

int CarVisuals::FixMeshLod(int lod) const {
    lod = std::clamp(lod, 0, LodCount - 1);
    while (lod > 0 && !MeshVariantsOf(lod).Parent) --lod;
    return lod;
}

void CarVisuals::SetLod(int lod) {
    if (std::exchange(Lod, lod) != lod && Variant) ApplyVariant();
}

void CarVisuals::ResetWheelLods() {
    for (const WheelLodInfo& part : std::exchange(WheelLodInfos, {})) {
        if (!part.MeshFilter) continue;
        const auto& [mesh, materials] = part.LodMeshInfos.at(static_cast<size_t>(part.OriginalLodIndex));
        part.MeshFilter->SwapMesh(mesh.Get());
        for (int slot = 0; slot < std::min<int64_t>(std::ssize(materials), part.MeshFilter->SlotCount());
             ++slot)
            part.MeshFilter->SetMaterial(slot, materials[static_cast<size_t>(slot)].Get());
    }
}

void CarVisuals::LodMeshVariants::SetLayer(int layer) const {
    if (Parent) SetAllLayers(*Parent, layer);
}

void CarVisuals::SetLayer(int mesh, int suspension, int wheel, int headlights, int brakelights, int shadow) {
    if (Lod < 0 || Lod >= LodCount) return;
    MeshVariantsOf(Lod).SetLayer(mesh);
    if (SuspensionMesh) SetAllLayers(*SuspensionMesh, suspension);
    for (const Ref<Node>& node : WheelMeshes)
        if (node) SetAllLayers(*node, wheel);
    for (const Ref<MeshRenderer>& glow : HeadlightGlows) glow->GetNode()->SetLayer(headlights);
    for (const Ref<MeshRenderer>& glow : BrakelightGlows) glow->GetNode()->SetLayer(brakelights);
    if (CarShadow) CarShadow->GetNode()->SetLayer(shadow);
}

void CarVisuals::SetVisible(bool isVisible) {
    for (const Ref<Node>& wheel : WheelMeshes)
        if (wheel) wheel->SetActive(isVisible);
    VisualBodyTransform->SetActive(isVisible);
}

void CarVisuals::EnableVisualMeshes(bool enable) {
    SetVisible(enable);
    VisualMeshesEnabled = enable;
}

void CarVisuals::EnableShadow(bool enable) {
    if (CarShadow) {
        CarShadow->Enable(enable && CarShadowSupported);
        CarShadow->GetNode()->SetActive(enable && CarShadowSupported);
    }
    if (CarShadowProxy) CarShadowProxy->SetActive(enable);
}

void CarVisuals::KillBodyShaders() {
    for (const Ref<MeshRenderer>& renderer : VisualBodyTransform->FindAllInChildren<MeshRenderer>())
        KillShaders(renderer);
}

void CarVisuals::KillWheelShaders() {
    for (const WheelRenderers* kind : {&WheelMeshRenderers, &WheelSpokeMeshRenderers,
                                       &WheelSpokeBlurredMeshRenderers, &BrakeCaliperMeshRenderers})
        for (const Ref<MeshRenderer>& renderer : *kind) KillShaders(renderer);
}

void CarVisuals::Reset() {
    if (CarShadow) CarShadow->Reset();
}

}  // namespace torvex::game
