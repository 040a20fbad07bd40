/*
 * Wraps the system's file calls into whole-file steps. Reading reports a failure as an empty
 * optional, and ReadIfExists builds on that to tell a missing file from an unreadable one.
 * Replacing goes through a second file and a rename, and keeps one shared set of failing paths so
 * that a repeated failure is logged once.
 */
#include "core/files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <mutex>

#include "core/error.h"
#include "core/log.h"

namespace torvex {

namespace {

// Whoever fails tries again, perhaps in every frame. True when the file was written the time before.
bool NoteOutcome(const std::string& path, bool isWritten) {
    static std::mutex lock;
    static std::unordered_set<std::string> failing;
    const std::lock_guard guard(lock);
    // A first failure inserts the path and gives true, the next ones find it there and give false.
    // A success takes it out again.
    return isWritten ? failing.erase(path) == 0 : failing.insert(path).second;
}

}  // namespace

// To the end, not by the size: what the system tells of itself lies in files that have none.
std::optional<std::string> ReadFile(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return std::nullopt;
    struct stat facts {};
    fstat(file, &facts);
    // One byte more than the reported size: for 100 bytes the first read fills 100 of 101, and the
    // second finds the end without growing the buffer.
    std::string content(static_cast<size_t>(facts.st_size) + 1, '\0');
    size_t filled = 0;
    ssize_t count = 0;
    while ((count = read(file, content.data() + filled, content.size() - filled)) != 0) {
        // An interrupted read adds nothing and is tried again.
        if (count < 0 && errno != EINTR) break;
        filled += static_cast<size_t>(std::max<ssize_t>(count, 0));
        // The buffer must not be full at the next read: with no room read returns 0, which looks
        // like the end. A reported size of 0 starts with 1 byte and grows to 4098.
        if (filled == content.size()) content.resize(filled * 2 + 4096);
    }
    close(file);
    if (count < 0) return std::nullopt;
    content.resize(filled);
    return content;
}

std::optional<std::string> ReadIfExists(const std::string& path) {
    std::error_code error;
    const auto found = std::filesystem::symlink_status(path, error).type();  // first: it may come just now
    auto content = ReadFile(path);
    // The link itself is looked at, not its target, so a link that leads nowhere throws too.
    if (!content && found != std::filesystem::file_type::not_found)
        throw Error(path + " is there, but can't be read");
    return content;
}

bool ReplaceFile(const std::string& path, std::string_view content, FileAccess access) {
    const auto fail = [&](const char* step) {
        // Copied first, as the calls below may change errno.
        const std::string reason = std::strerror(errno);
        if (NoteOutcome(path, false)) LogError("can't " + std::string(step) + " " + path + ": " + reason);
        return false;
    };
    std::error_code ignored;  // a missing folder shows when the file is opened
    const auto folder = std::filesystem::path(path).parent_path();
    if (!folder.empty()) std::filesystem::create_directories(folder, ignored);

    // In the same folder, because rename can't move a file to another file system.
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
    // The flush comes before the rename, or a crash could leave the new name on unwritten content.
    const bool whole = written == content.size() && fsync(file) == 0;
    // The close stands first so that it happens after a failed write as well.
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
    // Forgets an earlier failure, so that the next one is logged again.
    NoteOutcome(path, true);
    return true;
}

std::vector<std::string> FilesBelow(const std::string& folder) {
    std::vector<std::string> files;
    const std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(folder.c_str()), closedir);
    while (const dirent* entry = directory ? readdir(directory.get()) : nullptr) {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        std::string path = folder + "/" + entry->d_name;
        // Only some file systems tell the kind at once. Links to folders are left out: they may lead in circles.
        struct stat kind {};
        // A link is not a folder to lstat, so it reaches the last branch, where stat follows it:
        // one to a file is listed, a dangling one is dropped.
        if (entry->d_type == DT_REG) {
            files.push_back(std::move(path));
        } else if (entry->d_type == DT_DIR || (lstat(path.c_str(), &kind) == 0 && S_ISDIR(kind.st_mode))) {
            std::ranges::move(FilesBelow(path), std::back_inserter(files));
        } else if (stat(path.c_str(), &kind) == 0 && !S_ISDIR(kind.st_mode)) {
            files.push_back(std::move(path));
        }
    }
    return files;
}

bool AppendToFile(const std::string& path, std::string_view content) {
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0) return false;
    // A partial write counts as failed, though its part stays in the file.
    const bool isWritten = write(file, content.data(), content.size()) == std::ssize(content);
    return close(file) == 0 && isWritten;
}

}  // namespace torvex
