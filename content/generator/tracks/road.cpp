#include "generator/tracks/road.h"

#include "core/error.h"
#include "generator/forms/noise.h"
#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

constexpr int kPerStretch = int(kStretch / RoadLine::kStep);

// The last section that is drawn: a closed road comes back to its first.
int LastSection(const RoadLine& road) { return int(road.Sections().size()) - (road.IsClosed() ? 0 : 1); }

void DrawSurface(Mesh& mesh, const RoadLine& road, int from, int to) {
    constexpr int kAcross = 5;
    const uint32_t base = uint32_t(mesh.vertices.size());
    const std::vector<int> course = road.Course(from, to);
    for (const int i : course) {
        const Section& s = road[i];
        const float distance = i > 0 && road.Number(i) == 0 ? road.Length() : s.distance;
        float skid = 0;  // tyres leave most where cars brake into a bend and slide out of it
        for (int k = 0; k < 30; k += 3)
            skid = std::max(skid, Smoothstep(0.006f, 0.022f, std::fabs(road[i + k].bend)));
        for (int k = 0; k < kAcross; ++k) {
            const float aside = s.half * (float(k) / (kAcross - 1) * 2 - 1);
            mesh.Add({s.Point(aside), s.up, {aside, distance}, {s.line / 20 + 0.5f, s.half / 20, skid, 1}});
        }
    }
    for (int i = 0; i + 1 < int(course.size()); ++i)
        for (int k = 0; k + 1 < kAcross; ++k) {
            const uint32_t a = base + uint32_t(i * kAcross + k);
            mesh.AddQuad("road", a, a + 1, a + 1 + kAcross, a + kAcross);
        }
}

// The beach itself, with the two tracks that cars have dug into it. Drawn as ground.
void DrawSand(Mesh& mesh, const RoadLine& road, int from, int to) {
    constexpr float kTracks[] = {-1.3f, -0.8f, -0.3f, 0.3f, 0.8f, 1.3f};
    constexpr int kAcross = std::size(kTracks) + 2;
    const uint32_t base = uint32_t(mesh.vertices.size());
    for (int i = from; i <= to; ++i) {
        const Section& s = road[i];
        const float wander = s.line * 0.6f + 0.35f * Noise(Vector2(s.distance * 0.05f, 3));
        for (int k = 0; k < kAcross; ++k) {
            const bool isEdge = k == 0 || k == kAcross - 1, isDeep = k == 2 || k == 5;
            const float aside = isEdge ? (k ? s.half : -s.half) : wander + kTracks[k - 1];
            const Vector3 p = s.Point(aside);
            mesh.Add({p, s.up, {p.x, p.z}, isDeep ? Vector4(1, 0.42f, 0, 0.6f) : Vector4(0, 1, 0, 1)});
        }
    }
    for (int i = 0; i < to - from; ++i)
        for (int k = 0; k + 1 < kAcross; ++k) {
            const uint32_t a = base + uint32_t(i * kAcross + k);
            mesh.AddQuad("ground", a, a + 1, a + 1 + kAcross, a + kAcross);
        }
}

// Bare earth that meets the grass; drawn as ground.
void DrawVerge(Mesh& mesh, const RoadLine& road, int from, int to, int side, float width) {
    const uint32_t base = uint32_t(mesh.vertices.size());
    const std::vector<int> course = road.Course(from, to);
    for (const int i : course) {
        const Section& s = road[i];
        const float wave = Noise(Vector2(s.distance * 0.11f, float(side) * 9)) * 0.35f;
        const float wide = s.drop > 0.5f ? 1.2f : width;  // a bridge ends below its parapets
        const Vector2 line[4] = {
            {0, -0.005f}, {wide * 0.55f + wave, -0.04f}, {wide, -0.03f}, {wide + 0.9f, -0.75f}};
        for (int k = 0; k < 4; ++k) {
            const Vector3 p = s.Point((side ? 1.0f : -1.0f) * (s.half + line[k].x), line[k].y);
            const float bare = k < 2 ? 1.0f : 0.75f;
            mesh.Add({p, s.up, {p.x, p.z}, s.isSand ? Vector4(0, 1, 0, 1) : Vector4(bare, 0, 0, 1)});
        }
    }
    for (int i = 0; i + 1 < int(course.size()); ++i)
        for (int k = 0; k < 3; ++k) {
            const uint32_t a = base + uint32_t(i * 4 + k);
            mesh.AddQuad("ground", a, a + 1, a + 5, a + 4);
        }
}

