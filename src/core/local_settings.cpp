/*
 * Reads and writes typed settings through the shared store, each under the prefix of its category.
 * Every typed read starts at Find and gives none when the value has another kind. Without a store,
 * reads find nothing and writes are dropped silently.
 */
#include "core/local_settings.h"

namespace torvex {

std::optional<int32_t> LocalSettings::TryGetInt(const std::string& name) const {
    return Find(name).If<int32_t>();
}

std::optional<bool> LocalSettings::TryGetBool(const std::string& name) const {
    const auto number = TryGetInt(name);
    // Flags are kept as int32, as SetBool writes them; any number but 0 is true.
    return number ? std::optional(*number != 0) : std::nullopt;
}

std::optional<float> LocalSettings::TryGetFloat(const std::string& name) const {
    const Value value = Find(name);
    if (const auto number = value.If<float>()) return number;
    if (const auto number = value.If<double>())
        return static_cast<float>(*number);  // as a file gives them back
    // A whole number counts too: a stored 2 reads as 2.0f.
    if (const auto number = value.If<int32_t>()) return static_cast<float>(*number);
    return std::nullopt;
}

std::optional<std::string> LocalSettings::TryGetString(const std::string& name) const {
    return Find(name).If<std::string>();
}

std::optional<std::vector<std::string>> LocalSettings::TryGetStringList(const std::string& name,
                                                                        char separator) const {
    const auto text = TryGetString(name);
    return text ? std::optional(Split(*text, separator)) : std::nullopt;
}

void LocalSettings::Set(const std::string& name, Value value) {
    if (s_store) s_store->Set(Prefix + name, std::move(value));
}
void LocalSettings::Delete(const std::string& name) {
    if (s_store) s_store->Delete(Prefix + name);
}
void LocalSettings::Save() {
    if (s_store) s_store->Save();
}

}  // namespace torvex
