/*
 * Turns text and numbers into characters at the end of a buffer of fixed size. An Append of a
 * number reads letter and precision from its format, lays the digits out in a NumberText on the
 * stack and hands the finished text to the Append for text, which alone adds to the buffer. That
 * one checks the room before it writes, so a refused format or a full buffer leaves content,
 * Length and Dirty as they were. The narrower integers go through the int64_t overload, which
 * passes its 'e' and 'g' formats on to the float one.
 */
#include "core/char_array_builder.h"

#include <charconv>

#include "core/text.h"

namespace torvex {
namespace {

constexpr char DecimalSeparator = '.', GroupSeparator = ',';
constexpr int GroupSize = 3;

template <class... A>
FormatError FormatException(std::string_view message, const A&... arguments) {
    return FormatError(Args(message, arguments...));
}

char LowerCase(char letter) { return static_cast<char>(letter | 0x20); }

// How many decimals, or digits, a format such as "F2" asks for.
int ParsePrecision(std::string_view format) {
    // Callers read format[0] right after this returns, so an empty format must not get through.
    if (format.empty()) throw FormatException("Empty format {0}", Quote(format));
    if (format.size() == 1) {
        switch (LowerCase(format[0])) {
            case 'c':
            case 'f':
            case 'n':
            case 'p': return 2;
            case 'e': return 6;
            case 'g': return 7;  // what a float holds
            default: return 0;
        }
    }
    int precision = 0;
    for (const char digit : format.substr(1)) {
        if (digit < '0' || digit > '9')
            throw FormatException("Failed to parse integer precision from format {0}", Quote(format));
        // The cap at 100 keeps a long row of digits from overflowing: "F250" goes 2, 25, 100 and
        // is refused below.
        precision = std::min(precision * 10 + digit - '0', 100);
    }
    if (precision >= 100)
        throw FormatException("Precision too high in format {0} - maximum allowed is 99", Quote(format));
    return precision;
}

// A number on its way into the builder. The longest one has 99 decimals behind 39 digits in groups.
class NumberText {
public:
    std::string_view View() const { return {m_text.data(), m_length}; }
    // Writing doesn't check for the end, so the array's 192 places must hold the longest text.
    // That is N99 of a huge float: a sign, 39 digits, 12 separators, a point and 99 decimals make
    // 152. A higher precision or a wider type needs a new sum.
    void Write(char character) { m_text[m_length++] = character; }
    void Write(std::string_view text) {
        for (const char character : text) Write(character);
    }
    void Repeat(char character, int count) {
        while (count-- > 0) Write(character);
    }

    void WriteGrouped(std::string_view digits) {
        for (size_t i = 0; i < digits.size(); ++i) {
            // A separator stands where the digits still to come are a multiple of three: 1234567
            // gets them before the 2 and the 5.
            if (i > 0 && (digits.size() - i) % GroupSize == 0) Write(GroupSeparator);
            Write(digits[i]);
        }
    }
    void WriteInteger(uint64_t magnitude, int minimumDigits, bool isGrouped) {
        char digits[20];
        const char* const end = std::to_chars(digits, std::end(digits), magnitude).ptr;
        const std::string_view text(digits, end);
        if (isGrouped) return WriteGrouped(text);
        Repeat('0', minimumDigits - static_cast<int>(text.size()));
        Write(text);
    }
    void WriteZeroDecimals(int count) {
        if (count < 1) return;
        Write(DecimalSeparator);
        Repeat('0', count);
    }

    void AppendHex(uint64_t bits, int precision, bool isUpper) {
        constexpr std::string_view HexCharsUpper = "0123456789ABCDEF", HexCharsLower = "0123456789abcdef";
        // Rounds the used bits up to whole digits: 255 has 8 bits, (8 + 3) / 4 = 2. The 1 lets
        // zero print a digit.
        const int digits = std::max({precision, static_cast<int>(std::bit_width(bits) + 3) / 4, 1});
        for (int i = std::min(digits, 16) - 1; i >= 0; --i)
            Write((isUpper ? HexCharsUpper : HexCharsLower)[bits >> (i * 4) & 15]);
    }

