// The device's memory and storage, in bytes, and where the game's files go.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

class DeviceStorage {
public:
    static uint64_t GetProcessMemUsed();
    static uint64_t GetTotalMemAvailable();
    static uint64_t GetTotalMemFree();
    static uint64_t GetFreeStorageBytes();
    static uint64_t GetTotalStorageBytes();
    static std::string GetGameStorageDirectory();  // ends with a slash
    static std::string GetPictureStorageDirectory();
};

}  // namespace torvex::game
