#include "core/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "core/log.h"

namespace torvex {

std::optional<std::string> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file || std::filesystem::is_directory(path)) return std::nullopt;
    std::string content(static_cast<size_t>(file.tellg()), '\0');
    file.seekg(0);
    file.read(content.data(), static_cast<std::streamsize>(content.size()));
    if (!file) return std::nullopt;
    return content;
}

bool ReplaceFile(const std::string& path, std::string_view content, FileAccess access) {
    const auto fail = [&](const char* step) {
        LogError("can't " + std::string(step) + " " + path + ": " + std::strerror(errno));
        return false;
    };
    std::error_code ignored;  // a missing folder shows when the file is opened
    const auto folder = std::filesystem::path(path).parent_path();
    if (!folder.empty()) std::filesystem::create_directories(folder, ignored);

    const std::string fresh = path + ".new";
    const int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC,
                          access == FileAccess::OwnerOnly ? 0600 : 0644);
    if (file < 0) return fail("create");

    size_t written = 0;
    while (written < content.size()) {
        const ssize_t count = write(file, content.data() + written, content.size() - written);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) break;
        written += static_cast<size_t>(count);
    }
    const bool whole = written == content.size() && fsync(file) == 0;
    if ((close(file) != 0) || !whole) {
        fail("write");
        unlink(fresh.c_str());
        return false;
    }
    if (rename(fresh.c_str(), path.c_str()) != 0) {
        fail("replace");
        unlink(fresh.c_str());
        return false;
    }
    return true;
}

}  // namespace torvex
