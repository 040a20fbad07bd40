// Opens the system's e-mail program with a message that the player can still change.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

struct VantorEmail {
    static constexpr const char* k_sMetadataFilename =
        "metadata.txt";  // of the attachment, in the data folder
    enum class EmailStatus : uint8_t { kSent, kEmailClientUnavailble };

    // Metadata and details of the device go into an attachment; without both there is none.
    static EmailStatus Send(const std::string& address, const std::string& subject, const std::string& body,
                            const std::string& metadata, bool includeDeviceDetails);
    static std::string GetDeviceDetailsMetadata();  // JSON
};

}  // namespace torvex::game
