/*
 * Turns the line of a road into meshes, one for each stretch of it: surface, verges, kerbs, walls,
 * rock, tunnels and bridges. DrawRoad, DrawEdges and DrawRoof share ForEachRun, which groups
 * neighbouring sections of one kind and cuts the groups where a stretch ends. Each piece is then
 * drawn from its first to its last section, both included, so neighbours meet on a shared one.
 * What must not begin anew at a cut, such as a tunnel's mouth or rock that tapers, also needs the
 * whole run. EdgeAt alone decides what stands beside a section.
 */
#include "generator/tracks/road.h"

#include "generator/forms/noise.h"

namespace torvex::generator {
namespace {

// The number of sections in a stretch. The cuts in ForEachRun fall on multiples of it, so they
// agree with StretchOf only while sections lie kStep apart.
constexpr int kPerStretch = int(kStretch / RoadLine::kStep);

// The last section that is drawn: a closed road comes back to its first.
int LastSection(const RoadLine& road) { return int(road.Sections().size()) - (road.IsClosed() ? 0 : 1); }

// The light that reaches each section: less and less behind the mouth of a tunnel.
using Light = std::function<float(int section)>;

// Between two sections, on one side: 0 left, 1 right.
struct Run {
    // Both ends are numbers of sections. On a closed road `to` can be one past the last, which
    // stands for the first again, so sections are fetched through road[i] and not from the list.
    int from, to, side;
};

// Where a point of a profile lies beside a section.
Vector3 Beside(const Section& s, int side, const Vector2& q) {
    // `q` counts outwards from the road's edge and upwards. A point that reaches in past the
    // middle stops there, so the two halves of a tunnel's vault meet: with a half-width of 4, an x
    // of -6 lands on the centre line.
    return s.at + s.right * ((side ? 1.0f : -1.0f) * std::max(s.half + q.x, 0.0f)) + kUp * q.y;
}

// The normal of the profile's piece from a to b, clipped at the middle just as in Beside. A level
// piece that runs outwards looks up, a rising one looks at the road, and swapping a and b turns it
// round. The two points must still differ after clipping, or there is nothing to normalize.
Vector3 Outside(const Section& s, int side, const Vector2& a, const Vector2& b) {
    const Vector2 run = Vector2(std::max(b.x, -s.half) - std::max(a.x, -s.half), b.y - a.y);
    return glm::normalize(s.right * (side ? -run.y : run.y) + kUp * run.x);
}

// `lift` tells how far the land there lies above the road's own plane.
void Sweep(Mesh& mesh, const RoadLine& road, const Run& run, const Edge::Band& band,
           const std::function<float(const Section&)>& lift = [](const Section&) { return 0.0f; }) {
    float along = 0;
    const std::vector<int> course = road.Course(run.from, run.to);
    // Worked out once per section, since each piece of the profile needs the same lifts again.
    std::vector<Vector3> lifts;
    for (const int i : course) lifts.push_back(kUp * lift(road[i]));
    // Each piece of the profile gets vertices of its own, so the corners between pieces stay
    // sharp.
    for (size_t p = 0; p + 1 < band.profile.size(); ++p) {
        const Vector2 a = band.profile[p], b = band.profile[p + 1];
        const uint32_t base = uint32_t(mesh.vertices.size());
        for (size_t k = 0; k < course.size(); ++k) {
            const int i = course[k];
            const Section& s = road[i];
            // A closed road ends on section 0, whose own distance is 0. The full length takes its
            // place there, or the picture would run backwards over the last piece.
            const float distance = i > 0 && road.Number(i) == 0 ? road.Length() : s.distance;
            const Vector3 normal = Outside(s, run.side, a, b);
            mesh.Add({Beside(s, run.side, a) + lifts[k], normal, {distance, along}, band.colour});
            mesh.Add({Beside(s, run.side, b) + lifts[k],
                      normal,
                      {distance, along + glm::distance(a, b)},
                      band.colour});
        }
        along += glm::distance(a, b);
        for (uint32_t i = 0; i + 1 < course.size(); ++i)
            mesh.AddQuad(band.slot, base + i * 2, base + i * 2 + 1, base + i * 2 + 3, base + i * 2 + 2);
    }
}

// A flat piece of rock, and where its corners lie in the picture of it, in metres. Each bed has its own tone, and what
// looks down lies in the shade.
void AddFacet(Mesh& mesh, const Edge::Band& band, const std::array<Vector3, 4>& corners,
              const std::array<Vector2, 4>& picture, const Vector3& outside, size_t bed) {
    // The cross product of the diagonals gives a normal even if one side of the facet has shrunk
    // to a point; if nothing is left of it, the expected direction serves. It is turned to agree
    // with `outside`.
    Vector3 normal = Cross(corners[2] - corners[0], corners[3] - corners[1]);
    normal = Length(normal) < 1e-4f ? outside : glm::normalize(Dot(normal, outside) < 0 ? -normal : normal);
    const uint32_t first = uint32_t(mesh.vertices.size());
    Vector4 colour = band.colour;
    // Three factors: a fixed tone for the bed, up to 14 percent of slow change from place to
    // place, and down to 0.85 where the facet looks down.
    const float tone = Lerp(0.62f, 1.2f, Hash(int(bed), 3)) * (1 + 0.14f * Noise(corners[0] * 0.31f)) *
                       Lerp(0.85f, 1, Smoothstep(-0.6f, -0.1f, normal.y));
    if (band.slot != "ground") colour *= Vector4(tone, tone, tone, 1);  // whose colours choose its covers
    // The lit ground below keeps an overhang from going black.
    if (normal.y < 0 && normal.y > -0.9f) normal = glm::normalize(normal * Vector3(1, 0.55f, 1));
    for (size_t k = 0; k < 4; ++k) mesh.Add({corners[k], normal, picture[k], colour});
    mesh.AddQuad(band.slot, first, first + 1, first + 2, first + 3);
}

// Rock follows its profile only roughly, and keeps off the road. `whole` is the run that this one is a part of.
Vector3 RockAt(const RoadLine& road, const Run& whole, int i, const Edge& edge, const Edge::Band& band,
               size_t point) {
    Vector2 q = band.profile[point];
    // Rock that tapers sinks to at least half a metre below the road at both ends of the whole run
    // and reaches its full height 16 sections further in. Measured on a single piece it would dip
    // at each cut between stretches.
    if (edge.tapers) {
        const float grown = Smoothstep(0, 16, float(std::min(i - whole.from, whole.to - i)));
        q.y = Lerp(std::min(q.y, -0.5f), q.y * (1 + 0.22f * Noise(Vector2(road[i].distance * 0.021f, 5))),
                   grown);
    }
    // The noise depends only on the position, so facets and pieces that share a point move it
    // alike and no cracks open.
    const Vector3 p = Beside(road[i], whole.side, q), spot = p * Vector3(0.17f, 0.3f, 0.17f);
    const Vector3 stray(Noise(spot), Noise(spot + 31.0f) * 0.6f, Noise(spot + 67.0f));
    // Close to the level of the road only 0.3 of the roughness is left, which grows to all of it 4
    // metres above or below, so that boulders do not bulge into the lane.
    return p + stray * (band.rough * Lerp(0.3f, 1, Smoothstep(0, 4, std::fabs(q.y))));
}

void SweepRock(Mesh& mesh, const RoadLine& road, const Run& run, const Run& whole, const Edge& edge,
               const Edge::Band& band) {
    // Very rough rock gets facets twice as long. The last one is cut short at the end of the
    // piece, so that the next piece starts on the same points.
    const int step = band.rough > 2 ? 6 : 3;
    for (int i = run.from; i < run.to; i += step) {
        const int next = std::min(i + step, run.to);
        const float from = float(i) * RoadLine::kStep, to = float(next) * RoadLine::kStep;
        float low = 0;
        for (size_t p = 0; p + 1 < band.profile.size(); ++p) {
            const auto at = [&](int section, size_t point) {
                return RockAt(road, whole, section, edge, band, point);
            };
            // The height in the picture is measured along the rock at the near section and used
            // for both ends, which keeps the rows of the picture level.
            const float high = low + glm::distance(at(i, p), at(i, p + 1));
            AddFacet(mesh, band, {at(i, p), at(i, p + 1), at(next, p + 1), at(next, p)},
                     {Vector2(from, low), Vector2(from, high), Vector2(to, high), Vector2(to, low)},
                     Outside(road[i], run.side, band.profile[p], band.profile[p + 1]), p);
            low = high;
        }
    }
}

// The face of the hill around a tunnel's mouth: a brow of rock hangs over the hole and frays its edge.
void DrawMouth(Mesh& mesh, const RoadLine& road, const Run& whole, int section, const Edge& edge) {
    constexpr int kRings = 4, kParts = 3;  // from the hole to the hill's edge; between two points
    constexpr float kBrow = 2.4f, kFringe = 0.7f, kBed = 3;  // metres
    constexpr float kEven = 0.7f;  // a low sun would light single slabs and leave their neighbours dark
    // The first band is the tunnel's wall and the second the hill's outline. They run in opposite
    // directions, and both are read with the first one's count, so an edge with a tunnel needs two
    // bands with equally many points.
    const Edge::Band &inside = edge.bands[0], &outside = edge.bands[1];
    const int last = int(inside.profile.size()) - 1;
    // Out of the tunnel: backwards at its beginning, ahead at its end.
    const Vector3 foot = road[section].at, out = road[section].ahead * (section == whole.from ? -1.0f : 1.0f);
    // Reads a band between its points. The index stops one before the last, so the final point is
    // reached as the end of the last piece: with five points, 4.0 becomes piece 3 at its full
    // length.
    const auto onBand = [&](const Edge::Band& band, float point) {
        const size_t before = std::min(size_t(point), size_t(last - 1));
        return Lerp(RockAt(road, whole, section, edge, band, before),
                    RockAt(road, whole, section, edge, band, before + 1), point - float(before));
    };
    const auto at = [&](int part, int ring) {
        const float point = float(part) / kParts, way = float(ring) / kRings;
        const Vector3 p = Lerp(onBand(inside, point), onBand(outside, float(last) - point), way);
        // The brow is nothing at the hole and at the hill's outline, and greatest a quarter of the
        // way out, where the root is 0.5; with four rings that is the first one. Below 1.5 metres
        // it is flat, so it does not stand in the road.
        const float high = p.y - foot.y, brow = std::sin(kPi * std::sqrt(way)) * Smoothstep(1.5f, 7, high);
        // Only the innermost ring frays, and only above the foot. The shift goes outwards and
        // towards a spot 3 metres over the road, which breaks up the clean line of the hole.
        const float fringe = ring ? 0 : kFringe * (0.5f + Noise(p * 0.8f)) * Smoothstep(0.2f, 2, high);
        return p + out * (brow * (kBrow + 2 * Noise(p * 0.16f)) + fringe) +
               glm::normalize(foot + kUp * 3.0f - p) * fringe;
    };
    for (int part = 0; part < last * kParts; ++part)
        for (int ring = 0; ring < kRings; ++ring) {
            const std::array corners{at(part, ring), at(part + 1, ring), at(part + 1, ring + 1),
                                     at(part, ring + 1)};
            std::array<Vector2, 4> picture;
            // The picture is laid flat on the face, across the road and upwards, because the
            // distance along the road hardly changes here.
            for (size_t k = 0; k < 4; ++k) picture[k] = {Dot(corners[k], road[section].right), corners[k].y};
            // A bed is 3 metres high, so a facet at 7.5 metres belongs to bed 2. Heights below the
            // road are raised to 0 first, as a negative number must not become a size_t.
            AddFacet(mesh, outside, corners, picture, out,
                     size_t(std::max(corners[0].y - foot.y, 0.0f) / kBed));
            // AddFacet has just added exactly four vertices; those are bent 70 percent of the way
            // to the mouth's own direction.
            for (size_t k = mesh.vertices.size() - 4; k < mesh.vertices.size(); ++k)
                mesh.vertices[k].normal = glm::normalize(Lerp(mesh.vertices[k].normal, out, kEven));
        }
}

void DrawSurface(Mesh& mesh, const std::string& slot, const RoadLine& road, int from, int to,
                 const Light& light) {
    constexpr int kAcross = 5;
    const uint32_t base = uint32_t(mesh.vertices.size());
    const std::vector<int> course = road.Course(from, to);
    for (const int i : course) {
        const Section& s = road[i];
        const float distance = i > 0 && road.Number(i) == 0 ? road.Length() : s.distance;
        float skid = 0;  // tyres leave most where cars brake into a bend and slide out of it
        // Looks up to 27 sections ahead, so the marks begin before the bend. They start at a
        // radius of about 167 metres and are full at about 45. The index can pass the end of the
        // road, which road[] has to accept.
        for (int k = 0; k < 30; k += 3)
            skid = std::max(skid, Smoothstep(0.006f, 0.022f, std::fabs(road[i + k].bend)));
        for (int k = 0; k < kAcross; ++k) {
            const float aside = s.half * (float(k) / (kAcross - 1) * 2 - 1);
            mesh.Add(
                {s.Point(aside), s.up, {aside, distance}, {s.line / 20 + 0.5f, s.half / 20, skid, light(i)}});
        }
    }
    // It ends below the next piece: rounding leaves a gap between the two that some pixels would see through.
    for (int k = 0; k < kAcross; ++k) {
        // Each turn adds one vertex, so counting back kAcross finds the next one of the last row.
        // It is copied before it is added, since adding can move the list.
        Vertex under = mesh.vertices[mesh.vertices.size() - kAcross];
        under.position += road[to].ahead * 0.04f - kUp * 0.006f;
        mesh.Add(under);
    }
    // There is one row more than the course has sections, the sunken one, so the last section gets
    // quads too.
    for (int i = 0; i < int(course.size()); ++i)
        for (int k = 0; k + 1 < kAcross; ++k) {
            const uint32_t a = base + uint32_t(i * kAcross + k);
            mesh.AddQuad(slot, a, a + 1, a + 1 + kAcross, a + kAcross);
        }
}

// Where one loose surface meets another, tongues of it lie on the next one: no dirt ends along a ruler.
void DrawSeam(Mesh& mesh, const std::string& slot, const RoadLine& road, int section, float way,
              const Light& light) {
    constexpr int kAcross = 44;
    const Section& s = road[section];
    // Packed like the colours of DrawSurface, with no skid marks, so the tongue matches the
    // surface it belongs to.
    const Vector4 colour(s.line / 20 + 0.5f, s.half / 20, 0, light(section));
    const uint32_t base = uint32_t(mesh.vertices.size());
    for (int k = 0; k <= kAcross; ++k) {
        const float aside = s.half * (float(k) / kAcross * 2 - 1);
        const float own = float(section);
        // The sign of `way` says whether the tongues reach ahead or back. Broad and fine noise
        // together give an uneven length of roughly 1.7 metres, with the section's number making
        // each seam different.
        const float reach = way * (1.7f + 1.5f * Noise(Vector2(aside * 0.55f, own)) +
                                   0.7f * Noise(Vector2(aside * 2.3f, own + 5)));
        // The tongue lies 8 to 12 millimetres above the road, or the two surfaces would flicker
        // through each other.
        mesh.Add({s.Point(aside, 0.008f), s.up, {aside, s.distance}, colour});
        mesh.Add({road.Between(s.distance + reach).Point(aside, 0.012f),
                  s.up,
                  {aside, s.distance + reach},
                  colour});
    }
    for (uint32_t k = 0; k < kAcross; ++k) {
        const uint32_t a = base + k * 2;
        // Reaching back swaps the two rows, so the corners go round the other way to keep the face
        // on top.
        if (way > 0)
            mesh.AddQuad(slot, a, a + 2, a + 3, a + 1);
        else
            mesh.AddQuad(slot, a, a + 1, a + 3, a + 2);
    }
}

// Where a road is laid on something else, a sill of stone lies between the two.
void DrawSill(Mesh& mesh, const Section& s) {
    constexpr float kHalf = 0.24f, kGap = 0.05f, kHigh = 0.014f;
    const auto strip = [&](float from, float to, float tone) {
        const uint32_t first = uint32_t(mesh.vertices.size());
        for (const Vector2 q : {Vector2(-1, from), Vector2(1, from), Vector2(1, to), Vector2(-1, to)})
            mesh.Add({s.Point(q.x * s.half, kHigh) + s.ahead * q.y,
                      s.up,
                      {q.x * s.half, q.y},
                      Vector4(Vector3(tone), 1)});
        mesh.AddQuad("concrete", first, first + 1, first + 2, first + 3);
    };
    // Two light stones with a dark joint between them, 0.48 metres in all.
    strip(-kHalf, -kGap, 0.3f), strip(-kGap, kGap, 0.03f), strip(kGap, kHalf, 0.3f);
}

// Steps from one side of the road to the other: slabs that rise a little towards a worn, light edge, and the shadow
// behind it. They are for the eye only, and stay below the racing line.
void DrawTreads(Mesh& mesh, const Place::Road& look, const RoadLine& road, const Run& run) {
    constexpr float kRise = 0.045f, kEdge = 0.16f;
    struct Strip {
        float from, to, low, high, tone;  // metres along the road, metres above it
    };
    const float end = look.treads;
    // From front to back: the shadow of the step before, the rising slab, its worn edge, and the
    // upright drop, which has no length. A tread must be longer than 0.14 + 0.16 = 0.3 metres, or
    // the slab would run backwards.
    const Strip strips[] = {{0, 0.14f, 0.008f, 0.008f, 0.32f},
                            {0.14f, end - kEdge, 0.008f, kRise, 0.8f},
                            {end - kEdge, end, kRise, kRise, 1.25f},
                            {end, end, kRise, 0.008f, 0.5f}};
    // Treads start afresh with each piece, and only whole ones are laid; the last may stand out by
    // up to half a metre.
    for (float at = road[run.from].distance; at + end <= road[run.to].distance + 0.5f; at += end)
        for (const Strip& strip : strips) {
            const uint32_t first = uint32_t(mesh.vertices.size());
            const Section a = road.Between(at + strip.from), b = road.Between(at + strip.to);
            // The drop has no extent along the road, so its normal is the driving direction; for
            // the same reason the height is added to the picture's v below.
            const Vector3 normal = strip.from == strip.to ? a.ahead : a.up;
            const auto add = [&](const Section& s, float side, float high) {
                mesh.Add({s.Point(side * s.half, high),
                          normal,
                          {side * s.half, s.distance + high},
                          Vector4(look.high * strip.tone, 1)});
            };
            add(a, -1, strip.low), add(a, 1, strip.low), add(b, 1, strip.high), add(b, -1, strip.high);
            mesh.AddQuad(look.surface == "rock" ? "stone" : "concrete", first, first + 1, first + 2, first + 3);
        }
}

// Boards from one side to the other, no two alike; the road shows in the gaps.
void DrawBoards(Mesh& mesh, const Place::Road& look, const RoadLine& road, const Run& run) {
    constexpr float kGap = 0.08f, kHigh = 0.008f;
    for (float at = road[run.from].distance; at + look.boards <= road[run.to].distance + 0.5f;
         at += look.boards) {
        // The tone comes from the position in quarter metres, so a board looks the same each time
        // the track is built.
        const float tone = Lerp(0.55f, 1.1f, Hash(int(at * 4), 11));
        const uint32_t first = uint32_t(mesh.vertices.size());
        // The gap is left at the near end of each board, so `boards` is the distance from one to
        // the next and has to be larger than the gap.
        const Section a = road.Between(at + kGap), b = road.Between(at + look.boards);
        for (const auto& [s, side] : {std::pair(&a, -1.0f), {&a, 1.0f}, {&b, 1.0f}, {&b, -1.0f}})
            mesh.Add({s->Point(side * s->half, kHigh),
                      s->up,
                      {s->distance, side * s->half},
                      Vector4(look.high * tone, 1)});
        mesh.AddQuad("wood", first, first + 1, first + 2, first + 3);
    }
}

// The beach itself, with the two tracks that cars have dug into it. Drawn as ground.
void DrawSand(Mesh& mesh, const RoadLine& road, int from, int to) {
    // Offsets from the wandering middle: three points for each track, of which the centre one is
    // painted as deep. With the road's two edges that makes eight points to a section.
    constexpr float kTracks[] = {-1.3f, -0.8f, -0.3f, 0.3f, 0.8f, 1.3f};
    constexpr int kAcross = std::size(kTracks) + 2;
    const uint32_t base = uint32_t(mesh.vertices.size());
    for (int i = from; i <= to; ++i) {
        const Section& s = road[i];
        // The tracks follow the racing line loosely, by 0.6 of its offset plus a slow drift of up
        // to about a third of a metre.
        const float wander = s.line * 0.6f + 0.35f * Noise(Vector2(s.distance * 0.05f, 3));
        for (int k = 0; k < kAcross; ++k) {
            const bool isEdge = k == 0 || k == kAcross - 1, isDeep = k == 2 || k == 5;
            const float aside = isEdge ? (k ? s.half : -s.half) : wander + kTracks[k - 1];
            const Vector3 p = s.Point(aside);
            // The tracks are only colour; the surface stays level. Taking the picture from x and z
            // in the world lets it run on into the ground beside the road.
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
void DrawVerge(Mesh& mesh, const RoadLine& road, const Run& run, float width, bool isSand) {
    const auto [from, to, side] = run;
    const uint32_t base = uint32_t(mesh.vertices.size());
    const std::vector<int> course = road.Course(from, to);
    for (const int i : course) {
        const Section& s = road[i];
        const float wave = Noise(Vector2(s.distance * 0.11f, float(side) * 9)) * 0.35f;
        const float wide = s.drop > 0.5f ? 1.2f : width;  // a bridge ends below its parapets
        // The verge begins 5 millimetres below the road's edge, so it cannot cover it, and its
        // last point drops to -0.75 so that it dives under the land.
        const Vector2 line[4] = {
            {0, -0.005f}, {wide * 0.55f + wave, -0.04f}, {wide, -0.03f}, {wide + 0.9f, -0.75f}};
        for (int k = 0; k < 4; ++k) {
            const Vector3 p = s.Point((side ? 1.0f : -1.0f) * (s.half + line[k].x), line[k].y);
            const float bare = k < 2 ? 1.0f : 0.75f;
            mesh.Add({p, s.up, {p.x, p.z}, isSand ? Vector4(0, 1, 0, 1) : Vector4(bare, 0, 0, 1)});
        }
    }
    for (int i = 0; i + 1 < int(course.size()); ++i)
        for (int k = 0; k < 3; ++k) {
            const uint32_t a = base + uint32_t(i * 4 + k);
            mesh.AddQuad("ground", a, a + 1, a + 5, a + 4);
        }
}

// Inside at the apex, outside where the bend lets go. One block after the other, in two colours.
void DrawKerbs(Mesh& mesh, const Place::Road& look, const RoadLine& road, const Run& run) {
    const auto [from, to, side] = run;
    // Multiplied by `out`, a bend is positive on the side it turns to, so one test serves both
    // sides.
    const float sharp = 1 / look.kerbRadius, out = side ? 1.0f : -1.0f;
    for (int i = from; i < to; ++i) {
        const float here = road[i].bend * out, before = road[i - 12].bend * out;
        // Keeps two cases. With a kerb radius of 50, `sharp` is 0.02: the inner side gets a kerb
        // while its bend is above 0.02, the outer side if 12 sections back it was below -0.026 and
        // it is now within 0.03 of straight.
        if (here <= sharp && !(before < -sharp * 1.3f && std::fabs(here) < sharp * 1.5f)) continue;
        const Vector4 colour(i % 2 ? look.kerbOne : look.kerbTwo, 1);
        // Each section is a block of its own, which makes the colours alternate. The profile
        // starts on the road and ends below the ground, so no open edge shows.
        Sweep(mesh, road, {i, i + 1, side},
              {"kerb", colour, {{-0.1f, 0}, {0.04f, 0.045f}, {0.72f, 0.075f}, {0.82f, -0.05f}}});
    }
}

// Below a bridge: arches between piers, as deep as the land falls away.
void DrawArches(Mesh& mesh, const RoadLine& road, float from, float to, const Vector4& colour) {
    constexpr float kSpan = 17, kPier = 1.3f, kCrown = 1.5f, kStep = 0.8f, kOut = 1.98f;
    // The arches are stretched to fill the bridge exactly: 40 metres give round(2.35) = 2 arches
    // of 20 metres, and a short bridge still gets one.
    const int arches = std::max(1, int(std::round((to - from) / kSpan)));
    const float span = (to - from) / float(arches);
    // How far below the road the masonry reaches at this spot. In a span of 20 the opening is 8.7
    // metres to each side of its middle: there the arch is 1.5 deep, at the pier 1.5 + 0.8 * 8.7 =
    // 8.46, or less if the ground comes first. Past that it is pier, which goes 5 metres further
    // than the drop so that it stands in the land.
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
        // Levelled, so the walls face sideways and not up or down where the road is banked.
        const Vector3 side = glm::normalize(Vector3(s.right.x, 0, s.right.z));
        for (const float out : {-1.0f, 1.0f}) {
            const Vector3 edge = s.at + s.right * (out * (s.half + kOut));
            // Each side adds three vertices: top, bottom, and the bottom once more with a normal
            // that looks down. The walls use the first two and the underside the third, so the
            // edge between them stays hard.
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

// Calls for each run of sections that are alike, and within it for each piece that lies in one stretch.
template <class Kind, class Visit>
void ForEachRun(const RoadLine& road, int side, Kind kindOf, Visit visit) {
    const int last = LastSection(road);
    // The inner loop accepts the first section of each run by its own kind, so the run grows by at
    // least one section and the walk comes to an end.
    for (Run whole{0, 0, side}; whole.from < last; whole.from = whole.to) {
        const auto kind = kindOf(road[whole.from]);
        while (whole.to < last && kindOf(road[whole.to]) == kind) ++whole.to;
        for (Run run = whole; run.from < whole.to; run.from = run.to) {
            // Cuts at the next multiple of kPerStretch. If a stretch had 20 sections, a run from
            // 15 to 50 would be visited as 15 to 20, 20 to 40 and 40 to 50.
            run.to = std::min((run.from / kPerStretch + 1) * kPerStretch, whole.to);
            visit(kind, run, whole);
        }
    }
}

}  // namespace

void DrawRoad(Stretches& stretches, const Place& place, const Layout& layout, const RoadLine& road) {
    // The mean over 11 sections, which turns the sudden change at a tunnel's mouth into a slope.
    // The left edge speaks for both sides, and no edge means full light.
    const Light light = [&](int section) {
        constexpr int kReach = 5;
        float sum = 0;
        for (int i = section - kReach; i <= section + kReach; ++i) {
            const Edge* edge = EdgeAt(place, layout, road[i], 0);
            sum += edge ? edge->light : 1;
        }
        return sum / (2 * kReach + 1);
    };
    const auto surface = [&](const Section& s) { return layout.SurfaceAt(s.distance); };
    // Loose surfaces fray into each other. Sand is left out because it is drawn as ground and has
    // no surface of its own to fray.
    const auto isLoose = [&](const std::string& name) {
        const std::string& made = place.roads.at(name).surface;
        return name != "sand" && (made == "asphalt" || made == "earth" || made == "rock" || made == "grass");
    };
    // The run is taken by value, since its side is counted up further down; the surface itself has
    // no side.
    ForEachRun(road, 0, surface, [&](const std::string& name, Run run, const Run&) {
        Mesh& mesh = stretches[StretchOf(road[run.from].distance)];
        const bool isSand = name == "sand";
        isSand ? DrawSand(mesh, road, run.from, run.to)
               : DrawSurface(mesh, "road_" + name, road, run.from, run.to, light);
        // A cut between stretches has the same surface on both sides, so joints appear only where
        // it really changes. The section before is fetched even for the first run, so road[] must
        // also accept -1.
        if (const std::string before = surface(road[run.from - 1]); run.from > 0 && before != name) {
            const bool isRoad = name == "road";  // what has been there first lies below
            // The tongues belong to the surface that is not "road": coming onto the road, the one
            // before reaches ahead over it; leaving it, the new one reaches back.
            if (isLoose(before) && isLoose(name))
                DrawSeam(mesh, "road_" + (isRoad ? before : name), road, run.from, isRoad ? 1 : -1, light);
            else if (before != "sand" && !isSand)
                DrawSill(mesh, road[run.from]);
        }
        const Place::Road& look = place.roads.at(name);
        if (look.treads > 0) DrawTreads(mesh, look, road, run);
        if (look.boards > 0) DrawBoards(mesh, look, road, run);
        for (; run.side < 2; ++run.side) {
            DrawVerge(mesh, road, run, place.verge, isSand);
            if (look.kerbs) DrawKerbs(mesh, look, road, run);
        }
    });
}

// Spectators stand near the start, near the finish line, which a circuit has 30 metres past its
// start, and at the crowds of the layout. With a start at 100, the first of these covers 48 to
// 172.
bool IsWatched(const Layout& layout, const Section& section) {
    const auto isNear = [&](float at, float reach) { return std::fabs(section.distance - at) < reach; };
    const float line = layout.isClosed ? layout.start + 30 : layout.finish;
    return isNear(layout.start + 10, 62) || isNear(line - 22, 74) ||
           std::any_of(layout.crowds.begin(), layout.crowds.end(), [&](float at) { return isNear(at, 28); });
}

// The land's own edge comes first. Over a drop, an edge that cannot carry a bridge gives way to a
// parapet; where people watch and nothing stands, there is a barrier. The pointer leads into the
// place, which must outlive it, and ForEachRun compares these pointers to tell runs apart. Names
// missing from the place make `at` throw.
const Edge* EdgeAt(const Place& place, const Layout& layout, const Section& section, int side) {
    const std::string& name = place.sides.at(layout.LandAt(section.distance).side[side]).edge;
    const Edge* edge = name.empty() ? nullptr : &place.edges.at(name);
    if (section.drop > 0.5f && !(edge && edge->carries)) return &place.edges.at("parapet");
    return !edge && IsWatched(layout, section) ? &place.edges.at("barrier") : edge;
}

void DrawEdges(Stretches& stretches, const Place& place, const Layout& layout, const RoadLine& road,
               const Land& land) {
    for (const Layout::Bridge& bridge : layout.bridges) {
        const float middle = (bridge.from + bridge.to) / 2;
        // An edge that carries the road brings its own support, so arches are drawn only without
        // one. The middle of the bridge decides for all of it, and the arches go to that one
        // stretch.
        if (const Edge* edge = EdgeAt(place, layout, road.At(middle), 0); !edge || !edge->carries)
            DrawArches(stretches[StretchOf(middle)], road, bridge.from, bridge.to,
                       place.edges.at("parapet").bands[0].colour);
    }
    for (int side = 0; side < 2; ++side) {
        const auto edgeAt = [&](const Section& s) { return EdgeAt(place, layout, s, side); };
        ForEachRun(road, side, edgeAt, [&](const Edge* edge, const Run& run, const Run& whole) {
            if (!edge) return;
            Mesh& mesh = stretches[StretchOf(road[run.from].distance)];
            // An edge far from the road stands on the land there, not on the road's plane; the
            // difference is measured at the spot where it holds.
            const auto lift = [&](const Section& s) {
                const Vector3 foot = Beside(s, side, {edge->holds, 0});
                return edge->IsFarOff() ? land.Height({foot.x, foot.z}) - foot.y : 0;
            };
            for (const Edge::Band& band : edge->bands) {
                const size_t first = mesh.vertices.size();
                // Rough bands become facets and need the whole run for their taper; smooth ones
                // are swept along the course.
                band.rough > 0 ? SweepRock(mesh, road, run, whole, *edge, band)
                               : Sweep(mesh, road, run, band, lift);
                // Where no shadows are drawn, walls that look down keep the sun off.
                if (edge->isTunnel && &band == edge->bands.data())
                    for (Vertex& v : std::span(mesh.vertices).subspan(first))
                        v.normal = glm::normalize(v.normal * 0.3f - kUp);
            }
            // A mouth belongs to the true ends of a tunnel, so the cuts between stretches are left
            // out.
            if (edge->isTunnel && run.from == whole.from) DrawMouth(mesh, road, whole, whole.from, *edge);
            if (edge->isTunnel && run.to == whole.to) DrawMouth(mesh, road, whole, whole.to, *edge);
        });
    }
}

// The outer skin of the tunnels in one stretch, in a mesh by itself; it is empty if the stretch
// has none.
Mesh DrawRoof(const Place& place, const Layout& layout, const RoadLine& road, int stretch) {
    Mesh mesh;
    for (int side = 0; side < 2; ++side) {
        const auto edgeAt = [&](const Section& s) { return EdgeAt(place, layout, s, side); };
        ForEachRun(road, side, edgeAt, [&](const Edge* edge, const Run& run, const Run&) {
            if (!edge || !edge->isTunnel || StretchOf(road[run.from].distance) != stretch) return;
            // The profile is copied, so turning it round leaves the place as it was. The reversed
            // order flips both the normals and the faces that Sweep makes.
            Edge::Band roof{"roof", Vector4(0), edge->bands[0].profile};
            std::reverse(roof.profile.begin(), roof.profile.end());  // it looks up at the sun
            Sweep(mesh, road, run, roof);
        });
    }
    return mesh;
}

}  // namespace torvex::generator
