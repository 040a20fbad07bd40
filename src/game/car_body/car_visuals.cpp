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
    // The cast matters, since std::tolower is undefined for a negative char other than EOF. Only
    // the name's letter is lowered, so a capital in the word would never match.
    const auto isSame = [](char a, char b) { return std::tolower(static_cast<unsigned char>(a)) == b; };
    return std::search(name.begin(), name.end(), word.begin(), word.end(), isSame) != name.end();
}

bool IsDetail(const Material& material) {
    return material.GetShader()->Title().find("Car Detail") != std::string::npos;
}

std::vector<Shared<Material>> MaterialsOf(const MeshRenderer& renderer) {
    // Empty slots are left out, so a place in this list is not a slot number.
    std::vector<Shared<Material>> materials;
    for (int slot = 0; slot < renderer.SlotCount(); ++slot)
        if (Shared<Material> material = renderer.SharedMaterial(slot))
            materials.push_back(std::move(material));
    return materials;
}

void AddOnce(std::vector<Shared<Material>>& set, const Shared<Material>& material) {
    // Compares the pointers, not the contents. A material shared by many renderers is thus listed
    // once and later copied once.
    if (std::find(set.begin(), set.end(), material) == set.end()) set.push_back(material);
}

void KillShaders(const Ref<MeshRenderer>& renderer) {
    // The loop's condition also lets an empty reference through without work, which the wheel
    // lists rely on.
    for (int slot = 0; renderer && slot < renderer->SlotCount(); ++slot) renderer->SetMaterial(slot, nullptr);
}

}  // namespace

DESCRIBE(DriverController, Component) {}
DESCRIBE(CarVisuals, Component) {
    FIELDS(VisualBodyTransform, WheelMeshes, SuspensionMesh, ExhaustPoints, CameraLocationContainer,
           CameraLocationBonnet, CameraLocationGrill, CameraLocationLookBackClose,
           CameraLocationRearViewMirror, UseHighStartCameras);
    FIELDS(Lod0MeshVariants, Lod1MeshVariants, Lod2MeshVariants, WheelLodInfos, DistantLook,
           m_depthProxyMeshBody, m_depthProxyMeshWheel, m_visualBodyBoundsOffset, m_customiseSpareTyre);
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
    // Gives each wheel an entry, if only an empty one, so that the loops up to CarWheel::Count may
    // index freely.
    WheelMeshes.resize(CarWheel::Count);
    // Must exist before the materials are sought, since finding a spare wheel and the shown meshes
    // compares nodes with it.
    if (!VisualBodyTransform) VisualBodyTransform = Node::Make("VisualBody", GetNode());
    InitShaderProperties();
    // Goes before InitMaterialProperties, which writes into the copies made here.
    DuplicateMaterials();
    InitMaterialProperties();
    // The pose at rest, taken before anything here has moved the body.
    VisualBodyDefaultRotation = VisualBodyTransform->LocalRotation();
    VisualBodyDefaultPosition = VisualBodyTransform->LocalPosition();
    CarShadow = FindInChildren<game::CarShadow>();
    Driver = FindInChildren<DriverController>(Inactive::Too);
}

// In menus other cameras than the main one take pictures of cars.
void CarVisuals::OnLateUpdate() {
    if (PlayerType && PlayerType != ePlayerType::Frontend) ChooseLookByDistance();
    UpdateProxies();
}

void CarVisuals::OnDestroy() {
    // The glows and the blockers are destroyed by their nodes, as they are not left to go with
    // this object.
    for (const Ref<CarLightGroundGlow>& glow : {CarHeadlightGroundGlow, CarBrakelightGroundGlow})
        if (glow) Destroy(glow->GetNode());
    for (const Ref<Node>& blocker : m_wheelBackFaceBlockers)
        if (blocker) Destroy(blocker);
    UnDuplicateMaterials();  // the copies go with this object, after that
    DestroyProxies();
    DestroyParticleSystems();
}

