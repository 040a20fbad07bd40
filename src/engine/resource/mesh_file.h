// A triangle mesh from content/meshes, for rendering or collision.
#pragma once

#include "core/mesh_data.h"
#include "engine/resource/resources.h"

namespace torvex {

class MeshFile : public Resource {
    REGISTERED(MeshFile)
public:
    static constexpr std::string_view kFolder = "meshes";
    static Shared<MeshFile> FromFile(const std::string& path);

    MeshData data;
};

}  // namespace torvex
