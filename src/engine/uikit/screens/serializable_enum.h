// Holds one value of an enumeration in a template. The name counts, so renumbering changes no template.
#pragma once

#include "core/debug.h"
#include "core/registry.h"

// An enumeration that content can add members to, so that a new one compiles nothing. C++ names those with
//     Parse<PopupNames>("YourWeekPopup")
// inside a function; `./test style` checks them.
#define OPEN_ENUM(Name, Base, ...)                                                                \
    enum class Name : Base { __VA_ARGS__ };                                                       \
    [[maybe_unused]] inline ::torvex::EnumDescription& DescribeEnum(Name) {                       \
        static ::torvex::EnumDescription description(::torvex::TypeNameOf<Name>(), #__VA_ARGS__); \
        return description;                                                                       \
    }

namespace torvex {

// Numbered on from the last member; known names are left alone. Only at the start, before anybody reads them.
void AddMembers(EnumDescription& enumeration, const std::vector<std::string>& names);

template <class T = void>
class SerializableEnum {
public:
    SerializableEnum() = default;
    SerializableEnum(T value) { SetValue(value); }

    T Value() const {
        if (m_isFirstRequest && !m_EnumValueAsString.empty()) ResolveName();
        return m_EnumValue;
    }
    void SetValue(T value) {
        m_EnumValue = value;
        m_EnumValueAsString = NameOf(value);
    }
    bool operator==(const SerializableEnum& other) const { return Value() == other.Value(); }

private:
    void ResolveName() const {
        m_isFirstRequest = false;
        if (const auto value = TryParse<T>(m_EnumValueAsString)) {
            m_EnumValue = *value;
            return;
        }
        m_EnumValue = T{};
        const std::string unknown = std::exchange(m_EnumValueAsString, NameOf(m_EnumValue));
        Debug::LogError("Failed parsing <b>{0}</b> to <b>{1}</b>\nFalling back to <b>{2}</b>", unknown,
                        TypeNameOf<T>(), m_EnumValueAsString);
    }

    mutable std::string m_EnumValueAsString;
    mutable T m_EnumValue{};
    mutable bool m_isFirstRequest = true;
};

// A value of whichever enumeration: {m_enumType: SoundClipNames, m_enumStringName: Back}.
template <>
class SerializableEnum<void> {
public:
    using Self = SerializableEnum;
    static const torvex::Type& StaticType();
    static void Describe(Describer<SerializableEnum>& d);

    SerializableEnum() = default;
    template <DescribedEnum E>
    SerializableEnum(E value) {
        SetEnum(value);
    }

    // Templates can name the enumerations that were made known: const bool kIsKnown = Know(ShapeOf<SFX::Race>());
    static bool Know(const Shape& shape);

    bool HasValue() const { return !m_enumStringName.empty(); }
    const Shape& Type() const;          // throws when it is unset or unknown
    const torvex::Value& Enum() const;  // throws ContentError for a name that the type lacks
    void SetEnum(const torvex::Value& value);

private:
    std::string m_enumType, m_enumStringName;
    mutable torvex::Value m_enum;
};

template <DescribedEnum T>
struct detail::Shaper<SerializableEnum<T>> {
    static void Fill(Shape& shape) {
        using Holder = SerializableEnum<T>;
        shape.kind = Shape::Kind::Enumeration;
        shape.enumeration = &DescribeEnum(T{});
        shape.number = [](const void* value) {
            return static_cast<int64_t>(static_cast<const Holder*>(value)->Value());
        };
        shape.setNumber = [](void* value, int64_t number) {
            static_cast<Holder*>(value)->SetValue(static_cast<T>(number));
        };
    }
};

}  // namespace torvex