// ---------------------------------------------------------------- which part is what

// Spokes and calipers are seen only from outside the car.
static void AddMeshLodScript(const CarVisuals& car, const MeshRenderer& renderer, bool isCaliper) {
    Node& node = *renderer.GetNode();
    // A part that already has a MeshLod keeps it and only gets new settings, so there is never a
    // second one from here.
    const Ref<MeshLod> lod = GetOrAddComponent<MeshLod>(node);
    lod->m_enableDirectionalCull = lod->KeepEnabled = true;
    lod->m_worldSpaceDirection = false;
    lod->m_cullDistance = isCaliper ? 50 : 300;
    // The direction is in the part's own space and points away from the car. With the part 0.8 m
    // to the right and its right being the car's, the dot product is -0.8 and the answer is
    // kRight; on the left it is 0.8 and -kRight. A wheel node that is turned round comes out right
    // too.
    lod->m_direction = Dot(node.Right(), car.GetNode()->Position() - node.Position()) < 0 ? kRight : -kRight;
}

static void FindBodyMaterials(CarVisuals& car, const Ref<MeshRenderer>& renderer,
                              const Shared<Material>& material) {
    constexpr float kBrakelightsFrom = 0.2f;  // metres; the node of the glows looks backwards
    const Node& node = *renderer->GetNode();
    // The order of the tests decides: a painted material is never looked at as a detail, nor a
    // detail as a glow.
    if (CarVisuals::IsPaint(*material)) {
        // Paint on an inactive node does not count. Where several active ones differ, the last one
        // visited stays.
        if (node.IsActive()) car.OriginalPaintMaterial = material;
    } else if (IsDetail(*material)) {
        // A spare wheel is known by its depth, two levels below the visual body.
        const bool isSpare = car.m_customiseSpareTyre && node.Parent()->Parent() == car.VisualBodyTransform;
        // Wheel materials are left to FindWheelParts, which gives each axle its own copies. Only
        // on the spare are they treated as a part of the body.
        if (isSpare || !CarVisuals::IsWheelMaterial(*material)) AddOnce(car.BodyDetailMaterials, material);
    } else if (const Ref<LightGlow> glow = node.Find<LightGlow>(); glow && !glow->AlwaysOn) {
        // A glow that is always on never gets here, so it stays out of both lists and keeps the
        // shared material.
        const bool isBehind = node.LocalPosition().z > kBrakelightsFrom;
        (isBehind ? car.BrakelightGlows : car.HeadlightGlows).push_back(renderer);
        (isBehind ? car.OriginalBrakeLightGlowMaterial : car.OriginalHeadLightGlowMaterial) = material;
    }
}

