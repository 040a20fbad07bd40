/*
 * Turns the description of a room into meshes whose vertex colours already hold the light. Reading
 * comes first and flattens nested furniture into plain lists of blocks and decals in room
 * coordinates. Then each wall, block and decal is built and lit from the finished list of the
 * room's blocks, where those that glow are lamps and the others darken what is near them. Props
 * are read with the same furniture and lit by the same room, but are not in its list, so they
 * neither light nor darken anything.
 */
#include "generator/hubs/room.h"

#include "core/motion.h"
#include "generator/forms/glyph.h"
#include "generator/forms/grid.h"
#include "generator/forms/noise.h"
#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

struct Block {
    std::string shape, slot;
    // Half sizes along the axes of the room. A block keeps no angle of its own, so turns have to
    // be worked into these.
    Vector3 centre, half, colour;
    float glow;  // light that it gives off; 0 for furniture
};

// A patch of colour on a wall: a part of a poster, or a letter.
struct Decal {
    std::vector<Glyph::Edge> edges;  // as seen from in front
    Vector3 colour;
    float glow;
    Matrix4 place;  // it faces along z
};

struct Furnishing {
    std::vector<Block> blocks;
    std::vector<Decal> decals;
};

struct Room : Furnishing {
    // So x and z run from -half to half, while y runs from 0 at the floor to half.y at the
    // ceiling.
    Vector3 half;  // and its full height
    Vector3 lowerWall, upperWall;
    float band;    // metres up to which the walls have their lower colour
    float bounce;  // light that comes from everywhere
};

// ---------------------------------------------------------------- reading

using Edges = std::vector<Glyph::Edge>;

// One outline a letter.
std::vector<Edges> OutlinesOfText(const std::string& text, float height) {
    std::vector<Edges> letters;
    Vector2 pen(0);
    for (const char letter : text) {
        const Glyph glyph = Glyph::Of(letter, 3);
        letters.emplace_back();
        for (const Glyph::Edge& edge : glyph.edges)
            letters.back().push_back({edge.from + pen, edge.to + pen});
        pen.x += glyph.advance;
    }
    // The pen now stands at the full width, known only after the last letter, so centring needs
    // this second pass. Three letters that each advance 0.6 end at 1.8; at height 0.5 they span
    // -0.45 to 0.45. The pen's y stays 0, so text is not centred upwards.
    for (Edges& edges : letters)
        for (Glyph::Edge& edge : edges)
            for (Vector2* end : {&edge.from, &edge.to}) *end = (*end - pen / 2.0f) * height;
    return letters;
}

std::vector<Edges> OutlinesOf(const Description& item) {
    // The first key found decides: text, then disc, whose number is the radius, then outline.
    if (item.Has("text")) return OutlinesOfText(item["text"].Text(), item["height"].Number());
    std::vector<Vector2> points;
    if (item.Has("disc")) {
        constexpr int kSides = 28;
        for (int i = 0; i < kSides; ++i) {
            const float angle = 2 * kPi * float(i) / kSides;
            points.push_back(Vector2(std::cos(angle), std::sin(angle)) * item["disc"].Number());
        }
    } else {
        points = item.Shape("outline").Points();
    }
    Edges edges;
    // The remainder joins the last point to the first. AddDecal relies on closed outlines.
    for (size_t i = 0; i < points.size(); ++i) edges.push_back({points[i], points[(i + 1) % points.size()]});
    return {edges};
}

// Who looks at a wall has its x axis to the left.
Vector3 OnWall(const Description& point) {
    // A missing point counts as zero, so "at" and "step" may be left out.
    return point ? Vector3(-point.Item(0).Number(), point.Item(1).Number(), 0) : Vector3(0);
}

// Later patches lie on earlier ones.
void ReadDecals(Furnishing& into, const Description& list, const Matrix4& place) {
    constexpr float kLayer = 0.002f;  // metres
    float depth = 0;
    for (const Description& item : list) {
        // Depth grows once an item, not once a copy: the third item lies 0.006 m in front of the
        // wall with all its copies. Without the gap, patches in one plane would flicker through
        // each other.
        Vector3 at = OnWall(item["at"]) + kForward * (depth += kLayer);
        for (int left = int(item.Number("count", 1)); left > 0; --left, at += OnWall(item["step"]))
            for (const Edges& edges : OutlinesOf(item))
                into.decals.push_back(
                    {edges, item["colour"].Triple(), item.Number("glow", 0), place * Placed(at)});
    }
}

