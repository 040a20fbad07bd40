/*
 * Builds what is fixed to a body, from wheel wells and mirrors to plates and lettering. Parts read
 * their own entry of the drawing and find their place by asking the finished body where its skin
 * is: SideAt from the side, Hit along a ray, Around for an outline. AddHalfParts fills the half
 * that is mirrored; AddMiddleParts takes what would go wrong in a mirror, such as text. Lengths
 * are metres, y is up and z forward, and detail counts from 0, the finest, to 2. Steered fenders
 * are built apart, about the origin.
 */
#include "generator/cars/parts.h"

#include "generator/cars/cockpit.h"
#include "generator/forms/lettering.h"
#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

// A closed lining behind each wheel: over the top in an arch, straight down in front and behind.
// It begins behind the skin, so that no light falls through between the two.
void AddWheelWells(Mesh& mesh, const Body& body, int detail) {
    constexpr float kBehind = 0.03f;
    const BodyShape& s = body.Field().Shape();
    for (const auto* arch : {&s.front, &s.rear}) {
        int n = detail == 0 ? 16 : detail == 1 ? 10 : 6;
        float inner = s.width(arch->z) - 0.36f;
        std::vector<Vector2> path;  // z and y, seen from the wheel's middle
        auto foot = [&](float way) {
            return Vector2(way * arch->radius, s.floor(arch->z + way * arch->radius) + 0.012f - arch->y);
        };
        // The path starts at the front foot, goes over the wheel and ends at the rear foot, so it
        // has n + 3 points. Feet stop 12 mm above the floor.
        path.push_back(foot(1.0f));
        for (int i = 0; i <= n; ++i)
            path.push_back(Vector2(std::cos(kPi * float(i) / float(n)), std::sin(kPi * float(i) / float(n))) *
                           arch->radius);
        path.push_back(foot(-1.0f));
        uint32_t base = uint32_t(mesh.vertices.size());
        // Three vertices a point: the lip behind the skin, the inner edge facing the wheel, and
        // the same edge again facing outwards for the flat wall. Sharing the second would smooth
        // the shading over that corner. Below the hub the normal stays level, because the walls
        // stand upright there.
        for (const Vector2& p : path) {
            Vector3 at(0, arch->y + p.y, arch->z + p.x),
                in = -glm::normalize(Vector3(0, std::max(p.y, 0.0f), p.x));
            const Vector3 edge = at - in * kBehind;
            // The side is asked for at least 50 mm above the floor, where the body still has one;
            // 6 mm further in, the lip stays hidden.
            float lip = body.SideAt(std::max(edge.y, s.floor(edge.z) + 0.05f), edge.z) - 0.006f;
            mesh.Add({{lip, edge.y, edge.z}, in, {}, {1, 1, 1, 0.45f}});
            mesh.Add({{inner, at.y, at.z}, in, {}, {1, 1, 1, 0.08f}});
            mesh.Add({{inner, at.y, at.z}, {1, 0, 0}, {}, {1, 1, 1, 0.08f}});
        }
        uint32_t centre = mesh.Add({{inner, arch->y, arch->z}, {1, 0, 0}, {}, {1, 1, 1, 0.05f}});
        // Vertex a + k belongs to one path point and a + 3 + k to the next: 0 and 1 make the arch,
        // 2 the fan round the centre.
        for (uint32_t i = 0; i + 1 < path.size(); ++i) {
            uint32_t a = base + i * 3;
            mesh.AddQuad("well", a, a + 1, a + 4, a + 3);
            mesh.AddTriangle("well", centre, a + 2, a + 5);
        }
    }
}

// Bolted-on guards over the wheel arches.
void AddArchGuards(Mesh& mesh, const Body& body, const Description& car, int detail) {
    const Description& g = car["arches"];
    if (!g) return;
    float out = g.Number("out", 0.05f), width = g.Number("width", 0.07f);
    const BodyShape& s = body.Field().Shape();
    for (const auto* arch : {&s.front, &s.rear}) {
        std::vector<std::vector<Vector3>> rings;
        int n = detail == 0 ? 20 : detail == 1 ? 10 : 6;
        for (int i = 0; i <= n; ++i) {
            float a =
                Lerp(g.Number("from", -0.12f), kPi + g.Number("from", -0.12f) * -1.0f, float(i) / float(n));
            // Here x counts from the skin, so the guard follows the body. The height is held at
            // 0.25 m or more for the question alone; the point keeps its own.
            auto at = [&](float radius, float x) {
                Vector2 p(arch->z + std::cos(a) * radius, arch->y + std::sin(a) * radius);
                return Vector3(body.SideAt(std::max(p.y, 0.25f), p.x) + x, p.y, p.x);
            };
            // Begins 12 mm inside the opening to cover its edge; the last point of the profile
            // goes 4 mm under the skin, so that no gap shows.
            float r = arch->radius - 0.012f, push = out;
            if (detail == 0)
                rings.push_back({at(r, -0.05f), at(r, push - 0.012f), at(r + 0.012f, push),
                                 at(r + width * 0.75f, push * 0.92f), at(r + width, push * 0.7f),
                                 at(r + width + 0.006f, -0.004f)});
            else
                rings.push_back({at(r, -0.02f), at(r + 0.01f, push), at(r + width, push * 0.7f),
                                 at(r + width + 0.006f, -0.004f)});
        }
        Loft(mesh, g.Text("slot", "cladding"), rings, false, false, Vector4(1.0f), {1, 0, 0});
    }
}