static void FindWheelParts(CarVisuals& car, size_t wheel) {
    const Ref<MeshRenderer> own = car.WheelMeshRenderers[wheel] =
        car.WheelMeshes[wheel]->Find<MeshRenderer>();
    // The originals are shared by the whole car, so the search ends with the wheel that completes
    // the pair. A name with both words counts as a wheel, since that is asked first.
    if (own && (!car.OriginalWheelMaterial || !car.OriginalTyreMaterial)) {
        for (const Shared<Material>& material : MaterialsOf(*own)) {
            if (Mentions(material->Name(), "wheel"))
                car.OriginalWheelMaterial = material;
            else if (Mentions(material->Name(), "tyre"))
                car.OriginalTyreMaterial = material;
        }
    }
    for (const Ref<Node>& child : car.WheelMeshes[wheel]->Children()) {
        const Ref<MeshRenderer> renderer = child->Find<MeshRenderer>();
        // Blur is asked before spoke, because a name such as "spoke_blur" holds both words and
        // must land among the blurred ones.
        CarVisuals::WheelRenderers* const kind =
            Mentions(child->Name(), "blur")      ? &car.WheelSpokeBlurredMeshRenderers
            : Mentions(child->Name(), "spoke")   ? &car.WheelSpokeMeshRenderers
            : Mentions(child->Name(), "caliper") ? &car.BrakeCaliperMeshRenderers
                                                 : nullptr;
        // Children with another name, or without a renderer, are left as they are.
        if (!renderer || !kind) continue;
        (*kind)[wheel] = renderer;
        AddMeshLodScript(car, *renderer, kind == &car.BrakeCaliperMeshRenderers);
    }

    // The blur switches nodes, since their renderers are the MeshLods' to switch.
    if (const Ref<MeshRenderer>& spokes = car.WheelSpokeMeshRenderers[wheel]) {
        // A wheel without a material called "wheel" falls back on the first slot of its spokes.
        if (!car.OriginalWheelMaterial && spokes->SlotCount() > 0)
            car.OriginalWheelMaterial = spokes->SharedMaterial(0);
        // The car starts with sharp spokes shown and blurred ones hidden, whatever the prefab had.
        spokes->GetNode()->SetActive(true);
    }
    if (const Ref<MeshRenderer>& blurred = car.WheelSpokeBlurredMeshRenderers[wheel])
        blurred->GetNode()->SetActive(false);
    // As soon as one caliper has given its material the other wheels are not asked.
    if (const Ref<MeshRenderer>& caliper = car.BrakeCaliperMeshRenderers[wheel];
        caliper && !car.OriginalBrakeCaliperMaterial)
        for (const Shared<Material>& material : MaterialsOf(*caliper))
            if (Mentions(material->Name(), "caliper")) car.OriginalBrakeCaliperMaterial = material;
}

static void FindOriginalMaterials(CarVisuals& car) {
    // Inactive parts are searched too, so details and glows on variants that are hidden now are
    // known when these are shown.
    for (const Ref<MeshRenderer>& renderer : car.AllRenderers(Inactive::Too)) {
        for (const Shared<Material>& material : MaterialsOf(*renderer))
            FindBodyMaterials(car, renderer, material);
        renderer->SetCastsShadows(false);  // the proxy does
    }
    // Only logged: the copying later tests for a missing paint and goes on with the rest.
    if (!car.OriginalPaintMaterial)
        Debug::LogError({CarVisuals::LogTopic, &car}, "Failed to find original paint material");
    for (size_t wheel = 0; wheel < CarWheel::Count; ++wheel)
        if (car.WheelMeshes[wheel]) FindWheelParts(car, wheel);
    if (!car.OriginalWheelMaterial)
        Debug::LogError({CarVisuals::LogTopic, &car}, "Failed to find original wheel material");
    // Keeps DuplicateMaterials from searching again, when the renderers may hold copies that would
    // pass for originals.
    car.FoundOriginalMaterials = true;
}

void CarVisuals::FindActiveMeshesAndMaterials() {
    // The lists are rebuilt from nothing, so this may be called again after a change of parts.
    ActiveBodyMeshes.clear();
    ActiveBodyPaintMaterials.clear();
    ActiveBodyDetailMaterials.clear();
    // A body that is hidden for a moment, or a car in a hidden room, is still what will be shown.
    const auto isShown = [&](const MeshRenderer& renderer) {
        // Climbs to the car or the visual body and asks each node below them for its own switch
        // only. One that is off on the way hides the renderer.
        for (Ref<Node> node = renderer.GetNode(); node != GetNode() && node != VisualBodyTransform;
             node = node->Parent())
            if (!node->IsActiveSelf()) return false;
        return true;
    };
    // Both corners start at zero, so the box always takes in the origin: meshes from 0.2 to 1.4 in
    // height give 0 to 1.4.
    Vector3 low(0), high(0);
    for (const Ref<MeshRenderer>& renderer : AllRenderers(Inactive::Too)) {
        if (!isShown(*renderer)) continue;
        bool isBody = false;
        for (int slot = 0; slot < renderer->SlotCount(); ++slot) {
            const Shared<Material> material = renderer->SharedMaterial(slot);
            if (!material) {
                // The path and the slot make the key, so a repeated call logs each empty slot once
                // and not every time.
                if (IsFirstOfItsKind(Format("{0} {1}", renderer->Path(), slot)))
                    Debug::LogError({LogTopic, this}, "Null material at index {0} on mesh renderer \"{1}\"",
                                    slot, renderer->Path());
            } else if (IsPaint(*material)) {
                AddOnce(ActiveBodyPaintMaterials, material);
                isBody = true;
            } else if (IsDetail(*material) && !IsWheelMaterial(*material)) {
                // Wheel materials are kept out, as they are not the body's to change.
                AddOnce(ActiveBodyDetailMaterials, material);
                isBody = !Mentions(material->Name(), "wheel");
            }
        }
        if (!isBody) continue;
        const Shared<Mesh>& mesh = ActiveBodyMeshes.emplace_back(renderer->GetMesh());
        low = glm::min(low, mesh->Low());
        high = glm::max(high, mesh->High());
    }
    // The centre and half the size, so 0 to 1.4 becomes 0.7 and 0.7.
    LocalBodyBounds = {(low + high) * 0.5f, (high - low) * 0.5f};
}

