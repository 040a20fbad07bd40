/*
 * Turns the bytes of a file into MeshData; a file that can't be read gives empty bytes.
 */
#include "engine/resource/mesh_file.h"

#include "core/files.h"

namespace torvex {

DESCRIBE(MeshFile, Record) {}

Shared<MeshFile> MeshFile::FromFile(const std::string& path) {
    const auto file = Make<MeshFile>();
    file->data = MeshData::FromBytes(ReadFile(path).value_or(""));
    return file;
}

}  // namespace torvex