// A narrow fender that stands free over an open wheel; around the wheel's middle.
void AddCycleFender(Mesh& mesh, const Description& f, const Vector3& hub, int detail) {
    float radius = f.Number("radius", 0.36f), width = f.Number("width", 0.26f),
          from = Radians(f.Number("from", -5)), to = Radians(f.Number("to", 150)),
          drop = f.Number("drop", 0.05f);
    std::vector<std::vector<Vector3>> rings;
    const int n = detail == 0 ? 16 : detail == 1 ? 7 : 4, across = detail == 0 ? 8 : detail == 1 ? 4 : 2;
    // Lets the middle of a flat piece touch the wanted radius instead of its corners: 155 degrees
    // in 4 pieces give a half step of 19.4 degrees, and 0.36 / 0.943 = 0.382.
    radius /= std::cos((to - from) / float(2 * n));  // flat pieces would cut into the tyre
    for (int i = 0; i <= n; ++i) {
        float t = float(i) / float(n), a = Lerp(from, to, t),
              taper = 1.0f - 0.18f * std::pow(std::fabs(2 * t - 1), 3.0f);
        std::vector<Vector3> ring;
        for (int k = 0; k <= across; ++k) {
            // The fourth power leaves the fender nearly flat across and bends it down by the drop
            // close to its edges.
            float u = float(k) / float(across) * 2.0f - 1.0f,
                  r = radius + 0.012f - drop * std::pow(std::fabs(u), 4.0f);
            ring.push_back(hub + Vector3(u * width * 0.5f * taper, std::sin(a) * r, std::cos(a) * r));
        }
        rings.push_back(ring);
    }
    Loft(mesh, f.Text("slot", "paint/frontwings"), rings, false, false);
}

// Fenders in front of the car's middle count as steered. BuildSteeredFender and AddHalfParts ask
// the same question, so a fender lands in just one of them.
bool IsSteered(const Description& fender) { return fender.Triple("hub", Vector3(0)).z > 0; }

void AddMirror(Mesh& mesh, const Body& body, const Description& car, int detail) {
    const Description& m = car["mirror"];
    if (!m) return;
    Vector3 at = m.Triple("at", {0, 0.95f, 0.5f}), size = m.Triple("size", {0.21f, 0.125f, 0.11f});
    // Far forward there is only the sloping screen at its height. Then it stands on the shoulder, at the doors' width.
    const float side = body.SideAt(at.y - size.y * 0.2f, at.z),
                x = std::max(side, body.SideAt(body.Field().Shape().shoulder(at.z) - 0.04f, at.z) - 0.12f);
    // The x where the mirror begins comes from the skin, not from the first number of "at". With
    // 0.60 m at the screen and 0.86 m at the shoulder it is 0.74, which is 12 cm inside the doors'
    // width.
    Vector3 root(x - 0.01f, at.y, at.z),
        foot = root - Vector3(0.03f, 0.02f, 0),
        start = root + Vector3(m.Number("reach", 0.07f), size.y * 0.25f, -0.02f);
    // Set further out than the skin at its height, the mirror has nothing beside it, so the foot
    // is looked for straight below and sunk 1 cm. Otherwise it stays 4 cm inside the skin.
    if (x > side) foot = body.Hit({x - 0.02f, at.y, at.z}, {x - 0.02f, 0, at.z}) - Vector3(0, 0.01f, 0);
    if (detail == 2) {  // in one piece with its foot
        const float out = start.x + size.x * 0.95f, in = std::min(x, start.x) - 0.02f;
        return Box(mesh, m.Text("slot", "paint/body"), {(in + out) * 0.5f, start.y, start.z},
                   {(out - in) * 0.5f, size.y * 0.4f, size.z * 0.3f});
    }
    int around = detail == 0 ? 14 : 6, steps = detail == 0 ? 6 : 2;
    std::vector<std::vector<Vector3>> rings;
    for (int i = 0; i <= steps; ++i) {
        // Thickness along the housing: 0.72 at the root, 1 a little before the middle, 0.27 at the
        // tip. The divisor 1.12 is larger than the 1.1 reached at the tip, so the base stays above
        // 0; a negative one would make the power NaN.
        float t = float(i) / float(steps),
              fat = std::pow(1.0f - std::pow(std::fabs(2 * t - 0.9f) / 1.12f, 3.0f), 0.45f);
        std::vector<Vector3> ring;
        for (int k = 0; k < around; ++k) {
            float a = 2 * kPi * float(k) / float(around), c = std::cos(a), s = std::sin(a);
            float depth = c < 0 ? 0.25f : 1.0f;  // flat towards the driver
            ring.push_back(start +
                           Vector3(size.x * t,
                                   std::copysign(std::pow(std::fabs(s), 0.65f), s) * size.y * 0.5f * fat,
                                   c * size.z * depth * fat - t * 0.03f));
        }
        rings.push_back(ring);
    }
    Loft(mesh, m.Text("slot", "paint/mirrors"), rings, true, true);
    Sweep(mesh, "trim",
          {{foot, {0.035f, 0.012f}}, {start + Vector3(0.05f, -size.y * 0.3f, 0.0f), {0.025f, 0.010f}}},
          {0, 1, 0}, 6, 0.5f, false);
    if (detail > 0) return;
    // The glass itself.
    Vector3 glass = start + Vector3(size.x * 0.5f, 0, -size.z * 0.25f - 0.016f);
    // At mid-length the housing's flat side lies a quarter of its depth and 15 mm behind the
    // start. The glass sits 1 mm further back, or the housing would cover its middle.
    BoxAt(mesh, "mirror", Placed(glass, 0.1f), {size.x * 0.40f, size.y * 0.38f, 0.002f});
}

