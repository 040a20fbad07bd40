#include "engine/render/light.h"

#include "engine/render/gpu.h"

namespace torvex {

DESCRIBE(Light, Component) { FIELDS(m_kind, m_colour, m_strength, m_range, m_angle, m_castsShadows); }
DESCRIBE(Environment, DataAsset) {
    FIELDS(zenith, horizon, glow, ground, cloudLight, cloudShade, clouds, cloudScale, banks, haze, stars,
           seed);
    FIELDS(sunHeight, sunTurn, sunColour, sunStrength);
    FIELDS(fog, fogStart, fogDensity, fogFall, fogMost);
    FIELDS(exposure, ambient, contrast, saturation, warmth, bloom);
}

void Light::OnEnable() { gpu::Show(*this); }
void Light::OnDisable() { gpu::Hide(*this); }

Shared<Environment> Environment::FromFile(const std::string& path) {
    const Shared<Environment> environment = DataAsset::FromFile(path).As<Environment>();
    if (!environment) throw ContentError("line 1: \"Environment:\" is expected");
    return environment;
}

Vector3 Environment::ToSun() const { return FromEuler({-sunHeight, sunTurn, 0}) * kForward; }

}  // namespace torvex
