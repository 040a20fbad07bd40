/*
 * Builds the ground of a map as a grid of heights and turns it into meshes for land and sea. The
 * constructor runs Shape once for each corner, and from then on Height, Normal and the colours
 * read only the stored grid, so a change to the plan's shapes has to act through Shape. Beside the
 * heights lies a grid of light that AddShadow darkens. AddMeshes multiplies it into the land's
 * colours and so has to come last.
 */
#include "generator/maps/terrain.h"

#include "generator/forms/grid.h"
#include "generator/forms/noise.h"

namespace torvex::generator {
namespace {

// 1 in its middle, 0 on its rim; its outline is squarer than an ellipse.
float Depth(const Terrain::Region& region, const Vector2& p) {
    // Each axis is 1 at the rim, and beyond it the depth turns negative. At 0.7 on both axes the
    // cubes sum to 0.686 and the depth is 0.12, where an ellipse would give 0.01.
    const Vector2 away = glm::abs(p - region.at) / region.half;
    return 1 - std::cbrt(away.x * away.x * away.x + away.y * away.y * away.y);
}

// Shifts the point before regions are measured, so that shores and borders wander instead of
// following the smooth outline. The two offsets make the axes shift differently.
Vector2 Wobbled(const Vector2& p) {
    return p + 13.0f * Vector2(Cloudy(p * 0.021f + 3.0f, 3), Cloudy(p * 0.021f + 17.0f, 3));
}

}  // namespace

Vector2 SpotOf(const Description& pair) { return {pair.Number(size_t{0}), pair.Number(size_t{1})}; }

Vector3 MapColour(const Description& hexadecimal) {
    const std::string text = hexadecimal.Text();
    // Checked before stoul, which would also take a sign or a leading 0x. Capital letters are
    // refused as well.
    if (text.size() != 6 || text.find_first_not_of("0123456789abcdef") != std::string::npos)
        hexadecimal.Refuse("a colour has six digits, such as c8402a");
    const unsigned long rgb = std::stoul(text, nullptr, 16);
    // The power turns screen values into linear ones: c8 is 200, or 0.784 of the full value, and
    // becomes about 0.59.
    return glm::pow(Vector3(rgb >> 16, rgb >> 8 & 255, rgb & 255) / 255.0f, Vector3(2.2f));
}

Terrain::Terrain(Plan plan) : m_plan(std::move(plan)) {
    // Starts far below any region, as m_low starts far above, so the first region sets both.
    Vector2 high(-1e9f);
    for (const Region& region : m_plan.regions) {
        m_low = glm::min(m_low, region.at - region.half - kMargin);
        high = glm::max(high, region.at + region.half + kMargin);
    }
    m_columns = Grid::CornersFor((high.x - m_low.x) / kCell, kTile);
    m_rows = Grid::CornersFor((high.y - m_low.y) / kCell, kTile);
    // Row by row, so corner (x, z) is at z * m_columns + x everywhere. Corner needs m_low, which
    // is why the extent is settled first.
    for (int z = 0; z < m_rows; ++z)
        for (int x = 0; x < m_columns; ++x) m_heights.push_back(Shape(Corner(x, z)));
    m_light.assign(m_heights.size(), 1);
}

float Terrain::ToLevelSpot(const Vector2& p) const {
    // Distances are compared as squares and the root is taken once. Without any level spots the
    // answer is a million metres, which reads as far away everywhere.
    float nearest = 1e12f;
    for (const Vector2& spot : m_plan.level) nearest = std::min(nearest, glm::dot(p - spot, p - spot));
    return std::sqrt(nearest);
}

// A blend of those around it.
Terrain::Region Terrain::RegionAt(const Vector2& p) const {
    Region blend{p, {}, Vector3(0), Vector3(0), Vector3(0)};
    const Vector2 spot = Wobbled(p);
    float sum = 0, most = 0;
    for (const Region& region : m_plan.regions) {
        // Depths of 0.5 and 0.2 weigh about 37 to 1, so regions mix only near their borders. The
        // floor of -60 keeps the weights above zero far out at sea, where the sum is still divided
        // by.
        const float weight = std::exp(std::max(12 * Depth(region, spot), -60.0f));
        blend.low += region.low * weight, blend.high += region.high * weight;
        blend.rock += region.rock * weight, blend.hills += region.hills * weight;
        blend.fields += region.fields * weight;
        // A flag can't be blended, so the region with the most weight decides.
        if (weight > most) most = weight, blend.hasMesas = region.hasMesas;
        sum += weight;
    }
    blend.low /= sum, blend.high /= sum, blend.rock /= sum, blend.hills /= sum;
    blend.fields /= sum;
    return blend;
}

float Terrain::Shape(const Vector2& p) const {
    float inland = -1e3f;  // metres from the shore, roughly
    const Vector2 spot = Wobbled(p);
    for (const Region& region : m_plan.regions)
        inland = SmoothMax(inland, Depth(region, spot) * std::min(region.half.x, region.half.y), 10);
    // The same depth that the slope below reaches at -25, so no step shows. Level spots aren't
    // looked at yet, so a road this far out raises no land.
    if (inland < -25) return -12.5f;
    const float away = ToLevelSpot(p);
    // Gives level spots about 8 m of land around them, which carries a road across a bay.
    inland = SmoothMax(inland, 8 - away, 4);
    float height = inland < 0 ? std::max(inland * 0.5f, -12.5f) : kPlain * std::tanh(inland * 0.3f);

    const Region region = RegionAt(p);
    const float crest = Ridged(p * 0.024f, 4);
    const float relief =
        region.hasMesas ? Smoothstep(0.12f, 0.2f, Cloudy(p * 0.05f, 3)) : 1.5f * crest * crest;
    // Hills start 2 m behind the shore and 5 m from a level spot. Mesas reach full height by 12 m
    // from it, others by 24 m.
    height +=
        region.hills * relief * Smoothstep(2, 16, inland) * Smoothstep(5, region.hasMesas ? 12 : 24, away);
    for (const Peak& peak : m_plan.peaks) {
        // With a radius of 40 the peak's own height holds within 14 m and fades out at 40. Level
        // spots still cut through it.
        const float share = Smoothstep(peak.radius, peak.radius * 0.35f, glm::distance(p, peak.at));
        height = Lerp(height, peak.height, share * Smoothstep(2, 7, away));
    }
    for (const Reservoir& lake : m_plan.reservoirs) {
        const float out = glm::distance(p, lake.at) - lake.radius;
        if (out > 15) continue;
        // The quotient is -1 straight towards the dam, where the bank is missing, and the bank is
        // whole from -0.5 on. The small term avoids dividing by zero in the middle of the lake.
        const float bank = Smoothstep(-0.85f, -0.5f, (p.y - lake.at.y) / (out + lake.radius + 1e-3f));
        const float rim =
            (lake.level + 2 + 7 * crest) * bank * Smoothstep(15, 4, out) * Smoothstep(2, 7, away);
        height = Lerp(kPlain, std::max(height, rim), Smoothstep(-3, 2, out));
    }
    return height;
}

float Terrain::Height(const Vector2& p) const {
    // Stops just short of the last corner, so that the cell always has a right and a far
    // neighbour. Points outside the grid get the height at its edge.
    const Vector2 cell = glm::clamp((p - m_low) / kCell, Vector2(0), Vector2(m_columns, m_rows) - 1.001f);
    const Vector2 share = glm::fract(cell);
    const float* corner = &m_heights[size_t(int(cell.y) * m_columns + int(cell.x))];
    return Lerp(Lerp(corner[0], corner[1], share.x), Lerp(corner[m_columns], corner[m_columns + 1], share.x),
                share.y);
}

Vector3 Terrain::Normal(const Vector2& p) const {
    const Vector2 right(kCell, 0), ahead(0, kCell);
    return Normalised(
        {Height(p - right) - Height(p + right), 2 * kCell, Height(p - ahead) - Height(p + ahead)});
}

// Whole fields only, each as large as so many cells, with a hedge on two sides.
std::optional<Vector3> Terrain::CropAt(const Vector2& p, const Region& region) const {
    const Vector3 kHedge(0.05f, 0.13f, 0.03f);
    const Vector3 kCrops[] = {
        {0.52f, 0.40f, 0.09f}, {0.30f, 0.36f, 0.06f}, {0.13f, 0.25f, 0.04f}, {0.36f, 0.22f, 0.10f}};
    const glm::ivec2 size(8, 5);
    glm::ivec2 cell(glm::round((p - m_low) / kCell));
    const int row = cell.y / size.y;
    // Every other row is shifted by three cells so that the hedges don't line up. Cell (13, 7) is
    // in row 1, moves to x = 16 and falls in field (2, 1) at (0, 2), on a hedge.
    cell.x += row % 2 * 3;
    const glm::ivec2 field = cell / size, inside = cell - field * size;
    const Vector2 corner = m_low + Vector2(field * size - glm::ivec2(row % 2 * 3, 0)) * kCell;
    const Vector2 extent = Vector2(size) * kCell;
    // All tests use the field and not the point, so every corner of a field gets the same answer
    // and none is cut off.
    if (Hash(field.x, field.y) > region.fields || ToLevelSpot(corner + extent / 2.0f) < 11)
        return std::nullopt;
    const float middle = Height(corner + extent / 2.0f);
    for (const Vector2& end : {Vector2(0), Vector2(1, 0), Vector2(0, 1), Vector2(1)})
        if (const float height = Height(corner + end * extent);
            height < 2.2f || std::abs(height - middle) > 1.5f)
            return std::nullopt;
    if (inside.x == 0 || inside.y == 0) return kHedge;
    // The factor just below 4 keeps the index at 3 even for a hash of 1.
    return kCrops[size_t(Hash(field.y, field.x, 7) * 3.999f)];
}

Vector3 Terrain::ColourAt(const Vector3& at, float steepness) const {
    const Vector3 kSand(0.74f, 0.55f, 0.27f), kSnow(0.86f, 0.88f, 0.92f);
    const Vector2 p(at.x, at.z);
    const Region region = RegionAt(p);
    const float patch = Cloudy(p * 0.045f, 3);
    Vector3 colour = Lerp(region.low, region.high, Smoothstep(-0.3f, 0.3f, patch));
    if (region.fields > 0) colour = CropAt(p, region).value_or(colour);
    colour =
        Lerp(colour, region.rock, Smoothstep(0.14f, 0.3f, steepness) * Smoothstep(kPlain, kPlain + 1, at.y));
    colour = Lerp(colour, kSnow, Smoothstep(18, 21, at.y + 4 * patch));
    // Sand comes last and so covers crops and rock alike near the shore. The patches shift its
    // edge and the snow line up and down.
    return Lerp(kSand, colour, Smoothstep(1.45f, 2.15f, at.y + 0.3f * patch));
}

void Terrain::AddShadow(const Vector2& p, float radius, float height) {
    const Vector2 way = Vector2(0.75f, 0.3f) * height;
    // The shadow falls towards larger x and z only, so just the upper bound includes its way. If
    // its direction changes sign, both bounds have to change.
    const glm::ivec2 first = glm::max(glm::ivec2((p - radius - m_low) / kCell) - 1, 0),
                     last = glm::min(glm::ivec2((p + way + radius - m_low) / kCell) + 2,
                                     glm::ivec2(m_columns, m_rows) - 1);
    for (int z = first.y; z <= last.y; ++z)
        for (int x = first.x; x <= last.x; ++x) {
            const Vector2 spot = Corner(x, z) - p;
            // Distance to the line from the foot to the shadow's tip. The height must not be 0, or
            // this divides by zero.
            const float away = glm::distance(spot, way * Clamp01(glm::dot(spot, way) / glm::dot(way, way)));
            float& light = m_light[size_t(z * m_columns + x)];
            // The darker value wins instead of adding up, so a dense wood gets no darker than
            // 0.42.
            light = std::min(light, Lerp(0.42f, 1.0f, Smoothstep(radius * 0.4f, radius + 0.9f, away)));
        }
}

void Terrain::AddMeshes(Mesh& land, Mesh& sea) const {
    constexpr float kHorizon = 400;  // metres that the outermost cells reach out
    Grid ground{m_columns, m_rows, kTile, {}, 0.012f, 0.06f}, water{m_columns, m_rows, kTile, {}, 0, 0.1f};
    for (int z = 0; z < m_rows; ++z)
        for (int x = 0; x < m_columns; ++x) {
            const Vector3 at = On(Corner(x, z)), normal = Normal(Corner(x, z));
            const Vector2 p = Corner(x, z) + kHorizon * Vector2((x == m_columns - 1) - (x == 0),
                                                                (z == m_rows - 1) - (z == 0));
            // For as long as it is thinned out, the sea has the height of its floor.
            water.vertices.push_back(
                {{p.x, std::clamp(at.y, -8.0f, 2.0f), p.y}, kUp, {-at.y, p.x * 0.21f + p.y * 0.13f}});
            ground.vertices.push_back(
                {at, normal, p, Vector4(ColourAt(at, 1 - normal.y) * m_light[size_t(z * m_columns + x)], 1)});
        }
    // Land is kept down to -2 and sea up to a floor of 2, so the two overlap at the shore and
    // leave no gap.
    AddGrid(land, "plain", ground, [](const Vertex& v) { return v.position.y > -2; });
    AddGrid(sea, "MapSea", water, [](const Vertex& v) { return v.position.y < 2; });
    // Only now can the sea be made flat, as the filter above read the floor's height from the same
    // field.
    for (Vertex& v : sea.vertices) v.position.y = 0;
}

}  // namespace torvex::generator