void AddHandles(Mesh& mesh, const Body& body, const Description& car) {
    for (const Description& h : car["handles"]) {
        float z = h.Number(0), y = h.Number(1);
        std::vector<SweepPoint> path;
        // Four points over 17 cm. The ends lie 4 mm off the skin, less than the bar's half size,
        // so they sink into it; the two between stand out by about 14 mm.
        for (int i = 0; i < 4; ++i) {
            float t = float(i) / 3.0f, zz = z + (t - 0.5f) * 0.17f;
            path.push_back(
                {{body.SideAt(y, zz) + 0.004f + 0.012f * std::sin(t * kPi), y, zz}, {0.009f, 0.012f}});
        }
        Sweep(mesh, h.Size() > 2 ? h.Item(2).Text() : "paint/doors", path, {0, 1, 0}, 6, 0.4f);
    }
}

void AddExhausts(Mesh& mesh, const Body& body, const Description& car, int detail) {
    if (detail == 2) return;
    constexpr float kLong = 0.25f;  // into the shade below the body
    for (const Description& e : car["exhausts"]) {
        const float r = e.Number(3), flat = e.Number(4, 1.0f);
        Mesh pipe;
        Turn(pipe, "chrome",
             {{-kLong, r * 0.9f, false, 0.05f},
              {-0.1f, r * 0.97f, false, 0.8f},
              {0.0f, r, true},
              {0.004f, r * 0.96f},
              {0.0f, r * 0.9f, true}},
             detail == 0 ? 20 : 8);
        // The dark inside, closed 10 cm behind the mouth; without its floor one could look through
        // the pipe.
        Turn(pipe, "well",
             {{0.0f, r * 0.9f, false, 0.5f}, {-0.10f, r * 0.8f, true, 0.05f}, {-0.10f, 0.0f, false, 0.0f}},
             detail == 0 ? 20 : 8);
        mesh.Append(pipe, Placed(ExhaustAt(body, e), kPi * 0.5f, 0, 0, {1, 1.0f, flat}));
    }
}

// What sits inside the openings: round projectors in the lamps, bars across the grilles.
void AddInsides(Mesh& mesh, const Body& body, const Description& car, int detail) {
    for (const std::string& name : car["drawn"].Names()) {
        const Description d = car["drawn"][name];
        bool rear = d.Text("view", "side") == "rear";
        // A way of +1 leads into the body at the rear and -1 at the front, so the same sums serve
        // both: rays start 4 m outside, and depths are added along it.
        float way = rear ? 1.0f : -1.0f, depth = DepthOf(d);
        auto surface = [&](float x, float y) { return body.Hit({x, y, -4.0f * way}, {x, y, 0.0f}); };
        for (const Description& eye : d["eyes"]) {
            float r = eye.Number(2);
            // At the coarsest level lamps are closed, and the lens sits on the skin.
            Vector3 at =
                surface(eye.Number(0), eye.Number(1)) + Vector3(0, 0, detail == 2 ? 0 : way * depth * 0.95f);
            Mesh lens;
            int n = detail == 0 ? 18 : 10;
            if (detail == 2) {
                Turn(lens, d.Text("eye", "eye"), {{0, r * 1.1f}, {r * 0.3f, 0}}, 8);
                mesh.Append(lens, Placed(at, rear ? kPi * 0.5f : -kPi * 0.5f));
                continue;
            }
            std::string light = rear ? "brakelight" : "headlight";
            Turn(lens, "chrome",
                 {{0.0f, r * 1.25f, true}, {0.012f, r * 1.18f, true}, {0.004f, r * 0.95f, false, 0.6f}}, n);
            Turn(lens, d.Text("eye", "eye"),
                 {{0.002f, r * 0.97f}, {r * 0.30f, r * 0.75f}, {r * 0.45f, r * 0.35f}, {r * 0.48f, 0.0f}}, n);
            if (eye.Size() > 3)
                Turn(lens, light,
                     {{0.008f, r * 1.2f, true},
                      {0.014f, r * 1.2f, true},
                      {0.014f, r * 1.05f, true},
                      {0.006f, r * 1.05f}},
                     n);
            mesh.Append(lens, Placed(at, rear ? kPi * 0.5f : -kPi * 0.5f));
        }
        int bars = int(d.Number("bars", 0));
        if (bars == 0 || detail == 2) continue;
        Outline shape = d.Shape("shape");
        float thick = d.Number("barSize", 0.006f);
        for (int i = 0; i < bars; ++i) {
            // Bars keep a little more room at the edges than half a gap: three lie at 0.7, 1.7 and
            // 2.7 of 3.4, that is 21, 50 and 79 % of the height.
            float y = Lerp(shape.Low().y, shape.High().y, (float(i) + 0.7f) / (float(bars) + 0.4f)), from, to;
            if (!shape.Span(y, from, to) || to <= 0.0f) continue;
            const float inset = d.Number("frame", 0.0f) + thick;  // they end at the frame
            // Where the opening crosses the middle of the car the bar starts at 0 and meets its
            // mirrored half; elsewhere it stops short of the frame.
            from = from <= 0.0f ? 0.0f : from + inset;
            to -= inset;
            std::vector<SweepPoint> path;
            const int parts = detail == 0 ? 5 : 2;
            for (int k = 0; k <= parts; ++k) {
                float x = Lerp(from, to, float(k) / float(parts));
                path.push_back({surface(x, y) + Vector3(0, 0, way * d.Number("barDepth", 0.015f)),
                                {thick, thick * 1.6f}});
            }
            Sweep(mesh, d.Text("barSlot", "chrome"), path, {0, 1, 0}, detail == 0 ? 6 : 4, 0.3f, false);
        }
    }
}

