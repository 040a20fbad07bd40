/*
 * Works out the light at a position beside a track from hand-placed nodes. GetNearestLightingNode
 * finds a node, and GetLights turns its ambient colour and up to three lights into plain values
 * for that position. Those values can be blended with Interpolate and checked with Compare, which
 * is true when two are alike.
 */
#include "game/scenery/spline_lighting.h"

#include "engine/render/material.h"

namespace torvex::game {
namespace {

constexpr float kAlike = 1e-10f;  // the square of a difference that doesn't count

bool IsAlike(const Colour& a, const Colour& b) {
    const Vector4 gap(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
    return glm::dot(gap, gap) < kAlike;
}
Colour Times(const Colour& colour, float factor) {
    // Alpha is scaled as well, so IsAlike sees a change of strength there too.
    return {colour.r * factor, colour.g * factor, colour.b * factor, colour.a * factor};
}

}  // namespace

DESCRIBE(SplineLight, Component) { FIELDS(Type, Color, Intensity, Specular, Range); }
DESCRIBE(SplineLightingNode, Component) { FIELDS(AmbientColor, Light1, Light2, Light3); }

Ref<SplineLightingNode> GetNearestLightingNode(const std::vector<Ref<SplineLightingNode>>& nodes,
                                               const Vector3& position) {
    if (nodes.empty()) return nullptr;
    // If no node is active, the first one is returned all the same, and that may be null.
    const Ref<SplineLightingNode>* nearest = &nodes.front();
    float least = std::numeric_limits<float>::infinity();
    for (const Ref<SplineLightingNode>& node : nodes) {
        if (!node || !node->GetNode()->IsActive()) continue;
        const Vector3 way = node->GetNode()->Position() - position;
        // Squared distances are enough for comparing. At equal distance the earlier node stays.
        if (Dot(way, way) >= least) continue;
        least = Dot(way, way);
        nearest = &node;
    }
    return *nearest;
}

InterpolatedSplineLight InterpolatedSplineLight::Interpolate(const InterpolatedSplineLight& a,
                                                             const InterpolatedSplineLight& b, float t) {
    t = Clamp01(t);
    // Directions are blended in a straight line, which shortens them, hence the normalising.
    // Specular may end up between 0 and 1 here, though a single light has either 0 or 1.
    return {Normalised(Lerp(a.Dir, b.Dir, t)), Lerp(a.Color, b.Color, t), Lerp(a.Specular, b.Specular, t)};
}

bool InterpolatedSplineLight::Compare(const InterpolatedSplineLight& a, const InterpolatedSplineLight& b) {
    // Specular has to match exactly, unlike direction and colour, which may differ by less than
    // 1e-5 in length.
    return Dot(a.Dir - b.Dir, a.Dir - b.Dir) < kAlike && IsAlike(a.Color, b.Color) &&
           a.Specular == b.Specular;
}

bool InterpolatedSplineLightingNode::Compare(const InterpolatedSplineLightingNode& a,
                                             const InterpolatedSplineLightingNode& b) {
    return IsAlike(a.AmbientColor, b.AmbientColor) && a.SmokeBrightness == b.SmokeBrightness &&
           InterpolatedSplineLight::Compare(a.Light1, b.Light1) &&
           InterpolatedSplineLight::Compare(a.Light2, b.Light2) &&
           InterpolatedSplineLight::Compare(a.Light3, b.Light3);
}

InterpolatedSplineLightingNode InterpolatedSplineLighting::GetLights(const Ref<SplineLightingNode>& node,
                                                                     const Vector3& position) {
    if (!node) return {};
    return {node->AmbientColor, 0, GetInterpolatedLight(node->Light1, position),
            GetInterpolatedLight(node->Light2, position), GetInterpolatedLight(node->Light3, position)};
}

InterpolatedSplineLight InterpolatedSplineLighting::GetInterpolatedLight(const Ref<SplineLight>& light,
                                                                         const Vector3& position) {
    if (!light) return {};
    const float specular = light->Specular ? 1 : 0;
    switch (light->Type) {
        case SplineLight::LightType::Directional:
            // Dir is the way the light travels, not the way to the lamp; the point light below
            // keeps to that as well.
            return {light->GetNode()->Forward(), Times(light->Color, light->Intensity), specular};
        case SplineLight::LightType::Point: {
            const Vector3 way = position - light->GetNode()->Position();
            // Falls from 1 at the lamp to 0 at Range and is squared below: at 5 m of a range of
            // 10, a quarter of the intensity is left. A Range of 0 or less gives no light instead
            // of a division by zero.
            const float left = light->Range > 0 ? Clamp01(1 - Length(way) / light->Range) : 0;
            return {Normalised(way), Times(light->Color, light->Intensity * left * left), specular};
        }
    }
    // Reached only by a type that the switch doesn't handle; the light then counts as black.
    Debug::LogError("Spline lighting doesn't support light type {0}", light->Type);
    return {Vector3(0), Colour::kClear, specular};
}

void InterpolatedSplineLighting::SetShaderKeywords(Material& material, int specularLights) {
    // The keywords stand for 1, 2 and so on, so at most one is on. A count of 0, or one beyond the
    // list, turns them all off.
    for (int i = 0; i < std::ssize(SpecularLightKeywords); ++i)
        material.Set(SpecularLightKeywords[i], specularLights == i + 1);
}

}  // namespace torvex::game
