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

constexpr uint64_t k_uMegabyte = 1048576;

constexpr std::string_view k_sDefaultChannel = "Default";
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

std::string LowerCase(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

}  // namespace

DESCRIBE_VALUE(LogChannel) { FIELDS(m_sName, m_bActive); }
DESCRIBE_VALUE(DeviceList) { FIELDS(m_devices); }
DESCRIBE_VALUE(GPUList) { FIELDS(m_gpus); }
DESCRIBE(VantorCore, Component) {
    FIELDS(m_logChannels, m_deviceQualityCategories, m_gpuQualityCategories, m_disabledLanguages,
           m_languageGroupings);
}

void VantorCore::OnCreate() {
    SetInstance();
    const Ref<VantorLog> log = VantorLog::Create();
    const auto wanted = EnumUtils::TryParse<LoggingThreshold>(
        Arguments::Text("log"));  // "--log Info" shows all of the platform
    log->SetGlobalLoggingThreshold(wanted.value_or(LoggingThreshold::ErrorException));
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

void VantorCore::OnDestroy() { g_alert.reset(); }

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
std::vector<std::string> VantorCore::GetCommandLineArgs() { return Arguments::WithProgram(); }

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
    const std::string model = LowerCase(Device::Facts().model);
    return model.starts_with("aft") || model.find("amazon") != model.npos;
}

bool VantorCore::IsDeviceTablet() {
    constexpr float k_fTabletMinScreenDiagonalInches = 6;
    const float dotsPerInch = Device::Facts().dotsPerInch;
    return dotsPerInch > 0 && glm::length(Display::Size()) / dotsPerInch > k_fTabletMinScreenDiagonalInches;
}

// Lists of known chips and devices override what processors and memory say; the last list that fits counts.
int VantorCore::PowerIndexOf(const DeviceFacts& facts) const {
    int power = 1;
    if (facts.manufacturer != "Amazon") {
        const uint64_t megabytes = facts.memory / k_uMegabyte;
        if (facts.processors >= 4 && megabytes >= 3072) power = 2;
        if (facts.processors < 2 || megabytes < 2048) power = 0;
        for (size_t i = 0; i < m_gpuQualityCategories.size(); ++i)
            for (const std::string& prefix : m_gpuQualityCategories[i].m_gpus)
                if (LowerCase(facts.graphicsChip).starts_with(LowerCase(prefix))) power = static_cast<int>(i);
    }
    for (size_t i = 0; i < m_deviceQualityCategories.size(); ++i)
        if (std::ranges::count(m_deviceQualityCategories[i].m_devices, facts.model))
            power = static_cast<int>(i);
    return power;
}

int VantorCore::GetDevicePowerIndex() {
    if (g_nPower < 0) {
        g_nPower = PowerIndexOf(Device::Facts());
        Log("VantorCore: Device Power Index " + std::to_string(g_nPower));
    }
    return g_nPower;
}

void VantorCore::LogSystemSpecs() const {
    const DeviceFacts& facts = Device::Facts();
    const std::string lines[] = {
        "System Specs:",
        "MANUFACTURER: " + facts.manufacturer,
        Format("DEVICE: {0} \"{1}\"", facts.model, facts.name),
        "DEVICETYPE: Handheld",
        Format("OS: {0} ({1})", facts.operatingSystem, OperatingSystemVersion()),
        Format("CPU: {0} (x{1})", facts.processor, facts.processors),
        "GPU: " + (facts.graphicsChip.empty() ? "none" : facts.graphicsChip),
        Format("SYSMEM: {0} MB", facts.memory / k_uMegabyte),
        "ACCELEROMETER: False",
        "GYROSCOPE: False",
        "VIBRATION: False",
        "LOCATIONSERVICE: False",
    };
    Log(Join(lines, "\n  "));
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

void VantorCore::ShareFile(const std::string& path, const std::string&) { Window::SetClipboard(path); }
void VantorCore::ShareText(const std::string& text) { Window::SetClipboard(text); }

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
    if (!StartDesktopProgram({"xdg-open", page})) LogError("the web page can't be shown: " + page);
}

// ---------------------------------------------------------------- log

void VantorCore::Log(const std::string& text, Channels) {
    LogEvent(text, VantorLog::Exists() && VantorLog::Get()->Log("Log: ", text));
}
void VantorCore::LogWarning(const std::string& text, Channels) {
    LogWarningEvent(text, VantorLog::Exists() && VantorLog::Get()->LogWarning("LogWarning: ", text));
}
void VantorCore::LogError(const std::string& text, Channels) {
    LogErrorEvent(text, VantorLog::Exists() && VantorLog::Get()->LogError("LogError: ", text));
}

void VantorCore::LogException(const std::exception& error, Channels) {
    const bool isWritten = VantorLog::Exists() && VantorLog::Get()->LogException(error);
    LogExceptionEvent(error, isWritten);
}

void VantorCore::LogStackTrace(const std::string& title, Channels) { LogWarning(GetStackTrace(title, true)); }

std::string VantorCore::GetStackTrace(const std::string& title, bool withLineBreaks) {
    std::string text = title + (withLineBreaks && !title.empty() ? "\n" : "");
    for (const std::string& call : SplitLines(Callstack::Here().AsString()))
        text += call.substr(0, call.find('(')) + (withLineBreaks ? "\n" : ":::");
    return text;
}

void VantorCore::Assert(bool condition, const std::string& message) {
    if (condition) return;
    LogError("ASSERT failed: " + message);
    LogStackTrace("Stack Trace:");
}

void VantorCore::MemLog(const std::string& message, bool isVerbose) {
    Debug::Log("MEMLOG {0} mem={1}kb", message, GetProcessMemUsed() / 1024);
    if (!isVerbose) return;

    struct Entry {
        const char* kind;
        std::string facts;
        size_t bytes;
    };
    std::vector<Entry> entries;
    for (const Shared<Resource>& resource : LoadedResources()) {
        if (const auto texture = resource.As<Texture>())
            entries.push_back(
                {"tex2d", Format("{0} dim={1}x{2}", resource->Name(), texture->Width(), texture->Height()),
                 static_cast<size_t>(texture->Width() * texture->Height()) * 4});
        else
            entries.push_back({"object", resource->Name(), 0});
    }
    for (const Ref<Component>& component : All<Component>(Inactive::Too))
        entries.push_back({"object", component->Path(), 0});
    Sort(entries, [](const Entry& a, const Entry& b) { return a.bytes > b.bytes; });

    Log(Format("MEMLOG objects={0}", entries.size()));
    size_t sum = 0;
    for (size_t i = 0; i < entries.size(); sum += entries[i++].bytes)
        Log(Format("MEMLOG {0} {1} name={2} mem={3}", entries[i].kind, i, entries[i].facts,
                   entries[i].bytes));
    Log(Format("MEMLOG mem={0}", sum));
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
        names.size() ? std::vector(names) : std::vector{k_sDefaultChannel};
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