// A thin blade that grows out of the lower edge of the body; the way out is given for every point.
void AddBlade(Mesh& mesh, const std::string& slot, const std::vector<Vector3>& edge,
              const std::vector<Vector3>& out, float thick) {
    // Edge and out have to be equally long. Six vertices a point form three pairs, for the top,
    // the outer edge and the underside, with normals of their own so that the corners stay sharp.
    // The root starts 6 cm inside the body, and the tiny x below keeps an out of zero from
    // becoming NaN.
    uint32_t base = uint32_t(mesh.vertices.size());
    for (size_t i = 0; i < edge.size(); ++i) {
        Vector3 tip = edge[i] + out[i],
                root = edge[i] - glm::normalize(out[i] + Vector3(1e-6f, 0, 0)) * 0.06f, lift(0, thick, 0),
                side = glm::normalize(out[i] + Vector3(1e-6f, 0, 0));
        mesh.Add({root + lift, {0, 1, 0}});
        mesh.Add({tip + lift, {0, 1, 0}});
        mesh.Add({tip + lift, side});
        mesh.Add({tip, side});
        mesh.Add({tip, {0, -1, 0}, {}, {1, 1, 1, 0.3f}});
        mesh.Add({root, {0, -1, 0}, {}, {1, 1, 1, 0.1f}});
    }
    for (uint32_t i = 0; i + 1 < edge.size(); ++i)
        for (uint32_t k = 0; k < 6; k += 2) {
            uint32_t a = base + i * 6 + k;
            mesh.AddQuad(slot, a, a + 1, a + 7, a + 6);
        }
}

// Front splitter and side skirts.
void AddBlades(Mesh& mesh, const Body& body, const Description& car, int detail) {
    const BodyShape& shape = body.Field().Shape();
    const Description &s = car["splitter"], &k = car["skirt"];
    if (s) {
        float nose = body.Hit({0, 0.3f, 4.0f}, {0, 0.3f, 0.0f}).z,
              y = shape.floor(nose) + s.Number("lift", 0.0f), reach = s.Number("reach", 0.05f);
        std::vector<Vector3> line = body.Around(false, y + 0.045f), edge, out;
        size_t step = detail == 0 ? 4 : 8;
        for (size_t i = 0; i < line.size(); i += step) {
            // From the middle to the corner the blade turns from straight ahead to sideways, and
            // over the last quarter its reach shrinks to a tenth: 5 cm become 5 mm.
            float t = float(i) / float(line.size() - 1);
            Vector3 way = glm::normalize(Vector3(t * t, 0, 1.0f - t * t * 0.8f));
            edge.push_back({line[i].x, y - 0.004f, line[i].z});
            out.push_back(way * (reach * (1.0f - 0.9f * Smoothstep(0.75f, 1.0f, t))));
        }
        AddBlade(mesh, s.Text("slot", "carbon"), edge, out, 0.014f);
    }
    if (k) {
        // Between the arches, 1 cm clear of both. The reach is 35 % at either end and full after a
        // fifth of the length: 10.5 mm grow to 30 mm.
        float from = shape.rear.z + shape.rear.radius + 0.01f,
              to = shape.front.z - shape.front.radius - 0.01f, reach = k.Number("reach", 0.03f);
        std::vector<Vector3> edge, out;
        const int n = detail == 0 ? 10 : 5;
        for (int i = 0; i <= n; ++i) {
            float t = float(i) / float(n), z = Lerp(from, to, t), y = shape.floor(z);
            edge.push_back({body.SideAt(y + 0.045f, z), y - 0.004f, z});
            out.push_back({reach * (0.35f + 0.65f * Smoothstep(0.0f, 0.2f, std::min(t, 1 - t))), 0, 0});
        }
        AddBlade(mesh, k.Text("slot", "carbon"), edge, out, 0.016f);
    }
}

