// Many instances of a few models, such as the trees beside a stretch of road. The file holds only their
// transforms; they are merged into one mesh on load.
#pragma once

#include "core/mesh_data.h"

namespace torvex {

struct MeshGroup {
    // Where a model lies in the library, a mesh that holds all models one after the other.
    struct Model {
        uint32_t firstPart = 0, parts = 0, firstVertex = 0, vertices = 0;
    };
    struct Copy {
        Model model;
        glm::mat4x3 place{1};
        Vector3 tint{1};
    };
    std::string library;  // name of that mesh
    std::vector<Copy> copies;

    static Model Shelve(MeshData& library, const MeshData& model);
    // Throws ContentError when the library lacks a model.
    MeshData Merge(const MeshData& models) const;

    std::string ToBytes() const;
    // None for bytes of another kind of file; throws ContentError for those that are cut short.
    static std::optional<MeshGroup> FromBytes(std::string_view bytes);
};

}  // namespace torvex
