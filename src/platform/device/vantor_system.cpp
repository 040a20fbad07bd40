/*
 * Answers questions about files, types and threads for the platform's services. The whole-file
 * calls build on each other: existence is asked through the size, and text is read through the
 * bytes. A failure with a file becomes an Error, except in the size query, which turns it into -1.
 */
#include "platform/device/vantor_system.h"

#include <filesystem>
#include <fstream>

#include "core/files.h"
#include "core/type_names.h"
#include "engine/engine.h"

namespace torvex::game {

// An empty file has size 0 and so exists; only -1 counts as no.
bool VantorSystem::FileExists(const std::string& path) { return FileGetSize(path) >= 0; }

bool VantorSystem::FileDelete(const std::string& path) {
    std::error_code error;
    // With an error code passed in, remove reports a missing file by its return value and leaves
    // the code clear, so only a real failure gets to the throw.
    std::filesystem::remove(path, error);
    if (error) throw Error("can't delete " + path + ": " + error.message());
    return true;
}

int64_t VantorSystem::FileGetSize(const std::string& path) {
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    return error ? -1 : static_cast<int64_t>(size);
}

std::string VantorSystem::FileReadAllBytes(const std::string& path) {
    if (auto bytes = ReadFile(path)) return *std::move(bytes);
    throw Error("can't read " + path);
}

void VantorSystem::FileWriteAllBytes(const std::string& path, std::string_view bytes) {
    if (!ReplaceFile(path, bytes)) throw Error("can't write " + path);
}

std::string VantorSystem::FileReadAllText(const std::string& path) {
    const std::string text = FileReadAllBytes(path);
    // The UTF-8 mark is three bytes long; a file with nothing else in it gives an empty text.
    return text.starts_with("\xEF\xBB\xBF") ? text.substr(3) : text;
}

std::ifstream VantorSystem::FileOpenStreamRead(const std::string& path) {
    std::ifstream stream(path, std::ios::binary);
    if (!stream) throw Error("can't read " + path);
    return stream;
}

std::ofstream VantorSystem::FileOpenStreamWrite(const std::string& path) {
    // Opening for output empties a file that is already there, before anything is written.
    std::ofstream stream(path, std::ios::binary);
    if (!stream) throw Error("can't write " + path);
    return stream;
}

bool VantorSystem::GetIsPrimitive(const Shape& type) {
    return type.kind != Shape::Kind::Text && TypeUtils::ShortName(type.name).has_value();
}

bool VantorSystem::GetIsClass(const Shape& type) {
    const std::string name = TypeUtils::BaseName(type.name);
    return type.record || type.object || name == "List" || name == "Dictionary";
}

const Type* VantorSystem::FindType(std::string fullName) {
    if (fullName.empty()) return nullptr;
    // Cuts from the first ", Version" up to the next ']' or, when there is none, to the end: "A.B,
    // Version=1.0" becomes "A.B", and "L[A, Version=1.0]" becomes "L[A]".
    if (const size_t version = fullName.find(", Version"); version != fullName.npos)
        fullName.erase(version, std::min(fullName.find(']', version), fullName.size()) - version);
    if (const Type* type = torvex::FindType(fullName)) return type;
    throw Error(Format("Unable to find type {0}.", fullName));
}

bool VantorSystem::IsMainThread() { return Debug::RunningOnMainThread(); }

std::optional<MaskEnumAttribute> MaskEnumAttribute::Of(const Field& field) {
    const Attribute* mark = field.FindAttribute("MaskEnum");
    if (!mark) return std::nullopt;
    return MaskEnumAttribute{Parse<DisplayFormat>(mark->value), field.shape};
}

}  // namespace torvex::game