void AddWing(Mesh& mesh, const Description& car, int detail) {
    const Description& w = car["wing"];
    if (!w) return;
    Vector3 at = w.Triple("at", {0, 1.15f, -2.0f});
    float span = w.Number("span", 0.8f), chord = w.Number("chord", 0.26f),
          angle = Radians(w.Number("angle", 10)), drop = w.Number("drop", 0.0f);
    std::string slot = w.Text("slot", "carbon");
    int across = detail == 0 ? 8 : detail == 1 ? 3 : 1, around = detail == 0 ? 12 : detail == 1 ? 6 : 4;
    std::vector<std::vector<Vector3>> rings;
    for (int i = 0; i <= across; ++i) {
        float t = float(i) / float(across);
        std::vector<Vector3> ring;
        for (int k = 0; k < around; ++k) {
            // Here u runs along the chord, 1 at the front and 0 at the back; the cosine sets the
            // points closer together towards both edges.
            float a = 2 * kPi * float(k) / float(around), u = 0.5f + 0.5f * std::cos(a),
                  thick = 0.07f * chord * std::sqrt(u + 0.02f) * (1.25f - u) * 2.0f;
            // The section sags by a tenth of the chord in its middle, then is turned about the x
            // axis: at 10 degrees the front edge of a 0.26 m chord lies 23 mm lower and the rear
            // edge as much higher. The drop grows with the square of the way out.
            float c = (u - 0.5f) * chord,
                  h = std::sin(a) * thick - 0.1f * chord * (1 - 4 * (u - 0.5f) * (u - 0.5f));
            ring.push_back(at + Vector3(t * span, h * std::cos(angle) - c * std::sin(angle) - drop * t * t,
                                        c * std::cos(angle) + h * std::sin(angle)));
        }
        rings.push_back(ring);
    }
    Loft(mesh, slot, rings, true, false);
    if (w.Number("plate", 1.0f) > 0)
        BoxAt(mesh, slot, Placed(at + Vector3(span + 0.005f, -drop - 0.03f, 0), 0, angle * 0.5f),
              {0.006f, chord * 0.35f, chord * 0.62f}, detail == 0 ? 0.004f : 0.0f);
    if (w.Has("stand")) {
        float x = w["stand"].Number(0), foot = w["stand"].Number(1);
        // The same square law gives the wing's height at x, so the stand meets it there; with the
        // default chord its top ends inside the blade.
        Vector3 top = at + Vector3(x, -0.035f - drop * x * x / (span * span), 0),
                bottom(x, foot, at.z + 0.10f);
        Sweep(
            mesh, slot,
            {{bottom, {0.010f, 0.075f}}, {Lerp(bottom, top, 0.6f), {0.008f, 0.05f}}, {top, {0.008f, 0.05f}}},
            {0, 0, 1}, detail == 0 ? 8 : 4, 0.6f, false);
    }
}

// An air scoop that grows out of the skin and is open in front. `at` is its mouth on the map, `size` its width, height
// and length.
void AddScoop(Mesh& mesh, const Body& body, const Description& e, int detail) {
    constexpr float kSunk = 0.015f, kLip = 0.011f, kDeep = 0.07f;  // metres
    const Vector3 at = e.Triple("at", Vector3(0)), size = e.Triple("size", {0.3f, 0.08f, 0.5f});
    const int rows = detail == 0 ? 10 : 4, across = detail == 0 ? 16 : 6;
    // A ring of points that lies "back" metres behind the mouth. The inset shrinks it by the
    // thickness of the lip, and a rise of 0 lays it flat just below the skin. At the tail the
    // height has shrunk to kSunk, which brings the top back to the skin itself.
    const auto ring = [&](float back, float inset, float rise) {
        const float t = back / size.z, half = size.x * 0.5f * (1 - 0.2f * t) - inset,
                    high = size.y * (1 - Smoothstep(0.1f, 1, t)) + kSunk - inset, z = at.z - back;
        std::vector<Vector3> points;
        for (int i = 0; i <= across; ++i) {
            const float angle = kPi * float(i) / float(across), c = std::cos(angle);
            const float x = at.x + std::copysign(std::sqrt(std::fabs(c)), c) * half;
            const float skin = body.Hit({x, 2.5f, z}, {x, 0, z}).y - kSunk;
            // In float the sine of pi comes out a little below 0, and its root would be NaN. The
            // skin is asked for at each x, so the scoop follows a curved bonnet.
            points.push_back({x, skin + std::sqrt(std::max(std::sin(angle), 0.0f)) * high * rise, z});
        }
        return points;
    };
    std::vector<std::vector<Vector3>> shell;
    for (int i = 0; i <= rows; ++i) shell.push_back(ring(size.z * float(i) / float(rows), 0, 1));
    const std::string slot = e.Text("slot", "paint/bonnet");
    Loft(mesh, slot, shell, false, false);
    // From outside to inside: the front face of the lip, the channel 7 cm deep, and its end wall
    // between the full ring and the flat one.
    Loft(mesh, slot, {shell[0], ring(0, kLip, 1)}, false, false, Vector4(1), kForward);
    const Vector4 shade(1, 1, 1, 0.1f);
    Loft(mesh, "well", {ring(0, kLip, 1), ring(kDeep, kLip, 1)}, false, false, shade, -kUp);
    Loft(mesh, "well", {ring(kDeep, kLip, 1), ring(kDeep, kLip, 0)}, false, false, shade, kForward);
}

