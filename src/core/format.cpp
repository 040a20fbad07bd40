/*
 * Fills the numbered places of a text with values. FormatAll finds the braces, ReadPlace takes a
 * place apart, WriteValue writes the value by its type and Fill pads it to the width. Numbers are
 * first turned into decimal digits, so rounding, grouping and percent work on text and not on
 * binary fractions. Values known by a Shape go through WriteOther, which calls itself for what
 * they contain. A FormatError from below is caught in FormatAll and thrown again with the whole
 * text.
 */
#include "core/format.h"

#include <charconv>
#include <chrono>

#include "core/value.h"

namespace torvex {
namespace {

// ---------------------------------------------------------------- numbers

// A number as a person would write it: its digits, and how many of them stand before the point.
struct Decimal {
    // The value is 0.digits times ten to the power of point: 12.5 has the digits 125 and point 2,
    // 0.05 has the digit 5 and point -1. The sign is kept apart and is up to whoever writes the
    // number.
    bool isNegative = false;
    std::string digits;
    int point = 0;

    // No digits at all count as zero too; Round can leave it so.
    bool IsZero() const { return digits.find_first_not_of('0') == digits.npos; }
    // Halves go up. The digits are the shortest that name the number, so 1.005 gives 1.01.
    void Round(int decimals) {
        // How many digits stay. 9.96 with one decimal keeps 2, the 6 rounds up, both nines turn to
        // 0 and a 1 goes in front: digits 100, point 2, which is 10.0.
        const int keep = point + decimals;
        if (keep >= static_cast<int>(digits.size())) return;
        // Below 0 the number is less than a tenth of the last place shown and becomes zero. At
        // exactly 0 the first digit still decides: 0.06 with one decimal gives 0.1.
        const bool up = keep >= 0 && digits[static_cast<size_t>(keep)] >= '5';
        digits.resize(static_cast<size_t>(std::max(keep, 0)));
        if (!up) return;
        size_t at = digits.size();
        while (at > 0 && digits[at - 1] == '9') digits[--at] = '0';
        if (at > 0) {
            ++digits[at - 1];
        } else {
            digits.insert(digits.begin(), '1');
            ++point;
        }
    }
    char DigitAt(int place) const {  // counted from the first digit; places outside hold 0
        return place >= 0 && place < static_cast<int>(digits.size()) ? digits[static_cast<size_t>(place)]
                                                                     : '0';
    }
};

Decimal ToDecimal(const FormatArgument::Whole& number) {
    const bool isNegative = !number.isUnsigned && number.value < 0;
    // Negated as unsigned, since the smallest int64_t has no positive counterpart.
    const uint64_t size =
        isNegative ? 0 - static_cast<uint64_t>(number.value) : static_cast<uint64_t>(number.value);
    const std::string digits = std::to_string(size);
    return {isNegative, digits, static_cast<int>(digits.size())};
}

// The number must be finite, as the text of others has no exponent to read. It stays a template
// because the shortest digits depend on the type: a float of 0.1 gives just 1, but widened to
// double it would give a long tail.
template <class Real>
Decimal ToDecimal(Real number) {
    char text[40];
    const char* const end =
        std::to_chars(text, text + sizeof text, std::abs(number), std::chars_format::scientific).ptr;
    const char* const exponent = std::find(text, static_cast<char*>(text + (end - text)), 'e');
    Decimal decimal{std::signbit(number), {}, 0};
    for (const char* c = text; c != exponent; ++c)
        if (*c != '.') decimal.digits += *c;
    // from_chars takes a minus but no plus, so the plus is skipped.
    std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, decimal.point);
    // The exponent counts from behind the first digit, point from before it: 12.5 comes as
    // 1.25e+01 and gets point 2.
    ++decimal.point;
    return decimal;
}

struct Layout {
    // Decimals beyond leastDecimals appear only up to the last one that isn't 0.
    int leastWhole = 1, leastDecimals = 0, mostDecimals = 0;
    bool isGrouped = false;
};

// The number without its sign.
std::string Write(Decimal number, const Layout& layout) {
    // Rounding comes first, as it can add a digit before the point.
    number.Round(layout.mostDecimals);
    std::string text;
    // The point of a zero says nothing about its length, so leastWhole alone decides: with 0
    // there, no digit is written before the point.
    const int whole = std::max(number.IsZero() ? 0 : number.point, layout.leastWhole);
    // Starts left of the digits when more are demanded, where DigitAt gives 0: 5 with leastWhole 3
    // runs from place -2 to 0 and gives 005.
    for (int place = number.point - whole; place < number.point; ++place) {
        text += number.DigitAt(place);
        // Digits still to come before the point: 1234567 gets its commas where 6 and 3 are left.
        const int left = number.point - 1 - place;
        if (layout.isGrouped && left > 0 && left % 3 == 0) text += ',';
    }
    std::string decimals;
    for (int i = 0; i < layout.mostDecimals; ++i) decimals += number.DigitAt(number.point + i);
    while (static_cast<int>(decimals.size()) > layout.leastDecimals && decimals.back() == '0')
        decimals.pop_back();
    return decimals.empty() ? text : text + "." + decimals;
}

bool IsZeroWith(Decimal number, int decimals) {
    number.Round(decimals);
    return number.IsZero();
}

// One section of a pattern: what stands before the digits, the digits, and what stands behind them.
struct Section {
    std::string before, behind;
    Layout layout;
    // Without digit signs the section is plain text and the number is not written.
    bool isPercent = false, hasDigits = false;
};

Section ReadSection(std::string_view pattern) {
    Section section;
    // In a pattern only a 0 demands whole digits: "#.#" writes 0.5 as .5.
    section.layout.leastWhole = 0;
    bool isBehindPoint = false;
    int pendingCommas = 0;
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if (c == '0' || c == '#') {
            section.hasDigits = true;
            Layout& layout = section.layout;
            if (isBehindPoint) {
                ++layout.mostDecimals;
                // A 0 also demands the decimals before it: "0.#0" shows at least two.
                if (c == '0') layout.leastDecimals = layout.mostDecimals;
            } else {
                // After the first 0 each # counts as a demanded digit too, so "#,##0" asks for one
                // and "0##" for three.
                if (c == '0' || layout.leastWhole > 0) ++layout.leastWhole;
                // A comma groups when it has digit signs on both sides, the later one before the
                // point. The comma itself is not kept as text.
                layout.isGrouped |= pendingCommas > 0;
            }
        } else if (c == '.' && !isBehindPoint) {
            isBehindPoint = true;
        } else if (c == ',') {
            pendingCommas += section.hasDigits;
        } else {
            std::string& literal = section.hasDigits ? section.behind : section.before;
            // The sign stays in the text and also scales the number. In quotes or behind a
            // backslash it is text alone, because the loop jumps over it.
            section.isPercent |= c == '%';
            // A quote without a partner is written as it is.
            if ((c == '\'' || c == '"') && pattern.find(c, i + 1) != pattern.npos) {
                const size_t end = pattern.find(c, i + 1);
                literal += pattern.substr(i + 1, end - i - 1);
                i = end;
            } else if (c == '\\' && i + 1 < pattern.size()) {
                literal += pattern[++i];
            } else {
                literal += c;
            }
        }
    }
    return section;
}

