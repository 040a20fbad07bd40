/*
 * Turns a value into the text it would have in source code. ToString visits the alternative held
 * by the argument: plain texts, flags and numbers are printed at once, while a described value
 * goes to OtherText, which picks the form by the shape's kind. OtherText calls itself for what an
 * optional or a type-erased value holds, and hands simple kinds back to ToString, so a number
 * inside a container follows the same rules as a bare one. Kinds without a literal form end in
 * Description.
 */
#include "core/value_text.h"

#include "core/text.h"
#include "core/time_text.h"
#include "core/type_names.h"
#include "core/value.h"

namespace torvex {
namespace {

// The width and sign choose the suffix or cast: 5 in two signed bytes gives (short)5, in four
// unsigned bytes 5U, in eight signed bytes 5L. The cast to uint64_t keeps large unsigned numbers
// from printing as negative.
std::string NumberText(const FormatArgument::Whole& number) {
    const std::string digits = number.isUnsigned ? std::to_string(static_cast<uint64_t>(number.value))
                                                 : std::to_string(number.value);
    switch (number.bytes) {
        case 1: return "(byte)" + digits;
        case 2: return (number.isUnsigned ? "(ushort)" : "(short)") + digits;
        case 4: return digits + (number.isUnsigned ? "U" : "");
        default: return digits + (number.isUnsigned ? "UL" : "L");
    }
}

// "UserCar 0x0012ABCD, "what it says about itself""
std::string Description(const Shape& shape, const void* value) {
    // Kept in a named string because the view below points into it.
    const std::string own = Format("{0}", FormatArgument(shape, value));
    // Without a line break find gives npos, and substr then takes the whole text.
    std::string_view shown = std::string_view(own).substr(0, own.find('\n'));
    const std::string start = Utf8Truncate(shown, ValueUtils::MaxString);
    return Format("{0} 0x{1:X8}, {2}{3}", TypeUtils::Name(shape.name, true),
                  static_cast<uint32_t>(reinterpret_cast<uintptr_t>(value)), Quote(start),
                  start.size() < own.size() ? "..." : "");
}

std::string OtherText(const Shape& shape, const void* value) {
    switch (shape.kind) {
        case Shape::Kind::Byte: return ValueUtils::ToString(*static_cast<const uint8_t*>(value));
        case Shape::Kind::Bool: return ValueUtils::ToString(*static_cast<const bool*>(value));
        case Shape::Kind::Int32: return ValueUtils::ToString(*static_cast<const int32_t*>(value));
        case Shape::Kind::Int64: return ValueUtils::ToString(*static_cast<const int64_t*>(value));
        case Shape::Kind::Float: return ValueUtils::ToString(*static_cast<const float*>(value));
        case Shape::Kind::Double: return ValueUtils::ToString(*static_cast<const double*>(value));
        case Shape::Kind::Text: return Quote(*static_cast<const std::string*>(value));
        case Shape::Kind::Enumeration:
            return shape.enumeration->Name() + "." + Format("{0}", FormatArgument(shape, value));
        case Shape::Kind::DateTime: return ToIso8601Milli(*static_cast<const DateTime*>(value));
        case Shape::Kind::Duration: return Format(*static_cast<const Duration*>(value), true);
        case Shape::Kind::Optional:
            return shape.exists(value) ? OtherText(*shape.element(), shape.item(value, 0)) : "null";
        case Shape::Kind::Sequence:
        case Shape::Kind::Map:
            if (!shape.exists(value)) return "null";
            return "Collection containing " + Item(static_cast<int64_t>(shape.count(value)), "item");
        case Shape::Kind::Any: {
            const Value& any = *static_cast<const Value*>(value);
            return any.IsNothing() ? "null" : OtherText(*any.GetShape(), any.Data());
        }
        // A null pointer or an empty path prints as null; otherwise the break leads to Description
        // below the switch.
        case Shape::Kind::Shared:
            if (!shape.exists(value)) return "null";
            break;
        case Shape::Kind::Reference:
            if (shape.path(value).empty()) return "null";
            break;
        default: break;
    }
    return Description(shape, value);
}

}  // namespace

std::string ValueUtils::ToString(const FormatArgument& argument) {
    struct Writer {
        std::string operator()(const std::string& text) const { return Quote(text); }
        // A view without data is null, whereas an empty view that points somewhere prints as a
        // pair of quotes.
        std::string operator()(std::string_view text) const { return text.data() ? Quote(text) : "null"; }
        std::string operator()(bool value) const { return value ? "true" : "false"; }
        std::string operator()(const FormatArgument::Whole& number) const { return NumberText(number); }
        std::string operator()(float number) const { return Format("{0}f", number); }
        std::string operator()(double number) const { return Format("{0}", number); }
        std::string operator()(const FormatArgument::Other& other) const {
            return OtherText(*other.shape, other.value);
        }
    };
    return std::visit(Writer(), argument.value);
}

}  // namespace torvex