// Loose parts a designer adds by hand: tubes, boxes, turned pieces, eggs and scoops, with their slot and place. On top
// of the body ("on: top") heights count from its skin.
void AddExtras(Mesh& mesh, const Body& body, const Description& list, int detail) {
    for (const Description& e : list) {
        const bool isOnTop = e.Text("on", "") == "top";
        const auto placed = [&](const Vector3& p) {
            return isOnTop ? Vector3(p.x, body.Hit({p.x, 2.5f, p.z}, {p.x, 0, p.z}).y + p.y, p.z) : p;
        };
        // The number "until" names the last level that still has the part.
        if (detail > int(e.Number("until", 2))) continue;
        std::string kind = e.Text("kind", "tube"), slot = e.Text("slot", "satin");
        if (kind == "tube") {
            std::vector<SweepPoint> path;
            float r = e.Number("radius", 0.02f), flat = e.Number("flat", 1.0f);
            if (detail == 2 && r < 0.024f) continue;  // too thin to be seen from afar
            for (const Description& p : e["path"])
                path.push_back({placed({p.Number(0), p.Number(1), p.Number(2)}),
                                {r * (p.Number(3, 1.0f)), r * flat * (p.Number(3, 1.0f))}});
            if (e.Flag("smooth")) {  // rounds the corners with a running curve
                std::vector<SweepPoint> fine;
                // A Catmull-Rom curve, which passes through the drawn points. The ends repeat
                // their own point as the missing neighbour. Segments leave out their last point,
                // as the next one begins with it, so the final point is added afterwards: four
                // points at 5 steps give 3 * 5 + 1 = 16.
                for (size_t i = 0; i + 1 < path.size(); ++i) {
                    const SweepPoint &a = path[i ? i - 1 : 0], &b = path[i], &c = path[i + 1],
                                     &d = path[std::min(i + 2, path.size() - 1)];
                    int steps = detail == 0 ? 5 : 2 - detail / 2;
                    for (int k = 0; k < steps; ++k) {
                        float t = float(k) / float(steps), t2 = t * t, t3 = t2 * t;
                        fine.push_back({0.5f * (2.0f * b.at + (c.at - a.at) * t +
                                                (2.0f * a.at - 5.0f * b.at + 4.0f * c.at - d.at) * t2 +
                                                (3.0f * b.at - a.at - 3.0f * c.at + d.at) * t3),
                                        glm::mix(b.half, c.half, t)});
                    }
                }
                fine.push_back(path.back());
                path.swap(fine);
            }
            // The default for "up" leans a little, so that it isn't parallel to an upright tube.
            Sweep(mesh, slot, path, e.Triple("up", {0.03f, 1, 0.02f}),
                  detail == 0 ? int(e.Number("sides", r < 0.035f ? 6 : 8)) : 5 - detail,
                  e.Number("square", 0.0f), detail == 0);
        } else if (kind == "box") {
            Vector3 turned = e.Triple("turn", Vector3(0)), size = e.Triple("size", Vector3(0.1f));
            // Small boxes are dropped from afar, measured by the sum of their sides: 0.2 by 0.1 by
            // 0.05 m goes, being below 0.4.
            if (detail == 2 && size.x + size.y + size.z < 0.4f) continue;
            BoxAt(mesh, slot,
                  Placed(placed(e.Triple("at", Vector3(0))), Radians(turned.y), Radians(turned.x),
                         Radians(turned.z)),
                  size * 0.5f, detail == 0 ? e.Number("bevel", 0.01f) : 0.0f);
        } else if (kind == "scoop") {
            AddScoop(mesh, body, e, detail);
        } else if (kind == "egg") {
            const Vector3 size = e.Triple("size", Vector3(0.1f));
            const int rings = detail > 0 ? 4 : std::max({size.x, size.y, size.z}) < 0.2f ? 6 : 10;
            Egg(mesh, slot, placed(e.Triple("at", Vector3(0))), size * 0.5f, rings, rings * 8 / 5);
        } else if (kind == "turned") {
            Mesh part;
            std::vector<ProfilePoint> profile;
            for (const Description& p : e["profile"])
                profile.push_back({p.Number(0), p.Number(1), p.Size() > 2});
            Turn(part, slot, profile, detail == 0 ? int(e.Number("sides", 20)) : 9 - detail * 2);
            Vector3 turned = e.Triple("turn", Vector3(0));
            mesh.Append(part, Placed(placed(e.Triple("at", Vector3(0))), Radians(turned.y), Radians(turned.x),
                                     Radians(turned.z)));
        }
    }
}

// Bars that follow the outline of the body: chrome bumpers, trim strips. Front and rear bars run from the middle (0)
// round the corner to the wheel arch (1); their ends bend into the body.
void AddRails(Mesh& mesh, const Body& body, const Description& car, int detail) {
    for (const Description& r : car["rails"]) {
        std::string view = r.Text("view", "front");
        float y = r.Number("height", 0.4f), out = r.Number("out", 0.03f), from = r.Number("from", 0.0f),
              to = r.Number("to", 0.8f), drop = r.Number("drop", 0.0f);
        Vector2 size(r.Number("thick", 0.02f), r.Number("tall", 0.03f));
        std::vector<SweepPoint> path;
        const int n = detail == 0 ? 24 : detail == 1 ? 9 : 6;
        std::vector<Vector3> line;
        if (view != "side") line = body.Around(view == "rear", y);
        for (int i = 0; i <= n; ++i) {
            float t = float(i) / float(n), s = Lerp(from, to, t), h = y + drop * t * t;
            // Falls from 1 to -0.3 over the last 14 %, so a bar 3 cm out ends 9 mm under the skin.
            // The start bends likewise unless it lies in the middle, where the mirrored half goes
            // on.
            float ends = view == "side" ? 1.0f
                                        : 1.0f - 1.3f * Smoothstep(0.86f, 1.0f, t) -
                                              (from > 0.0f ? 1.3f * Smoothstep(0.14f, 0.0f, t) : 0.0f);
            Vector3 p;
            if (view == "side") {
                p = {body.SideAt(h, s) + out, h, s};
            } else {
                float at = s * float(line.size() - 1);
                // Keeps k + 1 inside the line when the place reaches its last point.
                size_t k = std::min(size_t(at), line.size() - 2);
                // The direction of the bar turned by a right angle, level with the ground. The
                // absolute values make it point outwards whichever way the line runs.
                Vector3 along = glm::normalize(line[k + 1] - line[k] + Vector3(1e-6f, 0, 0)),
                        away(std::fabs(along.z), 0,
                             view == "rear" ? -std::fabs(along.x) : std::fabs(along.x));
                p = Lerp(line[k], line[k + 1], at - float(k)) + away * (out * ends);
                p.y = h;
            }
            path.push_back({p, size});
        }
        // The step outwards may have moved the first point sideways; both halves have to meet at
        // exactly 0.
        if (from == 0.0f && view != "side") path[0].at.x = 0.0f;
        Sweep(mesh, r.Text("slot", "chrome"), path, {0, 1, 0}, 8 - detail * 2, r.Number("square", 0.3f));
    }
}

