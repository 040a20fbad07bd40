// Three lights and an ambient colour for each stretch of a road. A car takes those of the nearest node.
#pragma once

#include "engine/engine.h"

namespace torvex {
class Material;
}

namespace torvex::game {

// Lights cars only. A directional one shines along its node's forward axis.
class SplineLight : public Component {
    REGISTERED(SplineLight)
public:
    NESTED_ENUM(LightType, int32_t, Directional, Point)

    LightType Type = LightType::Directional;
    Colour Color;
    float Intensity = 1;
    bool Specular = true;  // it draws highlights
    float Range = 10;      // metres, of a point
};

class SplineLightingNode : public Component {
    REGISTERED(SplineLightingNode)
public:
    Colour AmbientColor = Colour::kBlack;
    Ref<SplineLight> Light1, Light2, Light3;  // each may be none
};

// The nearest active one; the first while none is active; none without any.
Ref<SplineLightingNode> GetNearestLightingNode(const std::vector<Ref<SplineLightingNode>>& nodes,
                                               const Vector3& position);

// A light as it arrives at a spot.
struct InterpolatedSplineLight {
    Vector3 Dir{0};  // in which it travels
    Colour Color = Colour::kClear;
    float Specular = 0;

    static InterpolatedSplineLight Default() { return {}; }
    static InterpolatedSplineLight Interpolate(const InterpolatedSplineLight& a,
                                               const InterpolatedSplineLight& b, float t);
    static bool Compare(const InterpolatedSplineLight& a,
                        const InterpolatedSplineLight& b);  // true when alike
};

// All zero where there is no node: cars then take the scene's sun and sky.
struct InterpolatedSplineLightingNode {
    Colour AmbientColor = Colour::kClear;
    float SmokeBrightness = 0;
    InterpolatedSplineLight Light1, Light2, Light3;

    static InterpolatedSplineLightingNode Default() { return {Colour::kBlack, 1, {-kUp, Colour::kWhite}}; }
    static bool Compare(const InterpolatedSplineLightingNode& a, const InterpolatedSplineLightingNode& b);
};

struct InterpolatedSplineLighting {
    static constexpr const char* SpecularLightKeywords[] = {"ONE_SPEC_LIGHT", "TWO_SPEC_LIGHTS"};

    static InterpolatedSplineLightingNode GetLights(const Ref<SplineLightingNode>& node,
                                                    const Vector3& position);
    static InterpolatedSplineLight GetInterpolatedLight(const Ref<SplineLight>& light,
                                                        const Vector3& position);
    static void SetShaderKeywords(Material& material, int specularLights);
};

}  // namespace torvex::game