// Declared ahead because ReadItem and ReadItems call each other: a piece of furniture is a list of
// items, which may name further furniture. A piece must therefore not contain itself.
void ReadItems(Furnishing& into, const Description& list, const Description& furniture, const Matrix4& place);

void ReadItem(Furnishing& into, const Description& item, const Description& furniture, const Matrix4& place) {
    if (item.Has("decals")) return ReadDecals(into, item["decals"], place);
    if (item.Has("furniture")) {
        const Description piece = furniture[item["furniture"].Text()];
        if (!piece) item.Refuse("there is no such furniture");
        return ReadItems(into, piece, furniture, place);
    }
    // The 0 as fourth component leaves out the shift, so only the turn acts on the size. A quarter
    // turn makes a size of 2 × 1 × 0.5 into half sizes 0.25, 0.5, 1. Other angles don't fit, as a
    // block stays aligned with the axes.
    const Vector3 half = glm::abs(Vector3(place * Vector4(item["size"].Triple() / 2.0f, 0)));
    into.blocks.push_back({item.Text("shape", "box"), item.Text("slot", "room"), Vector3(place[3]), half,
                           item["colour"].Triple(), item.Number("glow", 0)});
}

void ReadItems(Furnishing& into, const Description& list, const Description& furniture,
               const Matrix4& place) {
    for (const Description& item : list) {
        const float yaw = item.Number("turn", 0) * kPi / 180;
        const Vector3 step = item.Triple("step", Vector3(0));
        Vector3 at = item["at"].Triple();
        // The step is taken in the frame of the enclosing list, not turned by the item's own yaw.
        // A count of 0 places nothing.
        for (int left = int(item.Number("count", 1)); left > 0; --left, at += step) {
            ReadItem(into, item, furniture, place * Placed(at, yaw));
            // The twin stands across x = 0 with the opposite turn: an item at (2, 0, 1) turned by
            // 30 gets one at (-2, 0, 1) turned by -30. It is moved and turned, but its shape is
            // not reflected.
            if (item.Flag("mirror"))
                ReadItem(into, item, furniture, place * Placed({-at.x, at.y, at.z}, -yaw));
        }
    }
}

Furnishing ReadFurnishing(const Description& list, const Description& room) {
    Furnishing furnishing;
    ReadItems(furnishing, list, room["furniture"], Matrix4(1));
    return furnishing;
}

Room ReadRoom(const Description& from) {
    // The values follow the order of the fields, with the base Furnishing first, so a new field in
    // Room must be matched here.
    return {ReadFurnishing(from["blocks"], from), from["half"].Triple(), from["lowerWall"].Triple(),
            from["upperWall"].Triple(),           from["band"].Number(), from["bounce"].Number()};
}

// ---------------------------------------------------------------- light

// A lamp shines from its largest face, towards the middle of the room; a long one counts as a row of points.
Vector3 LightFrom(const Block& lamp, const Room& room, const Vector3& at, const Vector3& normal) {
    const Vector3 size = lamp.half * 2.0f;
    // The axis with the smallest size, across which the largest face lies; a and b are the other
    // two. A lamp of 4.2 × 0.1 × 0.3 m gives thin = 1, one point along z and five along x.
    const int thin = size.x < size.y ? (size.x < size.z ? 0 : 2) : (size.y < size.z ? 1 : 2);
    const int a = (thin + 1) % 3, b = (thin + 2) % 3, alongA = int(size[a]) + 1, alongB = int(size[b]) + 1;
    Vector3 face(0);
    // A lamp in the upper half of the room shines down and one in the lower half up; on x and z
    // the sign of its centre decides.
    face[thin] = lamp.centre[thin] > (thin == 1 ? room.half.y / 2 : 0) ? -1 : 1;
    // Each point stands for an equal part of the face, so the number of points doesn't change the
    // total. The lamp above has 1.26 square metres in five parts of 0.252.
    const float area = size[a] * size[b] / float(alongA * alongB);
    float sum = 0;
    for (int i = 0; i < alongA * alongB; ++i) {
        Vector3 way = lamp.centre - at;
        way[a] += ((float(i % alongA) + 0.5f) / float(alongA) - 0.5f) * size[a];
        way[b] += ((float(i / alongA) + 0.5f) / float(alongB) - 0.5f) * size[b];
        // The added 0.3 keeps the division finite where a corner touches the lamp. Neither product
        // below is divided by the distance, so dividing by the square twice leaves the usual fall
        // with distance squared. Nothing here asks what stands between lamp and corner; nearness
        // is dealt with in Openness.
        const float square = Dot(way, way) + 0.3f;
        // What lies beside a lamp catches some of its light too.
        const float leaving = std::max(-Dot(way, face), 0.0f) + 0.3f,
                    arriving = std::max(Dot(way, normal), 0.0f) + 0.1f;
        sum += area * leaving * arriving / (kPi * square * square);
    }
    return lamp.colour * (lamp.glow * sum);
}