// Number plates lie flat on the body; a holder closes the gap behind them.
void AddPlates(Mesh& mesh, const Body& body, const Description& car, int detail) {
    const Description& p = car["plate"];
    if (!p) return;
    bool hasBar = false;
    for (const Description& r : car["rails"]) hasBar = hasBar || r.Text("view", "front") == "rear";
    for (bool rear : {false, true}) {
        const char* key = rear ? "rear" : "front";
        if (!p.Has(key)) continue;
        float y = p[key].Number(), way = rear ? -1.0f : 1.0f, wide = p.Number("width", 0.46f),
              tall = wide * 0.219f;
        auto spot = [&](float x, float h) { return body.Hit({x, h, way * 4.0f}, {x, h, 0.0f}); };
        // A rear one may stand beside a spare wheel.
        const float x = rear ? p.Number("side", 0) : 0;
        Vector3 high = spot(x, y + tall * 0.5f), low = spot(x, y - tall * 0.5f),
                up = glm::normalize(high - low);
        // Two points on the skin give the slope of the plate. Where it leans further than 30
        // degrees, the tilt is set to about 27, from (0, 1, 0.5), so that the plate can still be
        // read.
        if (std::fabs(up.z) > 0.5f) up = glm::normalize(Vector3(0, 1, std::copysign(0.5f, up.z)));
        Vector3 out = glm::normalize(glm::cross(Vector3(1, 0, 0), up)), side(0.5f * wide, 0, 0);
        if (out.z * way < 0.0f) out = -out;
        // Where a bumper's bar runs behind it, it is bolted to the bar. Else a rear one lies in its recess.
        float before =
            rear && detail < 2 && !p.Flag("flat") && !hasBar ? 0.010f - kPlateRecess * 0.5f : 0.014f;
        // A bar that starts in the middle and overlaps the plate in height pushes it out: with the
        // defaults, 0.03 + 0.02 + 0.02 puts it 7 cm off the skin.
        for (const Description& r : car["rails"])
            if (r.Text("view", "front") == key && r.Number("from", 0.0f) == 0.0f &&
                std::fabs(r.Number("height", 0.4f) - y) < (tall + r.Number("tall", 0.03f)) * 0.5f + 0.01f)
                before = std::max(before, r.Number("out", 0.03f) + r.Number("thick", 0.02f) + 0.02f);
        Vector3 centre = spot(x, y) + out * before, half = up * (tall * 0.5f);
        // The holder's middle lies 18 mm behind the plate and it is 16 mm thick either way, so its
        // face stays 2 mm behind and doesn't flicker through.
        Matrix4 frame(Vector4(1, 0, 0, 0), Vector4(up, 0), Vector4(out, 0),
                      Vector4(centre - out * 0.018f, 1));
        BoxAt(mesh, "plastic", frame, {wide * 0.5f + 0.008f, tall * 0.5f + 0.008f, 0.016f},
              detail == 0 ? 0.004f : 0.0f);
        float turn = rear ? 1.0f : 0.0f;  // the text runs from the viewer's left to the right
        uint32_t a = mesh.Add({centre - side - half, out, {1.0f - turn, 0}}),
                 b = mesh.Add({centre + side - half, out, {turn, 0}});
        uint32_t c = mesh.Add({centre + side + half, out, {turn, 1}}),
                 d = mesh.Add({centre - side + half, out, {1.0f - turn, 1}});
        mesh.AddQuad("plate", a, b, c, d);
    }
}

