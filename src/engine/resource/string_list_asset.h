// Lists of names in content/data.
#pragma once

#include "core/debug.h"
#include "core/list.h"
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

    void SetTopics(const std::vector<Topic>& topics) {
        Strings = Map(topics, [](Topic t) { return NameOf(t); });
    }
    bool Contains(Topic topic) const { return std::ranges::count(Strings, NameOf(topic)) > 0; }
};

}  // namespace torvex