// Corners of the room, and what stands near a spot, take some of the light that comes from everywhere.
float Openness(const Room& room, const Vector3& at, const Vector3& normal) {
    const Vector3 spot = at + normal * 0.25f;
    // The 0.25 added by the callers cancels the one taken off here. Right beside something the
    // result is 0.45, a metre away about 0.95.
    const auto beside = [](float away) { return 1 - 0.55f * std::exp(-std::max(away - 0.25f, 0.0f) * 2.5f); };
    float open =
        std::abs(normal.y) < 0.5f
            ? beside(spot.y + 0.25f)
            : beside(std::min(room.half.x - std::abs(spot.x), room.half.z - std::abs(spot.z)) + 0.25f);
    float nearest = 9;
    for (const Block& block : room.blocks)
        if (block.glow == 0 && std::min(block.half.x, block.half.z) > 0.1f)
            nearest = std::min(nearest, Length(glm::max(glm::abs(spot - block.centre) - block.half, 0.0f)));
    return open * beside(nearest + 0.25f);
}

// As content/shaders/baked.glsl reads it.
Vector4 Packed(const Vector3& light) {
    // Splits light into a colour whose largest part is 1 and a brightness up to 8, kept as a root
    // so that dark tones get finer steps. Light of (2, 1, 0.5) becomes (1, 0.5, 0.25) with 0.5,
    // and 0.5 squared times 8 is 2 again. The 1e-5 avoids dividing black by zero.
    const float most = std::max({light.x, light.y, light.z, 1e-5f});
    return {light / most, std::sqrt(std::min(most / 8, 1.0f))};
}

Vector4 Lit(const Room& room, const Vector3& colour, const Vector3& at, const Vector3& normal,
            float openness) {
    Vector3 light(room.bounce);
    for (const Block& block : room.blocks)
        if (block.glow > 0) light += LightFrom(block, room, at, normal);
    return Packed(colour * light * openness);
}

// ---------------------------------------------------------------- meshes

// It faces the way of one × other.
void AddSheet(Mesh& mesh, const std::string& slot, const Room& room, const Vector3& from, const Vector3& one,
              const Vector3& other, const Vector3& colour) {
    constexpr float kCell = 0.3f;  // metres
    constexpr int kLargestTile = 16;
    const float cells = std::min(Length(one), Length(other)) / kCell;
    // The shorter side sets the tile: 2 m gives 6 whole cells and so a tile of 8. The lower limit
    // covers sheets narrower than one cell.
    const int tile = std::clamp(MathUtils::NextPowerOf2(int(cells)), 1, kLargestTile);
    Grid grid{Grid::CornersFor(Length(one) / kCell, tile),
              Grid::CornersFor(Length(other) / kCell, tile),
              tile,
              {},
              0.008f,
              0};
    const Vector3 normal = Normalised(Cross(one, other));
    for (int row = 0; row < grid.rows; ++row)
        for (int column = 0; column < grid.columns; ++column) {
            // Dividing by one less than the count puts the last corner exactly on the far edge, so
            // neighbouring sheets meet without a gap.
            const Vector3 at = from + one * (float(column) / float(grid.columns - 1)) +
                               other * (float(row) / float(grid.rows - 1));
            const Vector3 worn = colour * (1 + 0.14f * Cloudy(at * 0.8f, 3));
            grid.vertices.push_back(
                {at, normal, {at.x, at.z}, Lit(room, worn, at, normal, Openness(room, at, normal))});
        }
    AddGrid(mesh, slot, grid);
}