// The maker's name across the tail, at the height where nothing else is.
void AddLettering(Mesh& whole, const Body& body, const Description& car, const std::string& maker) {
    const Description& lettering = car["lettering"];
    // A "lettering" of 0 turns the name off, another number is its height as given, and without
    // one the height is searched for.
    if (maker.empty() || (lettering && lettering.Number() == 0)) return;
    constexpr float kHigh = 0.045f, kRoom = 0.018f;
    const float half = float(maker.size()) * kHigh * 0.62f;
    std::vector<std::pair<Vector2, Vector2>> taken, panels;  // corners of what is on the tail
    for (const std::string& name : car["drawn"].Names()) {
        const Description d = car["drawn"][name];
        const Outline shape = d.Shape("shape");
        if (d.Text("view", "side") != "rear" || shape.Low().x > half || shape.High().x < -half) continue;
        // A panel of another colour carries letters, but not on its edge.
        if (d.Text("kind", "panel") != "trim") {
            taken.push_back({shape.Low(), shape.High()});
        } else {
            panels.push_back({shape.Low(), shape.High()});
            for (const float edge : {shape.Low().y, shape.High().y})
                taken.push_back({{shape.Low().x, edge - 0.004f}, {shape.High().x, edge + 0.004f}});
        }
    }
    if (const Description& plate = car["plate"]; plate.Has("rear"))
        taken.push_back({{-0.3f, plate["rear"].Number() - 0.09f}, {0.3f, plate["rear"].Number() + 0.085f}});
    for (const Description& r : car["rails"])
        if (r.Text("view", "front") == "rear") {
            const Vector2 half(1, r.Number("tall", 0.03f)), at(0, r.Number("height", 0.4f));
            taken.push_back({at - half, at + half});
        }
    const auto onSkin = [&](float x, float y) { return body.Hit({x, y, -4}, {x, y, 0}); };
    // Letters need 40.5 mm free above and below their middle, from half their height and the room.
    // Then four points from the middle to the right are tried, the left being its mirror: the skin
    // there has to face backwards within about 22 degrees.
    const auto fits = [&](float y) {
        for (const auto& [low, high] : taken)
            if (y + kHigh / 2 + kRoom > low.y && y - kHigh / 2 - kRoom < high.y) return false;
        for (const Vector2 corner :
             {Vector2(0, kHigh), Vector2(half, kHigh), Vector2(0, -kHigh), Vector2(half, -kHigh)})
            if (glm::normalize(body.Field().Slope(onSkin(corner.x, y + corner.y)).d).z > -0.93f) return false;
        return true;
    };
    float at = lettering ? lettering.Number() : 0;
    const float top = body.Field().Shape().hood(body.Field().Shape().rear.z - 0.5f);
    const auto isOnPanel = [&](float y) {
        return std::ranges::any_of(panels, [&](const auto& p) { return y > p.first.y && y < p.second.y; });
    };
    const float least = car["plate"].Has("rear") ? car["plate"]["rear"].Number() : 0.4f;
    // Goes down in steps of 1 cm, first on panels of another colour alone, then on paint too. The
    // first place that fits sets the height, which stops the search, so the highest one wins.
    for (const bool mayBeOnPaint : {false, true})
        for (float y = top - 0.05f; at == 0 && y > least; y -= 0.01f)
            if ((mayBeOnPaint || isOnPanel(y)) && fits(y)) at = y;
    if (at == 0) return;
    std::string capitals = maker;
    std::ranges::transform(capitals, capitals.begin(),
                           [](unsigned char letter) { return std::toupper(letter); });
    Mesh letters = Lettering(capitals, kHigh, Vector3(1), "chrome");
    // The letters are made flat and then laid on the skin vertex by vertex, 3 mm outside it and
    // 1.25 times as wide. Their normals come from the skin, so they are lit like the tail around
    // them.
    for (Vertex& v : letters.vertices) {
        v.position = onSkin(v.position.x * 1.25f, v.position.y + at) - kForward * 0.003f;
        v.normal = glm::normalize(body.Field().Slope(v.position).d);
    }
    whole.Append(letters);
}

}  // namespace

Vector3 ExhaustAt(const Body& body, const Description& exhaust) {
    constexpr float kStep = 0.01f, kMostLift = 0.12f, kMostReach = 0.15f, kOut = 0.02f;  // metres
    const Vector3 drawn(exhaust.Number(0), exhaust.Number(1), exhaust.Number(2));
    const float r = exhaust.Number(3);
    const auto skinAt = [&](float y) { return body.Hit({drawn.x, y, -4}, {drawn.x, y, drawn.z + 0.3f}).z; };
    // A height counts as free if the ray gets within 1 cm of its end, 0.3 m in front of the drawn
    // place, without meeting the body.
    const auto isFree = [&](float y) { return skinAt(y) > drawn.z + 0.29f; };
    // Raised in steps of 1 cm until its top touches the body, by about 12 cm at most; if it still
    // hangs free, it goes back to where it was drawn.
    Vector3 at = drawn;
    while (isFree(at.y + r) && at.y < drawn.y + kMostLift) at.y += kStep;
    if (isFree(at.y + r)) at.y = drawn.y;  // it hangs on a frame, or runs along the sill
    // The mouth should stand 2 cm behind the skin at its upper and lower edge, yet it moves back
    // 15 cm at most, and not forwards: drawn at -2.00 with skin at -2.05 it ends at -2.07, with
    // skin at -2.30 at -2.15.
    for (const float edge : {-r, r})
        at.z = std::min(at.z, std::max(skinAt(at.y + edge) - kOut, drawn.z - kMostReach));
    return at;
}

// Built about the origin instead of the drawn hub, and at the finest level alone. If several
// fenders count as steered, they share this one mesh.
Mesh BuildSteeredFender(const Description& car) {
    Mesh mesh;
    for (const Description& fender : car["fenders"])
        if (IsSteered(fender)) AddCycleFender(mesh, fender, Vector3(0), 0);
    return mesh;
}

void AddHalfParts(Mesh& half, const Body& body, const Description& car, int detail) {
    if (!car.Flag("openWheels")) AddWheelWells(half, body, detail);
    AddArchGuards(half, body, car, detail);
    for (const Description& fender : car["fenders"])
        if (!IsSteered(fender)) AddCycleFender(half, fender, fender.Triple("hub", Vector3(0)), detail);
    AddMirror(half, body, car, detail);
    if (detail == 0) AddHandles(half, body, car);
    AddInsides(half, body, car, detail);
    AddExhausts(half, body, car, detail);
    AddBlades(half, body, car, detail);
    AddWing(half, car, detail);
    AddRails(half, body, car, detail);
    AddExtras(half, body, car["extras"], detail);
    AddCockpit(half, body, car, detail);
}

// Works on the whole car, since a mirrored plate or name would read backwards and there is one
// steering wheel. The list "middle" has the same notation as "extras", but its parts are added
// once.
void AddMiddleParts(Mesh& whole, const Body& body, const Description& car, const std::string& maker,
                    int detail) {
    AddPlates(whole, body, car, detail);
    if (detail == 0) AddLettering(whole, body, car, maker);
    AddExtras(whole, body, car["middle"], detail);
    AddSteeringWheel(whole, body, car, detail);
}

}  // namespace torvex::generator
