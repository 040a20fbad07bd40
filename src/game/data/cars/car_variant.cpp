/*
 * Loads car variants by name and keeps them in one map, so that everyone who asks for a name gets
 * the same shared object. The descriptions pair the text keys of a variant with its members, from
 * the paint of body and panels to glass, wheels, decal and brakes. CarVariant::Load looks in
 * g_variants first and turns to the data source only for a name that the map lacks;
 * CarVariant::Forget empties the map, so the next Load of a name asks the data source again.
 */
#include "game/data/cars/car_variant.h"

#include "game/data/data_source.h"

namespace torvex::game {
namespace {

// By full variant name. A null value is an answer too: the name has been asked for and gave no
// variant.
TextMap<Shared<CarVariant>> g_variants;

}  // namespace

DESCRIBE_VALUE(CarVariant::PaintPropertyOverrides) {
    // OverrideMaterial() has no key, since it is worked out from these three flags on each call.
    KEYS("CustomFinish", CustomFinish, "CustomColors", CustomColors, "NoDecals", NoDecals);
}
DESCRIBE(CarVariant, Record) {
    KEYS("Name", Name, "PrefabName", PrefabName);
    KEYS("DefaultMaterialProperties", DefaultMaterialProperties, "DoorMaterialProperties",
         DoorMaterialProperties, "WingMirrorMaterialProperties", WingMirrorMaterialProperties,
         "SkirtsMaterialProperties", SkirtsMaterialProperties, "BootMaterialProperties",
         BootMaterialProperties, "BonnetMaterialProperties", BonnetMaterialProperties,
         "RoofMaterialProperties", RoofMaterialProperties, "SpoilerMaterialProperties",
         SpoilerMaterialProperties, "FrontBumperMaterialProperties", FrontBumperMaterialProperties,
         "RearBumperMaterialProperties", RearBumperMaterialProperties, "FrontWingMaterialProperties",
         FrontWingMaterialProperties, "RearWingMaterialProperties", RearWingMaterialProperties);
    KEYS("DefaultColorProperties", DefaultColorProperties, "DoorColorProperties", DoorColorProperties,
         "WingMirrorColorProperties", WingMirrorColorProperties, "SkirtsColorProperties",
         SkirtsColorProperties, "BootColorProperties", BootColorProperties, "BonnetColorProperties",
         BonnetColorProperties, "RoofColorProperties", RoofColorProperties, "SpoilerColorProperties",
         SpoilerColorProperties, "FrontBumperColorProperties", FrontBumperColorProperties,
         "RearBumperColorProperties", RearBumperColorProperties, "FrontWingColorProperties",
         FrontWingColorProperties, "RearWingColorProperties", RearWingColorProperties);
    // Eleven sets against twelve of paint: these say how a panel differs from the body, so the
    // body has none. The key has Skirt here but Skirts in the paint and mesh keys.
    KEYS("DoorPropertyOverrides", DoorPropertyOverrides, "WingMirrorPropertyOverrides",
         WingMirrorPropertyOverrides, "SkirtPropertyOverrides", SkirtPropertyOverrides,
         "BootPropertyOverrides", BootPropertyOverrides, "BonnetPropertyOverrides", BonnetPropertyOverrides,
         "RoofPropertyOverrides", RoofPropertyOverrides, "SpoilerPropertyOverrides", SpoilerPropertyOverrides,
         "FrontBumperPropertyOverrides", FrontBumperPropertyOverrides, "RearBumperPropertyOverrides",
         RearBumperPropertyOverrides, "FrontWingPropertyOverrides", FrontWingPropertyOverrides,
         "RearWingPropertyOverrides", RearWingPropertyOverrides);
    KEYS("BaseMesh", BaseMesh, "BadgesMesh", BadgesMesh, "DoorsMesh", DoorsMesh, "WingMirrorMesh",
         WingMirrorMesh, "SkirtsMesh", SkirtsMesh, "BootMesh", BootMesh, "BonnetMesh", BonnetMesh, "RoofMesh",
         RoofMesh, "SpoilerMesh", SpoilerMesh, "FrontBumperMesh", FrontBumperMesh, "RearBumperMesh",
         RearBumperMesh, "FrontWingMesh", FrontWingMesh, "RearWingsMesh", RearWingsMesh);
    KEYS("EnableWindowColors", EnableWindowColors, "WindowTripleColors", WindowTripleColors,
         "WindowBaseColors", WindowBaseColors, "WindowColors1", WindowColors1, "WindowColors2", WindowColors2,
         "WindowColors3", WindowColors3);
    // The two TripleColors keys hold flags; the colours themselves are under the keys numbered 1
    // to 3.
    KEYS("SeparateWheelColors", SeparateWheelColors, "FrontWheelTripleColors", FrontWheelTripleColors,
         "RearWheelTripleColors", RearWheelTripleColors, "FrontWheelColors1", FrontWheelColors1,
         "FrontWheelColors2", FrontWheelColors2, "FrontWheelColors3", FrontWheelColors3, "RearWheelColors1",
         RearWheelColors1, "RearWheelColors2", RearWheelColors2, "RearWheelColors3", RearWheelColors3,
         "FrontWheelOffsets", FrontWheelOffsets, "RearWheelOffsets", RearWheelOffsets, "FrontWheelCamber",
         FrontWheelCamber, "RearWheelCamber", RearWheelCamber, "SteerAngle", SteerAngle);
    // DecalQuadTint without a number is the flag that chooses the four masks, and DecalQuadTint1
    // to 4 are their colours.
    KEYS("DecalAlbedo", DecalAlbedo, "DecalQuadTint", DecalQuadTint,
         "SetDecalQuadTintsToBlackWhenNonFactoryBodyColorApplied",
         SetDecalQuadTintsToBlackWhenNonFactoryBodyColorApplied, "DecalOpacities", DecalOpacities,
         "DecalQuadTint1", DecalQuadTint1, "DecalQuadTint2", DecalQuadTint2, "DecalQuadTint3", DecalQuadTint3,
         "DecalQuadTint4", DecalQuadTint4, "BrakeCaliperQuadTint1", BrakeCaliperQuadTint1,
         "BrakeCaliperQuadTint2", BrakeCaliperQuadTint2, "BrakeCaliperQuadTint3", BrakeCaliperQuadTint3,
         "BrakeCaliperQuadTint4", BrakeCaliperQuadTint4);
}

// The result is shared with every other caller of the same name, so a change to it would show on
// all their cars. Test it for null before use.
Shared<CarVariant> CarVariant::Load(const std::string& name) {
    if (const auto found = g_variants.find(name); found != g_variants.end()) return found->second;
    // "Halden_Coupe__Rival1" has the double underscore at position 12 and goes on to the resource
    // check; "Halden_Coupe" has only a single one, so it is refused without a read.
    const bool exists = name.find("__") != name.npos && DatabaseAssetUtility::ReadResource(name);
    // Null is stored as well, so a variant that is added later stays unseen until Forget().
    return g_variants[name] =
               exists ? DatabaseAssetUtility::TryLoadDatabaseAsset<CarVariant>(name, Topic::Templates)
                      : nullptr;
}

void CarVariant::Forget() { g_variants.clear(); }

}  // namespace torvex::game