std::string WritePattern(Decimal number, std::string_view pattern) {
    std::vector<Section> sections;
    // Runs once more when from equals the size, so an empty pattern or one that ends in a
    // semicolon still gives an empty section. That is why sections[0] exists below.
    for (size_t from = 0; from <= pattern.size();) {
        const size_t end = std::min(pattern.find(';', from), pattern.size());
        sections.push_back(ReadSection(pattern.substr(from, end - from)));
        from = end + 1;
    }
    const auto write = [&](const Section& section) {
        Decimal shown = number;
        // Times 100 by moving the point, which leaves the digits exact: 0.125 goes from point 0 to
        // 2 and reads 12.5.
        if (section.isPercent) shown.point += 2;
        return section.before + (section.hasDigits ? Write(shown, section.layout) : "") + section.behind;
    };
    const auto isZero = [&](const Section& section) {
        // The number isn't shifted here, so a percent section looks two places further: 0.004 in
        // "0%" is zero.
        return IsZeroWith(number, section.layout.mostDecimals + (section.isPercent ? 2 : 0));
    };
    // An empty second section, as in "0;;-", leaves negative numbers to the first one and a minus.
    const bool hasOwnNegative = sections.size() > 1 && (sections[1].hasDigits || !sections[1].before.empty());
    const Section& chosen = number.isNegative && hasOwnNegative ? sections[1] : sections[0];
    // Whatever rounds to zero loses its sign: -0.3 in "0;(0)" goes back to the first section and
    // gives 0.
    if (isZero(chosen)) return write(sections.size() > 2 ? sections[2] : sections[0]);
    // A section for negative numbers brings its own sign: -5 in "0;(0)" gives (5).
    return (number.isNegative && !hasOwnNegative ? "-" : "") + write(chosen);
}

