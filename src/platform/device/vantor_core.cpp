/*
 * Sets up the platform when the component is created: the instance, the log with its threshold,
 * the routine for main thread actions, and then the device's identifier and facts. Dialogs aren't
 * drawn here; one open alert is kept for others to read through OpenDialog and to answer through
 * AlertButtonClicked. Sharing and web pages go to the clipboard or to a desktop program. Work from
 * other threads is queued under a lock and run at the end of a frame.
 */
#include "platform/device/vantor_core.h"

#include <sys/statvfs.h>

#include <charconv>
#include <mutex>

#include "core/crypto.h"
#include "core/enum_utils.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "engine/app/window.h"
#include "engine/render/texture.h"
#include "engine/resource/loaded.h"
#include "engine/store/data_folder.h"
#include "platform/device/desktop_program.h"
#include "platform/device/device.h"
#include "platform/log/vantor_log.h"

namespace torvex::game {
namespace {

// Guards the queue below and nothing else; the open alert has no lock.
std::mutex g_lock;
std::vector<std::function<void()>> g_executeOnMainThread;

struct OpenAlert {
    VantorCore::Dialog dialog;
    std::function<void(bool)> completion;
};
std::optional<OpenAlert> g_alert;

}  // namespace

DESCRIBE(VantorCore, Component) {
    FIELDS(m_logChannels, m_deviceQualityCategories, m_gpuQualityCategories, m_disabledLanguages,
           m_languageGroupings);
}

void VantorCore::OnCreate() {
    SetInstance();
    const Ref<VantorLog> log = VantorLog::Create();
    // A missing or unknown word leaves no value, and the threshold falls back to ErrorException.
    const auto wanted = EnumUtils::TryParse<LoggingThreshold>(
        Arguments::Text("log"));  // "--log Info" shows all of the platform
    log->SetGlobalLoggingThreshold(wanted.value_or(LoggingThreshold::ErrorException));
    log->EnableProvider(std::make_shared<EngineLogStrategy>(), log->GetGlobalLoggingThreshold());
    Start(RunMainThreadActions());

    SettleDeviceIdentifier();
    LogSystemSpecs();
    const auto gigabytes = [](uint64_t bytes) {
        // 1 << 30 is 1073741824 bytes, so 3221225472 bytes are shown as 3.00GB.
        return static_cast<float>(bytes) / static_cast<float>(1 << 30);
    };
    Log(Format("AVAILABLE STORAGE: {0:0.00}GB ({1:0,0} bytes)", gigabytes(GetFreeStorageBytes()),
               GetFreeStorageBytes()));
    Log(Format("TOTAL STORAGE: {0:0.00}GB ({1:0,0} bytes)", gigabytes(GetTotalStorageBytes()),
               GetTotalStorageBytes()));
}

// An alert that is still open goes without an answer: its completion isn't called.
void VantorCore::OnDestroy() { g_alert.reset(); }

// ---------------------------------------------------------------- connection

bool VantorCore::IsInternetAvailable() { return Device::IsNetworkReachable(); }

// ---------------------------------------------------------------- dialogs and pages

void VantorCore::ShowSystemDialog(const std::string& title, const std::string& message,
                                  const std::string& trueLabel, const std::string& falseLabel,
                                  std::function<void(bool)> completion) {
    // Only one alert is open at a time. A request made meanwhile is dropped together with its
    // completion.
    if (!g_alert) g_alert = OpenAlert{{title, message, trueLabel, falseLabel}, std::move(completion)};
}

const VantorCore::Dialog* VantorCore::OpenDialog() { return g_alert ? &g_alert->dialog : nullptr; }

void VantorCore::AlertButtonClicked(const std::string& label) {
    if (!g_alert) return;
    const OpenAlert alert = *std::exchange(g_alert, std::nullopt);  // the answer may open the next one
    // Without a trueLabel any click counts as true; otherwise only the click whose label equals it
    // does.
    if (alert.completion) alert.completion(alert.dialog.trueLabel.empty() || label == alert.dialog.trueLabel);
}

void VantorCore::ShareFile(const std::string& path, const std::string& subject) {
    Window::SetClipboard(subject + "\n" + path);
    if (!Clock::IsHeadless() && !StartDesktopProgram({"xdg-open", path}))
        LogError("the file can't be shown: " + path);
}
void VantorCore::ShareText(const std::string& text) { Window::SetClipboard(text); }

// The browser gets the address as a word of its own, never through a shell.
void VantorCore::ShowWebPage(const std::string& address, const std::string& offlinePage) {
    std::string page = address;
    // The offline page replaces the address only when one is named and the network is out of
    // reach. It is a file of the game's own, so the check for a web address applies only to the
    // other branch.
    if (!offlinePage.empty() && !IsInternetAvailable()) {
        const std::string file = Resources::PathOf("pages", offlinePage);
        if (file.empty()) return LogError("there is no page " + offlinePage);
        page = "file://" + file;
    } else if (!address.starts_with("https://") && !address.starts_with("http://")) {
        return LogError("VantorCore: only web addresses can be shown");
    }
    if (Clock::IsHeadless()) return Log("a web page was asked for: " + page);
    if (!StartDesktopProgram({"xdg-open", page})) LogError("the web page can't be shown: " + page);
}

// ---------------------------------------------------------------- the main thread

void VantorCore::ExecuteOnMainThread(std::function<void()> action) {
    const std::lock_guard lock(g_lock);
    g_executeOnMainThread.push_back(std::move(action));
}

Routine VantorCore::RunMainThreadActions() {
    for (;;) {
        co_await EndOfFrame();
        std::vector<std::function<void()>> actions;
        {
            const std::lock_guard lock(g_lock);
            // Taking the whole queue at once keeps the lock short and frees it before the actions
            // run. An action may therefore queue another without blocking on the lock; that one
            // waits for the next round.
            actions.swap(g_executeOnMainThread);
        }
        for (const auto& action : actions) Guard(this, "an action for the main thread", action);
    }
}

}  // namespace torvex::game
