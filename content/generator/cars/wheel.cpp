/*
 * Builds a wheel and its brake caliper as meshes, by turning profiles of x and radius round the x
 * axis and setting spokes between hub and lip. BuildWheel lays the tyre first and then goes one of
 * two ways: detail 2 gets a closed cone with flat strips and returns early, the finer levels get
 * lip, barrel, bent spokes, hub and brake disc. BuildCaliper fills a mesh of its own but works out
 * the disc's place again from the same style keys, defaults and constants, so a change to these in
 * one function has to be made in the other too.
 */
#include "generator/cars/wheel.h"

#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

void BuildTyre(Mesh& mesh, const WheelSize& s, const Description& style, int segments, int detail) {
    float r = s.radius, h = s.width * 0.5f, rim = s.rim, wall = r - rim;
    // A share of the wall's height: with radius 0.34, rim 0.25 and 0.22 here, the inner edge of
    // the tread starts 0.09 * 0.22 = 0.0198 below the top.
    float square = style.Number("shoulder", 0.22f);  // how round the edge of the tread is
    std::vector<ProfilePoint> p = {{-h * 0.85f, rim, false, 0.3f},
                                   {-h, rim + wall * 0.4f},
                                   {-h * 0.95f, r - wall * square},
                                   {-h * 0.80f, r - 0.002f},
                                   {0.0f, r},
                                   {h * 0.80f, r - 0.002f},
                                   {h * 0.93f, r - wall * square * 0.35f},
                                   {h * 0.985f, r - wall * 0.30f},
                                   {h * 1.00f, rim + wall * 0.42f},
                                   {h * 0.93f, rim + wall * 0.10f, false, 0.8f},
                                   {h * 0.80f, rim - 0.004f, false, 0.35f}};
    // These are places in the list above, so a point put in or taken out there changes what this
    // level keeps.
    if (detail == 1) p = {p[0], p[2], p[3], p[5], p[7], p[9], p[10]};
    // The new list is built before it is assigned, so p[2].radius still comes from the full
    // profile. The first point's radius of 0 is what closes the back.
    if (detail == 2)  // closed at the back, which is seen below the car
        p = {{-h * 0.9f, 0, false, 0.2f},
             {-h * 0.95f, p[2].radius, true},
             {h * 0.9f, r},
             {h, rim + wall * 0.3f, true},
             {h * 0.8f, rim}};
    const float block = style.Number("blocks", 0.0f);
    Turn(mesh, "tyre", p, segments);
    if (block <= 0.0f || detail > 0) return;
    int count = 26;  // off-road tyres carry real blocks, staggered left and right
    // 52 steps of kPi / 26 make one full turn. The sides alternate, so each has 26 places, shifted
    // by half a gap against the other; with two rows that is 104 boxes.
    for (int i = 0; i < count * 2; ++i) {
        float a = kPi * float(i) / float(count), side = i % 2 ? 1.0f : -1.0f;
        for (int row = 0; row < 2; ++row) {
            float x = side * h * (row ? 0.32f : 0.80f);
            Matrix4 at = Placed(Vector3(0), 0, -a, 0) *
                         Placed({x, 0, r + block * 0.3f}, 0, 0, side * (row ? 0.25f : 0.0f));
            BoxAt(mesh, "tyre", at,
                  {h * (row ? 0.20f : 0.24f), r * kPi / float(count) * 0.62f, block * 0.7f});
        }
    }
}