// "N0", "D2", "X8", or a pattern.
std::string WriteNumber(Decimal number, const FormatArgument::Whole* whole, std::string_view format) {
    const char letter = static_cast<char>(std::toupper(format[0]));
    int precision = -1;
    const char* const end = format.data() + format.size();
    // A letter alone or with one or two digits is a standard format, the rest is a pattern. The
    // digit is tested first because from_chars would accept a minus.
    const bool isStandard =
        std::isalpha(static_cast<unsigned char>(letter)) &&
        (format.size() == 1 || (format.size() <= 3 && std::isdigit(static_cast<unsigned char>(format[1])) &&
                                std::from_chars(format.data() + 1, end, precision).ptr == end));
    if (!isStandard) return WritePattern(std::move(number), format);

    const int decimals = precision < 0 ? 2 : precision;
    const auto signedText = [&](int shownDecimals, const std::string& text) {
        return (number.isNegative && !IsZeroWith(number, shownDecimals) ? "-" : "") + text;
    };
    switch (letter) {
        case 'F': return signedText(decimals, Write(number, {1, decimals, decimals, false}));
        case 'N': return signedText(decimals, Write(number, {1, decimals, decimals, true}));
        case 'P': {
            // signedText refers to this same number, so it judges the sign after the shift: -0.001
            // as P0 is 0 without a minus.
            number.point += 2;
            return signedText(decimals, Write(number, {1, decimals, decimals, true})) + " %";
        }
        case 'D':
            // The precision is the least count of digits, without the sign: -42 as D4 gives -0042.
            // Real numbers have no whole and end in the error below.
            if (whole) return signedText(0, Write(number, {std::max(precision, 1), 0, 0, false}));
            break;
        case 'X':
            if (whole) {
                uint64_t bits = static_cast<uint64_t>(whole->value);
                // Cuts the sign extension down to the width of the type: -1 in 4 bytes gives
                // FFFFFFFF, not 16 letters. Eight bytes are left out since a shift by 64 is
                // undefined.
                if (whole->bytes < 8) bits &= (uint64_t{1} << (8 * whole->bytes)) - 1;
                // 64 bits need at most 16 hexadecimal digits, and to_chars adds no end sign.
                char text[16];
                std::string digits(text, std::to_chars(text, text + sizeof text, bits, 16).ptr);
                if (format[0] == 'X')
                    for (char& c : digits) c = static_cast<char>(std::toupper(c));
                return std::string(
                           static_cast<size_t>(std::max(precision - static_cast<int>(digits.size()), 0)),
                           '0') +
                       digits;
            }
            break;
        default: break;
    }
    throw FormatError(std::string(whole ? "a whole number" : "a number") + " can't be written as " +
                      std::string(format));
}

template <class Real>
std::string PlainReal(Real number) {
    // These come before ToDecimal, which needs a finite number.
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    const Decimal decimal = ToDecimal(number);
    // Negative zero loses its sign here.
    if (decimal.IsZero()) return "0";
    const std::string sign = decimal.isNegative ? "-" : "";
    // Plain digits from 0.00001 (point -4) up to 15 whole digits, beyond that an exponent:
    // 0.000001 gives 1E-06. The 40 decimals are more than such a number can have, so nothing is
    // rounded.
    if (decimal.point > -5 && decimal.point <= 15) return sign + Write(decimal, {1, 0, 40, false});
    const int exponent = decimal.point - 1;
    std::string text = sign + decimal.digits.substr(0, 1);
    if (decimal.digits.size() > 1) text += "." + decimal.digits.substr(1);
    return text + (exponent < 0 ? "E-" : "E+") + (std::abs(exponent) < 10 ? "0" : "") +
           std::to_string(std::abs(exponent));
}