// Inside at the apex, outside where the bend lets go. One block after the other, in two colours.
void DrawKerbs(Mesh& mesh, const Place::Road& look, const RoadLine& road, int from, int to, int side) {
    const float sharp = 1 / look.kerbRadius, out = side ? 1.0f : -1.0f;
    for (int i = from; i < to; ++i) {
        if (road[i].isSand) continue;
        const float here = road[i].bend * out, before = road[i - 12].bend * out;
        if (here <= sharp && !(before < -sharp * 1.3f && std::fabs(here) < sharp * 1.5f)) continue;
        const Vector4 colour(i % 2 ? look.kerbOne : look.kerbTwo, 1);
        Sweep(mesh, "kerb", road, {i, i + 1, side, colour, false},
              {{-0.1f, 0}, {0.04f, 0.045f}, {0.72f, 0.075f}, {0.82f, -0.05f}});
    }
}

// Posts along a run of road, every few metres, standing upright.
void AddPosts(const RoadLine& road, const Band& band, float every,
              const std::function<void(const Matrix4&)>& add) {
    float next = std::ceil(road[band.from].distance / every) * every;
    for (int i = band.from; i < band.to; ++i)
        for (; next < road[i].distance + RoadLine::kStep; next += every) {
            const Section& s = road[i];
            const Vector3 edge = s.at + s.right * ((band.side ? 1.0f : -1.0f) * s.half);
            add(Placed(edge + s.ahead * (next - s.distance),
                       std::atan2(s.ahead.x, s.ahead.z) + (band.side ? 0.0f : kPi)));
        }
}

Band Tinted(Band band, float by) {
    band.colour = Vector4(Vector3(band.colour) * by, 1);
    return band;
}

void DrawRail(Mesh& mesh, const RoadLine& road, const Band& band) {
    Sweep(mesh, "steel", road, band,
          {{1.50f, 0.42f},
           {1.42f, 0.47f},
           {1.42f, 0.53f},
           {1.50f, 0.58f},
           {1.42f, 0.63f},
           {1.42f, 0.69f},
           {1.50f, 0.74f},
           {1.53f, 0.74f},
           {1.53f, 0.42f}});
    AddPosts(road, band, 4, [&](const Matrix4& at) {
        BoxAt(mesh, "steel", at * Placed({1.62f, 0.3f, 0}), {0.05f, 0.42f, 0.07f}, 0,
              Tinted(band, 0.8f).colour);
    });
}

void DrawParapet(Mesh& mesh, const RoadLine& road, const Band& band) {
    constexpr float kHigh = 0.75f;
    Sweep(mesh, "masonry", road, band, {{1.5f, -0.6f}, {1.5f, kHigh}});
    Sweep(mesh, "masonry", road, Tinted(band, 0.85f), {{1.95f, kHigh}, {1.95f, -2.5f}});
    Sweep(mesh, "concrete", road, Tinted(band, 1.1f),
          {{1.44f, kHigh - 0.02f}, {1.44f, kHigh + 0.1f}, {2.01f, kHigh + 0.1f}, {2.01f, kHigh - 0.02f}});
}

