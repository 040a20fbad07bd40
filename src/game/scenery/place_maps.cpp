// Where a road runs through rock: a picture of the light along it, for the shaders.
#include "game/scenery/place_lighting.h"
#include "game/scenery/projected_light.h"

namespace torvex::game {
namespace {

constexpr int kPixels = 512;
constexpr float kReach = 13;  // metres from the middle of the road to behind a tunnel's wall
constexpr float kRoof = 12;   // metres over the road, above every ceiling

uint8_t ToByte(float share) { return static_cast<uint8_t>(Clamp01(share) * 255 + 0.5f); }

// Calls paint with each pixel round a place on the map.
template <class Paint>
void PaintDisc(Pixels& map, const Vector2& middle, float radius, const Paint& paint) {
    const auto first = [&](float place) { return std::clamp(ToInt32(place - radius), 0, kPixels - 1); };
    const auto last = [&](float place) { return std::clamp(ToInt32(place + radius) + 1, 0, kPixels - 1); };
    for (int y = first(middle.y); y <= last(middle.y); ++y)
        for (int x = first(middle.x); x <= last(middle.x); ++x)
            if (glm::distance(middle, Vector2(x, y) + 0.5f) <= radius)
                paint(map.At(x, kPixels - 1 - y));  // the lowest row comes first for shaders
}

}  // namespace

bool PlaceLighting::Spot::IsInTunnel() const { return sky <= kShades / 8; }

// The height reaches further than the shares, so that it is the same wherever those fade.
void PlaceLighting::AddMaps(const std::vector<Spot>& spots) {
    if (std::ranges::none_of(spots, &Spot::IsInTunnel)) return;
    Vector3 low = spots.front().position, high = low;
    for (const Spot& spot : spots) {
        low = glm::min(low, spot.position);
        high = glm::max(high, spot.position);
    }
    low -= 4 * kReach;
    high += 4 * kReach;
    const float width = std::max(high.x - low.x, high.z - low.z), pixel = width / kPixels;

    Pixels map(kPixels, kPixels);
    for (size_t i = 0; i < map.rgba.size(); i += 4) map.rgba[i] = map.rgba[i + 2] = map.rgba[i + 3] = 255;
    const auto paint = [&](const Spot& spot, float radius, const auto& brush) {
        PaintDisc(map, Vector2(spot.position.x - low.x, spot.position.z - low.z) / pixel,
                  std::max(radius / pixel, 0.75f), brush);
    };
    for (const Spot& spot : spots)
        paint(spot, kReach + 3 * pixel,
              [&](uint8_t* to) { to[1] = ToByte((spot.position.y - low.y) / (high.y - low.y)); });
    for (const Spot& spot : spots) {
        const float sky = static_cast<float>(spot.sky) / kShades;
        if (sky > 0.5f) continue;
        paint(spot, kReach, [&](uint8_t* to) {
            to[0] = ToByte(Fraction(sky, 0.1f, 0.5f));
            to[2] = ToByte(SkyShare(spot.sky));
        });
    }

    const auto texture = torvex::Make<Texture>(std::move(map));
    texture->m_repeats = false;
    const Ref<ProjectedTrackLightmap> surfaces = GetNode()->Add<ProjectedTrackLightmap>();
    surfaces->m_projectedLightmap = texture;
    surfaces->m_lightmapScaleOffset = Vector4(1, 1, -low.x, -low.z) / width;
    surfaces->m_heightScaleOffset = Vector2(1, -low.y - kRoof) / (high.y - low.y);
    const Ref<WorldSpaceProbemap> particles = GetNode()->Add<WorldSpaceProbemap>();
    particles->m_worldSpaceProbemap = texture;
    particles->m_scaleAndOffset = {width, width, -low.x, -low.z};
}

}  // namespace torvex::game
