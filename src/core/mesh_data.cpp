/*
 * Packs a mesh into a compact run of bytes and unpacks it again. ToBytes appends the mark, the
 * vertex count and the vertices, then the part count and, for each part, its slot name and its
 * indices, both preceded by their length. FromBytes walks through the same order with a Reader,
 * whose view shrinks with each take, so the two must change together. Numbers are stored as they
 * lie in memory.
 */
#include "core/mesh_data.h"

#include <cstring>

#include "core/error.h"

namespace torvex {
namespace {

constexpr std::string_view kMark = "TXM2";

// A vertex in the file. Normals need two bytes for each axis, or mirrors on large panels show steps.
struct StoredVertex {
    float position[3];
    int16_t normal[4];
    float uv[2];
    uint8_t colour[4];
};
// 12 + 8 + 8 + 4 bytes, with no padding. Vertices are copied to and from the file whole, so
// another size or order of fields is another format.
static_assert(sizeof(StoredVertex) == 32);

// Maps -1 to 1 onto -32767 to 32767, which FromBytes divides back: 0.5 becomes 16384 and returns
// as about 0.50002.
int16_t ToSigned(float value) {
    return static_cast<int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
}
uint8_t ToUnsigned(float value) { return static_cast<uint8_t>(std::lround(Clamp01(value) * 255)); }

template <class T>
void Put(std::string& bytes, const T* values, size_t count) {
    bytes.append(reinterpret_cast<const char*>(values), count * sizeof(T));
}
// Counts and lengths take four bytes, however wide size_t is, to match Reader::Number.
void Put(std::string& bytes, size_t number) {
    const auto small = static_cast<uint32_t>(number);
    Put(bytes, &small, 1);
}

class Reader {
public:
    explicit Reader(std::string_view bytes) : m_rest(bytes) {}

    std::string_view Take(size_t count) {
        if (count > m_rest.size()) throw ContentError("a mesh is cut short");
        const std::string_view taken = m_rest.substr(0, count);
        m_rest.remove_prefix(count);
        return taken;
    }
    uint32_t Number() {
        // Copied rather than cast, since a slot name of odd length leaves what follows it at an
        // unaligned address.
        uint32_t number;
        std::memcpy(&number, Take(sizeof number).data(), sizeof number);
        return number;
    }
    template <class T>
    std::vector<T> Numbers(size_t count) {
        const std::string_view bytes = Take(count * sizeof(T));  // checked before anything is reserved
        std::vector<T> numbers(count);
        // An empty vector may have a null pointer, which memcpy must not get even for no bytes.
        if (count > 0) std::memcpy(numbers.data(), bytes.data(), bytes.size());
        return numbers;
    }

private:
    std::string_view m_rest;
};

}  // namespace

size_t MeshData::Triangles() const {
    size_t indices = 0;
    for (const Part& part : parts) indices += part.indices.size();
    return indices / 3;
}

std::pair<Vector3, Vector3> MeshData::Bounds() const {
    if (vertices.empty()) return {Vector3(0), Vector3(0)};
    // Starts at a vertex and not at zero, or the box would take in the origin as well.
    Vector3 low = vertices[0].position, high = low;
    for (const Vertex& vertex : vertices) {
        low = glm::min(low, vertex.position);
        high = glm::max(high, vertex.position);
    }
    return {low, high};
}

std::string MeshData::ToBytes() const {
    std::string bytes(kMark);
    Put(bytes, vertices.size());
    for (const Vertex& v : vertices) {
        const StoredVertex stored{
            {v.position.x, v.position.y, v.position.z},
            {ToSigned(v.normal.x), ToSigned(v.normal.y), ToSigned(v.normal.z), 0},
            {v.uv.x, v.uv.y},
            {ToUnsigned(v.colour.x), ToUnsigned(v.colour.y), ToUnsigned(v.colour.z), ToUnsigned(v.colour.w)}};
        Put(bytes, &stored, 1);
    }
    Put(bytes, parts.size());
    for (const Part& part : parts) {
        Put(bytes, part.slot.size());
        bytes += part.slot;
        Put(bytes, part.indices.size());
        Put(bytes, part.indices.data(), part.indices.size());
    }
    return bytes;
}

MeshData MeshData::FromBytes(std::string_view bytes) {
    Reader reader(bytes);
    if (reader.Take(kMark.size()) != kMark) throw ContentError("not a mesh");

    MeshData mesh;
    const auto stored = reader.Numbers<StoredVertex>(reader.Number());
    mesh.vertices.reserve(stored.size());
    for (const StoredVertex& v : stored)
        mesh.vertices.push_back({{v.position[0], v.position[1], v.position[2]},
                                 Vector3(v.normal[0], v.normal[1], v.normal[2]) / 32767.0f,
                                 {v.uv[0], v.uv[1]},
                                 Vector4(v.colour[0], v.colour[1], v.colour[2], v.colour[3]) / 255.0f});
    for (uint32_t left = reader.Number(); left > 0; --left) {
        Part part;
        part.slot = reader.Take(reader.Number());
        part.indices = reader.Numbers<uint32_t>(reader.Number());
        // The vertices are complete by now, so every corner can be checked here, and a loaded mesh
        // has no index past its vertex list.
        for (const uint32_t index : part.indices)
            if (index >= mesh.vertices.size())
                throw ContentError("a triangle of " + part.slot + " has a corner that doesn't exist");
        if (part.indices.size() % 3 != 0) throw ContentError("a triangle of " + part.slot + " is cut short");
        mesh.parts.push_back(std::move(part));
    }
    return mesh;
}

}  // namespace torvex
