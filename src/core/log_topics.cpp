/*
 * Keeps the set of enabled log topics as bits and combines it with this device's overrides. Load
 * sets the base from a named list, then ApplyOverrides lays the stored differences over it.
 * SaveOverrides goes the other way and stores just what differs from a list.
 */
#include "core/enum_utils.h"
#include "core/local_settings.h"

namespace torvex {
namespace {

LocalSettings& TopicOverrides() {
    static LocalSettings settings("Topics");
    return settings;
}

}  // namespace

std::vector<Topic> LogTopics::Get() { return Filter(EnumUtils::GetValues<Topic>(), &LogTopics::Enabled); }

void LogTopics::Set(std::span<const Topic> topics) {
    // Collected aside and assigned once; a topic given twice does no harm.
    uint64_t on = 0;
    for (const Topic topic : topics) on |= Bit(topic);
    s_on = on;
}

void LogTopics::SetAll() { Set(EnumUtils::GetValues<Topic>()); }
std::string LogTopics::AsString() { return Join(Get(), ", "); }

std::vector<Topic> LogTopics::Parse(std::span<const std::string> names) {
    std::vector<Topic> topics;
    for (const std::string& name : names)
        if (const auto topic = EnumUtils::TryParse<Topic>(name))
            topics.push_back(*topic);
        else
            Debug::LogWarning("Ignoring unrecognised debug topic {0}", Quote(name));
    return topics;
}

bool LogTopics::Load() {
    const auto names = s_lists ? s_lists(ResourceName) : std::nullopt;
    if (names)
        Set(Parse(*names));
    else
        Reset();
    return names.has_value();
}

void LogTopics::ApplyOverrides(bool removeRedundant) {
    for (const Topic topic : EnumUtils::GetValues<Topic>()) {
        const auto isOn = TopicOverrides().TryGetBool(NameOf(topic));
        if (!isOn) continue;
        // Compares with the current set, so removeRedundant needs one without overrides applied.
        // After an earlier pass every override would match and be deleted.
        if (*isOn == Enabled(topic)) {
            if (removeRedundant) TopicOverrides().Delete(NameOf(topic));
        } else {
            *isOn ? Enable(topic) : Disable(topic);
        }
    }
}

void LogTopics::SaveOverrides(const std::string& resourceName) {
    const auto list = s_lists ? s_lists(resourceName) : std::nullopt;
    // Without a list, "_" alone counts as usual: switching it off stores false, while any other
    // enabled topic stores true.
    const std::vector<std::string> usual = list.value_or(std::vector<std::string>{"_"});
    for (const Topic topic : EnumUtils::GetValues<Topic>()) {
        const std::string name = NameOf(topic);
        const bool isUsual = std::find(usual.begin(), usual.end(), name) != usual.end();
        // Deleting lets the topic follow the list again when that changes.
        if (Enabled(topic) == isUsual)
            TopicOverrides().Delete(name);
        else
            TopicOverrides().SetBool(name, Enabled(topic));
    }
}

}  // namespace torvex