// Of a round shape that stands upright; none for any other.
std::vector<ProfilePoint> ProfileOf(const Block& block) {
    // Pairs of height and radius from the bottom up, with the radius taken from half.x alone. A
    // drum and a tyre have no underside; the tyre's last two points sink its hub inwards. An empty
    // result sends AddBlock on to its ball or box.
    const float r = block.half.x, h = block.half.y;
    if (block.shape == "drum") return {{-h, r, true}, {h, r, true}, {h, 0}};
    if (block.shape == "cone") return {{-h, 0}, {-h, r, true}, {h, r * 0.08f, true}, {h, 0}};
    if (block.shape != "tyre") return {};
    return {{-h, r * 0.9f, true}, {-h * 0.7f, r}, {h * 0.7f, r},
            {h, r * 0.9f, true},  {h, r * 0.58f}, {h * 0.3f, 0}};
}

// Backs, tops and undersides that are so near to a wall, the ceiling or the floor that nobody looks between them.
void RemoveUnseen(Mesh& box, const std::string& slot, const Room& room) {
    const auto isSeen = [&](const Vertex& v) {
        const Vector3 edge(std::copysign(room.half.x, v.normal.x), v.normal.y > 0 ? room.half.y : 0,
                           std::copysign(room.half.z, v.normal.z));
        const float least = v.normal.y < 0 ? 0.03f : 0.25f;  // metres; a shiny floor mirrors what is above it
        // The distance from the face to the wall, ceiling or floor that it looks at. A back 0.1 m
        // from the wall goes, while an underside 0.05 m above the floor stays. The axes that the
        // normal doesn't point along drop out of the product.
        return Dot(edge - v.position, v.normal) > least;
    };
    std::vector<uint32_t> seen;
    const std::vector<uint32_t>& corners = box.slots[slot];
    // One corner answers for its whole triangle, since the faces of a box are flat. Only the
    // indices go; the vertices stay.
    for (size_t i = 0; i < corners.size(); i += 3)
        if (isSeen(box.vertices[corners[i]]))
            seen.insert(seen.end(), {corners[i], corners[i + 1], corners[i + 2]});
    box.slots[slot] = std::move(seen);
}

void AddBlock(Mesh& mesh, const Room& room, const Block& block) {
    Mesh part;
    if (const std::vector<ProfilePoint> profile = ProfileOf(block); !profile.empty()) {
        Mesh lying;
        Turn(lying, block.slot, profile, 12);
        part.Append(lying, Placed(block.centre, 0, 0, kPi / 2));
    } else if (block.shape == "ball") {
        const bool isSmall = block.half.y < 0.1f;
        Egg(part, block.slot, block.centre, block.half, isSmall ? 4 : 6, isSmall ? 6 : 10);
    } else {
        Box(part, block.slot, block.centre, block.half, 0);
        RemoveUnseen(part, block.slot, room);
    }
    // Light depends on where a corner lies in the room, so this has to follow the placing. Height
    // stands in for Openness, which would count a block as its own neighbour: 0.35 at the floor,
    // full light from 0.26 m up.
    for (Vertex& v : part.vertices)
        v.colour = block.glow > 0
                       ? Packed(block.colour * block.glow)
                       : Lit(room, block.colour, v.position, v.normal, Clamp01(v.position.y * 2.5f + 0.35f));
    mesh.Append(part);
}

// In bands from one corner's height to the next, in which the shape is made of trapezoids.
void AddDecal(Mesh& mesh, const Room& room, const Decal& decal) {
    const Vector3 normal(decal.place[2]);
    // Worked out once, at the decal's origin, so a patch has one even colour.
    const Vector4 colour = decal.glow > 0 ? Packed(decal.colour * decal.glow)
                                          : Lit(room, decal.colour, Vector3(decal.place[3]), normal, 1);
    const auto corner = [&](const Glyph::Edge& edge, float y) {
        // The minus turns the outline, drawn as seen from in front, to the wall's x axis, as
        // OnWall does for positions.
        return mesh.Add({Vector3(decal.place * Vector4(-edge.XAt(y), y, 0, 1)), normal, {0, 0}, colour});
    };
    std::vector<float> heights;
    // Start points are enough, because in a closed outline each end is the start of another edge.
    // No edge then begins or ends within a band, so one that crosses its middle spans all of it.
    for (const Glyph::Edge& edge : decal.edges) heights.push_back(edge.from.y);
    std::ranges::sort(heights);

    for (size_t band = 0; band + 1 < heights.size(); ++band) {
        const float low = heights[band], high = heights[band + 1], middle = (low + high) / 2;
        // Edges that start at the same height would give bands without area.
        if (high - low < 1e-5f) continue;
        std::vector<Glyph::Edge> crossed;
        std::ranges::copy_if(decal.edges, std::back_inserter(crossed),
                             [&](const Glyph::Edge& edge) { return edge.Crosses(middle); });
        std::ranges::sort(crossed, {}, [&](const Glyph::Edge& edge) { return edge.XAt(middle); });
        int winding = 0;
        for (size_t i = 0; i + 1 < crossed.size(); ++i) {
            // Space is filled where the sum is not 0, which keeps holes open. Across the middle of
            // a ring the edges count +1, -1, +1, -1, the sums are 1, 0, 1, 0, and only the two
            // sides get a quad.
            if ((winding += crossed[i].Winding()) == 0) continue;
            const Glyph::Edge &left = crossed[i], &right = crossed[i + 1];
            const std::array corners{corner(right, low), corner(left, low), corner(left, high),
                                     corner(right, high)};
            mesh.AddQuad("room", corners[0], corners[1], corners[2], corners[3]);
        }
    }
}

