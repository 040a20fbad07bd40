// Facts about this machine, in the terms of a phone.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

struct DeviceFacts {
    std::string manufacturer, model, name;
    std::string operatingSystem;  // "Android OS 13 / API-33"
    std::string processor, graphicsChip;
    int processors = 1;
    float dotsPerInch = 0;  // of the screen; 0 when it doesn't tell
    uint64_t memory = 0;    // bytes
    std::string language = "en", country = "US";
};

class Device {
public:
    // Models by what draws; the table of devices knows both.
    static constexpr const char *kModelWithGraphics = "Torvex GT", *kModelWithout = "Torvex Lite";

    static const DeviceFacts& Facts();
    // 16 hexadecimal digits, made at the first start on this machine.
    static std::string MachineId();
    static uint64_t MemoryUsed();  // by this process, bytes
    static uint64_t MemoryFree();
    // Reachable by any network, or by a backend on this machine.
    static bool IsNetworkReachable();
    // The folder "gallery" beside the game's own pictures stands for the device's photos. False when it failed.
    static bool SaveToGallery(const std::string& picture);
    static void SetNetworkReachable(
        std::optional<bool> isReachable);  // for tests and developer pages; none asks the machine
};

}  // namespace torvex::game
