// Lists of names in content/data.
#pragma once

#include "engine/resource/resources.h"

namespace torvex {

class StringListAsset : public DataAsset {
    REGISTERED(StringListAsset)
public:
    std::vector<std::string> Strings;
};

// The topics whose information lines are written when nobody has changed anything.
class LogTopicsAsset : public StringListAsset {
    REGISTERED(LogTopicsAsset)
public:
    // Turns on the topics of the game's list, and what was changed on this device.
    static void Apply();
};

}  // namespace torvex
