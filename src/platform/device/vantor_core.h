// The device and its operating system. Each of the classes that it consists of tells one story; all are reached through
// it: VantorCore::GetBundleVersion(), VantorCore::Log().
#pragma once

#include "platform/device/device_identity.h"
#include "platform/device/device_storage.h"
#include "platform/device/platform_log.h"
#include "platform/device/screenshots.h"
#include "platform/device/system_language.h"
#include "platform/service.h"

namespace torvex::game {

class VantorCore : public VantorSingleton<VantorCore>,
                   public DeviceIdentity,
                   public DeviceStorage,
                   public SystemLanguage,
                   public PlatformLog,
                   public Screenshots {
    REGISTERED(VantorCore)
public:
    NESTED_ENUM(ConnectionType, int32_t, Unknown = -1, None, Wifi, Mobile2G, Mobile3G, Mobile4G, Mobile5G)

    void OnCreate() override;
    void OnDestroy() override;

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
    // A desktop has no share sheet: the program that it opens such files with can save and send this one. Its path goes
    // to the clipboard.
    static void ShareFile(const std::string& path, const std::string& subject);
    static void ShareText(const std::string& text);  // to the clipboard, too
    static void GlobalBroadcastMessage(const std::string& handler, const Value& parameter) {
        Scenes::Broadcast(handler, parameter);
    }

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
    Routine RunMainThreadActions();
};

}  // namespace torvex::game
