/*
 * Gathers models in one library mesh and bakes placed copies of them into a single mesh. Shelve
 * appends a model and returns the ranges it fills; a Copy carries such ranges with a transform and
 * a tint, and Merge finds the model again through them. The ranges are stored with the copies, so
 * they fit only a library that keeps its layout.
 */
#include "core/mesh_group.h"

#include <cstring>

#include "core/error.h"

namespace torvex {
namespace {

constexpr std::string_view kMark = "TXG1";
static_assert(sizeof(MeshGroup::Copy) == 76, "copies are stored as they lie in memory");

// The reference holds only until the next part is added, as that may move the parts.
std::vector<uint32_t>& IndicesOf(MeshData& mesh, const std::string& slot) {
    for (MeshData::Part& part : mesh.parts)
        if (part.slot == slot) return part.indices;
    return mesh.parts.emplace_back(MeshData::Part{slot, {}}).indices;
}

}  // namespace

MeshGroup::Model MeshGroup::Shelve(MeshData& library, const MeshData& model) {
    // Taken before anything is appended, while the sizes still tell where the model will start.
    // With 100 vertices in the library, the model's index 5 becomes 105.
    const Model shelved{uint32_t(library.parts.size()), uint32_t(model.parts.size()),
                        uint32_t(library.vertices.size()), uint32_t(model.vertices.size())};
    library.vertices.insert(library.vertices.end(), model.vertices.begin(), model.vertices.end());
    for (const MeshData::Part& part : model.parts)
        for (uint32_t& index : library.parts.emplace_back(part).indices) index += shelved.firstVertex;
    return shelved;
}

MeshData MeshGroup::Merge(const MeshData& models) const {
    MeshData mesh;
    for (const auto& [model, place, tint] : copies) {
        // Widened first, since a sum of two 32-bit numbers could wrap round and pass the test.
        if (size_t(model.firstPart) + model.parts > models.parts.size() ||
            size_t(model.firstVertex) + model.vertices > models.vertices.size())
            throw ContentError(library + " lacks a model");

        const auto first = uint32_t(mesh.vertices.size());
        // The inverse transpose keeps normals at right angles to their surface when the scale is
        // uneven; it changes their length, hence the normalize below.
        const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
        for (uint32_t i = 0; i < model.vertices; ++i) {
            const MeshData::Vertex& v = models.vertices[model.firstVertex + i];
            mesh.vertices.push_back({place * Vector4(v.position, 1), glm::normalize(turn * v.normal), v.uv,
                                     glm::min(v.colour * Vector4(tint, 1), 1.0f)});
        }
        const bool isMirrored = glm::determinant(glm::mat3(place)) < 0;
        for (uint32_t k = 0; k < model.parts; ++k) {
            const MeshData::Part& part = models.parts[model.firstPart + k];
            std::vector<uint32_t>& indices = IndicesOf(mesh, part.slot);
            for (const uint32_t index : part.indices) {
                // Unsigned, so an index below firstVertex wraps to a huge number and fails the
                // same test.
                if (index - model.firstVertex >= model.vertices)
                    throw ContentError(library + " lacks a model");
                indices.push_back(first + index - model.firstVertex);
            }
            // A mirror turns triangles inside out. Reversing the indices just added, 0 1 2 3 4 5
            // to 5 4 3 2 1 0, turns each one back; those of earlier copies in the slot stay as
            // they are.
            if (isMirrored) std::reverse(indices.end() - std::ssize(part.indices), indices.end());
        }
    }
    return mesh;
}

std::string MeshGroup::ToBytes() const {
    std::string bytes = std::string(kMark) + library + '\n';
    return bytes.append(reinterpret_cast<const char*>(copies.data()), copies.size() * sizeof(Copy));
}

std::optional<MeshGroup> MeshGroup::FromBytes(std::string_view bytes) {
    if (!bytes.starts_with(kMark)) return {};
    const size_t end = bytes.find('\n');
    // What follows the line break must be whole copies of 76 bytes: 152 bytes are two, 100 are an
    // error.
    if (end == bytes.npos || (bytes.size() - end - 1) % sizeof(Copy) != 0)
        throw ContentError("a group of meshes is cut short");

    MeshGroup group{std::string(bytes.substr(kMark.size(), end - kMark.size())), {}};
    bytes.remove_prefix(end + 1);
    group.copies.resize(bytes.size() / sizeof(Copy));
    if (!bytes.empty()) std::memcpy(static_cast<void*>(group.copies.data()), bytes.data(), bytes.size());
    return group;
}

}  // namespace torvex