    // In fixed form, cut behind the last decimal unless it is rounded.
    void AppendDouble(double value, int precision, bool isGrouped, bool isRounded) {
        constexpr int kMostExact = 15;  // what a double holds
        // Rounding adds half a unit and the code below cuts. AppendMantissa has added it already
        // and passes false, or it would count twice.
        if (isRounded) value = RoundDouble(value, precision);
        if (value < 0) Write('-');
        const double magnitude = std::abs(value), whole = std::floor(magnitude);
        // Below this the whole part fits into 64 bits; above it to_chars writes out up to 41
        // digits, as for a percentage of the greatest float.
        if (whole < 1e18) {
            WriteInteger(static_cast<uint64_t>(whole), 1, isGrouped);
        } else {
            char digits[48];
            const std::string_view text(
                digits, std::to_chars(digits, std::end(digits), whole, std::chars_format::fixed, 0).ptr);
            isGrouped ? WriteGrouped(text) : Write(text);
        }
        if (precision < 1) return;
        // Ten to the 15th still fits the integer that carries the decimals; "F20" gets 15 computed
        // ones and five zeros.
        const int exact = std::min(precision, kMostExact);
        Write(DecimalSeparator);
        // The minimum of digits keeps zeros behind the point: 3.05 with "F2" leaves 5 here,
        // written as 05.
        WriteInteger(static_cast<uint64_t>((magnitude - whole) * std::pow(10.0, exact)), exact, false);
        Repeat('0', precision - exact);
    }

    // A mantissa of one digit and its decimals; gives the exponent.
    int AppendMantissa(double value, int precision) {
        int exponent = GetExponent(value);
        double mantissa = RoundDouble(value * std::pow(10.0, -exponent), precision);
        // Rounding can add a digit: 9.996 with two decimals becomes 10.001, so it turns into
        // 1.0001 and the exponent goes from 0 to 1.
        if (std::abs(mantissa) >= 10) {
            mantissa /= 10;
            ++exponent;
        }
        AppendDouble(mantissa, precision, false, false);
        return exponent;
    }
    void WriteExponent(char letter, int exponent, int digits) {
        Write(letter);
        Write(exponent < 0 ? '-' : '+');
        WriteInteger(static_cast<uint64_t>(std::abs(exponent)), digits, false);
    }

    void AppendGeneral(double value, int precision, char letter) {
        const int exponent = GetExponent(value);
        // With seven digits, 1234.5 has exponent 3 and gets 7 - 1 - 3 = 3 decimals, 1234.500, then
        // stripped to 1234.5. 12345678 has exponent 7 and becomes 1.234568E+07.
        if (exponent >= -4 && exponent < precision) {
            AppendDouble(value, precision - 1 - exponent, false, true);
            return StripZeroes();
        }
        const int written = AppendMantissa(value, precision - 1);
        // Before the exponent is written, or the zero of E+10 would go as well.
        StripZeroes();
        WriteExponent(letter == 'G' ? 'E' : 'e', written, 2);
    }

private:
    // Half away from zero, once it is cut behind that decimal.
    static double RoundDouble(double value, int precision) {
        return value + std::copysign(0.5 * std::pow(10.0, -precision), value);
    }
    static int GetExponent(double value) {
        // Zero would stay below 1 and keep the first loop running for ever.
        if (value == 0) return 0;
        int exponent = 0;
        for (value = std::abs(value); value < 1; value *= 10) --exponent;
        for (; value >= 10; value /= 10) ++exponent;
        return exponent;
    }
    void StripZeroes() {
        // Without a point the zeros belong to the number: 100 stays 100.
        if (View().find(DecimalSeparator) == std::string_view::npos) return;
        while (m_text[m_length - 1] == '0') --m_length;
        if (m_text[m_length - 1] == DecimalSeparator) --m_length;
    }

