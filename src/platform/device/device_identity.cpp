/*
 * Settles the id that a player logs in with and sorts the device into a class of power.
 * SettleDeviceIdentifier must run before DeviceIdentifier has anything to give: it takes the id
 * from its file, or derives it from the machine's number, and keeps it in a variable that the
 * whole program shares. The questions about version, tablet and power work from Device::Facts, and
 * each object remembers its power class after the first question.
 */
#include "platform/device/device_identity.h"

#include <charconv>

#include "core/crypto.h"
#include "core/files.h"
#include "core/list.h"
#include "engine/app/arguments.h"
#include "engine/app/display.h"
#include "engine/app/graphics_driver.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {
namespace {

constexpr uint64_t k_uMegabyte = 1048576;
std::string g_sDeviceId;

std::string LowerCase(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

// An id of 32 characters makes a file of 65: the id, a space and the 32 digits of its hash.
std::string WithCheck(const std::string& id) { return id + " " + ToHex(Md5(id)); }

// Empty for a damaged file. Earlier versions stored the identifier alone.
std::string IdentifierIn(const std::string& file) {
    constexpr size_t kLength = 32;
    const std::string id = file.substr(0, kLength);
    // Up to 32 characters are taken as a bare id, as they stand. A longer file must match to the
    // last character, so one cut to 40 gives "".
    return file.size() <= kLength || file == WithCheck(id) ? id : "";
}

}  // namespace

DESCRIBE_VALUE(DeviceList) { FIELDS(m_devices); }
DESCRIBE_VALUE(GPUList) { FIELDS(m_gpus); }

// ---------------------------------------------------------------- identity

// The identifier of the first start stays, whatever the machine reports later. It alone logs a player in, so it is
// never logged.
void DeviceIdentity::SettleDeviceIdentifier() {
    const std::string path = VantorCore::GetGameStorageDirectory() + "deviceid.dat";
    const std::string stored = ReadIfExists(path).value_or("");
    g_sDeviceId = IdentifierIn(stored);
    if (!g_sDeviceId.empty())
        VantorCore::Log("VantorCore: retrieved device id from file.");
    else
        VantorCore::LogWarning("VantorCore: stores a new device id, as its file is missing or damaged.");
    if (g_sDeviceId.empty()) g_sDeviceId = VendorIdentifier();
    // Also writes when the stored id was bare or an earlier write failed; an intact file isn't
    // touched.
    if (stored != WithCheck(g_sDeviceId)) ReplaceFile(path, WithCheck(g_sDeviceId), FileAccess::OwnerOnly);
}

std::string DeviceIdentity::DeviceIdentifier() { return VantorCore::Exists() ? g_sDeviceId : ""; }
std::string DeviceIdentity::AndroidDeviceIdentifier() { return ToHex(Md5(Device::MachineId())); }

std::string DeviceIdentity::GetBundleVersion() { return TORVEX_VERSION; }
std::string DeviceIdentity::GetBundleIdentifier() { return "com.torvexracing.game"; }
std::string DeviceIdentity::GetProductName() { return "Torvex Racing"; }
std::vector<std::string> DeviceIdentity::GetCommandLineArgs() { return Arguments::WithProgram(); }

// ---------------------------------------------------------------- the device

float DeviceIdentity::ParseOperatingSystemVersion(std::string_view text) {
    std::string digits;
    bool hasDigit = false, mayHaveDot = true;
    // In "Android OS 8.1.0 / API-27" the second dot is dropped, so digits becomes "8.10", and the
    // space after it ends the loop before the 27. Later parts thus join the fraction: 8.1.2 gives
    // 8.12.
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

float DeviceIdentity::OperatingSystemVersion() {
    static const float version = ParseOperatingSystemVersion(Device::Facts().operatingSystem);
    return version;
}

// 6.0.1 reads as 6.01 and passes; 5.1.1 reads as 5.11 and doesn't.
bool DeviceIdentity::IsAndroidMOrHigher() { return OperatingSystemVersion() >= 5.99f; }

bool DeviceIdentity::IsDeviceAmazon() {
    const std::string model = LowerCase(Device::Facts().model);
    return model.starts_with("aft") || model.find("amazon") != model.npos;
}

bool DeviceIdentity::IsDeviceTablet() {
    constexpr float k_fTabletMinScreenDiagonalInches = 6;
    const float dotsPerInch = Device::Facts().dotsPerInch;
    // The diagonal in pixels over the density gives inches: 1600 by 1200 is 2000 pixels, so 10
    // inches at 200 dots and a tablet, but 5 inches at 400. Without a density the answer is false.
    return dotsPerInch > 0 && glm::length(Display::Size()) / dotsPerInch > k_fTabletMinScreenDiagonalInches;
}

// Lists of known chips and devices override what processors and memory say; the last list that fits counts.
int DeviceIdentity::PowerIndexOf(const DeviceFacts& facts) const {
    int power = 1;
    // For "Amazon" neither memory nor chip counts: 1 stays unless a device list names the model.
    if (facts.manufacturer != "Amazon") {
        const uint64_t megabytes = facts.memory / k_uMegabyte;
        if (facts.processors >= 4 && megabytes >= 3072) power = 2;
        // Four processors with 4096 MB give 2, two with 4096 MB give 1, and 1024 MB give 0 with
        // however many processors.
        if (facts.processors < 2 || megabytes < 2048) power = 0;
        // Beginnings are compared without regard to case, and the index of the list is the class.
        // An empty entry would fit each chip.
        for (size_t i = 0; i < m_gpuQualityCategories.size(); ++i)
            for (const std::string& prefix : m_gpuQualityCategories[i].m_gpus)
                if (LowerCase(facts.graphicsChip).starts_with(LowerCase(prefix))) power = static_cast<int>(i);
    }
    // Unlike chips, models must match whole and in case. These lists come after the chips and so
    // outrank them.
    for (size_t i = 0; i < m_deviceQualityCategories.size(); ++i)
        if (std::ranges::count(m_deviceQualityCategories[i].m_devices, facts.model))
            power = static_cast<int>(i);
    return power;
}

int DeviceIdentity::GetDevicePowerIndex() {
    // The first answer is kept, so asking before the window exists fixes a class that was found
    // without the chip's name.
    if (g_nPower < 0) {
        g_nPower = PowerIndexOf(Device::Facts());
        VantorCore::Log("VantorCore: Device Power Index " + std::to_string(g_nPower));
    }
    return g_nPower;
}

void DeviceIdentity::LogSystemSpecs() {
    const DeviceFacts& facts = Device::Facts();
    const GraphicsFacts& graphics = Graphics();
    const std::string lines[] = {
        "System Specs:",
        "MANUFACTURER: " + facts.manufacturer,
        Format("DEVICE: {0} \"{1}\"", facts.model, facts.name),
        "DEVICETYPE: Handheld",
        Format("OS: {0} ({1})", facts.operatingSystem, OperatingSystemVersion()),
        Format("CPU: {0} (x{1})", facts.processor, facts.processors),
        Format("GPU: {0} ({1}) Vendor: {2}", facts.graphicsChip.empty() ? "none" : facts.graphicsChip,
               graphics.version, graphics.vendor),
        Format("SYSMEM: {0} MB", facts.memory / k_uMegabyte),
        "GPUMEM: 0 MB",  // the driver doesn't tell
        "ACCELEROMETER: False",
        "GYROSCOPE: False",
        "VIBRATION: False",
        // What the renderer needs at least, or what it uses.
        "GPUSHADERLVL: 45",
        Format("MAXTEXTURESIZE: {0}", graphics.largestTexture),
        "NONPOWEROFTWO_TEXTURES: Full",
        Format("RENDERTARGETCOUNT: {0}", graphics.renderTargets),
        "3DTEXTURES: True",
        "COMPUTERSHADERS: False",
        "INSTANCING: True",
        "LOCATIONSERVICE: False",
        "SHADOWS: True",
        "SPARSETEXTURES: False",
    };
    VantorCore::Log(Join(lines, "\n  "));
}

}  // namespace torvex::game