void AddFurnishing(Mesh& mesh, const Room& room, const Furnishing& furnishing) {
    for (const Block& block : furnishing.blocks) AddBlock(mesh, room, block);
    for (const Decal& decal : furnishing.decals) AddDecal(mesh, room, decal);
}

// For the floor, as content/shaders/halo.mat reads it.
Mesh LightPool(const Vector2& half) {
    constexpr uint32_t kCells = 12;
    Mesh mesh;
    for (uint32_t x = 0; x <= kCells; ++x)
        for (uint32_t y = 0; y <= kCells; ++y) {
            const Vector2 at = Vector2(x, y) * (2.0f / kCells) - 1.0f;
            // 0.24 in the middle, 0.18 halfway out and 0 from the edge of the circle on, so the
            // square's corners don't show.
            const float strength = 0.24f * Clamp01(1 - glm::dot(at, at));
            const uint32_t corner =
                mesh.Add({{at.x * half.x, 0, at.y * half.y}, kUp, at, {1, 1, 1, strength}});
            if (x > 0 && y > 0)
                mesh.AddQuad("halo", corner - kCells - 2, corner - 1, corner, corner - kCells - 1);
        }
    return mesh;
}

}  // namespace

void WriteRoom(Output& output, const std::string& name, const Description& from) {
    const Room room = ReadRoom(from);
    const Vector3 across = kRight * (2 * room.half.x), along = kForward * (2 * room.half.z);
    const Vector3 corner = -(across + along) / 2.0f;

    Mesh walls;
    Vector3 start = corner;
    // Walks round the room, each wall starting where the last one ended. The corner itself is kept
    // apart, as ceiling and floor need it afterwards.
    for (const Vector3& side : {across, along, -across, -along}) {
        AddSheet(walls, "room", room, start, side, kUp * room.band, room.lowerWall);
        AddSheet(walls, "room", room, start + kUp * room.band, side, kUp * (room.half.y - room.band),
                 room.upperWall);
        start += side;
    }
    AddSheet(walls, "room", room, corner + kUp * room.half.y, across, along, room.lowerWall * 0.5f);
    AddFurnishing(walls, room, room);
    output.WriteMesh(name + "_Room", walls.ToMeshData());

    Mesh floor;
    // The two sides are swapped against the ceiling, which turns the sheet to face up. White
    // leaves only light and wear in its colours.
    AddSheet(floor, name + "Floor", room, corner, along, across, Vector3(1));
    output.WriteMesh(name + "_Floor", floor.ToMeshData());

    for (const std::string& prop : from["props"].Names()) {
        Mesh mesh;
        AddFurnishing(mesh, room, ReadFurnishing(from["props"][prop], from));
        output.WriteMesh(name + "_" + prop, mesh.ToMeshData());
    }
    // Without a bay, neither "_Bay" nor "_LightPool" is written.
    if (!from.Has("bay")) return;
    const Vector3 half = from["bay"].Triple() / 2.0f;
    Mesh bay;
    AddSheet(bay, name + "Bay", room, -half, kForward * (2 * half.z), kRight * (2 * half.x), Vector3(1));
    output.WriteMesh(name + "_Bay", bay.ToMeshData());
    output.WriteMesh(name + "_LightPool", LightPool(Vector2(half.x, half.z) * 1.9f).ToMeshData());
}

}  // namespace torvex::generator