// A spoke runs from the hub to the rim; each station gives its angle, distance, depth and half width.
struct Station {
    float angle, radius, depth, half;
};
// Each station becomes a ring of six points, from the back of one side over the face to the back
// of the other, and five strips join neighbouring points. The back between points 5 and 0 stays
// open. The path needs at least two stations, or the direction along it is zero and gives no
// normal.
void BuildSpoke(Mesh& mesh, const std::vector<Station>& path, float thick, float bevel) {
    struct Ring {
        Vector3 point[6];
    };
    std::vector<Ring> rings;
    for (const Station& s : path) {
        Vector3 out(0, std::sin(s.angle), std::cos(s.angle)), side(0, -out.z, out.y), centre = out * s.radius;
        // Keeps the bevel from eating up a thin spoke: at a half width of 0.005 it is cut to
        // 0.003, which leaves the face a half width of 0.002.
        float b = std::min(bevel, s.half * 0.6f);
        Vector3 face(s.depth, 0, 0), back(s.depth - thick, 0, 0), step(s.depth - b, 0, 0);
        rings.push_back({{centre + back - side * (s.half * 1.25f), centre + step - side * s.half,
                          centre + face - side * (s.half - b), centre + face + side * (s.half - b),
                          centre + step + side * s.half, centre + back + side * (s.half * 1.25f)}});
    }
    for (int k = 0; k < 5; ++k) {
        // Each strip has vertices of its own, two a ring, so the edges between strips stay sharp.
        uint32_t base = uint32_t(mesh.vertices.size());
        for (size_t i = 0; i < rings.size(); ++i) {
            const Ring &r = rings[i], &n = rings[std::min(i + 1, rings.size() - 1)],
                       &p = rings[i ? i - 1 : 0];
            Vector3 normal = glm::normalize(glm::cross(r.point[k + 1] - r.point[k], n.point[k] - p.point[k]));
            // The cross product may point into the spoke. The face has to look along +x, the other
            // strips away from the middle of the back.
            if (k == 2 && normal.x < 0) normal = -normal;
            Vector3 away = (r.point[k] + r.point[k + 1]) * 0.5f - (r.point[0] + r.point[5]) * 0.5f;
            if (k != 2 && glm::dot(normal, away) < 0) normal = -normal;
            float shade = k == 0 || k == 4 ? 0.35f : 1.0f;
            mesh.Add({r.point[k], normal, {}, {1, 1, 1, k == 0 ? shade : 1.0f}});
            mesh.Add({r.point[k + 1], normal, {}, {1, 1, 1, k == 4 ? shade : 1.0f}});
        }
        for (uint32_t i = 0; i + 1 < rings.size(); ++i)
            mesh.AddQuad(k == 2 ? "spoke/face" : "spoke/side", base + i * 2, base + i * 2 + 1,
                         base + i * 2 + 3, base + i * 2 + 2);
    }
}

// A strip for each, and no more than can be told apart.
void BuildFlatSpokes(Mesh& mesh, const Description& style, float reach, float depth, float dish) {
    const int drawn = int(style.Number("spokes", 10)), count = std::min(drawn, 12);
    // Strips left out are made up for in width: 20 spokes become 12 strips, each 20 / 12 = 1.67
    // times as wide. A split spoke is one strip of at least double width.
    const float wider = std::max(float(drawn) / float(count), style.Number("split", 0) > 0 ? 2.0f : 1.2f);
    for (int i = 0; i < count; ++i) {
        const float angle = 2 * kPi * (float(i) + 0.25f) / float(count);
        const Vector3 out(0, std::sin(angle), std::cos(angle)), side(0, -out.z, out.y);
        const Vector3 root = kRight * (depth - dish), tip = kRight * depth + out * reach;
        const float atRoot = style.Number("root", 0.02f) * wider, atTip = style.Number("tip", 0.014f) * wider;
        // Shaded as if it were rounded, so that it catches the sky.
        const Vector3 one = glm::normalize(kRight + side * 0.7f),
                      other = glm::normalize(kRight - side * 0.7f);
        const uint32_t first = mesh.Add({root - side * atRoot, other});
        mesh.Add({root + side * atRoot, one});
        mesh.Add({tip + side * atTip, one});
        mesh.Add({tip - side * atTip, other});
        mesh.AddQuad("spoke/face", first, first + 1, first + 2, first + 3);
    }
}

}  // namespace

