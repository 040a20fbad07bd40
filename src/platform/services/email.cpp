/*
 * Hands a message to the desktop's mail program through xdg-email, so the player finishes and
 * sends it there. Send builds the argument list, first writing extra data to a file in the data
 * folder when there is any to attach. The device details come from GetDeviceDetailsMetadata as
 * JSON and stand in front of the caller's metadata in that file.
 */
#include "platform/services/email.h"

#include "core/files.h"
#include "core/json.h"
#include "engine/app/clock.h"
#include "engine/store/data_folder.h"
#include "platform/device/desktop_program.h"
#include "platform/device/device.h"
#include "platform/device/vantor_core.h"

namespace torvex::game {

VantorEmail::EmailStatus VantorEmail::Send(const std::string& address, const std::string& subject,
                                           const std::string& body, const std::string& metadata,
                                           bool includeDeviceDetails) {
    std::vector<std::string> program{"xdg-email", "--utf8", "--subject", subject, "--body", body};
    if (includeDeviceDetails || !metadata.empty()) {
        const std::string path = DataFolder() + "/" + k_sMetadataFilename;
        const std::string details = includeDeviceDetails ? GetDeviceDetailsMetadata() : "";
        // The attachment is named only once its file is written; if writing fails, the mail opens
        // without it.
        if (ReplaceFile(path, details + metadata, FileAccess::OwnerOnly))
            program.insert(program.end(), {"--attach", path});
    }
    program.push_back("mailto:" + address);

    // A headless run starts no program and still answers kSent; the metadata file is already
    // written by then.
    if (Clock::IsHeadless()) {
        VantorCore::Log("an e-mail was asked for: " + address);
        return EmailStatus::kSent;
    }
    return StartDesktopProgram(program) ? EmailStatus::kSent : EmailStatus::kEmailClientUnavailble;
}

std::string VantorEmail::GetDeviceDetailsMetadata() {
    const DeviceFacts& device = Device::Facts();
    // The shift by 20 divides the memory by 1048576, so 8589934592 is given as 8192.
    return ToJson(JsonObject{{"manufacturer", device.manufacturer},
                             {"model", device.model},
                             {"device", device.name},
                             {"os", device.operatingSystem},
                             {"cpu", Format("{0}(x{1})", device.processor, device.processors)},
                             {"gpu", device.graphicsChip},
                             {"sysmem", std::to_string(device.memory >> 20)},
                             {"version", VantorCore::GetBundleVersion()}});
}

}  // namespace torvex::game
