/*
 * Takes paths apart and rebuilds them through std::filesystem, with Parsed as the common way in
 * for the functions that split a path. Those work on the text alone, while GetTempFileName creates
 * a file and GetAttributes asks the disk.
 */
#include "core/path.h"

#include <filesystem>

#include <unistd.h>
#include "core/error.h"
#include "core/text.h"

namespace torvex {
namespace {

std::filesystem::path Parsed(const std::string& path) { return FixSlashes(path); }

}  // namespace

std::string Path::GetFullPath(const std::string& path) {
    // Resolves "." and ".." in the text, without following symbolic links.
    return std::filesystem::absolute(Parsed(path)).lexically_normal().string();
}
std::string Path::GetDirectoryName(const std::string& path) { return Parsed(path).parent_path().string(); }
std::string Path::GetFileName(const std::string& path) { return Parsed(path).filename().string(); }
std::string Path::GetFileNameWithoutExtension(const std::string& path) {
    // Drops just the last extension: "a.tar.gz" gives "a.tar".
    return Parsed(path).stem().string();
}
std::string Path::GetExtension(const std::string& path) { return Parsed(path).extension().string(); }
std::string Path::ChangeExtension(const std::string& path, const std::string& extension) {
    return Parsed(path).replace_extension(extension).string();
}
bool Path::IsPathRooted(const std::string& path) { return Parsed(path).is_absolute(); }

std::string Path::AddPrefix(const std::string& path, const std::string& prefix) {
    return GetDirectoryName(path) + "/" + prefix + GetFileName(path);
}
std::string Path::AddSuffix(const std::string& path, const std::string& suffix) {
    return GetDirectoryName(path) + "/" + GetFileNameWithoutExtension(path) + suffix + GetExtension(path);
}

// Appending an empty name is what adds the slash at the end.
std::string Path::GetTempPath() { return (std::filesystem::temp_directory_path() / "").string(); }

std::string Path::GetTempFileName() {
    std::string name = GetTempPath() + "torvex-XXXXXX";
    // mkstemp writes the final name over the X's and creates the file in the same step, so no
    // other process can take the name in between. It also opens the file, which is closed again
    // because only the name is wanted.
    const int file = mkstemp(name.data());
    if (file < 0) throw Error("can't make a file in " + GetTempPath());
    close(file);
    return name;
}

std::optional<Path::Attributes> Path::GetAttributes(const std::string& path) {
    // Made absolute first, since a bare file name has no folder of its own to look for.
    if (!std::filesystem::exists(GetDirectoryName(GetFullPath(path))))
        throw Error("the folder of " + path + " is missing");
    if (!std::filesystem::exists(path)) return std::nullopt;
    return Attributes{std::filesystem::is_directory(path), access(path.c_str(), W_OK) != 0,
                      GetFileName(path).starts_with('.')};
}

}  // namespace torvex