template <class Real>
std::string WriteReal(Real number, std::string_view format) {
    return format.empty() || !std::isfinite(number) ? PlainReal(number)
                                                    : WriteNumber(ToDecimal(number), nullptr, format);
}

// ---------------------------------------------------------------- dates

std::string Padded(int64_t number, size_t digits) {
    // Pads but doesn't cut: the year 2024 stays whole with three places.
    const std::string text = std::to_string(number);
    return text.size() >= digits ? text : std::string(digits - text.size(), '0') + text;
}

std::string WriteDate(const DateTime& date, std::string_view pattern) {
    // These short forms must be replaced before the loop, which would read a lone d as the day of
    // the month.
    if (pattern.empty()) pattern = "M/d/yyyy h:mm:ss tt";
    if (pattern == "d") pattern = "M/d/yyyy";
    if (pattern == "u") pattern = "yyyy-MM-dd HH:mm:ss'Z'";

    constexpr int64_t kPerDay = 86'400 * Duration::kTicksPerSecond;
    // Both counts are cut to whole days before the subtraction. Dividing the difference would
    // round towards 1970 and put an afternoon of 1969 on the next day.
    const std::chrono::year_month_day day{
        std::chrono::sys_days(std::chrono::days(date.Ticks() / kPerDay - DateTime::kUnixEpoch / kPerDay))};
    const int64_t ticks = date.Ticks() % kPerDay, second = ticks / Duration::kTicksPerSecond;
    const int64_t hour = second / 3600;

    std::string text;
    for (size_t i = 0; i < pattern.size();) {
        const char c = pattern[i];
        if (c == '\'') {
            // A quote that isn't closed runs to the end of the pattern.
            const size_t end = std::min(pattern.find('\'', i + 1), pattern.size());
            text += pattern.substr(i + 1, end - i - 1);
            i = end + 1;
            continue;
        }
        // A run of the same sign is one field, and its length sets the digits.
        const size_t count = std::min(pattern.find_first_not_of(c, i), pattern.size()) - i;
        i += count;
        switch (c) {
            case 'y': text += Padded(count > 2 ? int{day.year()} : int{day.year()} % 100, count); break;
            case 'M': text += Padded(unsigned{day.month()}, count); break;
            case 'd': text += Padded(unsigned{day.day()}, count); break;
            case 'H': text += Padded(hour, count); break;
            // Hour 0 and 12 both give 12, 13 gives 1.
            case 'h': text += Padded((hour + 11) % 12 + 1, count); break;
            case 'm': text += Padded(second / 60 % 60, count); break;
            case 's': text += Padded(second % 60, count); break;
            // Cut, not rounded: 250000 ticks become 0250000, and fff shows 025.
            case 'f': text += Padded(ticks % Duration::kTicksPerSecond, 7).substr(0, count); break;
            case 't': text += std::string(hour < 12 ? "AM" : "PM").substr(0, count); break;
            default:
                // Other letters must stand in quotes; signs such as / and : are copied.
                if (std::isalpha(static_cast<unsigned char>(c)))
                    throw FormatError("a date can't be written as " + std::string(pattern));
                text += std::string(count, c);
        }
    }
    return text;
}

// "1.02:03:04.5000000": days and the fraction only where there are any.
std::string WriteDuration(const Duration& duration) {
    // The parts are taken from the absolute value, so the minus appears once in front. 93784
    // seconds give 1 day and 02:03:04.
    const int64_t ticks = std::abs(duration.Ticks()), seconds = ticks / Duration::kTicksPerSecond;
    const int64_t rest = ticks % Duration::kTicksPerSecond;
    return (duration.Ticks() < 0 ? "-" : "") +
           (seconds >= 86'400 ? std::to_string(seconds / 86'400) + "." : "") +
           Padded(seconds / 3600 % 24, 2) + ":" + Padded(seconds / 60 % 60, 2) + ":" +
           Padded(seconds % 60, 2) + (rest ? "." + Padded(rest, 7) : "");
}

// ---------------------------------------------------------------- any value

std::string WriteValue(const FormatArgument& argument, std::string_view format);

