/*
 * Describes the list's field and gives LogTopics a way to look up lists by name.
 */
#include "engine/resource/string_list_asset.h"

#include "core/debug.h"

namespace torvex {

DESCRIBE(StringListAsset, DataAsset) { FIELDS(Strings); }
DESCRIBE(LogTopicsAsset, StringListAsset) {}

void LogTopicsAsset::Apply() {
    LogTopics::SetLists([](const std::string& name) -> std::optional<std::vector<std::string>> {
        // Asked first, because Load would log an error for a list that doesn't exist.
        if (Resources::PathOf(kFolder, name).empty()) return std::nullopt;
        const auto list = Resources::Load<StringListAsset>(name);
        return list ? std::optional(list->Strings) : std::nullopt;
    });
    LogTopics::Load();
    LogTopics::ApplyOverrides(true);
}

}  // namespace torvex
