// The device and the operating system, the platform's log, and the way back to the main thread.
#pragma once

#include "core/signal.h"
#include "engine/render/texture.h"
#include "engine/uikit/font.h"
#include "engine/uikit/localisation/texts.h"
#include "platform/service.h"

namespace torvex::game {

// A named channel that log calls may mention. Channels never filter a line.
struct LogChannel {
    REGISTERED_VALUE(LogChannel)
    std::string m_sName = "Default";
    bool m_bActive = true;
};
// Languages that can stand in for each other, the best first: "ZH_TW", "ZH_HK".
struct LanguageGrouping {
    REGISTERED_VALUE(LanguageGrouping)
    std::string m_sName;
    std::vector<std::string> m_sLanguages;
};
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

class VantorCore : public VantorSingleton<VantorCore> {
    REGISTERED(VantorCore)
public:
    NESTED_ENUM(ConnectionType, int32_t, Unknown = -1, None, Wifi, Mobile2G, Mobile3G, Mobile4G, Mobile5G)
    using Channels = std::initializer_list<std::string_view>;

    void OnCreate() override;
    void OnDestroy() override;

    // ---- identity
    static std::string DeviceIdentifier();  // the same for as long as the game's data lives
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

    // ---- memory and storage, in bytes
    static uint64_t GetProcessMemUsed();
    static uint64_t GetTotalMemAvailable();
    static uint64_t GetTotalMemFree();
    static uint64_t GetFreeStorageBytes();
    static uint64_t GetTotalStorageBytes();
    static std::string GetGameStorageDirectory();  // ends with a slash
    static std::string GetPictureStorageDirectory();

    // ---- language (language.cpp)
    // The one that is chosen; before that, the game's best one for this device.
    static LanguageCode GetSystemLanguageCode();
    static std::string GetSystemLanguageString();  // "PT-BR"
    static std::string GetSystemCountry();
    LanguageCode LanguageForLocale(const std::string& language, const std::string& country) const;
    // Country and script may be empty. The default language when nothing is near; N for no language at all.
    LanguageCode GetBestAvailableLanguageCode(std::string language, std::string country,
                                              const std::string& script) const;
    static std::string LanguageScriptToCountry(const std::string& language, const std::string& script);
    static bool LanguageStringCompare(std::string_view a, std::string_view b);  // whatever the separator
    // The English one where the language has none of its own.
    template <class T>
    static Shared<T> LocaliseAsset(const std::string& name) {
        const Shared<T> own = Languages::Asset<T>(name);
        return own ? own : Languages::Asset<T>(name, "EN");
    }
    static std::string LocaliseFontName(const std::string& key);
    static Shared<Font> LocaliseFont(const std::string& key, const Shared<Font>& defaultFont);
    static const std::vector<std::string>& LocaliseSheetNames() {
        return LocalizationSettings::Get().sheetTitles;
    }

    std::vector<LanguageCode> m_disabledLanguages;  // never chosen for a device
    std::vector<LanguageGrouping> m_languageGroupings;

    // ---- screenshots (screenshots.cpp)
    // A PNG file in the picture folder, with superSize pixels along each side for one of the window's. It is halved
    // once when it has more bytes than allowed; 0 allows any. When it failed, there is no file of that name.
    static void TakeScreenshot(const std::string& fileName, int64_t maxFileSize,
                               std::function<void()> completion, int superSize = 1);
    // The same as bytes; none when it failed.
    static void TakeScreenshotBytes(std::function<void(const std::string& png)> completion,
                                    int64_t maxLength = 0);
    // Under the next free number, and also among the device's photos.
    static void SaveScreenshotToPhotoAlbum(const std::string& name, int64_t maxFileSize,
                                           std::function<void()> completion);
    static std::string CreateNumberedFilenameInPhotoStorage(const std::string& name);
    static int64_t RestrictImageFileSize(const std::string& path, int64_t maxSize);  // its size afterwards
    static Shared<Texture> DownsampleImage(const Texture& image);                    // half as wide and high

