/*
 * Gathers facts about the machine from Linux calls and text files and puts them in a phone's
 * terms, some of them fixed. Facts asks the system once and keeps the answer, while the graphics
 * chip and the model follow when a window knows them. MachineId keeps a random number in the data
 * folder. The memory figures are read anew at each call.
 */
#include "platform/device/device.h"

#include <sys/sysinfo.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <thread>

#include "core/crypto.h"
#include "core/files.h"
#include "core/format.h"
#include "engine/app/window.h"
#include "engine/store/data_folder.h"

namespace torvex::game {
namespace {

std::optional<bool> g_isReachable;

// The value behind "model name" or "MemAvailable" in one of the system's text files.
std::string LineOf(const char* file, std::string_view name) {
    const std::string text = ReadFile(file).value_or("");
    const size_t from = text.find(name);
    if (from == text.npos) return "";
    const size_t colon = text.find(':', from), end = text.find('\n', from);
    if (colon == text.npos || colon > end) return "";
    // A line without a value gives "", as the search then stops at the line's end or beyond it.
    const size_t start = text.find_first_not_of(" \t", colon + 1);
    return start >= end ? "" : text.substr(start, end - start);
}

DeviceFacts Ask() {
    DeviceFacts facts;
    struct utsname system {};
    uname(&system);
    facts.manufacturer = "Torvex";
    facts.name = system.nodename;
    facts.operatingSystem = "Android OS 13 / API-33";
    facts.processor = LineOf("/proc/cpuinfo", "model name");
    facts.processors = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
    struct sysinfo memory {};
    sysinfo(&memory);
    facts.memory = uint64_t{memory.totalram} * memory.mem_unit;
    // The first setting that names a language wins: "de_AT.UTF-8" gives de and AT, "de" gives de
    // and no country. When none does, en and US stay.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const std::string_view locale = std::getenv(name) ? std::getenv(name) : "";
        if (locale.size() < 2 || locale.starts_with("C.") || locale == "POSIX") continue;
        facts.language = locale.substr(0, 2);
        facts.country = locale.size() >= 5 && locale[2] == '_' ? std::string(locale.substr(3, 2)) : "";
        break;
    }
    return facts;
}

}  // namespace

const DeviceFacts& Device::Facts() {
    static DeviceFacts facts = Ask();
    // Until the chip has a name, the model is the one without graphics and each call asks again.
    if (facts.graphicsChip.empty()) {  // known once there is a window
        facts.graphicsChip = Window::GraphicsDriver();
        facts.model =
            facts.graphicsChip.empty() || Window::IsDrawnBySoftware() ? kModelWithout : kModelWithGraphics;
    }
    return facts;
}

// Two first starts at once agree on the number that came first.
std::string Device::MachineId() {
    const std::string path = DataFolder() + "/machine.id", own = Format("{0}.{1}", path, getpid());
    const auto known = [&] { return ReadIfExists(path).value_or(""); };
    if (std::string id = known(); !id.empty()) return id;

    const std::string id = ToHex(RandomBytes(8));
    std::error_code ignored;
    ReplaceFile(own, id, FileAccess::OwnerOnly);
    // A link can't be made when the path already exists, so the number written first stays, and
    // the reading below gives it to the later process too.
    std::filesystem::create_hard_link(own, path, ignored);
    if (known().empty())
        std::filesystem::rename(own, path, ignored);  // no links on this disk, or an empty file
    std::filesystem::remove(own, ignored);
    const std::string first = known();
    return first.empty() ? id : first;
}

uint64_t Device::MemoryUsed() {
    const std::string text = ReadFile("/proc/self/statm").value_or("0 0");
    const size_t space = text.find(' ');
    // The second number counts the resident pages: "5000 1200" with pages of 4096 bytes gives
    // 4915200.
    return std::strtoull(text.c_str() + space + 1, nullptr, 10) *
           static_cast<uint64_t>(sysconf(_SC_PAGESIZE));
}

uint64_t Device::MemoryFree() {
    // The system writes kB: 2048 gives 2097152 bytes, and a missing line gives 0.
    return std::strtoull(LineOf("/proc/meminfo", "MemAvailable").c_str(), nullptr, 10) * 1024;
}

bool Device::SaveToGallery(const std::string& picture) {
    const std::optional<std::string> bytes = ReadFile(picture);
    // The path must contain a slash, as the name is cut from the last one on: "pictures/a.png"
    // goes to "gallery/a.png".
    return bytes && ReplaceFile(DataFolder() + "/gallery" + picture.substr(picture.rfind('/')), *bytes);
}

void Device::SetNetworkReachable(std::optional<bool> isReachable) { g_isReachable = isReachable; }

bool Device::IsNetworkReachable() { return g_isReachable.value_or(true); }  // the backend is on this machine

}  // namespace torvex::game
