#include "platform/device/vantor_core.h"

#include <spawn.h>
#include <sys/statvfs.h>

#include <charconv>
#include <mutex>

#include "core/crypto.h"
#include "core/files.h"
#include "engine/app/arguments.h"
#include "engine/store/data_folder.h"
#include "platform/device/device.h"
#include "platform/log/vantor_log.h"

extern char** environ;

namespace torvex::game {
namespace {

constexpr uint64_t k_uMegabyte = 1048576;

std::string g_sDeviceId;
std::mutex g_lock;
std::vector<std::function<void()>> g_executeOnMainThread;

struct OpenAlert {
    VantorCore::Dialog dialog;
    std::function<void(bool)> completion;
};
std::optional<OpenAlert> g_alert;

struct statvfs Storage() {
    struct statvfs storage {};
    statvfs(DataFolder().c_str(), &storage);
    return storage;
}

void WriteLine(Severity severity, const char* section, const std::string& text,
               Signal<const std::string&, bool>& event) {
    const bool isWritten = VantorLog::Exists() && VantorLog::Get()->Write(severity, section, text);
    event(text, isWritten);
}

}  // namespace

DESCRIBE_VALUE(LogChannel) { FIELDS(m_sName, m_bActive); }
DESCRIBE_VALUE(DeviceList) { FIELDS(m_devices); }
DESCRIBE_VALUE(GPUList) { FIELDS(m_gpus); }
DESCRIBE(VantorCore, Component) { FIELDS(m_logChannels, m_deviceQualityCategories, m_gpuQualityCategories); }

void VantorCore::OnCreate() {
    SetInstance();
    const Ref<VantorLog> log = VantorLog::Create();
    log->SetGlobalLoggingThreshold(LoggingThreshold::ErrorException);
    log->EnableProvider(std::make_shared<EngineLogStrategy>(), log->GetGlobalLoggingThreshold());
    Start(RunMainThreadActions());

    SettleDeviceIdentifier();
    LogSystemSpecs();
    const auto gigabytes = [](uint64_t bytes) {
        return static_cast<float>(bytes) / static_cast<float>(1 << 30);
    };
    Log(Format("AVAILABLE STORAGE: {0:0.00}GB ({1:0,0} bytes)", gigabytes(GetFreeStorageBytes()),
               GetFreeStorageBytes()));
    Log(Format("TOTAL STORAGE: {0:0.00}GB ({1:0,0} bytes)", gigabytes(GetTotalStorageBytes()),
               GetTotalStorageBytes()));
}

// ---------------------------------------------------------------- identity

// The identifier of the first start stays, whatever the machine reports later. It alone logs a player in, so it is
// never logged.
void VantorCore::SettleDeviceIdentifier() {
    const std::string path = GetGameStorageDirectory() + "deviceid.dat";
    g_sDeviceId = ReadFile(path).value_or("");
    if (!g_sDeviceId.empty()) return Log("VantorCore: retrieved device id from file.");
    g_sDeviceId = VendorIdentifier();
    ReplaceFile(path, g_sDeviceId, FileAccess::OwnerOnly);
    LogWarning("VantorCore: stored new device id to file.");
}

std::string VantorCore::DeviceIdentifier() { return Exists() ? g_sDeviceId : ""; }
std::string VantorCore::AndroidDeviceIdentifier() { return ToHex(Md5(Device::MachineId())); }

std::string VantorCore::GetBundleVersion() { return TORVEX_VERSION; }
std::string VantorCore::GetBundleIdentifier() { return "com.torvexracing.game"; }
std::string VantorCore::GetProductName() { return "Torvex Racing"; }
std::vector<std::string> VantorCore::GetCommandLineArgs() { return Arguments::All(); }

// ---------------------------------------------------------------- the device

float VantorCore::ParseOperatingSystemVersion(std::string_view text) {
    std::string digits;
    bool hasDigit = false, mayHaveDot = true;
    for (const char c : text) {
        if (std::isdigit(static_cast<unsigned char>(c))) {
            digits += c;
            hasDigit = true;
        } else if (c == '.') {
            if (mayHaveDot) digits += c;
            mayHaveDot = false;
        } else if (!mayHaveDot || (c == ' ' && hasDigit)) {
            break;
        } else {
            mayHaveDot = true;
        }
    }
    float version = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), version);
    return version;
}

float VantorCore::OperatingSystemVersion() {
    static const float version = ParseOperatingSystemVersion(Device::Facts().operatingSystem);
    return version;
}

bool VantorCore::IsAndroidMOrHigher() { return OperatingSystemVersion() >= 5.99f; }

bool VantorCore::IsDeviceAmazon() {
    std::string model = Device::Facts().model;
    std::transform(model.begin(), model.end(), model.begin(),
                   [](unsigned char c) { return std::tolower(c); });
    return model.starts_with("aft") || model.find("amazon") != model.npos;
}

int VantorCore::PowerIndexOf(int processors, uint64_t megabytes) {
    if (processors >= 4 && megabytes >= 3072) return 2;
    return processors >= 2 && megabytes >= 2048 ? 1 : 0;
}

// Lists of known devices override what processors and memory say; the last list that fits counts.
int VantorCore::GetDevicePowerIndex() {
    if (m_power >= 0) return m_power;
    const DeviceFacts& facts = Device::Facts();
    m_power = facts.manufacturer == "Amazon" ? 1 : PowerIndexOf(facts.processors, facts.memory / k_uMegabyte);
    for (size_t i = 0; i < m_deviceQualityCategories.size(); ++i)
        for (const std::string& model : m_deviceQualityCategories[i].m_devices)
            if (model == facts.model) m_power = static_cast<int>(i);
    Log("VantorCore: Device Power Index " + std::to_string(m_power));
    return m_power;
}