    // ---- connection
    static bool IsInternetAvailable();
    static ConnectionType GetConnectionType() {
        return IsInternetAvailable() ? ConnectionType::Wifi : ConnectionType::None;
    }

    // ---- the system's own dialogs and pages
    // One at a time: a second one is dropped while one is open. The answer tells whether the true button was chosen.
    static void ShowSystemDialog(const std::string& title, const std::string& message,
                                 const std::string& trueLabel, const std::string& falseLabel,
                                 std::function<void(bool)> completion);
    struct Dialog {
        std::string title, message, trueLabel, falseLabel;
    };
    static const Dialog*
    OpenDialog();  // none when there is none; whoever draws it answers with one of the next two
    static void AlertButtonClicked(const std::string& label);
    static void AlertCancelled() { AlertButtonClicked(""); }
    static void ShowWebPage(const std::string& address, const std::string& offlinePage = "");
    // This machine has no share sheet: the file's path goes to the clipboard.
    static void ShareFile(const std::string& path, const std::string& subject);
    static void ShareText(const std::string& text);  // to the clipboard, too
    static void GlobalBroadcastMessage(const std::string& handler, const Value& parameter) {
        Scenes::Broadcast(handler, parameter);
    }

    // ---- the platform's log; listeners learn whether the line was let through
    static void Log(const std::string& text, Channels = {});
    static void LogWarning(const std::string& text, Channels = {});
    static void LogError(const std::string& text, Channels = {});
    static void LogException(const std::exception& error, Channels = {});
    static void SystemLog(const std::string& text) { Log(text); }
    static void VantorSystemLog(const std::string& text) { Log(text); }
    static void DebugLog(const std::string&, Channels = {}) {}
    static void LogStackTrace(const std::string& title, Channels = {});
    static std::string GetStackTrace(const std::string& title, bool withLineBreaks);
    static void Assert(bool condition, const std::string& message);
    static void MemLog(const std::string& message,
                       bool isVerbose = false);  // verbose: every texture and node
    static void SetLogChannelStatus(const std::string& name, bool isActive);
    static bool IsAnyLogChannelActive(Channels names);
    static inline Signal<const std::string&, bool> LogEvent, LogWarningEvent, LogErrorEvent;
    static inline Signal<const std::exception&, bool> LogExceptionEvent;

    // Runs an action on the main thread at the end of a frame, in the order of the calls. From any thread.
    static void ExecuteOnMainThread(std::function<void()> action);

    // ---- what only other kinds of phone do
    static bool VantorStartAirplay(int /*textureId*/, float /*aspectRatio*/, const std::string& /*title*/) {
        return false;
    }
    static void VantorStopAirplay() {}
    static void SetKeychainObject(const std::string& /*key*/, const std::string& /*value*/) {}
    static std::optional<std::string> GetKeychainObject(const std::string& /*key*/) { return std::nullopt; }
    static void Share(const std::string& /*message*/, const std::string& /*subject*/) {}
    static void ShareImage(const std::string& /*path*/, const std::string& /*subject*/) {}
    static void RequestCameraPermissions(const std::string& /*objectName*/,
                                         const std::string& /*callbackName*/) {}

private:
    Routine TakeScreenshotRoutine(std::string fileName, int64_t maxFileSize, std::function<void()> completion,
                                  int superSize);
    Routine TakeScreenshotBytesRoutine(std::function<void(const std::string&)> completion, int64_t maxLength);
    void SettleDeviceIdentifier();
    void LogSystemSpecs() const;
    LanguageCode FromGroupings(const std::string& code) const;
    static inline Value g_fontMap;  // nothing until it is read
    Routine RunMainThreadActions();

    std::vector<LogChannel> m_logChannels;
    std::vector<DeviceList> m_deviceQualityCategories;  // index: class of power
    std::vector<GPUList> m_gpuQualityCategories;
    int g_nPower = -1;  // until somebody asks
};

}  // namespace torvex::game
