// One way that a car can look: from the factory, as a rival drives it, or as the player has dressed it.
#pragma once

#include "game/data/looks/car_paint_library.h"

namespace torvex::game {

// Loaded ones are shared and never changed; whoever wants another look changes a Clone().
struct CarVariant : Record {
    REGISTERED(CarVariant)
public:
    using ColorProperties = CarPaintLibrary::ColorProperties;

    // In what a panel differs from the body.
    struct PaintPropertyOverrides {
        REGISTERED_VALUE(PaintPropertyOverrides)
        bool CustomFinish = false, CustomColors = false, NoDecals = false;
        bool OverrideMaterial() const { return CustomFinish || CustomColors || NoDecals; }
    };

    static Shared<CarVariant> Load(const std::string& name);  // none when there is no such variant
    static void Forget();                                     // the next question loads them again
    static std::string GetPrefabName(const std::string& name) { return name.substr(0, name.find("__")); }

    std::string Name;        // "Halden_Coupe__Rival1"
    std::string PrefabName;  // the template of its car

    // ---- paint: of the body, and of each panel
    CarPaintLibrary::PaintMaterialProperties DefaultMaterialProperties, DoorMaterialProperties,
        WingMirrorMaterialProperties, SkirtsMaterialProperties, BootMaterialProperties,
        BonnetMaterialProperties, RoofMaterialProperties, SpoilerMaterialProperties,
        FrontBumperMaterialProperties, RearBumperMaterialProperties, FrontWingMaterialProperties,
        RearWingMaterialProperties;
    CarPaintLibrary::PaintColorProperties DefaultColorProperties, DoorColorProperties,
        WingMirrorColorProperties, SkirtsColorProperties, BootColorProperties, BonnetColorProperties,
        RoofColorProperties, SpoilerColorProperties, FrontBumperColorProperties, RearBumperColorProperties,
        FrontWingColorProperties, RearWingColorProperties;
    PaintPropertyOverrides DoorPropertyOverrides, WingMirrorPropertyOverrides, SkirtPropertyOverrides,
        BootPropertyOverrides, BonnetPropertyOverrides, RoofPropertyOverrides, SpoilerPropertyOverrides,
        FrontBumperPropertyOverrides, RearBumperPropertyOverrides, FrontWingPropertyOverrides,
        RearWingPropertyOverrides;
    // What messages call the panels; empty for the names of their nodes.
    std::string BaseMesh, BadgesMesh, DoorsMesh, WingMirrorMesh, SkirtsMesh, BootMesh, BonnetMesh, RoofMesh,
        SpoilerMesh, FrontBumperMesh, RearBumperMesh, FrontWingMesh, RearWingsMesh;

    // ---- windows; the alpha of the base colour is how much the glass hides
    bool EnableWindowColors = false, WindowTripleColors = false;
    ColorProperties WindowBaseColors{"None", {0, 0, 0, 0.25f}}, WindowColors1, WindowColors2, WindowColors3;

    // ---- wheels: spokes, lip and barrel
    bool SeparateWheelColors = false, FrontWheelTripleColors = false, RearWheelTripleColors = false;
    ColorProperties FrontWheelColors1, FrontWheelColors2, FrontWheelColors3;
    ColorProperties RearWheelColors1, RearWheelColors2, RearWheelColors3;
    Vector3 FrontWheelOffsets{0.9f, -0.35f, 1.25f},
        RearWheelOffsets{0.9f, -0.35f, -1.3f};                        // of the right ones
    float FrontWheelCamber = 0, RearWheelCamber = 0, SteerAngle = 0;  // degrees

    // ---- the decal: a picture as it is, or four masks with a tint each
    std::string DecalAlbedo;  // empty for none
    bool DecalQuadTint = false, SetDecalQuadTintsToBlackWhenNonFactoryBodyColorApplied = false;
    Vector4 DecalOpacities{1};
    ColorProperties DecalQuadTint1, DecalQuadTint2, DecalQuadTint3, DecalQuadTint4;

    // ---- brakes: the caliper, then its letters
    ColorProperties BrakeCaliperQuadTint1, BrakeCaliperQuadTint2, BrakeCaliperQuadTint3,
        BrakeCaliperQuadTint4;
};

}  // namespace torvex::game