bool CarVisuals::IsFirstOfItsKind(std::string fault) {
    // Remembers each text for the life of the car and says yes only the first time it comes.
    if (std::find(m_faults.begin(), m_faults.end(), fault) != m_faults.end()) return false;
    m_faults.push_back(std::move(fault));
    return true;
}

// ---------------------------------------------------------------- the car's own materials

// On the wheels too, where a badge may sit.
static Shared<Material> DuplicateBodyMaterial(CarVisuals& car, const Shared<Material>& source) {
    const Shared<Material> copy = source.Clone();
    // Hidden renderers get the copy as well, or a part shown later would still wear the shared
    // material.
    for (const Ref<MeshRenderer>& renderer : car.AllRenderers(Inactive::Too))
        car.ReplaceMaterial(renderer, source, copy);
    if (Mentions(source->Name(), "badge")) copy->SetRenderQueue(CarVisuals::BadgeRenderQueue);
    return copy;
}

// One copy for both wheels of an axle; none without a source.
static Shared<Material> DuplicateWheelMaterial(CarPaintwork& paint, const Shared<Material>& source,
                                               const CarVisuals::WheelRenderers& renderers, size_t left,
                                               bool forceBlending = false) {
    // A car may lack tyres or blurred spokes of their own; the member then stays none.
    if (!source) return nullptr;
    const Shared<Material> copy = source.Clone();
    paint.ReplaceMaterial(renderers[left], source, copy);
    // Counts on the right wheel following the left one in CarWheel. The caller passes the left
    // wheel of the axle.
    paint.ReplaceMaterial(renderers[left + 1], source, copy);
    // The blurred spokes are see-through and go into the queue for blended wheels, the rest into
    // the opaque one.
    copy->SetRenderQueue(forceBlending ? CarVisuals::AlphaWheelRenderQueue
                                       : CarVisuals::OpaqueWheelRenderQueue);
    return copy;
}

