#include "engine/store/data_folder.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "core/error.h"
#include "engine/app/arguments.h"

namespace torvex {
namespace {

std::string g_folder;

std::string UsualFolder() {
    if (const std::string wanted = Arguments::Text("data"); !wanted.empty())
        return std::filesystem::absolute(wanted).string();
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
        return std::string(data) + "/torvex-racing";
    const char* home = std::getenv("HOME");
    return std::string(home ? home : ".") + "/.local/share/torvex-racing";
}

}  // namespace

const std::string& DataFolder() {
    if (g_folder.empty()) SetDataFolder(UsualFolder());
    return g_folder;
}

void SetDataFolder(const std::string& folder) {
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error || access(folder.c_str(), W_OK) != 0)
        throw Error("the game can't write to its folder " + folder);
    g_folder = folder;
}

}  // namespace torvex