void DrawFence(Mesh& mesh, const RoadLine& road, const Band& band) {
    for (const float h : {0.45f, 0.85f})
        Sweep(mesh, "wood", road, band, {{2.16f, h}, {2.16f, h + 0.14f}, {2.21f, h + 0.14f}, {2.21f, h}});
    AddPosts(road, band, 3, [&](const Matrix4& at) {
        BoxAt(mesh, "wood", at * Placed({2.25f, 0.4f, 0}), {0.06f, 0.65f, 0.06f}, 0, band.colour);
    });
}

void DrawBlocks(Mesh& mesh, const RoadLine& road, const Band& band) {
    Sweep(mesh, "concrete", road, band,
          {{1.3f, -0.3f},
           {1.3f, 0.08f},
           {1.48f, 0.32f},
           {1.56f, 0.85f},
           {1.74f, 0.85f},
           {1.86f, 0.3f},
           {2.0f, -0.3f}});
}

// The pavement of a town, with a bollard every few steps.
void DrawPavement(Mesh& mesh, const RoadLine& road, const Band& band) {
    Sweep(mesh, "concrete", road, Tinted(band, 0.9f), {{0.06f, -0.05f}, {0.06f, 0.06f}, {0.34f, 0.07f}});
    Sweep(mesh, "pavers", road, band, {{0.34f, 0.07f}, {5.5f, 0.12f}});
    AddPosts(road, band, 3, [&](const Matrix4& at) {
        BoxAt(mesh, "steel", at * Placed({2.4f, 0.45f, 0}), {0.07f, 0.45f, 0.07f}, 0,
              Vector4(0.03f, 0.035f, 0.04f, 1));
        BoxAt(mesh, "plain", at * Placed({2.4f, 0.8f, 0}), {0.08f, 0.05f, 0.08f}, 0,
              Vector4(0.75f, 0.72f, 0.66f, 1));
    });
}

struct Edge {
    const char* name;
    float distance;
    void (*draw)(Mesh&, const RoadLine&, const Band&);
};
constexpr Edge kEdges[] = {{"parapet", 1.44f, DrawParapet},
                           {"rail", 1.42f, DrawRail},
                           {"fence", 2.16f, DrawFence},
                           {"blocks", 1.3f, DrawBlocks},
                           {"pavement", 2.3f, DrawPavement}};

const Edge& FindEdge(const std::string& name) {
    for (const Edge& edge : kEdges)
        if (name == edge.name) return edge;
    throw ContentError("no road has an edge called " + name);
}

// Below a bridge: arches between piers, as deep as the land falls away.
void DrawArches(Mesh& mesh, const RoadLine& road, float from, float to, const Vector4& colour) {
    constexpr float kSpan = 17, kPier = 1.3f, kCrown = 1.5f, kStep = 0.8f, kOut = 1.98f;
    const int arches = std::max(1, int(std::round((to - from) / kSpan)));
    const float span = (to - from) / float(arches);
    const auto depth = [&](float at, const Section& s) {
        const float inside = std::fmod(at - from, span), gap = span / 2 - kPier;
        const float off = std::fabs(inside - span / 2) / gap;
        const float ground = s.drop + 5;
        return off >= 1 ? ground : std::min(kCrown + gap * 0.8f * (1 - std::sqrt(1 - off * off)), ground);
    };
    const int steps = int((to - from) / kStep);
    const uint32_t base = uint32_t(mesh.vertices.size());
    for (int i = 0; i <= steps; ++i) {
        const float at = Lerp(from, to, float(i) / float(steps));
        const Section s = road.Between(at);
        const float low = depth(std::min(at, to - 0.01f), s);
        const Vector3 side = glm::normalize(Vector3(s.right.x, 0, s.right.z));
        for (const float out : {-1.0f, 1.0f}) {
            const Vector3 edge = s.at + s.right * (out * (s.half + kOut));
            for (const float y : {0.3f, low}) mesh.Add({edge - kUp * y, side * out, {at, y}, colour});
            mesh.Add({edge - kUp * low, -kUp, {at, out * s.half}, colour * Vector4(0.6f, 0.6f, 0.6f, 1)});
        }
    }
    for (int i = 0; i < steps; ++i) {
        const uint32_t a = base + uint32_t(i) * 6, b = a + 6;
        mesh.AddQuad("masonry", a, a + 1, b + 1, b);
        mesh.AddQuad("masonry", a + 3, a + 4, b + 4, b + 3);
        mesh.AddQuad("masonry", a + 2, a + 5, b + 5, b + 2);
    }
}

}  // namespace

