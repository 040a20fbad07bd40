// Who and what this device is, and how powerful.
#pragma once

#include "core/registry.h"

namespace torvex::game {

// Device models, or beginnings of graphics chips' names, of one class of power.
struct DeviceList {
    REGISTERED_VALUE(DeviceList)
    std::vector<std::string> m_devices;
};
struct GPUList {
    REGISTERED_VALUE(GPUList)
    std::vector<std::string> m_gpus;
};

struct DeviceFacts;

class DeviceIdentity {
public:
    static std::string DeviceIdentifier();  // the same for as long as the game's data lives
    static void SettleDeviceIdentifier();   // again before a login, since a full disk may have kept nothing
    static std::string VendorIdentifier() { return AndroidDeviceIdentifier(); }
    static std::string AndroidDeviceIdentifier();
    static std::string AdvertisingIdentifier() { return Guid().ToString(); }  // tracking is off
    static std::string AdvertisingIdentifierWithFallback() { return AdvertisingIdentifier(); }
    std::string AppSetId() const { return Guid().ToString(); }
    bool IsAppSetIdAvailable() const { return true; }
    static std::string GetBundleVersion();
    static std::string GetBundleIdentifier();
    static std::string GetProductName();
    static std::vector<std::string> GetCommandLineArgs();  // the program's name first

    // ---- what kind of device and build this is
    static constexpr bool IsDevelopmentBuild = false;
    static constexpr bool IsIOSAndOverMinAppleSigninVersion = false;
    static constexpr bool IsSimulator = false;
    static bool IsDeviceAndroid() { return true; }
    static bool IsDeviceIOS() { return false; }
    static bool IsDeviceEditor() { return StartedByTool; }
    static inline bool StartedByTool = false;  // the run began in another scene than the game's first
    static bool IsDeviceTVOS() { return false; }
    static bool IsDeviceAndroidTV() { return false; }
    static bool IsDeviceTV() { return IsDeviceAndroidTV(); }
    static bool IsDeviceAmazon();
    static bool IsDeviceAmazonTV() { return IsDeviceTV() && IsDeviceAmazon(); }
    static bool IsAndroidMOrHigher();
    static float OperatingSystemVersion();
    static float ParseOperatingSystemVersion(std::string_view text);  // 8.1 of "Android OS 8.1.0 / API-27"
    int GetDevicePowerIndex();                                        // 0 slow, 1, 2 fast
    int PowerIndexOf(const DeviceFacts& facts) const;
    static bool IsDeviceTablet();
    static bool IsAppInstalledOnDevice(const std::string&) { return false; }
    static bool HasCameraPermissions() { return false; }

protected:
    static void LogSystemSpecs();

    std::vector<DeviceList> m_deviceQualityCategories;  // index: class of power
    std::vector<GPUList> m_gpuQualityCategories;

private:
    int g_nPower = -1;  // until somebody asks
};

}  // namespace torvex::game