// Reads count floats that lie one behind the other. They are written plainly, whatever the format.
std::string Numbers(const float* numbers, size_t count) {
    std::string text;
    for (size_t i = 0; i < count; ++i) text += (i ? ", " : "") + PlainReal(numbers[i]);
    return "(" + text + ")";
}

// The value must be of the type that the shape describes, since the kind alone picks the cast.
// Simple kinds go back to WriteValue, containers call this again for their elements.
std::string WriteOther(const Shape& shape, const void* value, std::string_view format) {
    const auto all = [&](const auto& write) {
        std::string text;
        for (size_t i = 0; i < shape.count(value); ++i) text += (i ? ", " : "") + write(i);
        return text;
    };
    // The format applies to each element: 1.5 and 2 with F1 give "1.5, 2.0".
    const auto element = [&](size_t i) { return WriteOther(*shape.element(), shape.item(value, i), format); };
    switch (shape.kind) {
        case Shape::Kind::Bool: return WriteValue(*static_cast<const bool*>(value), format);
        case Shape::Kind::Byte: return WriteValue(*static_cast<const uint8_t*>(value), format);
        case Shape::Kind::Int32: return WriteValue(*static_cast<const int32_t*>(value), format);
        case Shape::Kind::Int64: return WriteValue(*static_cast<const int64_t*>(value), format);
        case Shape::Kind::Float: return WriteValue(*static_cast<const float*>(value), format);
        case Shape::Kind::Double: return WriteValue(*static_cast<const double*>(value), format);
        case Shape::Kind::Text: return *static_cast<const std::string*>(value);
        case Shape::Kind::Enumeration: {
            const int64_t number = shape.number(value);
            const std::string* name = shape.enumeration->NameOf(number);
            // A format asks for the number even when there is a name; a number without a name is
            // written as such.
            return name && format.empty() ? *name : WriteValue(static_cast<int32_t>(number), format);
        }
        case Shape::Kind::Guid: return static_cast<const Guid*>(value)->ToString();
        case Shape::Kind::DateTime: return WriteDate(*static_cast<const DateTime*>(value), format);
        case Shape::Kind::Duration: return WriteDuration(*static_cast<const Duration*>(value));
        case Shape::Kind::Vector2: return Numbers(&static_cast<const Vector2*>(value)->x, 2);
        case Shape::Kind::Vector3: return Numbers(&static_cast<const Vector3*>(value)->x, 3);
        case Shape::Kind::Vector4: return Numbers(&static_cast<const Vector4*>(value)->x, 4);
        case Shape::Kind::Quaternion: return Numbers(&static_cast<const Quaternion*>(value)->x, 4);
        case Shape::Kind::Colour: return static_cast<const Colour*>(value)->ToHex();
        case Shape::Kind::Shared: return shape.exists(value) ? shape.record(value)->GetType().name : "";
        case Shape::Kind::Reference: return shape.path(value);
        case Shape::Kind::Asset: return *shape.assetName(const_cast<void*>(value));
        case Shape::Kind::Optional:
        case Shape::Kind::Sequence: return all(element);
        case Shape::Kind::Map:
            return all([&](size_t i) {
                // The format is meant for the values, so keys are written without one.
                return WriteOther(*shape.key, shape.keyAt(value, i), "") + ": " + element(i);
            });
        case Shape::Kind::Any: {
            const Value& any = *static_cast<const Value*>(value);
            return any.IsNothing() ? "" : WriteOther(*any.GetShape(), any.Data(), format);
        }
        case Shape::Kind::Curve:
        case Shape::Kind::Inline:
        case Shape::Kind::Opaque: break;
    }
    // For the kinds without a text of their own: the type's name behind its last colon. Without a
    // colon rfind gives npos, and adding 1 makes it 0, which keeps the whole name.
    return std::string(shape.name.substr(shape.name.rfind(':') + 1));
}

