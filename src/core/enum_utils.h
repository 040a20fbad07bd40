// Enumerations as lists: all their values, the next one, and names in both directions.
#pragma once

#include "core/debug.h"

namespace torvex {

class EnumUtils {
public:
    // By number, negative ones last: None = -1 stands behind all others.
    template <DescribedEnum E>
    static std::vector<E> GetValues() {
        std::vector<E> values;
        for (const auto& [name, value] : Sorted(DescribeEnum(E{}))) values.push_back(static_cast<E>(value));
        return values;
    }
    template <DescribedEnum E>
    static std::vector<std::string> GetNames() {
        std::vector<std::string> names;
        for (const auto& [name, value] : Sorted(DescribeEnum(E{}))) names.push_back(name);
        return names;
    }
    template <DescribedEnum E>
    static int Count() {
        return static_cast<int>(DescribeEnum(E{}).Members().size());
    }

    template <DescribedEnum E>
    static bool Valid(E value) {
        return DescribeEnum(value).NameOf(static_cast<int64_t>(value)) != nullptr;
    }
    // Logs a value without a name.
    template <DescribedEnum E>
    static void CheckValid(E value, bool warn) {
        if (Valid(value)) return;
        const std::string text = Format("Invalid value {0} for enum {1}", value, DescribeEnum(value).Name());
        warn ? Debug::LogWarning(text) : Debug::LogError(text);
    }

    // A member, several of them ("Road, Buggy": their bits together), or a number, with or without a member.
    template <DescribedEnum E>
    static std::optional<E> TryParse(std::string_view text) {
        const auto value = Read(DescribeEnum(E{}), text);
        return value ? std::optional(static_cast<E>(*value)) : std::nullopt;
    }
    template <DescribedEnum E>
    static bool HasFlag(E value, E flag) {
        return (static_cast<int64_t>(value) & static_cast<int64_t>(flag)) == static_cast<int64_t>(flag);
    }

    // The value behind this one; start behind the last. A value that isn't among them is followed by the first.
    template <DescribedEnum E>
    static E NextValue(const std::vector<E>& values, E value, E start) {
        const auto found = std::find(values.begin(), values.end(), value);
        if (found == values.end()) return values.empty() ? start : values.front();
        return found + 1 == values.end() ? start : *(found + 1);
    }
    template <DescribedEnum E>
    static E NextValue(E value) {
        const std::vector<E> values = GetValues<E>();
        return NextValue(values, value, values.front());
    }

private:
    static std::vector<EnumDescription::Member> Sorted(const EnumDescription& description);
    static std::optional<int32_t> Read(const EnumDescription& description, std::string_view text);
};

// For people: "Road_Runner" is a "Road Runner".
template <DescribedEnum E>
std::string Description(E value) {
    std::string text = NameOf(value);
    std::replace(text.begin(), text.end(), '_', ' ');
    return text;
}

}  // namespace torvex
