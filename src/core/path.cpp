#include "core/path.h"

#include <filesystem>

#include "core/text.h"

namespace torvex {
namespace {

std::filesystem::path Parsed(const std::string& path) { return FixSlashes(path); }

}  // namespace

std::string Path::GetFullPath(const std::string& path) {
    return std::filesystem::absolute(Parsed(path)).lexically_normal().string();
}
std::string Path::GetDirectoryName(const std::string& path) { return Parsed(path).parent_path().string(); }
std::string Path::GetFileName(const std::string& path) { return Parsed(path).filename().string(); }
std::string Path::GetFileNameWithoutExtension(const std::string& path) {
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

}  // namespace torvex
