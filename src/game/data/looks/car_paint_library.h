// What colours and paints are made of, and the artists' collection of them.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// How colours reach the shaders of cars. There, light is the square of each channel.
struct ShaderColours {
    static Vector4 ToLinear(const Colour& colour) { return ToLinear(colour, colour.a); }
    static Vector4 ToLinear(const Colour& c, float alpha) { return {c.r * c.r, c.g * c.g, c.b * c.b, alpha}; }
    // What a surface mirrors can't also be scattered.
    static Vector4 EnergyConserve(const Vector4& diffuse, const Vector4& specular);
};

// Its records are values: whoever holds one has his own.
class CarPaintLibrary : public Record {
    REGISTERED(CarPaintLibrary)
public:
    static constexpr const char* ResourceName = "CarPaintLibrary";
    NESTED_ENUM(eBodyMaterial, int32_t, METALLIC, GLOSS, CARBON_FIBRE)

    // CompareTo is 0 for records that say the same. Else the first difference gives the sign: the other's against this.

    struct DecalMaterialProperties {
        REGISTERED_VALUE(DecalMaterialProperties)
        std::string Name = "None";
        float Roughness = 0.1f, Metalness = 0;

        int CompareTo(const DecalMaterialProperties& other) const;
    };
    // Of a part that isn't painted like the body: brakes, wheels, windows, stickers.
    struct ColorProperties {
        REGISTERED_VALUE(ColorProperties)
        std::string Name = "None";
        Colour DiffuseColor, SpecColor{0.2f, 0.2f, 0.2f};
        float Roughness = 0.1f;

        int CompareTo(const ColorProperties& other) const;
    };
    // Paint looks different from the front (F0) than along its surface (F90).
    struct PaintColorProperties {
        REGISTERED_VALUE(PaintColorProperties)
        std::string Name = "None";
        Colour PaintDiffuseColorF0{1, 0.6f, 0}, PaintDiffuseColorF90{1, 0, 0};
        float PaintDiffuseFresnelPower = 0.25f;
        Colour PaintSpecColorF0{0.75f, 0.45f, 0}, PaintSpecColorF90{0.75f, 0, 0};  // of metallic paint
        float PaintSpecFresnelPower = 0.25f;
        float FlakeNoiseScale = 10,
              NormalMapScale = 0.006f;  // how fine the flakes are, and how far they tilt
        Colour ClearCoatSpecColor{0.1f, 0.1f, 0.1f};

        struct ShaderColourVectors {
            Vector4 PaintDiffuseColorF0, PaintDiffuseColorF90, PaintSpecColorF0, PaintSpecColorF90,
                ClearCoatSpecColor;
        };
        ShaderColourVectors GetShaderColourVectors(eBodyMaterial material) const;
        int CompareTo(const PaintColorProperties& other) const;
    };
    struct PaintMaterialProperties {
        REGISTERED_VALUE(PaintMaterialProperties)
        std::string Name = "None";
        eBodyMaterial BodyMaterial = eBodyMaterial::METALLIC;
        float PaintRoughness = 0.94f, ClearCoatRoughness = 0.142f, ClearCoatReflectionRoughness = 0.04f;

        int CompareTo(const PaintMaterialProperties& other) const;
    };
    struct PaintColorPropertiesGroup {
        REGISTERED_VALUE(PaintColorPropertiesGroup)
        std::string GroupName;
        std::vector<PaintColorProperties> Colors;
    };

    std::vector<DecalMaterialProperties> DecalFinishes;
    std::vector<PaintMaterialProperties> Finishes;
    std::vector<PaintColorPropertiesGroup> ColorGroups;
    std::vector<ColorProperties> Colors;

    // For review outside the game: a sheet below the folder, named by the time. An empty list writes none.
    void SaveFinishesToCSV(const std::string& dataFolder, DateTime now) const;
    void SaveColorsToCSV(const std::string& dataFolder, DateTime now) const;
    void SaveColorGroupsToCSV(const std::string& dataFolder, DateTime now) const;
};

}  // namespace torvex::game
