// What colours and paints are made of, by name.
#pragma once

#include "core/registry.h"

namespace torvex::game {

class CarPaintLibrary {
public:
    NESTED_ENUM(eBodyMaterial, int32_t, METALLIC, GLOSS, CARBON_FIBRE)

    // Of a part that isn't painted like the body: brakes, wheels, stickers.
    struct ColorProperties {
        REGISTERED_VALUE(ColorProperties)
        std::string Name;
        Colour DiffuseColor, SpecColor;
        float Roughness = 0;
    };
    // Paint looks different from the front (F0) than along its surface (F90).
    struct PaintColorProperties {
        REGISTERED_VALUE(PaintColorProperties)
        std::string Name;
        Colour PaintDiffuseColorF0, PaintDiffuseColorF90;
        float PaintDiffuseFresnelPower = 0;
        Colour PaintSpecColorF0, PaintSpecColorF90;
        float PaintSpecFresnelPower = 0;
        float FlakeNoiseScale = 0, NormalMapScale = 0;
        Colour ClearCoatSpecColor;
    };
    struct PaintMaterialProperties {
        REGISTERED_VALUE(PaintMaterialProperties)
        std::string Name;
        eBodyMaterial BodyMaterial = eBodyMaterial::GLOSS;
        float PaintRoughness = 0, ClearCoatRoughness = 0, ClearCoatReflectionRoughness = 0;
    };
};

}  // namespace torvex::game
