/*
 * Builds an island from its half sizes and a list of named pins, as a land mesh, a sea mesh and a
 * template of pin nodes. Everything stands on one height function, which itself measures the
 * distance to the road, so the road is sampled from a spline through the pins before any height is
 * asked for. The grid of land and sea goes in first; road, trees and pins then join the same land
 * mesh, each set at the height of the ground below it.
 */
#include "generator/hubs/island.h"

#include "core/motion.h"
#include "core/spline.h"
#include "generator/forms/noise.h"
#include "generator/forms/shapes.h"
#include "generator/node_text.h"

namespace torvex::generator {
namespace {

struct Island {
    Vector2 half;               // metres from its middle to its shores
    std::vector<Vector3> road;  // a point every metre or so

    // Measures on the flat, without y, against every road point, and each call of Height pays for
    // that. With no road points it returns 1e9, which Height takes as far away.
    float ToRoad(const Vector2& p) const {
        float nearest = 1e9f;
        for (const Vector3& point : road)
            nearest = std::min(nearest, glm::distance(p, Vector2(point.x, point.z)));
        return nearest;
    }
    // Below 0 lies the sea. Hills keep away from the road.
    float Height(const Vector2& p) const {
        const float inland = 1 - glm::length(p / half) + 0.3f * Cloudy(p * 0.022f + 3.0f, 4);
        const float away = ToRoad(p);
        // The higher of two shapes wins: a shore that levels off at 2.6 m inland, and a bank that
        // is 2 m high on the road and falls to 0 at 8 m from it. As hills start 4 m away, road
        // points lie between 2 and 2.6 m, even across water.
        const float lowland =
            std::max(inland < 0 ? inland * 26 : 2.6f * std::tanh(inland * 10), 2 - away * 0.25f);
        return lowland +
               20 * Smoothstep(0.1f, 0.6f, inland) * Smoothstep(4, 26, away) * (0.25f + Ridged(p * 0.03f, 4));
    }
};

Vector3 GroundColour(const Vector3& at, float steepness) {
    const float patch = Cloudy(Vector2(at.x, at.z) * 0.07f, 3);
    Vector3 colour = Lerp(Vector3(0.13f, 0.27f, 0.06f), Vector3(0.3f, 0.36f, 0.09f), Clamp01(0.5f + patch));
    colour = Lerp(Vector3(0.72f, 0.6f, 0.38f), colour, Smoothstep(1.1f, 1.7f, at.y + 0.5f * patch));
    return Lerp(colour, Vector3(0.36f, 0.32f, 0.28f), Smoothstep(0.2f, 0.36f, steepness + at.y * 0.008f));
}

void AddLandAndSea(Mesh& land, Mesh& sea, const Island& island) {
    constexpr int kCells = 220;
    for (int x = 0; x <= kCells; ++x)
        for (int z = 0; z <= kCells; ++z) {
            // Fine over the island; the outermost cells reach to the horizon.
            const Vector2 share = Vector2(x, z) * (2.0f / kCells) - 1.0f;
            // At share 0.9 the power is about 0.002, so p lies near 1.22 half sizes; at share 1 it
            // lies at 7.35.
            const Vector2 p =
                island.half * (1.35f * share + 6.0f * share * glm::pow(glm::abs(share), Vector2(60)));
            const Vector3 at(p.x, island.Height(p), p.y);
            const Vector3 normal = Normalised({at.y - island.Height(p + Vector2(0.6f, 0)), 0.6f,
                                               at.y - island.Height(p + Vector2(0, 0.6f))});
            // Both meshes get a corner at every grid point, so the index d from land serves for
            // sea too. That holds only while both start with equally many vertices.
            sea.Add({{p.x, 0, p.y}, kUp, {-at.y, p.x * 0.21f + p.y * 0.13f}});
            const uint32_t d = land.Add({at, normal, p, Vector4(GroundColour(at, 1 - normal.y), 1)});
            if (x == 0 || z == 0) continue;
            const uint32_t a = d - kCells - 2, b = a + 1, c = d - 1;
            // Ground between -2 and 2 m goes into both meshes, so they overlap along the shore and
            // leave no gap.
            if (at.y > -2) land.AddQuad("plain", a, b, d, c);
            if (at.y < 2) sea.AddQuad("MapSea", a, b, d, c);
        }
}

void AddRoad(Mesh& land, const Island& island) {
    std::vector<SweepPoint> verge, tarmac;
    for (const Vector3& point : island.road) {
        const Vector3 at(point.x, island.Height({point.x, point.z}), point.z);
        verge.push_back({at, {1.5f, 0.3f}});
        tarmac.push_back({at + kUp * 0.1f, {1.15f, 0.3f}});
    }
    Sweep(land, "plain", verge, kUp, 8, 0.9f, true, {0.8f, 0.76f, 0.66f, 1});
    Sweep(land, "plain", tarmac, kUp, 8, 0.9f, true, {0.06f, 0.065f, 0.075f, 1});
}

void AddWoods(Mesh& land, const Island& island) {
    Dice dice(5);
    for (int i = 0; i < 2600; ++i) {
        const Vector2 p = island.half * Vector2(dice.Range(-1, 1), dice.Range(-1, 1));
        const float height = island.Height(p), size = dice.Range(0.7f, 1.3f), tone = dice.Range(0.6f, 1.2f);
        // All four numbers are drawn before this test, so changing a limit here leaves the other
        // trees where they were.
        if (height < 2.2f || height > 9 || island.ToRoad(p) < 4 || Cloudy(p * 0.05f + 9.0f, 2) < 0) continue;
        Egg(land, "plain", {p.x, height + size, p.y}, Vector3(0.9f, 1.4f, 0.9f) * size, 4, 6,
            Vector4(Vector3(0.05f, 0.17f, 0.05f) * tone, 1));
    }
}

void AddPin(Mesh& land, const Vector3& at) {
    Mesh pin;
    // Pairs of distance along the axis and radius: the tip is at 0, the widest ring of 1.5 at 4.4.
    // AddPin then stands the axis upright with the tip on the ground.
    Turn(pin, "plain", {{0, 0}, {3.6f, 1.2f}, {4.4f, 1.5f}, {5.2f, 1.35f}, {5.8f, 0.8f}, {6, 0}}, 16, 0,
         2 * kPi, {0.95f, 0.22f, 0.02f});
    land.Append(pin, Placed(at, 0, 0, kPi / 2));
}

}  // namespace

void WriteIsland(Output& output, const std::string& name, const Description& from) {
    Island island{{from["half"].Number(size_t{0}), from["half"].Number(size_t{1})}};
    const std::vector<std::string> names = from["pins"].Names();
    std::vector<SplinePoint> stops;
    for (const std::string& pin : names)
        stops.push_back({{from["pins"][pin].Number(size_t{0}), 0, from["pins"][pin].Number(size_t{1})}});
    const Spline road(stops, false);
    for (float metres = 0; metres < road.Length(); metres += 1.5f)
        island.road.push_back(road.At(road.TF(metres)).position);

    Mesh land, sea;
    AddLandAndSea(land, sea, island);
    AddRoad(land, island);
    AddWoods(land, island);
    NodeText pins;
    pins.name = name + "_Pins";
    for (size_t i = 0; i < names.size(); ++i) {
        NodeText& pin = pins.Add({});
        pin.name = names[i];
        pin.position = stops[i].position + kUp * island.Height({stops[i].position.x, stops[i].position.z});
        AddPin(land, pin.position);
    }
    output.WriteMesh(name + "_Land", land.ToMeshData());
    output.WriteMesh(name + "_Sea", sea.ToMeshData());
    output.Write("templates/" + pins.name + ".yaml", pins.ToYaml());
}

}  // namespace torvex::generator