void CarVisuals::DuplicateMaterials() {
    // A second run would make copies of copies and lose track of the ones in use.
    if (MaterialsDuplicated) return;
    if (!FoundOriginalMaterials) FindOriginalMaterials(*this);
    if (OriginalPaintMaterial) {
        DefaultPaintMaterial = DuplicateBodyMaterial(*this, OriginalPaintMaterial);
        // Each panel gets a copy of the untouched original. No renderer wears these yet; up to
        // here the whole body shows DefaultPaintMaterial.
        for (Shared<Material>* panel :
             {&DoorPaintMaterial, &WingMirrorPaintMaterial, &SkirtPaintMaterial, &BootPaintMaterial,
              &BonnetPaintMaterial, &RoofPaintMaterial, &SpoilerPaintMaterial, &FrontBumperPaintMaterial,
              &RearBumperPaintMaterial, &FrontWingPaintMaterial, &RearWingPaintMaterial})
            *panel = OriginalPaintMaterial.Clone();
    }
    for (Shared<Material>& material : BodyDetailMaterials) {
        // The entry is overwritten through the reference, so from here on the list holds the car's
        // own copies and not the shared materials.
        material = DuplicateBodyMaterial(*this, material);
        const eShaderType type = GetDetailShaderType(*material);
        // Known only where the spare may be customised; InitMaterialProperties then treats it
        // apart from the four wheels.
        if (type == eShaderType::WHEEL && m_customiseSpareTyre) DetailsWheelMaterial = material;
        if (type != eShaderType::LIGHT) continue;
        // Two light materials are told apart by name alone. One that mentions neither word is
        // copied like the others but not remembered as a lamp.
        if (Mentions(material->Name(), "head"))
            HeadLightMaterial = material;
        else if (Mentions(material->Name(), "brake"))
            BrakeLightMaterial = material;
    }

    // The left wheel of each axle, as DuplicateWheelMaterial expects.
    constexpr size_t kFront = CarWheel::FrontLeft, kRear = CarWheel::RearLeft;
    // One source gives six copies: rim, spokes and blurred spokes for each axle. Front and rear
    // can thus be painted apart, and the blurred spokes can fade without touching the sharp ones.
    FrontWheelMaterial = DuplicateWheelMaterial(*this, OriginalWheelMaterial, WheelMeshRenderers, kFront);
    RearWheelMaterial = DuplicateWheelMaterial(*this, OriginalWheelMaterial, WheelMeshRenderers, kRear);
    FrontWheelSpokesMaterial =
        DuplicateWheelMaterial(*this, OriginalWheelMaterial, WheelSpokeMeshRenderers, kFront);
    RearWheelSpokesMaterial =
        DuplicateWheelMaterial(*this, OriginalWheelMaterial, WheelSpokeMeshRenderers, kRear);
    FrontWheelSpokesBlurredMaterial =
        DuplicateWheelMaterial(*this, OriginalWheelMaterial, WheelSpokeBlurredMeshRenderers, kFront, true);
    RearWheelSpokesBlurredMaterial =
        DuplicateWheelMaterial(*this, OriginalWheelMaterial, WheelSpokeBlurredMeshRenderers, kRear, true);
    // The tyres sit on the same renderers as the rims. Replacing goes by the source material, so
    // the rim's copy stays in its slot.
    FrontTyreMaterial = DuplicateWheelMaterial(*this, OriginalTyreMaterial, WheelMeshRenderers, kFront);
    RearTyreMaterial = DuplicateWheelMaterial(*this, OriginalTyreMaterial, WheelMeshRenderers, kRear);
    BrakeCaliperMaterial = OriginalBrakeCaliperMaterial.Clone();
    // All calipers share one copy, unlike the wheels, which have one for each axle.
    for (const Ref<MeshRenderer>& caliper : BrakeCaliperMeshRenderers)
        ReplaceMaterial(caliper, OriginalBrakeCaliperMaterial, BrakeCaliperMaterial);

    if (OriginalBrakeLightGlowMaterial) {
        BrakeLightGlowMaterial = DuplicateBodyMaterial(*this, OriginalBrakeLightGlowMaterial);
        // The colour is read from the original, so it stays known when the copy's own colour is
        // changed.
        BrakeLightGlowColor = OriginalBrakeLightGlowMaterial->GetVector(ColorPropertyID);
    }
    if (OriginalHeadLightGlowMaterial) {
        HeadLightGlowMaterial = DuplicateBodyMaterial(*this, OriginalHeadLightGlowMaterial);
        HeadLightGlowColor = OriginalHeadLightGlowMaterial->GetVector(ColorPropertyID);
    }
    // Set last, when every copy is in place.
    MaterialsDuplicated = true;
}