Mesh BuildWheel(const WheelSize& s, const Description& style, int detail) {
    Mesh mesh;
    // Between blocks nobody counts them.
    int segments = detail == 0 ? (style.Number("blocks", 0) > 0 ? 34 : 44) : detail == 1 ? 18 : 14;
    float h = s.width * 0.5f, rim = s.rim, lip = style.Number("lip", 0.012f), outer = h * 0.86f;
    float dish = style.Number("dish", 0.035f);  // how deep the hub lies behind the rim's edge
    BuildTyre(mesh, s, style, segments, detail);
    if (detail == 2) {
        Turn(mesh, "rim", {{outer + 0.002f, rim + 0.004f}, {outer - 0.004f, rim - lip - 0.012f}}, segments);
        // The cone runs down to radius 0 and so closes the wheel. On the axis the flat spokes lie
        // 0.028 in front of it.
        Turn(mesh, "barrel",
             {{outer - 0.004f, rim - lip - 0.012f, false, 0.15f}, {outer - dish - 0.03f, 0, false, 0.3f}},
             segments);
        BuildFlatSpokes(mesh, style, rim - lip, outer - 0.002f, dish);
        return mesh;
    }
    // Lip and barrel.
    Turn(mesh, "rim",
         {{outer - 0.008f, rim + 0.016f},  // within the tyre
          {outer + 0.005f, rim + 0.001f, true},
          {outer - lip * 0.3f, rim - lip - 0.006f},
          {outer - 0.004f - lip, rim - lip * 1.2f - 0.008f}},
         segments);
    Turn(mesh, "barrel",
         {{outer - 0.02f, rim - 0.012f, false, 0.8f},
          {-h * 0.1f, rim - 0.035f, false, 0.35f},
          {-h * 0.9f, rim - 0.03f, false, 0.25f}},
         segments);

    int count = int(style.Number("spokes", 10));
    float hub = style.Number("hub", 0.062f), root = style.Number("root", 0.020f),
          tip = style.Number("tip", 0.014f);
    float split = style.Number("split", 0.0f), sweepBack = style.Number("sweep", 0.0f),
          thick = style.Number("thick", 0.035f);
    float bow = style.Number("bow", 0.5f), bevel = style.Number("bevel", 0.005f);
    // A single step leaves only the two ends of a spoke, so bow has no effect and sweep just moves
    // the outer end. Where wires are thinned out, the rest grow by the same factor: 48 become 16,
    // three times as wide.
    int steps = detail == 0 ? 5 : 1, every = detail == 1 && count > 16 ? 3 : 1;  // fine wires are thinned out
    for (int i = 0; i < count; i += every) {
        float a0 = 2.0f * kPi * (float(i) + 0.25f) / float(count);
        int arms = split > 0.0f ? 2 : 1;
        // Both arms start at the same angle and part on the way out, until each is off by split at
        // the rim.
        for (int arm = 0; arm < arms; ++arm) {
            std::vector<Station> path;
            for (int k = 0; k <= steps; ++k) {
                float t = float(k) / float(steps),
                      way = arms == 2 ? (arm ? 1.0f : -1.0f) * split * std::pow(t, 0.8f) : 0.0f;
                // Both ends are sunk in, so that no gap shows: the root starts beneath the hub
                // turned below, and the tip reaches past the lip's inner edge.
                float radius = Lerp(hub * 0.8f, rim - lip * 0.9f, t);
                // The spoke lies deeper by dish at the hub and comes level at the rim. Bow moves
                // the exponent from 1, a straight line, to 2.6. At 0.5 it is 1.8, so with a dish
                // of 0.035 the spoke is still 0.025 deep halfway out.
                float depth = outer - lip * 0.4f - dish * (1.0f - std::pow(t, Lerp(1.0f, 2.6f, bow)));
                path.push_back(
                    {a0 + way + sweepBack * t * t, radius, depth, Lerp(root, tip, t) * float(every)});
            }
            BuildSpoke(mesh, path, thick, bevel);
        }
    }
    // Hub, cap and nuts.
    float face = outer - lip * 0.4f - dish;
    Turn(mesh, "spoke",
         {{face - 0.03f, hub + 0.012f},
          {face - 0.004f, hub + 0.006f, true},
          {face + 0.001f, hub * 0.9f},
          {face + 0.001f, 0.036f, true},
          {face - 0.006f, 0.034f, true},
          {face - 0.006f, 0.030f}},
         detail == 0 ? 24 : 12);
    Turn(mesh, "badge", {{face - 0.006f, 0.031f, true}, {face + 0.004f, 0.028f, true}, {face + 0.006f, 0.0f}},
         detail == 0 ? 20 : 10);
    if (detail == 0 && style.Number("nuts", 5) > 0) {
        int nuts = int(style.Number("nuts", 5));
        for (int i = 0; i < nuts; ++i) {
            float a = 2.0f * kPi * float(i) / float(nuts);
            // Turn goes round the mesh's own x axis, so a nut is made there and then moved to its
            // place on the circle.
            Mesh nut;
            Turn(nut, "disc", {{0.0f, 0.010f, true}, {0.008f, 0.009f, true}, {0.008f, 0.0f}}, 6);
            mesh.Append(nut, Placed({face, std::sin(a) * hub * 0.78f, std::cos(a) * hub * 0.78f}));
        }
    }
    // Brake disc with its bell.
    float disc = rim - 0.035f, at = outer - dish - thick - 0.035f;
    Turn(mesh, "disc",
         {{at - 0.03f, disc, true},
          {at, disc, true},
          {at, disc * 0.62f, true, 0.6f},
          {at + 0.012f, disc * 0.56f, true},
          {at + 0.012f, 0.0f}},
         segments);
    return mesh;
}

