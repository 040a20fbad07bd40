/*
 * Passes memory questions on to Device and answers storage ones with statvfs on the disk that
 * holds the data folder, asked anew at each call.
 */
#include "platform/device/device_storage.h"

#include <sys/statvfs.h>

#include "engine/store/data_folder.h"
#include "platform/device/device.h"

namespace torvex::game {
namespace {

struct statvfs Storage() {
    // Stays zero when statvfs fails, so both sizes are then 0.
    struct statvfs storage {};
    statvfs(DataFolder().c_str(), &storage);
    return storage;
}

}  // namespace

uint64_t DeviceStorage::GetProcessMemUsed() { return Device::MemoryUsed(); }
uint64_t DeviceStorage::GetTotalMemAvailable() { return Device::Facts().memory; }
uint64_t DeviceStorage::GetTotalMemFree() { return Device::MemoryFree(); }
uint64_t DeviceStorage::GetFreeStorageBytes() {
    const auto storage = Storage();
    // Blocks open to ordinary users, widened first so that the product has 64 bits: 1000 blocks of
    // 4096 bytes give 4096000.
    return uint64_t{storage.f_bavail} * storage.f_frsize;
}
uint64_t DeviceStorage::GetTotalStorageBytes() {
    const auto storage = Storage();
    return uint64_t{storage.f_blocks} * storage.f_frsize;
}
std::string DeviceStorage::GetGameStorageDirectory() { return DataFolder() + "/"; }
std::string DeviceStorage::GetPictureStorageDirectory() { return DataFolder(); }

}  // namespace torvex::game
