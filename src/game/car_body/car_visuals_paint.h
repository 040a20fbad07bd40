// What a car's parts are painted with. All cars of a model share their materials, so each car takes its own copies, and
// gives the shared ones back at its end.
#pragma once

#include "engine/render/mesh.h"
#include "game/data/cars/car_variant.h"

namespace torvex::game {

struct CarPaintwork {
    static constexpr int OpaqueWheelRenderQueue = 2030, AlphaWheelRenderQueue = 3000, BadgeRenderQueue = 3001;

    // The kind of a detail material, told by its keyword.
    NESTED_ENUM(eShaderType, int32_t, DEFAULT, TYRE, WHEEL, BADGE, LIGHT, LIGHT_GLASS, WINDOW, CARBON_FIBRE,
                BRAKE_CALIPER, LIGHT_GLASS_TINTED)

    using Materials = std::vector<Shared<Material>>;
    struct DuplicateMaterialUndo {
        Ref<MeshRenderer> Renderer;
        int Index;
        Shared<torvex::Material> Material;
    };

    // ---- what all cars of the model share
    bool FoundOriginalMaterials = false;
    Shared<Material> OriginalPaintMaterial, OriginalWheelMaterial, OriginalTyreMaterial,
        OriginalBrakeCaliperMaterial, OriginalBrakeLightGlowMaterial, OriginalHeadLightGlowMaterial;
    Shared<Texture> DecalTexture;

    // ---- this car's own; those of lamps are in CarLighting
    bool MaterialsDuplicated = false;
    Shared<Material> DefaultPaintMaterial, DoorPaintMaterial, WingMirrorPaintMaterial, SkirtPaintMaterial,
        BootPaintMaterial, BonnetPaintMaterial, RoofPaintMaterial, SpoilerPaintMaterial,
        FrontBumperPaintMaterial, RearBumperPaintMaterial, FrontWingPaintMaterial, RearWingPaintMaterial;
    Shared<Material> FrontWheelMaterial, RearWheelMaterial, FrontTyreMaterial, RearTyreMaterial,
        FrontWheelSpokesMaterial, RearWheelSpokesMaterial, FrontWheelSpokesBlurredMaterial,
        RearWheelSpokesBlurredMaterial, BrakeCaliperMaterial, DetailsWheelMaterial;
    Materials BodyDetailMaterials;
    std::vector<DuplicateMaterialUndo> DuplicateMaterialsUndoList;

    // ---- what is shown now
    std::vector<Shared<Mesh>> ActiveBodyMeshes;
    Materials ActiveBodyPaintMaterials, ActiveBodyDetailMaterials;

    const Shared<Material>& GetPaintMaterial() const { return DefaultPaintMaterial; }
    const Shared<Material>& GetWheelMaterial() const { return FrontWheelSpokesMaterial; }
    const Shared<Material>& GetCaliperMaterial() const { return BrakeCaliperMaterial; }
    std::array<Material*, 8> WheelMaterials() const;  // each may be none

    // Puts a material in another's place, until the original ones come back.
    void ReplaceMaterial(const Ref<MeshRenderer>& renderer, const Shared<Material>& old,
                         const Shared<Material>& with);
    void UnDuplicateMaterials();

    static bool IsPaint(const Material& material);
    static eShaderType GetDetailShaderType(const Material& material);
    static bool IsWheelMaterial(const Material& material);
    static Vector4 EstimatedShaderDiffuseColour(const CarPaintLibrary::ColorProperties& colour);
    static Vector4 EstimatedShaderPaintDiffuseColour(const CarPaintLibrary::PaintColorProperties& colours,
                                                     CarPaintLibrary::eBodyMaterial material);
};

}  // namespace torvex::game
