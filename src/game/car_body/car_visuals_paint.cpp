// A variant becomes the look of the car: which panels, in which paint, with which decal, glass, wheels and brakes.
#include "engine/object/node_operations.h"
#include "engine/render/mesh_lod.h"
#include "game/base/game.h"
#include "game/car_body/car_physics.h"
#include "game/car_body/car_resources.h"
#include "game/car_body/car_visuals.h"
#include "game/scenery/device_quality.h"

namespace torvex::game {
namespace {

using eBodyMaterial = CarPaintLibrary::eBodyMaterial;
using Tint = CarPaintLibrary::ColorProperties;

// Index 0 is for plain decals and index 1 for tinted ones. Those who set them write both, so that
// a keyword left from an earlier variant is cleared.
constexpr const char* DecalKeywords[] = {"DECALS_SIMPLE", "DECALS_QUAD_TINT"};

// The diffuse colour is first balanced against the specular one by EstimatedShaderDiffuseColour,
// and both are written in linear space.
void SetTint(Material& material, PropertyID diffuse, PropertyID specular, const Tint& tint) {
    material.Set(diffuse, CarVisuals::EstimatedShaderDiffuseColour(tint));
    material.Set(specular, ShaderColours::ToLinear(tint.SpecColor));
}

// A tint for each of four masks.
void ApplyQuadTints(Material& material, const Tint& a, const Tint& b, const Tint& c, const Tint& d,
                    const Vector4& opacities) {
    SetTint(material, "_DecalDiffuse1", "_DecalSpec1", a);
    SetTint(material, "_DecalDiffuse2", "_DecalSpec2", b);
    SetTint(material, "_DecalDiffuse3", "_DecalSpec3", c);
    SetTint(material, "_DecalDiffuse4", "_DecalSpec4", d);
    // The four roughnesses share one vector, x to w in the order of the masks.
    material.Set("_DecalRoughnesses", Vector4(a.Roughness, b.Roughness, c.Roughness, d.Roughness));
    material.Set("_DecalOpacities", opacities);
}

// Calipers use the decal parameters for their own tints: the tinted keyword is always on, and all
// four opacities are 1.
void ApplyBrakeCaliperProperties(const CarVariant& variant, Material& material) {
    material.Set(DecalKeywords[0], false);
    material.Set(DecalKeywords[1], true);
    ApplyQuadTints(material, variant.BrakeCaliperQuadTint1, variant.BrakeCaliperQuadTint2,
                   variant.BrakeCaliperQuadTint3, variant.BrakeCaliperQuadTint4, Vector4(1));
}

// Three colours, or the first one three times.
struct TripleTint {
    bool isTriple;
    // References into the variant, which must outlive this struct. The functions below build it
    // and use it up while the variant is held.
    const Tint &first, &second, &third;
    float opacity = 1;
};

void ApplyTripleTintProperties(const Shared<Material>& material, const TripleTint& tint) {
    if (!material) return;
    // All three slots are written even for a single colour, so that the second and third of an
    // earlier variant don't linger.
    const Tint &a = tint.first, &b = tint.isTriple ? tint.second : a, &c = tint.isTriple ? tint.third : a;
    SetTint(*material, "_DiffuseColor1", "_SpecColor1", a);
    SetTint(*material, "_DiffuseColor2", "_SpecColor2", b);
    SetTint(*material, "_DiffuseColor3", "_SpecColor3", c);
    material->Set("_ColorRoughnesses", Vector4(a.Roughness, b.Roughness, c.Roughness, 0));
    material->Set("_ColorOpacities", Vector4(Vector3(tint.opacity), 0));
}

// What variant, template and car each keep about a panel.
struct Panel {
    // Pointers to members let one loop serve all panels: the same row picks the settings from a
    // variant, the nodes from a level's set and the paint from a car. A new panel needs a full row
    // here.
    CarPaintLibrary::PaintMaterialProperties CarVariant::*finish;
    CarPaintLibrary::PaintColorProperties CarVariant::*colours;
    CarVariant::PaintPropertyOverrides CarVariant::*overrides;
    std::string CarVariant::*meshName;
    CarMeshes::Nodes CarMeshes::LodMeshVariants::*meshes;
    Shared<Material> CarPaintwork::*paint;
};
using V = CarVariant;
using L = CarMeshes::LodMeshVariants;
using P = CarPaintwork;
// All but the body.
constexpr Panel kPanels[] = {
    {&V::DoorMaterialProperties, &V::DoorColorProperties, &V::DoorPropertyOverrides, &V::DoorsMesh, &L::Doors,
     &P::DoorPaintMaterial},
    {&V::WingMirrorMaterialProperties, &V::WingMirrorColorProperties, &V::WingMirrorPropertyOverrides,
     &V::WingMirrorMesh, &L::WingMirrors, &P::WingMirrorPaintMaterial},
    {&V::SkirtsMaterialProperties, &V::SkirtsColorProperties, &V::SkirtPropertyOverrides, &V::SkirtsMesh,
     &L::Skirts, &P::SkirtPaintMaterial},
    {&V::BootMaterialProperties, &V::BootColorProperties, &V::BootPropertyOverrides, &V::BootMesh, &L::Boots,
     &P::BootPaintMaterial},
    {&V::BonnetMaterialProperties, &V::BonnetColorProperties, &V::BonnetPropertyOverrides, &V::BonnetMesh,
     &L::Bonnets, &P::BonnetPaintMaterial},
    {&V::RoofMaterialProperties, &V::RoofColorProperties, &V::RoofPropertyOverrides, &V::RoofMesh, &L::Roofs,
     &P::RoofPaintMaterial},
    {&V::SpoilerMaterialProperties, &V::SpoilerColorProperties, &V::SpoilerPropertyOverrides, &V::SpoilerMesh,
     &L::Spoilers, &P::SpoilerPaintMaterial},
    {&V::FrontBumperMaterialProperties, &V::FrontBumperColorProperties, &V::FrontBumperPropertyOverrides,
     &V::FrontBumperMesh, &L::FrontBumpers, &P::FrontBumperPaintMaterial},
    {&V::RearBumperMaterialProperties, &V::RearBumperColorProperties, &V::RearBumperPropertyOverrides,
     &V::RearBumperMesh, &L::RearBumpers, &P::RearBumperPaintMaterial},
    {&V::FrontWingMaterialProperties, &V::FrontWingColorProperties, &V::FrontWingPropertyOverrides,
     &V::FrontWingMesh, &L::FrontWings, &P::FrontWingPaintMaterial},
    {&V::RearWingMaterialProperties, &V::RearWingColorProperties, &V::RearWingPropertyOverrides,
     &V::RearWingsMesh, &L::RearWings, &P::RearWingPaintMaterial},
};

}  // namespace

// ---------------------------------------------------------------- meshes

static void ApplyMeshVariant(CarVisuals& car, const std::string& meshName, const CarMeshes::Nodes& meshes,
                             const Shared<Material>& paint) {
    if (meshes.empty()) return;
    // The name is only for the log. If the variant gives none, that of the first node stands in
    // for it.
    const std::string& name = meshName.empty() && meshes.front() ? meshes.front()->Name() : meshName;
    // Without paint the panel keeps the materials it has, and the error is told once for each
    // name.
    if (!paint) {
        if (car.IsFirstOfItsKind(name))
            Debug::LogError({CarVisuals::LogTopic, &car}, "Null paint material specified for \"{0}\"", name);
        return;
    }
    for (const Ref<Node>& node : meshes) {
        const Ref<MeshRenderer> renderer = node ? node->Find<MeshRenderer>() : nullptr;
        if (renderer && !renderer->GetMesh() && car.IsFirstOfItsKind(renderer->Path()))
            Debug::LogError({CarVisuals::LogTopic, &car}, "{0} is drawn without its \"{1}\"",
                            car.GetNode()->Name(), name);
        // The test for a renderer is part of the loop's condition, so a node without one is passed
        // over.
        for (int slot = 0; renderer && slot < renderer->SlotCount(); ++slot) {
            const Shared<Material> material = renderer->SharedMaterial(slot);
            if (!material && car.IsFirstOfItsKind(Format("{0} {1}", renderer->Path(), slot)))
                Debug::LogWarning({CarVisuals::LogTopic, &car}, "Null material at index {0} for {1}", slot,
                                  renderer->Path());
            // Only slots whose shader is a car paint are changed, so other materials on the same
            // mesh stay. A slot that already has this paint is left alone, which makes a repeated
            // call cheap.
            if (!material || !CarPaintwork::IsPaint(*material) || material == paint) continue;
            Debug::Log({CarVisuals::LogTopic, &car}, "Setting paint material on \"{0}\"", renderer->Path());
            renderer->SetMaterial(slot, paint);
        }
    }
}

// A panel that finds none keeps the mesh that its template names.
static void TakeLodMeshes(CarVisuals& car, const CarMeshes::LodMeshVariants& set) {
    // Goes through IsFirstOfItsKind, as this runs again with each variant and level.
    const auto tell = [&](const std::string& fault) {
        if (car.IsFirstOfItsKind(fault)) Debug::LogError(&car, "ApplyMeshVariants - {0}", fault);
    };
    const auto& meshes = car.CarResources->LodMeshes;
    // With no loaded meshes the loop is not entered at all, and no fault is told.
    for (size_t i = 0; i < set.MeshInfos.size() && !meshes.empty(); ++i) {
        const auto& [panel, name] = set.MeshInfos[i];
        if (name.empty()) {
            tell(Format("empty MeshName at lodMeshVariants index {0}", i));
        } else if (!panel) {
            tell(Format("null MeshFilter for MeshName {0} at lodMeshVariants index {1}", name, i));
        } else {
            // The search doesn't stop at a match: if two loaded meshes share a name, the later one
            // is swapped in last and stays.
            for (size_t j = 0; j < meshes.size(); ++j) {
                if (!meshes[j]) tell(Format("null sharedMesh at allLodMeshes index {0} for {1}", j, name));
                if (meshes[j] && meshes[j]->Name() == name) panel->SwapMesh(meshes[j]);
            }
        }
    }
}

static void ApplyMeshVariants(CarVisuals& car, const CarMeshes::LodMeshVariants& set,
                              const CarVariant& variant, bool isActive) {
    // Called for all levels, so the parents of those not in use are switched off here before the
    // early return.
    if (set.Parent) set.Parent->SetActive(isActive);
    if (!isActive) return;
    // Comes before the paint, because ApplyMeshVariant reports renderers that have no mesh, and
    // this step may still supply one.
    if (car.CarResources) TakeLodMeshes(car, set);
    ApplyMeshVariant(car, variant.BaseMesh, set.Bases, car.DefaultPaintMaterial);
    ApplyMeshVariant(car, variant.BadgesMesh, set.Badges, car.DefaultPaintMaterial);
    // A panel gets its own paint only if the variant overrides it, else the default paint.
    // ApplyVariant uses the same test to decide which paints to fill in, so the two must stay in
    // step.
    for (const Panel& panel : kPanels)
        ApplyMeshVariant(
            car, variant.*panel.meshName, set.*panel.meshes,
            (variant.*panel.overrides).OverrideMaterial() ? car.*panel.paint : car.DefaultPaintMaterial);
}

// From close by one would look through a wheel from its inner side.
static void CreateWheelBackfaceBlockers(CarVisuals& car) {
    if (!car.WheelBackfaceBlocker || !car.WheelBackfaceBlockerPrefab || !car.CarPhysics) return;
    for (size_t wheel = 0; wheel < CarWheel::Count; ++wheel) {
        // A wheel that has its blocker keeps it, so later variants and levels don't add more. One
        // without a mesh is tried again next time.
        if (car.m_wheelBackFaceBlockers[wheel] || !car.WheelMeshes[wheel]) continue;
        const Ref<Node> blocker = car.m_wheelBackFaceBlockers[wheel] =
            Instantiate(*car.WheelBackfaceBlockerPrefab, car.WheelMeshes[wheel]);
        // A wheel's x points out of the car, so this puts the blocker a little towards the inner
        // side.
        blocker->SetLocalPose({{-0.1f, 0, 0}});
        // 1.7 times the radius is 85 percent of the wheel's diameter: 0.56 for a radius of 0.33.
        blocker->SetLocalScale(Vector3(1.7f * car.CarPhysics->WheelColliders[wheel]->radius));
        const Ref<MeshLod> lod = GetOrAddComponent<MeshLod>(*blocker);
        lod->m_enableDirectionalCull = true;
        // The direction is in the blocker's own space, so it turns with the wheel and need not be
        // updated.
        lod->m_worldSpaceDirection = false;
        // Picks whichever end of the blocker's x axis points to the car's middle. If the car lies
        // on the side of its right axis the dot product is positive and kRight is taken, on the
        // other wheels -kRight.
        lod->m_direction =
            Dot(blocker->Right(), car.GetNode()->Position() - blocker->Position()) > 0 ? kRight : -kRight;
    }
}

static void ApplyMeshVariants(CarVisuals& car, const CarVariant& variant, int lod) {
    // The car may lack the level asked for. From here on only the usable one counts, while the
    // car's Lod keeps the wish.
    const int usable = car.FixMeshLod(lod);
    if (usable != lod)
        Debug::LogWarning({CarVisuals::LogTopic, &car},
                          "Car \"{0}\" doesn't have LOD{1}, using LOD{2} instead", car.GetNode()->Name(), lod,
                          usable);
    // Goes through all levels, not just the usable one, so that the one shown before is hidden.
    for (int level = 0; level < CarMeshes::LodCount; ++level)
        ApplyMeshVariants(car, car.MeshVariantsOf(level), variant, level == usable);
    // A wheel part with fewer levels than asked for keeps its present mesh: with two infos, level
    // 2 changes nothing.
    for (const CarMeshes::WheelLodInfo& part : car.WheelLodInfos)
        if (part.MeshFilter && usable < std::ssize(part.LodMeshInfos))
            part.MeshFilter->SwapMesh(part.LodMeshInfos[static_cast<size_t>(usable)].Mesh.Get());
    // Must follow the swaps, since it gathers what is shown now. ApplyWindowProperties and
    // UpdateLighting work from the lists it fills.
    car.FindActiveMeshesAndMaterials();

    // Without a player type, as on a car with no controller, neither proxies nor blockers are
    // made.
    if (!car.PlayerType) return;
    // In the front end, depth proxies are made only with the Halloween assets on and a quality
    // above Low. Blockers are made there alone, and ghosts not at all.
    if (car.PlayerType == ePlayerType::Frontend) {
        if (Game::Exists() && Game::HalloweenAssetsEnabled() &&
            DeviceQuality::GetQuality() > DeviceQuality::Quality::Low)
            car.CreateDepthProxies();
        return CreateWheelBackfaceBlockers(car);
    }
    car.CreateDepthProxies();
    if (car.MayBeGhost) car.CreateGhostProxies();
}

// ---------------------------------------------------------------- colours

static void ApplyDecalProperties(const CarVisuals& car, bool noDecals, Material& material) {
    const CarVariant& variant = *car.Variant;
    // A decal shows only if its texture was found and the panel allows it. Then exactly one
    // keyword is on, chosen by DecalQuadTint; otherwise both are off.
    const bool isShown = car.DecalTexture && !noDecals;
    material.Set(DecalKeywords[0], isShown && !variant.DecalQuadTint);
    material.Set(DecalKeywords[1], isShown && variant.DecalQuadTint);
    // The texture and the tints are written even when hidden; the keywords decide whether they
    // show.
    material.Set("_Decals", car.DecalTexture);
    ApplyQuadTints(material, variant.DecalQuadTint1, variant.DecalQuadTint2, variant.DecalQuadTint3,
                   variant.DecalQuadTint4, variant.DecalOpacities);
}

static void ApplyPaintProperties(const CarVisuals& car,
                                 const CarPaintLibrary::PaintMaterialProperties& finish,
                                 const CarPaintLibrary::PaintColorProperties& colours, bool noDecals,
                                 Material& material) {
    ApplyDecalProperties(car, noDecals, material);
    // At most one of the three finish keywords is on. All are written, so that the finish of an
    // earlier variant is switched off.
    material.Set("METALLIC_PAINT", finish.BodyMaterial == eBodyMaterial::METALLIC);
    material.Set("GLOSS_PAINT", finish.BodyMaterial == eBodyMaterial::GLOSS);
    material.Set("CARBON_FIBRE", finish.BodyMaterial == eBodyMaterial::CARBON_FIBRE);
    material.Set("_PaintRoughness", finish.PaintRoughness);
    material.Set("_ClearCoatRoughness", finish.ClearCoatRoughness);
    material.Set("_ClearCoatReflectionRoughness", finish.ClearCoatReflectionRoughness);

    // The finish goes in with the colours, so the same colours can give other vectors under
    // another finish. Both must come from the choice made by the caller.
    const auto vectors = colours.GetShaderColourVectors(finish.BodyMaterial);
    material.Set("_PaintDiffuseColorF0", vectors.PaintDiffuseColorF0);
    material.Set("_PaintDiffuseColorF90", vectors.PaintDiffuseColorF90);
    material.Set("_PaintDiffuseFresnelPower", colours.PaintDiffuseFresnelPower);
    material.Set("_PaintSpecColorF0", vectors.PaintSpecColorF0);
    material.Set("_PaintSpecColorF90", vectors.PaintSpecColorF90);
    material.Set("_PaintSpecFresnelPower", colours.PaintSpecFresnelPower);
    material.Set("_FlakeNoiseScale", colours.FlakeNoiseScale);
    material.Set("_NormalMapScale", colours.NormalMapScale);
    material.Set("_ClearCoatSpecColor", vectors.ClearCoatSpecColor);
}

static void ApplyWindowProperties(const CarVisuals& car) {
    const CarVariant& variant = *car.Variant;
    for (const Shared<Material>& material : car.ActiveBodyDetailMaterials) {
        // The active details hold more than glass, so all but the window type are passed over.
        if (CarPaintwork::GetDetailShaderType(*material) != CarPaintwork::eShaderType::WINDOW) continue;
        SetTint(*material, "_DiffuseColor0", "_SpecColor0", variant.WindowBaseColors);
        material->Set("_Roughness", variant.WindowBaseColors.Roughness);
        // The three colours are written in any case; with EnableWindowColors off their opacity is
        // 0, while the base colour above is set regardless.
        ApplyTripleTintProperties(material,
                                  {variant.WindowTripleColors, variant.WindowColors1, variant.WindowColors2,
                                   variant.WindowColors3, variant.EnableWindowColors ? 1.0f : 0.0f});
    }
}

static void ApplyWheelProperties(const CarVisuals& car) {
    const CarVariant& v = *car.Variant;
    const TripleTint front{v.FrontWheelTripleColors, v.FrontWheelColors1, v.FrontWheelColors2,
                           v.FrontWheelColors3};
    const TripleTint rear{v.RearWheelTripleColors, v.RearWheelColors1, v.RearWheelColors2,
                          v.RearWheelColors3};
    for (const auto& material :
         {car.FrontWheelMaterial, car.FrontWheelSpokesMaterial, car.FrontWheelSpokesBlurredMaterial})
        ApplyTripleTintProperties(material, front);
    // The details' single wheel material goes with the rear wheels, so it shows the rear colours
    // if the variant has separate ones. Without them all the wheels take the front colours.
    for (const auto& material : {car.RearWheelMaterial, car.RearWheelSpokesMaterial,
                                 car.RearWheelSpokesBlurredMaterial, car.DetailsWheelMaterial})
        ApplyTripleTintProperties(material, v.SeparateWheelColors ? rear : front);
}

// ---------------------------------------------------------------- a variant

void CarVisuals::ApplyVariant(const Shared<CarVariant>& variant) {
    // A null variant changes nothing, and the car keeps the look it has.
    if (!variant) return;
    Variant = variant;
    const std::string& decal = variant->DecalAlbedo;
    // A decal that failed once is in the list of faults under its name, so it is not loaded again
    // each time the variant is applied.
    const bool isKnownMissing = std::find(m_faults.begin(), m_faults.end(), decal) != m_faults.end();
    // A texture that the car's resources already hold is shared; only otherwise is it loaded here.
    DecalTexture = isKnownMissing ? nullptr
                   : CarResources && CarResources->HasDecalLoaded(decal)
                       ? CarResources->DecalTexture
                       : CarResources::LoadDecalTexture(variant->PrefabName, decal);
    // An empty name means a variant without a decal, which is no fault.
    if (!decal.empty() && !DecalTexture && IsFirstOfItsKind(decal))
        Debug::LogError({LogTopic, this}, "{0} is drawn without its decal \"{1}\"", GetNode()->Name(), decal);
    ApplyVariant();
}

// Needs a Variant, as it is read without a check. The steps work on what the car has now, so a
// change of level can run them again.
void CarVisuals::ApplyVariant() {
    const CarVariant& variant = *Variant;
    // Comes first, because the windows below are found in the lists of active materials that it
    // renews.
    ApplyMeshVariants(*this, variant, Lod);

    if (DefaultPaintMaterial)
        ApplyPaintProperties(*this, variant.DefaultMaterialProperties, variant.DefaultColorProperties, false,
                             *DefaultPaintMaterial);
    for (const Panel& panel : kPanels) {
        const CarVariant::PaintPropertyOverrides& own = variant.*panel.overrides;
        // Panels on the default paint were covered above. A panel without its own material is
        // skipped here, and ApplyMeshVariant has already told of it.
        if (!own.OverrideMaterial() || !(this->*panel.paint)) continue;
        // Finish and colours are overridden apart from each other: with only CustomColors set, a
        // panel has its own colours in the default finish.
        ApplyPaintProperties(*this,
                             own.CustomFinish ? variant.*panel.finish : variant.DefaultMaterialProperties,
                             own.CustomColors ? variant.*panel.colours : variant.DefaultColorProperties,
                             own.NoDecals, *(this->*panel.paint));
    }
    ApplyWindowProperties(*this);
    if (BrakeCaliperMaterial) ApplyBrakeCaliperProperties(variant, *BrakeCaliperMaterial);
    ApplyWheelProperties(*this);
    ClearCachedLightingData();  // other materials may be shown now

    // Stored before the test for physics, so a car without it has its camber too.
    FrontWheelCamber = variant.FrontWheelCamber;
    RearWheelCamber = variant.RearWheelCamber;
    if (!CarPhysics) return;
    // The offsets go to the physics first, then the wheels are posed with an empty contact, the
    // variant's steering angle on both sides and no speed. So the car stands right before its
    // first drive.
    CarPhysics->SetWheelOffsets(variant.FrontWheelOffsets, variant.RearWheelOffsets);
    UpdateVisualWheels({}, CarPhysics->WheelColliders, variant.SteerAngle, variant.SteerAngle, 0, 0, 0);
}

// ---------------------------------------------------------------- materials

bool CarPaintwork::IsPaint(const Material& material) {
    return material.GetShader()->Title().find("Car Paint") != std::string::npos;
}

CarPaintwork::eShaderType CarPaintwork::GetDetailShaderType(const Material& material) {
    // Asks the material for a switch named like each type, in the order of their numbers. The
    // first that is on wins, so the order in the enum matters if two are set; none gives DEFAULT.
    for (int32_t number = 1; number < static_cast<int32_t>(eShaderType::LIGHT_GLASS_TINTED); ++number)
        if (const auto type = static_cast<eShaderType>(number); material.GetBool(NameOf(type))) return type;
    return eShaderType::DEFAULT;
}

bool CarPaintwork::IsWheelMaterial(const Material& material) {
    const eShaderType type = GetDetailShaderType(material);
    return type == eShaderType::WHEEL || type == eShaderType::TYRE || type == eShaderType::BRAKE_CALIPER;
}

void CarPaintwork::ReplaceMaterial(const Ref<MeshRenderer>& renderer, const Shared<Material>& old,
                                   const Shared<Material>& with) {
    // A null old material would match each empty slot and fill it, so it is refused.
    if (!renderer || !old) return;
    for (int slot = 0; slot < renderer->SlotCount(); ++slot) {
        if (renderer->SharedMaterial(slot) != old) continue;
        renderer->SetMaterial(slot, with);
        // Notes renderer, slot and former material, which is all that UnDuplicateMaterials needs
        // to go back.
        DuplicateMaterialsUndoList.push_back({renderer, slot, old});
    }
}

void CarPaintwork::UnDuplicateMaterials() {
    // Works from the newest entry to the oldest, so a slot that was replaced twice ends with its
    // first material.
    for (; !DuplicateMaterialsUndoList.empty(); DuplicateMaterialsUndoList.pop_back()) {
        const auto& [renderer, slot, material] = DuplicateMaterialsUndoList.back();
        // A renderer may be gone by now, or have fewer slots than before; such an entry is
        // dropped.
        if (!renderer || slot >= renderer->SlotCount()) continue;
        // Has to come before SetMaterial, while the slot still tells which copy to look for in the
        // list.
        std::replace(BodyDetailMaterials.begin(), BodyDetailMaterials.end(), renderer->SharedMaterial(slot),
                     material);
        renderer->SetMaterial(slot, material);
    }
    MaterialsDuplicated = false;
}

std::array<Material*, 8> CarPaintwork::WheelMaterials() const {
    // Before duplication one wheel and one tyre material serve both axles. The other six entries
    // are null, so callers must test each.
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

Vector4 CarPaintwork::EstimatedShaderDiffuseColour(const Tint& colour) {
    return ShaderColours::EnergyConserve(ShaderColours::ToLinear(colour.DiffuseColor),
                                         ShaderColours::ToLinear(colour.SpecColor));
}

// As the paint looks from 60 degrees off its normal.
Vector4 CarPaintwork::EstimatedShaderPaintDiffuseColour(const CarPaintLibrary::PaintColorProperties& colours,
                                                        eBodyMaterial material) {
    const auto vectors = colours.GetShaderColourVectors(material);
    // At 60 degrees the cosine is 0.5, so the Fresnel weight (1 - 0.5) to the given power is 2 to
    // the minus power. A power of 1 mixes both ends equally; a power of 5 gives 1/32, almost the
    // colour seen head-on.
    const Vector4 diffuse = glm::mix(vectors.PaintDiffuseColorF0, vectors.PaintDiffuseColorF90,
                                     std::exp2(-colours.PaintDiffuseFresnelPower));
    const Vector4 flakes = glm::mix(vectors.PaintSpecColorF0, vectors.PaintSpecColorF90,
                                    std::exp2(-colours.PaintSpecFresnelPower));
    // Flakes add to the colour only in metallic paint, while the clear coat is added for all
    // finishes.
    return diffuse + (material == eBodyMaterial::METALLIC ? flakes : Vector4(0)) + vectors.ClearCoatSpecColor;
}

}  // namespace torvex::game