// Wheels grow darker into their arches; a spare wheel hangs in the open.
void CarVisuals::InitMaterialProperties() {
    // Some may be none, for a car that lacks the part.
    for (Material* material : WheelMaterials())
        if (material)
            material->Set(AOPlaneScaleAndOffsetsPropertyID, Vector4(WheelAODepthScale, WheelAODepthOffset,
                                                                    WheelAOHeightScale, WheelAOHeightOffset));
    // The same four values in the same order as above, depth and then height, but with both scales
    // at zero.
    if (DetailsWheelMaterial)
        DetailsWheelMaterial->Set(AOPlaneScaleAndOffsetsPropertyID, Vector4(0, 100, 0, 100));
    // Asked of every wheel: one without blurred spokes, or with no material on them, turns the
    // blur off for the whole car.
    WheelBlurEnabled =
        std::all_of(WheelSpokeBlurredMeshRenderers.begin(), WheelSpokeBlurredMeshRenderers.end(),
                    [](const auto& blurred) { return blurred && !MaterialsOf(*blurred).empty(); });
}

// ---------------------------------------------------------------- levels, layers, switches

void CarVisuals::SetLod(int lod) {
    // The new level is stored before ApplyVariant runs, so that it sees the right one. The same
    // level again costs nothing, and without a Variant the level is only remembered.
    if (std::exchange(Lod, lod) != lod && Variant) ApplyVariant();
}

void CarVisuals::SetLayer(int mesh, int suspension, int wheel, int headlights, int brakelights, int shadow) {
    // With no valid level nothing at all is changed, not even the glows or the shadow.
    if (Lod < 0 || Lod >= LodCount) return;
    // Only the meshes of the present level are moved to the layer.
    MeshVariantsOf(Lod).SetLayer(mesh);
    if (DistantLook) DistantLook->SetLayer(mesh);
    if (SuspensionMesh) SetAllLayers(*SuspensionMesh, suspension);
    for (const Ref<Node>& node : WheelMeshes)
        if (node) SetAllLayers(*node, wheel);
    for (const Ref<MeshRenderer>& glow : HeadlightGlows) glow->GetNode()->SetLayer(headlights);
    for (const Ref<MeshRenderer>& glow : BrakelightGlows) glow->GetNode()->SetLayer(brakelights);
    // Takes the place of the layer that the shadow chose for itself when it was created.
    if (CarShadow) CarShadow->GetNode()->SetLayer(shadow);
}

void CarVisuals::EnableVisualMeshes(bool enable) {
    SetVisible(enable);
    // Kept so that other code can tell what was last asked for.
    VisualMeshesEnabled = enable;
}

void CarVisuals::EnableShadow(bool enable) {
    if (CarShadow) {
        // The dark spot needs both the wish and CarShadowSupported, while the proxy below follows
        // the wish alone.
        CarShadow->Enable(enable && CarShadowSupported);
        CarShadow->GetNode()->SetActive(enable && CarShadowSupported);
    }
    if (CarShadowProxy) CarShadowProxy->SetActive(enable);
}

void CarVisuals::KillBodyShaders() {
    // Empties the slots on the renderers but not the car's material members.
    // FindActiveMeshesAndMaterials would afterwards report these slots as null materials.
    for (const Ref<MeshRenderer>& renderer : VisualBodyTransform->FindAllInChildren<MeshRenderer>())
        KillShaders(renderer);
}

void CarVisuals::KillWheelShaders() {
    // These four lists may hold empty entries, which KillShaders passes over.
    for (const WheelRenderers* kind : {&WheelMeshRenderers, &WheelSpokeMeshRenderers,
                                       &WheelSpokeBlurredMeshRenderers, &BrakeCaliperMeshRenderers})
        for (const Ref<MeshRenderer>& renderer : *kind) KillShaders(renderer);
}

void CarVisuals::Reset() {
    // Sends the shadow's ray back behind the car, as it was at the start; nothing else of the car
    // changes.
    if (CarShadow) CarShadow->Reset();
}

}  // namespace torvex::game