std::string WriteValue(const FormatArgument& argument, std::string_view format) {
    // One overload for each kind of argument. Texts and truth values ignore the format.
    struct Writer {
        std::string_view format;
        std::string operator()(const std::string& text) const { return text; }
        std::string operator()(std::string_view text) const { return std::string(text); }
        std::string operator()(bool value) const { return value ? "True" : "False"; }
        std::string operator()(const FormatArgument::Whole& number) const {
            const Decimal decimal = ToDecimal(number);
            // A whole number has its point behind the last digit, so the digits can be used as
            // they are.
            return format.empty() ? (decimal.isNegative ? "-" : "") + decimal.digits
                                  : WriteNumber(decimal, &number, format);
        }
        std::string operator()(float number) const { return WriteReal(number, format); }
        std::string operator()(double number) const { return WriteReal(number, format); }
        std::string operator()(const FormatArgument::Other& other) const {
            return WriteOther(*other.shape, other.value, format);
        }
    };
    return std::visit(Writer{format}, argument.value);
}

// ---------------------------------------------------------------- places

struct Place {
    size_t index = 0;
    // Positive moves the text to the right, negative to the left.
    int width = 0;
    std::string_view format;
};

// Reads "index[,width][:format]" between two braces.
std::optional<Place> ReadPlace(std::string_view text) {
    Place place;
    // The colon is looked for first, so the format may hold commas, as in "0:#,##0".
    const size_t colon = std::min(text.find(':'), text.size());
    // Without a colon this lands on the end and gives an empty format; substr throws for a start
    // beyond it.
    place.format = text.substr(std::min(colon + 1, text.size()));
    text = text.substr(0, colon);
    const char* const end = text.data() + text.size();
    // An empty text, a blank or a minus in front of the index fails here.
    const auto [afterIndex, error] = std::from_chars(text.data(), end, place.index);
    if (error != std::errc()) return std::nullopt;
    if (afterIndex == end) return place;
    // Steps over the sign behind the index before knowing that it is a comma, which is checked
    // below.
    const char* from = afterIndex + 1;
    while (from != end && *from == ' ') ++from;
    const auto [afterWidth, widthError] = std::from_chars(from, end, place.width);
    // The width must reach up to the colon or the end, and the limit keeps a mistyped one from
    // filling memory with blanks.
    if (*afterIndex != ',' || widthError != std::errc() || afterWidth != end || std::abs(place.width) > 1000)
        return std::nullopt;
    return place;
}

std::string Fill(std::string text, int width) {
    // Counts letters of UTF-8 by leaving out the bytes that continue one: é has two bytes but
    // takes one place, so width 3 adds two blanks.
    const auto letters = std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; });
    const auto missing = std::abs(width) - letters;
    if (missing > 0) text.insert(width > 0 ? 0 : text.size(), static_cast<size_t>(missing), ' ');
    return text;
}

}  // namespace

std::string FormatAll(std::string_view text, std::initializer_list<FormatArgument> values) {
    // Without values the text isn't read at all, so doubled braces stay doubled.
    if (values.size() == 0) return std::string(text);
    const auto fail = [&](const std::string& why) -> FormatError {
        return FormatError("can't fill \"" + std::string(text) + "\": " + why);
    };

    std::string filled;
    filled.reserve(text.size() + 16 * values.size());
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        if (c != '{' && c != '}') {
            filled += c;
        } else if (i + 1 < text.size() && text[i + 1] == c) {
            // A doubled brace stands for one, and the second is skipped.
            filled += c;
            ++i;
        } else {
            // A closing brace that gets here has no opening one, so it takes the path of the
            // error. A place ends at the first closing brace, which a format therefore can't
            // contain.
            const size_t end = c == '{' ? text.find('}', i) : text.npos;
            if (end == text.npos) throw fail("a brace stands alone");
            const std::string_view inside = text.substr(i + 1, end - i - 1);
            const auto place = ReadPlace(inside);
            if (!place) throw fail("{" + std::string(inside) + "} is no place for a value");
            if (place->index >= values.size())
                throw fail("{" + std::string(inside) + "} has no value, " + std::to_string(values.size()) +
                           (values.size() == 1 ? " was given" : " were given"));
            try {
                filled += Fill(WriteValue(values.begin()[place->index], place->format), place->width);
            } catch (const FormatError& error) {
                // Adds the whole text to the message, as the writers below know just their own
                // format.
                throw fail(error.what());
            }
            // On the closing brace; the loop then steps past it.
            i = end;
        }
    }
    return filled;
}

}  // namespace torvex
