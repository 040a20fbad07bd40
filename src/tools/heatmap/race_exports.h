// Makes exports for the heat maps out of what this machine's races reported: ./play --event-log writes it down.
#pragma once

#include "core/prelude.h"

namespace torvex::game {

struct RaceExports {
    static std::string Folder();  // "heatmaps" in the data folder
    // Two files for each track: where players drove, and where they hit walls. The number of files.
    static int Write(const std::string& eventLog, const std::string& folder);
};

}  // namespace torvex::game
