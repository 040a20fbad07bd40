#include "generator/forms/noise.h"
#include "generator/forms/parallel.h"
#include "generator/forms/shapes.h"
#include "generator/tracks/plants.h"
#include "generator/tracks/road.h"
#include "generator/tracks/things.h"

namespace torvex::generator {
namespace {

constexpr int kShapes = 3;  // of each kind

// What grows in one square beside the road. Every square draws from a seed of its own, so a plant more or less
// changes nothing elsewhere.
std::optional<Instance> GrowAt(const Place::Plants& rule, int seed, const Place& place, const Layout& layout,
                               const RoadLine& road, const Land& land, int step, int side, float out) {
    Dice dice(
        uint32_t(int64_t(seed) * 977 + int64_t(step) * 131071 + side * 8191 + int64_t(out * 7) * 524287));
    float jitter = dice.Unit(), slide = dice.Unit();
    if (rule.isLined) jitter = 0.1f, slide = 0.5f;
    const float chance = dice.Unit(), size = dice.Unit();
    const float turn = dice.Unit(), hue = dice.Unit();
    const Section& s = road.At(float(step) * rule.every);
    const std::string& beside = layout.LandAt(s.distance).side[side > 0];
    if (!rule.beside.empty() &&
        std::find(rule.beside.begin(), rule.beside.end(), beside) == rule.beside.end())
        return {};
    const Vector3 p = s.at + s.right * (float(side) * (s.half + out + jitter * rule.every)) +
                      s.ahead * ((slide - 0.5f) * rule.every);
    const Vector2 flat(p.x, p.z);
    if (chance > rule.share + 1.3f * Noise(flat / rule.clump + Vector2(float(seed) * 3.1f))) return {};

    constexpr float kHill = 20;  // metres to each side that the rock over a tunnel covers
    if (const Edge* edge = EdgeAt(place, layout, s, side > 0); edge && edge->isTunnel && out < kHill)
        return {};

    const Land::Spot spot = land.At(flat);
    // Another stretch of road may pass here, or lie nearer and have planted the spot already.
    const float along = road[spot.section].distance;
    if (spot.away < rule.from || std::fabs(along - s.distance) > rule.every * 2 + out * 0.6f) return {};
    if (spot.height < rule.low || spot.height > rule.high) return {};
    if (spot.height < spot.water + 0.2f && rule.sink == 0) return {};
    const float upright = land.Normal(flat).y;
    if (rule.rocky > 0 ? upright > std::cos(Radians(rule.rocky)) : upright < std::cos(Radians(rule.steep)))
        return {};

    const float scale = Lerp(rule.small, rule.large, size * size);
    const float yaw =
        rule.isLined ? std::atan2(s.ahead.x, s.ahead.z) + float(side) * kPi / 2 : turn * 2 * kPi;
    return Instance{int(hue * (kShapes - 0.001f)), StretchOf(along),
                    // Far from the road the land is drawn coarsely; nothing may float above it.
                    Placed({flat.x, spot.height - rule.sink * scale - spot.away * 0.006f, flat.y}, yaw, 0, 0,
                           Vector3(scale)),
                    Lerp(Vector3(0.82f, 0.9f, 0.85f), Vector3(1.2f, 1.08f, 1.0f), hue)};
}

}  // namespace

void Scatter(Scenery& scenery, const Place& place, const Layout& layout, const RoadLine& road,
             const Land& land) {
    int seed = 1;
    for (const Place::Plants& rule : place.plants) {
        const int first = int(scenery.models.size());
        for (uint32_t own = uint32_t(seed * 16); own < uint32_t(seed * 16 + kShapes); ++own)
            scenery.models.push_back(IsPlant(rule.kind) ? GrowPlant(rule, own)
                                                        : BuildThing(rule.kind, place, own));
        // Walks along the road and looks outwards on both sides, so that far land costs nothing.
        std::vector<std::vector<Instance>> grown(size_t(road.Length() / rule.every));
        InParallel(int(grown.size()), [&](int from, int to) {
            for (int step = from; step < to; ++step)
                for (int side = -1; side <= 1; side += 2)
                    for (float out = rule.from; out < rule.to; out += rule.every)
                        if (const auto plant = GrowAt(rule, seed, place, layout, road, land, step, side, out))
                            grown[size_t(step)].push_back(*plant);
        });
        for (const auto& plants : grown)
            for (Instance plant : plants) {
                plant.model += first;
                plant.isScattered = true;
                scenery.things.push_back(plant);
            }
        ++seed;
    }
}

}  // namespace torvex::generator
