/*
 * Puts lights on the renderer's list while they are enabled, names the fields that their data and
 * a sky's may set, and works out a sky's mean light and the direction to its sun.
 */
#include "engine/render/light.h"

#include "engine/render/gpu.h"

namespace torvex {

DESCRIBE(Light, Component) { FIELDS(m_kind, m_colour, m_strength, m_range, m_angle, m_castsShadows); }
DESCRIBE(Environment, DataAsset) {
    FIELDS(zenith, horizon, glow, ground, cloudLight, cloudShade, clouds, cloudScale, banks, haze, stars,
           seed);
    FIELDS(sunElevation, sunAzimuth, sunColour, sunStrength);
    FIELDS(fog, fogStart, fogDensity, fogHeightFalloff, fogMaxOpacity);
    FIELDS(exposure, ambient, contrast, saturation, warmth, bloom);
}

void Light::OnEnable() { gpu::Show(*this); }
void Light::OnDisable() { gpu::Hide(*this); }

Shared<Environment> Environment::FromFile(const std::string& path) {
    const Shared<Environment> environment = DataAsset::FromFile(path).As<Environment>();
    if (!environment) throw ContentError("line 1: \"Environment:\" is expected");
    return environment;
}

Vector3 Environment::SkyLight() const {
    constexpr int kSteps = 64;
    Vector3 above(0);
    for (int i = 0; i < kSteps; ++i) {  // equal shares of what a surface gets from each height
        // Takes the middle of each share: the first is at 0.088, the last at 0.996.
        const float up = std::sqrt((static_cast<float>(i) + 0.5f) / kSteps);
        // The floor of 0.01 keeps a haze of 0 from dividing by zero.
        above += Lerp(horizon, zenith, 1 - std::exp(-up / std::max(haze, 0.01f))) / float(kSteps);
    }
    // Clouds replace at most 60% of the clear sky: at 0.5, 30%.
    return Lerp(above, (cloudLight + cloudShade) * 0.5f, clouds * 0.6f);
}

Vector3 Environment::ToSun() const { return FromEuler({-sunElevation, sunAzimuth, 0}) * kForward; }

}  // namespace torvex