Mesh BuildCaliper(const WheelSize& s, const Description& style, int detail) {
    Mesh mesh;
    float outer = s.width * 0.5f * 0.86f, dish = style.Number("dish", 0.035f),
          thick = style.Number("thick", 0.035f);
    // The radius is that of BuildWheel's disc, but this depth lies dish * 0.5 + 0.009 further out.
    // With a dish of 0.035 the block reaches from 0.0335 behind the disc's front to 0.0485 before
    // it, and so straddles a disc that is 0.03 thick.
    float at = outer - dish * 0.5f - thick - 0.026f, disc = s.rim - 0.035f;
    // A block bent along the top of the disc, so that it fits both sides of the car.
    std::vector<ProfilePoint> p = {{at - 0.06f, disc + 0.016f, true},
                                   {at + 0.012f, disc + 0.016f},
                                   {at + 0.020f, disc + 0.006f},
                                   {at + 0.022f, disc * 0.66f},
                                   {at + 0.012f, disc * 0.56f, true, 0.5f},
                                   {at - 0.05f, disc * 0.56f}};
    if (detail == 2) {  // a strip on the plain wheel's closed barrel
        const float edge = s.rim - style.Number("lip", 0.012f) - 0.012f;
        const auto on = [&](float radius) {
            // BuildWheel's cone falls by dish + 0.026 from outer - 0.004. This line starts 0.001
            // higher and falls less, so the strip stays in front of the cone.
            return ProfilePoint{outer - 0.003f - (dish + 0.013f) * (1 - radius / edge), radius};
        };
        p = {on(disc), on(disc * 0.6f)};
    }
    Turn(mesh, "caliper", p, detail == 1 ? 4 : 8, kPi * 0.22f, kPi * 0.78f, {1, 0, 0});
    // Its letters take the second tint; from where a player stands they are three dashes.
    for (int word = -1; word <= 1 && detail == 0; ++word) {
        // Each dash spans 0.2 radians and their middles are 0.267 apart, which leaves gaps of
        // 0.067. They stand 0.0015 before the block's foremost point, or they would vanish in it.
        const float middle = kPi * (0.5f + 0.085f * float(word));
        Turn(mesh, "caliper", {{at + 0.0235f, disc * 0.88f}, {at + 0.0235f, disc * 0.8f}}, 2, middle - 0.1f,
             middle + 0.1f, {0, 1, 0});
    }
    return mesh;
}

}  // namespace torvex::generator