void Sweep(Mesh& mesh, const std::string& slot, const RoadLine& road, const Band& band,
           const Profile& profile) {
    const float out = band.side ? 1.0f : -1.0f;
    float along = 0;
    const std::vector<int> course = road.Course(band.from, band.to);
    for (size_t p = 0; p + 1 < profile.size(); ++p) {
        const Vector2 run = profile[p + 1] - profile[p];
        const uint32_t base = uint32_t(mesh.vertices.size());
        for (const int i : course) {
            const Section& s = road[i];
            const Vector3 high = band.isUpright ? kUp : s.up;
            const Vector3 normal = glm::normalize(s.right * (-run.y * out) + high * run.x);
            for (size_t k = 0; k < 2; ++k) {
                const Vector2& q = profile[p + k];
                mesh.Add({s.at + s.right * (out * (s.half + q.x)) + high * q.y,
                          normal,
                          {s.distance, along + glm::length(run) * float(k)},
                          band.colour});
            }
        }
        along += glm::length(run);
        for (int i = 0; i + 1 < int(course.size()); ++i) {
            const uint32_t a = base + uint32_t(i) * 2;
            mesh.AddQuad(slot, a, a + 1, a + 3, a + 2);
        }
    }
}

void DrawRoad(Stretches& stretches, const Place& place, const RoadLine& road) {
    const int last = LastSection(road);
    for (int from = 0; from < last; from += kPerStretch) {
        const int to = std::min(from + kPerStretch, last);
        Mesh& mesh = stretches[StretchOf(road[from].distance)];
        road[from].isSand ? DrawSand(mesh, road, from, to) : DrawSurface(mesh, road, from, to);
        for (int side = 0; side < 2; ++side) {
            DrawVerge(mesh, road, from, to, side, place.verge);
            if (place.road.kerbs) DrawKerbs(mesh, place.road, road, from, to, side);
        }
    }
}

std::string EdgeAt(const Place& place, const Layout& layout, const Section& section, int side) {
    if (section.drop > 0.5f) return "parapet";
    return place.sides.at(layout.LandAt(section.distance).side[side]).edge;
}

float EdgeDistance(const std::string& edge) { return FindEdge(edge).distance; }

void DrawEdges(Stretches& stretches, const Place& place, const Layout& layout, const RoadLine& road) {
    const int last = LastSection(road);
    for (const Layout::Bridge& bridge : layout.bridges) {
        const auto colour = place.edgeColours.find("parapet");
        const Vector3 tint = colour == place.edgeColours.end() ? Vector3(0.7f) : colour->second;
        DrawArches(stretches[StretchOf((bridge.from + bridge.to) / 2)], road, bridge.from, bridge.to,
                   Vector4(tint * 0.9f, 1));
    }
    for (int side = 0; side < 2; ++side)
        for (int from = 0; from < last;) {
            const int border = std::min((from / kPerStretch + 1) * kPerStretch, last);
            const std::string name = EdgeAt(place, layout, road[from], side);
            int to = from + 1;
            while (to < border && EdgeAt(place, layout, road[to], side) == name) ++to;
            if (!name.empty()) {
                const auto colour = place.edgeColours.find(name);
                const Vector3 tint = colour == place.edgeColours.end() ? Vector3(0.7f) : colour->second;
                FindEdge(name).draw(stretches[StretchOf(road[from].distance)], road,
                                    {from, to, side, Vector4(tint, 1)});
            }
            from = to;
        }
}

}  // namespace torvex::generator
