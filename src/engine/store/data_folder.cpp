/*
 * Chooses the folder for the game's data, makes it and checks that it can be used. DataFolder does
 * so at its first call and keeps the result. SetDataFolder stores the folder only after the
 * checks, so after an exception the next call tries again.
 */
#include "engine/store/data_folder.h"

#include <pwd.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>

#include "core/error.h"
#include "engine/app/arguments.h"

namespace torvex {
namespace {

std::string g_folder;

// The first that is set counts: --data as it stands, then XDG_DATA_HOME, then HOME. HOME=/home/me
// gives /home/me/.local/share/torvex-racing.
std::string UsualFolder() {
    if (const std::string wanted = Arguments::Text("data"); !wanted.empty())
        return std::filesystem::absolute(wanted).string();
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
        return std::string(data) + "/torvex-racing";
    const char* home = std::getenv("HOME");
    const passwd* user = home && *home ? nullptr : getpwuid(getuid());
    return std::string(user ? user->pw_dir : home ? home : ".") + "/.local/share/torvex-racing";
}

constexpr const char* kWayOn = "make it your own, or name another one with --data";

// What can't be read would look as if it was missing, and be begun anew: all progress with it.
void CheckFiles(const std::string& folder) {
    namespace fs = std::filesystem;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error),
         end;
         !error && entry != end; entry.increment(error)) {
        // A folder needs X_OK as well, or nothing in it could be reached.
        const int wanted = entry->is_directory(error) ? R_OK | W_OK | X_OK : R_OK;
        // ENOENT is passed over: a file may vanish after it was listed, or a link may lead
        // nowhere.
        if (access(entry->path().c_str(), wanted) != 0 && errno != ENOENT)
            throw Error("the game can't use " + entry->path().string() + " in its folder; " + kWayOn);
    }
}

}  // namespace

const std::string& DataFolder() {
    if (g_folder.empty()) SetDataFolder(UsualFolder());
    return g_folder;
}

void SetDataFolder(const std::string& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error == std::errc::no_space_on_device)
        throw Error("there is no room for the game's folder " + folder + "; make some, then start again");
    if (error || access(folder.c_str(), W_OK) != 0)
        throw Error("the game can't write to its folder " + folder + "; " + kWayOn);
    CheckFiles(folder);
    g_folder = folder;
}

}  // namespace torvex