void VantorCore::LogSystemSpecs() const {
    const DeviceFacts& facts = Device::Facts();
    Log(
        Format("System Specs:\n  MANUFACTURER: {0}\n  DEVICE: {1} \"{2}\"\n  OS: {3} ({4})\n  CPU: {5} "
               "(x{6})\n  SYSMEM: {7} MB",
               facts.manufacturer, facts.model, facts.name, facts.operatingSystem, OperatingSystemVersion(),
               facts.processor, facts.processors, facts.memory / k_uMegabyte));
}

uint64_t VantorCore::GetProcessMemUsed() { return Device::MemoryUsed(); }
uint64_t VantorCore::GetTotalMemAvailable() { return Device::Facts().memory; }
uint64_t VantorCore::GetTotalMemFree() { return Device::MemoryFree(); }
uint64_t VantorCore::GetFreeStorageBytes() {
    const auto storage = Storage();
    return uint64_t{storage.f_bavail} * storage.f_frsize;
}
uint64_t VantorCore::GetTotalStorageBytes() {
    const auto storage = Storage();
    return uint64_t{storage.f_blocks} * storage.f_frsize;
}
std::string VantorCore::GetGameStorageDirectory() { return DataFolder() + "/"; }
std::string VantorCore::GetPictureStorageDirectory() { return DataFolder(); }
bool VantorCore::IsInternetAvailable() { return Device::IsNetworkReachable(); }

// ---------------------------------------------------------------- dialogs and pages

void VantorCore::ShowSystemDialog(const std::string& title, const std::string& message,
                                  const std::string& trueLabel, const std::string& falseLabel,
                                  std::function<void(bool)> completion) {
    if (!g_alert) g_alert = OpenAlert{{title, message, trueLabel, falseLabel}, std::move(completion)};
}

const VantorCore::Dialog* VantorCore::OpenDialog() { return g_alert ? &g_alert->dialog : nullptr; }

void VantorCore::AlertButtonClicked(const std::string& label) {
    if (!g_alert) return;
    const OpenAlert alert = *std::exchange(g_alert, std::nullopt);  // the answer may open the next one
    if (alert.completion) alert.completion(alert.dialog.trueLabel.empty() || label == alert.dialog.trueLabel);
}

// The browser gets the address as a word of its own, never through a shell.
void VantorCore::ShowWebPage(const std::string& address, const std::string& offlinePage) {
    std::string page = address;
    if (!offlinePage.empty() && !IsInternetAvailable()) {
        const std::string file = Resources::PathOf("pages", offlinePage);
        if (file.empty()) return LogError("there is no page " + offlinePage);
        page = "file://" + file;
    } else if (!address.starts_with("https://") && !address.starts_with("http://")) {
        return LogError("VantorCore: only web addresses can be shown");
    }
    if (Clock::IsHeadless()) return Log("a web page was asked for: " + page);
    std::string program = "xdg-open";
    char* words[] = {program.data(), page.data(), nullptr};
    pid_t process = 0;
    if (posix_spawnp(&process, words[0], nullptr, nullptr, words, environ) != 0)
        LogError("the web page can't be shown: " + page);
}

// ---------------------------------------------------------------- log

void VantorCore::Log(const std::string& text, Channels) {
    WriteLine(Severity::Info, "Log: ", text, LogEvent);
}
void VantorCore::LogWarning(const std::string& text, Channels) {
    WriteLine(Severity::Warning, "LogWarning: ", text, LogWarningEvent);
}
void VantorCore::LogError(const std::string& text, Channels) {
    WriteLine(Severity::Error, "LogError: ", text, LogErrorEvent);
}
void VantorCore::LogException(const std::exception& error, Channels) {
    const bool isWritten = VantorLog::Exists() && VantorLog::Get()->LogException(error);
    LogExceptionEvent(error, isWritten);
}

void VantorCore::Assert(bool condition, const std::string& message) {
    if (!condition) LogError("ASSERT failed: " + message);
}

void VantorCore::MemLog(const std::string& message) {
    Debug::Log("MEMLOG {0} mem={1}kb", message, GetProcessMemUsed() / 1024);
}

void VantorCore::SetLogChannelStatus(const std::string& name, bool isActive) {
    if (!Exists()) return;
    auto& channels = Get()->m_logChannels;
    const auto known = std::find_if(channels.begin(), channels.end(),
                                    [&](const LogChannel& c) { return c.m_sName == name; });
    if (known != channels.end())
        known->m_bActive = isActive;
    else
        channels.push_back({name, isActive});
}

bool VantorCore::IsAnyLogChannelActive(Channels names) {
    if (!Exists()) return true;
    const std::vector<std::string_view> asked =
        names.size() ? std::vector(names) : std::vector<std::string_view>{"Default"};
    for (const std::string_view name : asked) {
        const auto& channels = Get()->m_logChannels;
        const auto known = std::find_if(channels.begin(), channels.end(),
                                        [&](const LogChannel& c) { return c.m_sName == name; });
        if (known == channels.end()) {
            SetLogChannelStatus(std::string(name), true);
            return true;
        }
        if (known->m_bActive) return true;
    }
    return false;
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
            actions.swap(g_executeOnMainThread);
        }
        for (const auto& action : actions) Guard(this, "an action for the main thread", action);
    }
}

}  // namespace torvex::game
