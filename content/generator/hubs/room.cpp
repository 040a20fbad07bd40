#include "generator/hubs/room.h"

#include "generator/forms/noise.h"
#include "generator/forms/shapes.h"

namespace torvex::generator {
namespace {

struct Block {
    Vector3 centre, half, colour;
    float glow;  // light that it gives off; 0 for furniture
    bool isTyre;
};

struct Room {
    Vector3 half;  // and its full height
    Vector3 lowerWall, upperWall;
    float band;    // metres up to which the walls have their lower colour
    float bounce;  // light that comes from everywhere
    std::vector<Block> blocks;
};

Room ReadRoom(const Description& from) {
    Room room{from["half"].Triple(), from["lowerWall"].Triple(), from["upperWall"].Triple(),
              from["band"].Number(), from["bounce"].Number()};
    for (const Description& item : from["blocks"]) {
        Block block{item["at"].Triple(), item["size"].Triple() / 2.0f, item["colour"].Triple(),
                    item.Number("glow", 0), item.Flag("tyre")};
        const Vector3 step = item.Triple("step", Vector3(0));
        for (int left = int(item.Number("count", 1)); left > 0; --left, block.centre += step) {
            room.blocks.push_back(block);
            if (item.Flag("mirror")) room.blocks.emplace_back(block).centre.x *= -1;
        }
    }
    return room;
}

// A lamp shines from its largest face, towards the middle of the room; a long one counts as a row of points.
Vector3 LightFrom(const Block& lamp, const Room& room, const Vector3& at, const Vector3& normal) {
    const Vector3 size = lamp.half * 2.0f;
    const int thin = size.x < size.y ? (size.x < size.z ? 0 : 2) : (size.y < size.z ? 1 : 2);
    const int a = (thin + 1) % 3, b = (thin + 2) % 3, alongA = int(size[a]) + 1, alongB = int(size[b]) + 1;
    Vector3 face(0);
    face[thin] = lamp.centre[thin] > (thin == 1 ? room.half.y / 2 : 0) ? -1 : 1;
    const float area = size[a] * size[b] / float(alongA * alongB);
    float sum = 0;
    for (int i = 0; i < alongA * alongB; ++i) {
        Vector3 way = lamp.centre - at;
        way[a] += ((float(i % alongA) + 0.5f) / float(alongA) - 0.5f) * size[a];
        way[b] += ((float(i / alongA) + 0.5f) / float(alongB) - 0.5f) * size[b];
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

// It faces the way of one × other.
void AddSheet(Mesh& mesh, const std::string& slot, const Room& room, const Vector3& from, const Vector3& one,
              const Vector3& other, const Vector3& colour) {
    constexpr float kCell = 0.3f;  // metres
    const auto columns = uint32_t(std::ceil(Length(one) / kCell)),
               rows = uint32_t(std::ceil(Length(other) / kCell));
    const Vector3 normal = Normalised(Cross(one, other));
    for (uint32_t x = 0; x <= columns; ++x)
        for (uint32_t y = 0; y <= rows; ++y) {
            const Vector3 at = from + one * (float(x) / float(columns)) + other * (float(y) / float(rows));
            const Vector3 worn = colour * (1 + 0.14f * Cloudy(at * 0.8f, 3));
            const uint32_t corner =
                mesh.Add({at, normal, {at.x, at.z}, Lit(room, worn, at, normal, Openness(room, at, normal))});
            if (x > 0 && y > 0) mesh.AddQuad(slot, corner - rows - 2, corner - 1, corner, corner - rows - 1);
        }
}

void AddBlock(Mesh& mesh, const Room& room, const Block& block) {
    Mesh part;
    if (block.isTyre) {
        const float r = block.half.x, h = block.half.y;
        Mesh tyre;
        Turn(tyre, "room",
             {{-h, r * 0.9f, true},
              {-h * 0.7f, r},
              {h * 0.7f, r},
              {h, r * 0.9f, true},
              {h, r * 0.58f, true},
              {h * 0.3f, r * 0.55f, true},
              {h * 0.3f, 0}},
             24);
        part.Append(tyre, Placed(block.centre, 0, 0, kPi / 2));
    } else {
        Box(part, "room", block.centre, block.half, block.glow > 0 ? 0 : 0.008f);
    }
    for (Vertex& v : part.vertices)
        v.colour = block.glow > 0
                       ? Packed(block.colour * block.glow)
                       : Lit(room, block.colour, v.position, v.normal, Clamp01(v.position.y * 2.5f + 0.35f));
    mesh.Append(part);
}

}  // namespace

void WriteRoom(Output& output, const std::string& name, const Description& from) {
    const Room room = ReadRoom(from);
    const Vector3 across = kRight * (2 * room.half.x), along = kForward * (2 * room.half.z);
    const Vector3 corner = -(across + along) / 2.0f;

    Mesh walls;
    Vector3 start = corner;
    for (const Vector3& side : {across, along, -across, -along}) {
        AddSheet(walls, "room", room, start, side, kUp * room.band, room.lowerWall);
        AddSheet(walls, "room", room, start + kUp * room.band, side, kUp * (room.half.y - room.band),
                 room.upperWall);
        start += side;
    }
    AddSheet(walls, "room", room, corner + kUp * room.half.y, across, along, room.lowerWall * 0.5f);
    for (const Block& block : room.blocks) AddBlock(walls, room, block);
    output.WriteMesh(name + "_Room", walls.ToMeshData());

    Mesh floor;
    AddSheet(floor, name + "Floor", room, corner, along, across, Vector3(1));
    output.WriteMesh(name + "_Floor", floor.ToMeshData());
}

}  // namespace torvex::generator
