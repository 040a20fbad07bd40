/*
 * Computes the height of the land at a point and turns it into meshes of ground and water. The
 * constructor lays height profiles beside samples along the road, and At blends the nearby ones,
 * then adds bumps, mountains, lakes and rivers, and last the road's own plane. Cover, WaterOver,
 * AddLake, Divide, Thin and Draw ask At, or the height it yields, so they agree on one land. Draw
 * runs in a fixed order: divide into squares, join them without gaps, set heights, thin out, then
 * share the triangles among stretches of road. A sample's index multiplied by kEvery gives its
 * road section, and m_samples and m_places must keep the same order.
 */
#include "generator/tracks/land.h"

#include <unordered_map>

#include "core/error.h"
#include "generator/forms/noise.h"
#include "generator/forms/surface.h"

namespace torvex::generator {
namespace {

constexpr int kEvery = 4;           // road sections between two samples of the land
constexpr float kPerMetre = 3.5f;   // triangles of ground for each metre of road
constexpr float kUnit = 2;          // metres, the smallest square of ground
constexpr float kBesideRoad = 12;   // metres: land beyond is slope
constexpr float kLakeReach = 1.2f;  // of its half size, to which its water is drawn below the shore

Vector2 Flat(const Vector3& p) { return {p.x, p.z}; }

}  // namespace

// The layout must outlive this object, because m_lakes keeps pointers to its lakes.
Land::Land(const Place& place, const Layout& layout, const RoadLine& road)
    : m_place(place), m_layout(layout), m_road(road) {
    // Level k holds the height at k * k / 4 metres from the profile's start: 0, 0.25, 1, 2.25, 4
    // and so on, so the levels are closest near the road. SideHeight reverses this spacing; change
    // both together.
    std::map<std::string, std::array<float, kLevels>> known;
    for (const auto& [name, side] : place.sides)
        for (int k = 0; k < kLevels; ++k) known[name][size_t(k)] = side.shape(0.25f * float(k * k));
    // Names are checked before the sampling below, where known[] would quietly add a flat profile
    // of zeros for a name it doesn't have.
    for (const Layout::Land& land : layout.land)
        for (const std::string& side : land.side)
            if (!known.contains(side))
                throw ContentError(layout.name + ": " + layout.place + " has no land called " + side);
    for (const Layout::Surface& surface : layout.surfaces)
        if (!place.roads.contains(surface.name))
            throw ContentError(layout.name + ": " + layout.place + " has no road called " + surface.name);
    for (const Layout::Lake& lake : layout.lakes) {
        // The two axes stand at right angles in plan and are as long as the lake's half sizes. A
        // point's dot product with an axis, divided by the half size squared, is therefore 1 at
        // the shore: with a half size of 30, 30 metres out gives 900 / 900.
        const Section& s = road.At(lake.at);
        const Vector2 right = glm::normalize(Flat(s.right));
        m_lakes.push_back({&lake, Flat(s.at) + right * lake.aside, Vector2(-right.y, right.x) * lake.half.x,
                           right * lake.half.y, s.at.y - lake.below});
    }

    for (size_t i = 0; i < road.Sections().size(); i += kEvery) {
        const Section& s = road.Sections()[i];
        const Layout::Land& land = layout.LandAt(s.distance);
        // The sample lies on the ground below the road, not on the road, wherever the road hangs
        // above it.
        m_samples.push_back({s.at - Vector3(0, s.drop, 0),
                             glm::normalize(Flat(s.right)),
                             {known[land.side[0]], known[land.side[1]]}});
        // Another part of the road counts as passing below if it is within 30 metres in plan but
        // more than 100 metres away along the road, which leaves out this section's own
        // neighbours.
        const auto isBelow = [&](const Section& other) {
            return std::fabs(other.distance - s.distance) > 100 &&
                   glm::distance(Flat(other.at), Flat(s.at)) < 30;
        };
        const bool isAbove =
            s.drop > 0 && std::any_of(road.Sections().begin(), road.Sections().end(), isBelow);
        // The third number is added to the squared distance when At looks for the nearest sample.
        // Right under an upper road it makes 10000, so a lower road 20 metres away, with 400, is
        // chosen instead.
        m_places.push_back({Flat(s.at), isAbove ? 1e4f : 0});
    }
    // Neighbouring samples share a circle, so that At can pass over a whole group with one test. A
    // radius that is too small would lose samples; one that is too large only costs time.
    for (size_t first = 0; first < m_places.size(); first += kGroup) {
        const std::span places =
            std::span(m_places).subspan(first, std::min(kGroup, m_places.size() - first));
        Group group{Vector2(places[places.size() / 2]), 0};
        for (const Vector3& place : places)
            group.radius = std::max(group.radius, glm::distance(Vector2(place), group.middle));
        group.radius += 0.1f;  // more than any rounding
        m_groups.push_back(group);
    }
    // One kind of land turns into the next over some forty metres of road.
    const int n = int(m_samples.size());
    // Each round averages five samples and reads from a copy, so that values already changed don't
    // leak into the same round. Three rounds carry a profile six samples each way. A closed road
    // wraps round at its ends, an open one repeats its first and last sample.
    for (int round = 0; round < 3; ++round) {
        const std::vector<Sample> old = m_samples;
        for (int i = 0; i < n; ++i)
            for (int side = 0; side < 2; ++side)
                for (size_t k = 0; k < kLevels; ++k) {
                    float sum = 0;
                    for (int j = i - 2; j <= i + 2; ++j)
                        sum += old[size_t(road.IsClosed() ? (j + n) % n : std::clamp(j, 0, n - 1))]
                                   .side[side][k];
                    m_samples[size_t(i)].side[side][k] = sum / 5;
                }
    }
}

// A negative aside reads the first side, a positive one the second. Nine metres give level 6,
// exactly its stored height; five metres give 4.47, a little under halfway between the heights at
// 4 and 6.25 metres. The upper limit keeps k + 1 inside the array, so beyond the last level the
// height stays level.
float Land::SideHeight(const Sample& sample, float aside) {
    const float level = std::min(2 * std::sqrt(std::fabs(aside)), kLevels - 1.001f);
    const auto& heights = sample.side[aside > 0];
    const size_t k = size_t(level);
    return Lerp(heights[k], heights[k + 1], level - float(k));
}

// The steps build on each other: mountains need the blended height, lakes and rivers cut into what
// is there, and the road's plane comes last so that none of them can bury the road.
Land::Spot Land::At(const Vector2& p) const {
    float nearest = 1e12f;
    size_t best = 0;
    // The limit is taken by reference on purpose: in the first search it is nearest itself, which
    // shrinks with each better sample and so rules out more groups as the walk goes on.
    const auto forEachWithin = [&](const float& square, const auto& visit) {
        for (size_t group = 0; group < m_groups.size(); ++group) {
            if (m_groups[group].SquareTo(p) >= square) continue;
            const size_t first = group * kGroup, last = std::min(first + kGroup, m_places.size());
            for (size_t i = first; i < last; ++i) visit(i);
        }
    };
    forEachWithin(nearest, [&](size_t i) {
        const Vector2 d = p - Vector2(m_places[i]);
        if (const float square = glm::dot(d, d) + m_places[i].z; square < nearest) nearest = square, best = i;
    });
    // The edge of cliffs and beaches wanders a little; beside the road it follows the road.
    const float distance = std::sqrt(nearest), free = Smoothstep(12, 60, distance);
    const float wander = free * (Noise(p * 0.022f) * 14 + Noise(p * 0.071f) * 5);
    float sum = 0, weight = 0;
    // This is a squared distance. With nearest at 0 it is 300, and a sample 15 metres away has a
    // square of 250, a share of 1.2 and a weight of 0.73. Weights sink to zero at the limit, so no
    // step shows where a sample drops out. The nearest sample has a share of at least 12, so the
    // sum of weights can't be zero.
    const float reach = (nearest + 25) * 12;  // what lies beyond has no weight to speak of
    forEachWithin(reach, [&](size_t i) {
        const Vector2 d = p - Vector2(m_places[i]);
        const float square = glm::dot(d, d) + 25;
        if (square >= reach) return;
        const Sample& s = m_samples[i];
        const float share = reach / square, w = share * share * share - 1;
        // Profiles start five metres from the road's middle; nearer than that the height of their
        // start counts. The wander grows over the next 40 metres, so it can't shift the land
        // beside the road.
        const float aside = glm::dot(d, s.right), beyond = std::max(std::fabs(aside) - 5, 0.0f);
        const float out = beyond + wander * Smoothstep(0, 40, beyond);
        sum += w * (s.at.y + SideHeight(s, beyond == 0 ? 0 : aside > 0 ? out : -out));
        weight += w;
    });
    Spot spot{sum / weight, 0, 0, 0, m_place.water};

    // Samples stand only at some of the sections, so the sections around the best one are compared
    // to find the one that is truly nearest.
    float closest = 1e12f;
    for (int k = -kEvery; k <= kEvery; ++k) {
        const int i = m_road.Number(int(best) * kEvery + k);
        const Vector2 d = p - Flat(m_road[i].at);
        if (glm::dot(d, d) < closest) closest = glm::dot(d, d), spot.section = i;
    }
    const Section& s = m_road[spot.section];
    const Vector2 d = p - Flat(s.at);
    // Here aside is positive to the right of the road, and away is measured from the road's edge,
    // so it is negative on the road itself.
    spot.aside = glm::dot(d, Flat(s.right));
    spot.away = std::sqrt(closest) - s.half;
    spot.height += Smoothstep(m_place.verge, 50, spot.away) * m_place.bumps * (Cloudy(p * 0.03f, 3) + 0.3f);

    spot.height += Mountains(p, distance, spot.height);
    for (const Lake& lake : m_lakes) DigLake(lake, p, spot);
    for (const Layout::River& river : m_layout.rivers) {
        const float out = river.DistanceTo(p) + Noise(p * 0.02f) * 5 - river.width / 2,
                    bed = m_place.water - 2.5f;
        // Higher land gets a wider bank: 10 metres above the water it takes 23 metres instead of
        // 9. The smaller of bed and land is used, so that a river running into deeper ground
        // doesn't raise it.
        const float bank = 9 + 1.4f * std::max(spot.height - m_place.water, 0.0f);
        spot.height = Lerp(std::min(bed, spot.height), spot.height, Smoothstep(-4, bank, out));
    }
    // At the road the land is the road's own plane, some way below the surface.
    if (s.drop < 0.5f && spot.away < m_place.verge + 9) {
        // The plane follows the road's tilt to four metres past its edge and then stays level
        // across, so a banked corner doesn't lift or sink the land farther out. The last term
        // carries the slope from the section's middle to the point.
        const float plane = s.at.y + s.right.y * std::clamp(spot.aside, -s.half - 4, s.half + 4) +
                            glm::dot(d, Flat(s.ahead)) * s.ahead.y;
        // The gap shrinks from 0.55 metres under the road to 0.06 at the end of the verge, and
        // over the next nine metres the land takes its own height again.
        const float under = Lerp(0.55f, 0.06f, Smoothstep(-0.5f, m_place.verge, spot.away));
        spot.height =
            Lerp(plane - under, spot.height, Smoothstep(m_place.verge - 0.3f, m_place.verge + 9, spot.away));
    }
    return spot;
}

// They rise far from the road, on land only; out at sea there may be islands.
float Land::Mountains(const Vector2& p, float distance, float height) const {
    const float far =
        Smoothstep(m_place.ridgeFrom, m_place.ridgeFrom + (m_place.hasMesas ? 250 : 1100), distance);
    if (far <= 0) return 0;
    // Two steps make a mesa: a soft foot with 35 percent of the height, then a wall with the rest,
    // while n goes from 0.13 to 0.18. With a ridge of 100 that is about 35 to 100 metres. The
    // distance works through n, which it holds down near the road, so the result isn't multiplied
    // by far.
    if (m_place.hasMesas) {
        const float n = Cloudy(p / m_place.ridgeScale, 3) - (1 - far) * 0.7f;
        return m_place.ridge * (0.35f * Smoothstep(-0.12f, 0.14f, n) + 0.65f * Smoothstep(0.13f, 0.18f, n));
    }
    // From six metres below the water to thirty above it, islands give way to ridges. An island
    // starts from zero where the noise passes 0.28, so its edge has no step.
    const float dry = m_place.HasWater() ? Smoothstep(m_place.water - 6, m_place.water + 30, height) : 1.0f;
    const float rise = m_place.islands > 0 ? Noise(p / 520.0f + Vector2(3.7f, 1.3f)) - 0.28f : 0;
    const float island = rise > 0 ? m_place.islands * rise * (1.5f + Ridged(p / 160.0f, 3)) : 0;
    return far * Lerp(island, m_place.ridge * (Ridged(p / m_place.ridgeScale, 4) * 1.5f + 0.2f), dry);
}

// A bed, and a bank around it that holds the water.
void Land::DigLake(const Lake& lake, const Vector2& p, Spot& spot) const {
    const Vector2 d = p - lake.middle, half = lake.drawn->half;
    // Zero is the middle of the lake and 1 its shore.
    const float out = glm::length(Vector2(glm::dot(d, lake.along), glm::dot(d, lake.across)) / (half * half));
    const bool isFord = lake.drawn->IsFord();
    // A lake beside the road doesn't dig on the other side of it. One whose aside is 0 lies across
    // the road and digs on both.
    if (out > 2.5f || spot.aside * lake.drawn->aside < 0) return;
    const float shore = out + (isFord ? 0.15f : 0.08f) * Noise(p * (2.2f / half.x));
    // The bed falls evenly from the shore to the middle. Half sizes of 40 and 20 metres give a
    // depth of 3 metres there; a ford has 1.3 whatever its size.
    const float bed = lake.level + (shore - 1) * (isFord ? 1.3f : std::min(half.x, half.y) * 0.15f);
    // Within the shore a lake only lowers the land, while a ford sets its bed even where that
    // raises it. Outside, the land climbs to at least a metre above the water by 1.8, so the lake
    // can't stand open on falling ground.
    const float held = shore < 1
                           ? (isFord ? bed : std::min(bed, spot.height))
                           : Lerp(bed, std::max(spot.height, lake.level + 1), Smoothstep(1, 1.8f, shore));
    spot.height = Lerp(held, spot.height, Smoothstep(1.5f, 2.5f, out));
    // The level reaches past the shore so that Cover finds the beach around a lake, and Thin its
    // shoreline, as they do by the sea.
    if (out < 1.5f) spot.water = lake.level;
}

// The height of the land isn't compared, so the level returned may lie below the ground. Where
// lakes overlap, the highest counts.
float Land::WaterOver(const Vector2& p) const {
    float highest = m_place.water;
    const Section& s = m_road[At(p).section];
    for (const Lake& lake : m_lakes) {
        const Vector2 d = p - lake.middle, half = lake.drawn->half;
        const float out =
            glm::length(Vector2(glm::dot(d, lake.along), glm::dot(d, lake.across)) / (half * half));
        // The sign is turned so that the lake's own side is positive. Its water ends at the road's
        // edge, as it does in AddLake, and the two must keep to the same reach.
        const float aside = glm::dot(p - Flat(s.at), Flat(s.right)) * (lake.drawn->aside < 0 ? -1.0f : 1.0f);
        const bool isBehindRoad = lake.drawn->aside != 0 && aside < s.half;
        if (out < kLakeReach && !isBehindRoad) highest = std::max(highest, lake.level);
    }
    return highest;
}

// The square root crowds the rings towards the shore, where the depth matters most to the eye:
// with 14 rings the first lies at 0.32 and the last two at 1.16 and 1.2. Ring 0 is one point
// repeated, so the innermost quads are really triangles.
void Land::AddLake(Mesh& mesh, const Lake& lake) const {
    const uint32_t first = uint32_t(mesh.vertices.size());
    const bool isFord = lake.drawn->IsFord();
    const uint32_t rings = isFord ? 18 : 14, around = isFord ? 72 : 56;  // a road shows through fords
    for (uint32_t ring = 0; ring <= rings; ++ring)
        for (uint32_t k = 0; k < around; ++k) {
            const float angle = 2 * kPi * float(k) / around,
                        out = kLakeReach * std::sqrt(float(ring) / rings);
            Vector2 p = lake.middle + (lake.along * std::cos(angle) + lake.across * std::sin(angle)) * out;
            const Spot spot = At(p);
            // It ends at the road, which may lie below its surface.
            const Section& s = m_road[spot.section];
            const float side = lake.drawn->aside < 0 ? -1.0f : 1.0f;
            // A vertex that would cross the road is drawn back to its edge, which keeps the number
            // of vertices fixed for the quads below.
            if (lake.drawn->aside != 0 && spot.aside * side < s.half) p = Flat(s.Point(side * s.half));
            const float depth = lake.level - spot.height;
            const Vector2 look =
                isFord ? Vector2(0.22f, 0.6f + depth * 0.2f) : Vector2(depth / 24, 0.6f + depth * 0.25f);
            // In a ford this is 1 from 0.7 metres inside the road's edge and fades to 0 at 0.9
            // metres outside it.
            const float road = isFord ? Smoothstep(0.9f, -0.7f, spot.away) : 0;
            mesh.Add({{p.x, lake.level, p.y}, kUp, p, Vector4(glm::clamp(look, 0.0f, 1.0f), road, 1)});
        }
    for (uint32_t a = 0; a < rings * around; ++a) {
        // The last vertex of a ring joins its first: with 56 around, 55 is followed by 0 and not
        // by 56, which belongs to the next ring.
        const uint32_t b = a - a % around + (a + 1) % around;
        mesh.AddQuad("water", first + a, first + b, first + b + around, first + a + around);
    }
}

// Heights on both sides of the point give the slope. Land that rises one metre per metre along x,
// with a reach of 2, gives (-4, 4, 0) before scaling, a tilt of 45 degrees.
Vector3 Land::Normal(const Vector2& p, float reach) const {
    const float x = Height(p + Vector2(reach, 0)) - Height(p - Vector2(reach, 0));
    const float z = Height(p + Vector2(0, reach)) - Height(p - Vector2(0, reach));
    return glm::normalize(Vector3(-x, 2 * reach, -z));
}

// The result holds the shares of bare ground, of sand and of rock. The second one is also what
// rises towards the snow line.
Vector3 Land::Cover(const Vector2& p, const Spot& spot, const Vector3& normal) const {
    const float steep = Degrees(std::acos(std::clamp(normal.y, -1.0f, 1.0f)));
    // Far from the road this is asked only every few dozen metres: there the covers meet softly.
    const float far = Smoothstep(60, 420, spot.away);
    const float rock = Smoothstep(m_place.rockFrom - 9 * far, m_place.rockTo + 12 * far,
                                  steep + Noise(p * 0.05f) * 6 * (1 - far));
    const float patch = Cloudy(p * 0.045f, 3);
    // Bare ground runs along the road as far as the paving of this side and fades out a few metres
    // beyond; elsewhere it comes in patches, more of them where the place is barren.
    const float paved =
        m_place.sides.at(m_layout.LandAt(m_road[spot.section].distance).side[spot.aside > 0]).paved;
    const float bare =
        std::max(1 - Smoothstep(0.2f, 2.6f + 2.5f * patch, spot.away - paved),
                 Lerp(0.8f, 0.4f, far) * Smoothstep(0.12f, 0.4f, patch + m_place.barren * 0.6f));
    // It uses the water of the spot, not of the place, so that lakes high above the sea have
    // shores too.
    const float above = spot.height - spot.water + 1.2f * patch;
    const float sand = std::max(1 - Smoothstep(m_place.shore * 0.7f, m_place.shore * 1.3f, above),
                                Smoothstep(-40, 40, spot.height + 90 * patch - m_place.snow));
    // Above the snow line bare ground is left out, and rock needs a slope some degrees steeper to
    // show.
    if (spot.height > m_place.snow)
        return {0, sand, rock * Smoothstep(m_place.rockFrom + 4, m_place.rockTo + 6, steep)};
    return {bare * (1 - sand), sand, rock};
}

// A square is split while it is larger than its distance from the road allows, and where the land isn't as flat as
// the square would show it.
std::vector<Land::Square> Land::Divide(Vector2& corner) const {
    Vector2 low(1e9f), high(-1e9f);
    for (const Section& s : m_road.Sections())
        low = glm::min(low, Flat(s.at)), high = glm::max(high, Flat(s.at));
    // Width is kUnit doubled again and again, so this is a power of two and the halves below stay
    // whole numbers down to 1.
    const int whole = int(Width() / kUnit);
    corner = (low + high) * 0.5f - Vector2(float(whole) * kUnit * 0.5f);

    // Neighbouring squares share corners and middles, and each height costs a full call of At, so
    // it is worked out once and kept.
    std::unordered_map<uint64_t, float> heights;
    const auto height = [&](int x, int z) {
        const auto [found, isNew] = heights.try_emplace(uint64_t(x) << 32 | uint32_t(z), 0);
        if (isNew) found->second = Height(corner + Vector2(x, z) * kUnit);
        return found->second;
    };
    // How far the land lies off a square's corners, in its middle and on its edges.
    const auto unevenness = [&](const Square& s) {
        const int half = s.size / 2, far = s.size;
        const float a = height(s.x, s.z), b = height(s.x + far, s.z), c = height(s.x, s.z + far),
                    d = height(s.x + far, s.z + far);
        return std::max({std::fabs(height(s.x + half, s.z + half) - (a + b + c + d) / 4),
                         std::fabs(height(s.x + half, s.z) - (a + b) / 2),
                         std::fabs(height(s.x, s.z + half) - (a + c) / 2),
                         std::fabs(height(s.x + half, s.z + far) - (c + d) / 2),
                         std::fabs(height(s.x + far, s.z + half) - (b + d) / 2)});
    };

    std::vector<Square> open{{0, 0, whole}}, squares;
    while (!open.empty()) {
        const Square square = open.back();
        open.pop_back();
        const float size = float(square.size) * kUnit;
        const Vector2 middle = corner + Vector2(square.x, square.z) * kUnit + Vector2(size / 2);
        float nearest = 1e12f;
        const Section* beside = nullptr;
        for (size_t i = 0; i < m_road.Sections().size(); i += 3) {
            const Vector2 d = middle - Flat(m_road.Sections()[i].at);
            if (glm::dot(d, d) < nearest) nearest = glm::dot(d, d), beside = &m_road.Sections()[i];
        }
        // 0.7 is about half a square's diagonal, so this is the distance from the road's edge to
        // the nearest the square can come, or 0 where they may touch.
        const float away = std::max(std::sqrt(nearest) - beside->half - size * 0.7f, 0.0f);
        // At 100 metres a square above 48 metres is split in any case and one up to 14 is not;
        // those of 16 and 32 are split if the land strays more than 2.12 metres. The size is
        // tested first because unevenness needs a half that isn't zero and is costly.
        const bool isLarge = size > 8 + away * 0.4f;
        const bool isFine = size <= kUnit + away * 0.12f;
        if (square.size > 1 && !isFine && (isLarge || unevenness(square) > 0.12f + away * 0.02f)) {
            const int half = square.size / 2;
            for (int k = 0; k < 4; ++k)
                open.push_back({square.x + (k & 1) * half, square.z + (k >> 1) * half, half});
        } else if (std::sqrt(nearest) > beside->half - 2.5f - float(square.size) || beside->drop > 0) {
            // With a road half of 6, a square of one unit is left out if its middle is within 2.5
            // metres of the road's. Where the road hangs above the land it stays, since it can be
            // seen.
            squares.push_back(square);  // nothing is seen of the ground below the road
        }
    }
    return squares;
}

// All three arguments are replaced: afterwards vertices and spots match each other again, and
// faces refers to the new vertices.
void Land::Thin(Mesh& land, std::vector<uint32_t>& faces, std::vector<Spot>& spots) const {
    constexpr float kScale = 0.04f;  // the thinner knows cars: a metre of land is to count like 4 cm of them
    Skin skin;
    for (size_t i = 0; i < land.vertices.size(); ++i) {
        const Vertex& v = land.vertices[i];
        skin.positions.push_back(v.position * kScale);
        // Where one cover gives way to another counts like a bend of the land.
        skin.normals.push_back(v.normal + Vector3(v.colour) * Vector3(0.5f, 0, 0.5f));
        const float away = std::max(spots[i].away, 0.0f) + 12;
        const bool isShore = std::fabs(spots[i].height - spots[i].water) < 3;
        // Care falls with the square of the distance: about 6.9 at the road's edge, 0.1 at 88
        // metres, and four times that near a shore.
        skin.care.push_back((isShore ? 4000.0f : 1000.0f) / (away * away));
    }
    skin.corners = faces;
    skin.labels.assign(faces.size() / 3, 0);
    skin.pinned.assign(land.vertices.size(), 0);
    // A road of 4000 metres asks for 15800.
    ThinOut(skin, size_t(m_road.Length() * kPerMetre) + 1800);

    land.vertices.clear();
    faces = skin.corners;
    spots.resize(skin.positions.size());
    std::vector<Vector3> normals(skin.positions.size(), Vector3(0));
    for (size_t i = 0; i < faces.size(); i += 3) {
        const Vector3 a = skin.positions[faces[i]];
        Vector3 face = Cross(skin.positions[faces[i + 1]] - a, skin.positions[faces[i + 2]] - a);
        // Triangles may wind either way, so each is turned upwards before it is added. Its length
        // grows with its area, so large triangles count for more.
        if (face.y < 0) face = -face;
        for (size_t k = 0; k < 3; ++k) normals[faces[i + k]] += face;
    }
    for (size_t i = 0; i < skin.positions.size(); ++i) {
        const Vector3 p = skin.positions[i] / kScale;
        // The old spots no longer belong to these vertices, so they are asked anew. The height
        // stays as the thinner left it.
        spots[i] = At({p.x, p.z});
        const Vector3 normal = glm::normalize(normals[i]);
        land.Add({p, normal, {p.x, p.z}, Vector4(Cover({p.x, p.z}, spots[i], normal), 1)});
    }
}

// From the edge of the land to the horizon.
void Land::AddOpenSea(Mesh& mesh, const Vector2& corner) const {
    constexpr float kHorizon = 20000;
    const Vector2 far = corner + Vector2(Width());
    const Vector2 inner[] = {corner, {far.x, corner.y}, far, {corner.x, far.y}};
    const Vector2 outer[] = {corner - kHorizon,
                             {far.x + kHorizon, corner.y - kHorizon},
                             far + kHorizon,
                             {corner.x - kHorizon, far.y + kHorizon}};
    const auto add = [&](const Vector2& p) {
        // The colour is what Draw gives to water 12 metres deep or more, so the deep sea goes on
        // without a seam.
        return mesh.Add({{p.x, m_place.water, p.y}, kUp, p, {1, 1, 0, 1}});
    };
    for (int k = 0; k < 4; ++k)
        mesh.AddQuad("water", add(inner[k]), add(inner[(k + 1) % 4]), add(outer[(k + 1) % 4]), add(outer[k]));
}

float Land::Width() const {
    constexpr float kAround = 1000;  // metres of land that lie beyond the road, at least
    float width = kUnit, most = m_place.size;
    for (const Vector3& a : m_places)
        for (const Vector3& b : {m_places.front(), m_places.back()})
            most = std::max(most, std::max(std::fabs(a.x - b.x), std::fabs(a.y - b.y)) + 2 * kAround);
    while (width < most) width *= 2;
    return width;
}

Stretches Land::Draw() const {
    Vector2 corner;
    const std::vector<Square> squares = Divide(corner);
    std::map<std::pair<int, int>, uint32_t> corners;
    Mesh all;
    // A new vertex keeps its place in plan in uv until the heights are known; its normal starts at
    // zero because the faces are summed into it.
    const auto vertex = [&](int x, int z) {
        const auto [found, isNew] = corners.try_emplace({x, z}, uint32_t(all.vertices.size()));
        if (isNew) all.Add({{0, 0, 0}, {0, 0, 0}, corner + Vector2(x, z) * kUnit, Vector4(0, 0, 0, 1)});
        return found->second;
    };
    // The corners of all squares must be known before the first walk, or a smaller neighbour that
    // comes later would be missed and leave a gap.
    for (const Square& s : squares)
        for (int k = 0; k < 4; ++k) vertex(s.x + (k & 1) * s.size, s.z + (k >> 1) * s.size);

    std::vector<uint32_t> faces, rim;
    std::vector<size_t> quads;  // where a square's two triangles begin in the list of faces
    // The rim takes in the corners of smaller neighbours, so no gap opens between them.
    const std::function<void(int, int, int, int)> walk = [&](int x0, int z0, int x1, int z1) {
        const int x = (x0 + x1) / 2, z = (z0 + z1) / 2;
        if (std::abs(x1 - x0) + std::abs(z1 - z0) > 1 && corners.contains({x, z})) {
            walk(x0, z0, x, z);
            walk(x, z, x1, z1);
        } else {
            rim.push_back(corners.at({x0, z0}));
        }
    };
    for (const Square& s : squares) {
        rim.clear();
        const int a = s.x, b = s.z, c = s.x + s.size, d = s.z + s.size;
        walk(a, b, a, d);
        walk(a, d, c, d);
        walk(c, d, c, b);
        walk(c, b, a, b);
        if (rim.size() == 4) {
            quads.push_back(faces.size());
            faces.insert(faces.end(), {rim[0], rim[1], rim[2], rim[0], rim[2], rim[3]});
            continue;
        }
        // One neighbour of half the size makes a rim of five points and so a fan of five
        // triangles. The new middle lies inside the square, so it can't turn up on another's edge.
        const uint32_t middle = vertex(a + s.size / 2, b + s.size / 2);
        for (size_t k = 0; k < rim.size(); ++k)
            faces.insert(faces.end(), {middle, rim[k], rim[(k + 1) % rim.size()]});
    }

    std::vector<Spot> spots(all.vertices.size());
    // Each index writes its own vertex and spot and nothing else, so the parts can run side by
    // side; no vertex may be added from here on until they are done.
    InParallel(int(spots.size()), [&](int first, int last) {
        for (size_t i = size_t(first); i < size_t(last); ++i) {
            Vertex& v = all.vertices[i];
            spots[i] = At(v.uv);
            v.position = {v.uv.x, spots[i].height, v.uv.y};
        }
    });
    for (const size_t q : quads) {
        // The order matches the six indices written above, where a and c share the diagonal. With
        // heights 0 and 3 there and 1 and 1 on the other two, the diagonal is turned.
        const uint32_t a = faces[q], b = faces[q + 1], c = faces[q + 2], d = faces[q + 5];
        const auto height = [&](uint32_t i) { return all.vertices[i].position.y; };
        if (std::fabs(height(a) - height(c)) <= std::fabs(height(b) - height(d))) continue;
        const uint32_t turned[] = {b, c, d, b, d, a};  // the flatter diagonal
        std::copy_n(turned, 6, &faces[q]);
    }
    for (size_t i = 0; i < faces.size(); i += 3) {
        const Vector3 a = all.vertices[faces[i]].position;
        const Vector3 face =
            Cross(all.vertices[faces[i + 1]].position - a, all.vertices[faces[i + 2]].position - a);
        for (size_t k = 0; k < 3; ++k) all.vertices[faces[i + k]].normal += face.y < 0 ? -face : face;
    }
    for (size_t i = 0; i < all.vertices.size(); ++i) {
        Vertex& v = all.vertices[i];
        v.normal = glm::normalize(v.normal);
        v.colour = Vector4(Cover(v.uv, spots[i], v.normal), 1);
    }
    // The normals and colours just set guide the thinner, which then leads to new ones.
    Thin(all, faces, spots);
    // Behind a jump the road falls away, and a triangle that is left may rise out of it.
    for (size_t i = 0; i < faces.size(); i += 3) {
        const auto corner = [&](size_t k) -> Vector3& { return all.vertices[faces[i + k]].position; };
        const float high = m_road.CoverBy({corner(0), corner(1), corner(2)}).high;
        // Corners are shared, so neighbours sink along with them. Corners only go down, so a
        // triangle lowered earlier can't rise again.
        for (size_t k = 0; k < 3 && high > 0; ++k) corner(k).y -= high + 0.05f;
    }

    // Each triangle goes to the stretch of road beside it; where it is wet, the water's own lies above it.
    Stretches result;
    if (m_place.islands > 0) AddOpenSea(result[kFar], corner);
    for (const Lake& lake : m_lakes) AddLake(result[StretchOf(lake.drawn->at)], lake);
    // A vertex is copied once for each stretch that uses it, and separately for ground and water,
    // since each mesh has its own indices.
    std::map<std::tuple<int, uint32_t, bool>, uint32_t> moved;
    for (size_t i = 0; i < faces.size(); i += 3) {
        const Spot& spot = spots[faces[i]];
        // The first corner decides for the whole triangle, both its stretch and whether it is
        // slope.
        const int stretch = spot.away > 260 ? kFar : StretchOf(m_road[spot.section].distance);
        Mesh& mesh = result[stretch];
        const auto place = [&](size_t k, bool isWater) {
            const auto [found, isNew] = moved.try_emplace({stretch, faces[i + k], isWater}, 0);
            if (!isNew) return found->second;
            Vertex v = all.vertices[faces[i + k]];
            if (isWater) {
                const float depth = m_place.water - v.position.y;
                v.position.y = m_place.water;
                v.normal = kUp;
                v.colour = Vector4(Clamp01(depth / 12), Clamp01(0.5f + depth * 0.25f), 0, 1);
            }
            return found->second = mesh.Add(v);
        };
        bool isWet = false, isDry = false;  // both at the shore
        for (size_t k = 0; k < 3; ++k) {
            const float above = all.vertices[faces[i + k]].position.y - m_place.water;
            // The two limits overlap by 0.4 metres either way, so a triangle near the water line
            // gets both ground and water. One with its corners at -0.3, -0.2 and -0.1 is wet and
            // dry; one wholly below -0.4 is drawn as water alone.
            isWet |= m_place.HasWater() && above < 0.4f;
            isDry |= !m_place.HasWater() || above > -0.4f;
        }
        const std::string part = spot.away > kBesideRoad && stretch != kFar ? kSlope : "";
        if (isDry) mesh.AddTriangle("ground" + part, place(0, false), place(1, false), place(2, false));
        if (isWet) mesh.AddTriangle("water" + part, place(0, true), place(1, true), place(2, true));
    }
    return result;
}

}  // namespace torvex::generator
