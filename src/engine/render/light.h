// Lights, and the ambient lighting of a scene.
#pragma once

#include "engine/object/component.h"

namespace torvex {

struct GpuLight;

// Shines from its node, a sun and a spot along its forward axis.
class Light : public Component {
    REGISTERED(Light)
public:
    NESTED_ENUM(Kind, uint8_t, Sun, Point, Spot)

    Kind m_kind = Kind::Point;
    Colour m_colour = Colour::kWhite;
    float m_strength = 1;  // of a sun: light that falls on a surface; of a lamp: at one metre
    float m_range = 10;    // metres
    float m_angle = 60;    // degrees, from edge to edge of a spot's cone
    bool m_castsShadows = false;

    void OnEnable() override;
    void OnDisable() override;

    std::shared_ptr<GpuLight> m_gpu;  // for the renderer
};

// Sky, sun and air of a place. content/environments/NAME.yaml holds "Environment: {…}".
class Environment : public DataAsset {
    REGISTERED(Environment)
public:
    static constexpr std::string_view kFolder = "environments";
    static Shared<Environment> FromFile(const std::string& path);

    // ---- the sky; colours are light, red, green and blue
    Vector3 zenith{0.10f, 0.22f, 0.55f}, horizon{0.55f, 0.65f, 0.80f};
    Vector3 glow{1.2f, 0.9f, 0.6f};  // round the sun
    Vector3 ground{0.10f, 0.10f, 0.10f};
    Vector3 cloudLight{1.0f}, cloudShade{0.45f, 0.48f, 0.55f};
    float clouds = 0.4f;  // 0 to 1: thin ones overhead
    float cloudScale = 1;
    float banks = 0.5f;  // 0 to 1: heaped ones over the horizon
    float haze = 0.25f;  // how far the horizon's colour reaches up
    float stars = 0;
    int32_t seed = 1;

    // ---- the sun
    float sunElevation = 35, sunAzimuth = 40;  // degrees above the horizon, and to the right of north (z)
    Vector3 sunColour{1.0f, 0.9f, 0.75f};
    float sunStrength = 4;

    // ---- the air
    Vector3 fog{0.6f, 0.7f, 0.85f};
    float fogStart = 60;              // metres
    float fogDensity = 0.3f;          // per kilometre
    float fogHeightFalloff = 0.004f;  // how fast it thins out with height
    float fogMaxOpacity = 0.9f;       // what it covers at most, 0 to 1

    // ---- the picture
    float exposure = 0;  // stops
    float ambient = 1;   // strength of the sky's light
    float contrast = 1.05f, saturation = 1.1f, warmth = 0, bloom = 0.08f;

    Vector3 ToSun() const;
    Vector3 SkyLight() const;  // what the sky makes of a white surface that looks up, without the sun
};

}  // namespace torvex