    std::array<char, 192> m_text;
    size_t m_length = 0;
};

}  // namespace

CharArrayBuilder::CharArrayBuilder(int capacity)
    : Capacity(capacity), Chars(static_cast<size_t>(capacity) + 1) {}

void CharArrayBuilder::Clear() {
    if (Length == 0) return;
    Length = 0;
    Chars[0] = 0;
    Dirty = true;
}

int CharArrayBuilder::IndexOf(char character) const {
    const size_t found = View().find(character);
    return found == std::string_view::npos ? -1 : static_cast<int>(found);
}

int CharArrayBuilder::GetLength(std::span<const char> text) {
    return static_cast<int>(std::find(text.begin(), text.end(), '\0') - text.begin());
}

void CharArrayBuilder::CheckSize(int size) const {
    if (size > Capacity)
        throw RangeError(Format("CharArray operation would exceed capacity of {0:N0}", Capacity));
}

void CharArrayBuilder::Append(std::string_view text, int width) {
    const int length = static_cast<int>(text.size()), blanks = std::max(std::abs(width) - length, 0);
    if (length + blanks == 0) return;
    CheckSize(Length + length + blanks);

    auto end = Chars.begin() + Length;
    if (width > 0) end = std::fill_n(end, blanks, ' ');
    end = std::copy(text.begin(), text.end(), end);
    if (width < 0) end = std::fill_n(end, blanks, ' ');
    *end = 0;
    Length += length + blanks;
    Dirty = true;
}

void CharArrayBuilder::Append(int32_t value, std::string_view format) {
    // Widening a negative value would fill the upper half with ones; by way of uint32_t, -1 prints
    // as FFFFFFFF and not as sixteen Fs.
    const bool isHex = !format.empty() && LowerCase(format[0]) == 'x';
    Append(isHex ? int64_t{static_cast<uint32_t>(value)} : int64_t{value}, format);
}
void CharArrayBuilder::Append(uint32_t value, std::string_view format) { Append(int64_t{value}, format); }

void CharArrayBuilder::Append(int64_t value, std::string_view format) {
    const int precision = ParsePrecision(format);
    const char letter = LowerCase(format[0]);
    if (letter == 'e' || letter == 'g') return Append(static_cast<float>(value), format);

    NumberText number;
    // Negated as unsigned, since the lowest int64_t has no positive counterpart.
    const uint64_t magnitude = value < 0 ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    if (value < 0 && letter != 'x') number.Write('-');
    switch (letter) {
        case 'd': number.WriteInteger(magnitude, precision, false); break;
        case 'f':
        case 'n':
            number.WriteInteger(magnitude, 1, letter == 'n');
            number.WriteZeroDecimals(precision);
            break;
        case 'p':
            number.WriteInteger(magnitude, 1, false);
            // Two zeros behind the digits multiply by 100 without overflow: 5 becomes 500.
            if (value != 0) number.Write("00");
            number.WriteZeroDecimals(precision);
            number.Write(" %");
            break;
        case 'x': number.AppendHex(static_cast<uint64_t>(value), precision, format[0] == 'X'); break;
        case 'c': throw FormatException("TODO: implement \"C\" formats for longs");
        default: throw FormatException("Unsupported integer format {0}", Quote(format));
    }
    Append(number.View());
}

void CharArrayBuilder::Append(float value, std::string_view format) {
    const int precision = ParsePrecision(format);
    const char letter = LowerCase(format[0]);
    // Checked before NaN and infinity, so a wrong format throws for these too.
    if (std::string_view("fnpeg").find(letter) == std::string_view::npos) {
        if (letter == 'c' || letter == 'r')
            throw FormatException("TODO: implement \"{0}\" formats for floats", letter == 'c' ? 'C' : 'R');
        throw FormatException("Unsupported float format {0}", Quote(format));
    }
    if (std::isnan(value)) return Append("NaN");
    if (std::isinf(value)) return Append(value > 0 ? "Infinity" : "-Infinity");

    NumberText number;
    switch (letter) {
        case 'f':
        case 'n': number.AppendDouble(value, precision, letter == 'n', true); break;
        case 'p':
            // In double, as a great float times 100 would become infinite.
            number.AppendDouble(double{value} * 100, precision, false, true);
            number.Write(" %");
            break;
        case 'e': {
            const int exponent = number.AppendMantissa(value, precision);
            number.WriteExponent(format[0], exponent, 3);
            break;
        }
        default: number.AppendGeneral(value, std::max(precision, 1), format[0]); break;
    }
    Append(number.View());
}

}  // namespace torvex
