/*
 * Decides on each typed character: returning it lets it in, and zero drops it. Number fields judge
 * the whole text that would result, and may replace it.
 */
#include "ui/clubs/club_input_field.h"

namespace torvex::game {

DESCRIBE(ClubInputField, VantorInputField) {
    FIELDS(m_allowHyphens, m_allowNewLine, m_allowPunctuation, m_newLineLimit, m_clampIntegerValue,
           m_minValue, m_maxValue);
}

char32_t ClubInputField::ValidateInput(const std::u32string& text, size_t position, char32_t added) {
    if (!IsEnabled()) return added;
    if (m_clampIntegerValue) return ValidateNumber(text, position, added);

    const CharacterKind kind = KindOf(added);
    const bool isPlain = kind == CharacterKind::Letter || kind == CharacterKind::Digit || added == ' ';
    // A negative limit means no limit. With a limit of 2, a third newline is dropped.
    const bool isNewLine =
        added == '\n' && m_allowNewLine &&
        (m_newLineLimit < 0 || std::ranges::count(text, U'\n') < static_cast<ptrdiff_t>(m_newLineLimit));
    const bool isPunctuation =
        m_allowPunctuation && kind == CharacterKind::Punctuation && added != '*' && added != '?';
    return isPlain || isNewLine || isPunctuation || (m_allowHyphens && added == '-') ? added : 0;
}

// Leading zeros go, and a number beyond a limit becomes that limit.
char32_t ClubInputField::ValidateNumber(const std::u32string& text, size_t position, char32_t added) {
    const auto isDigit = [](char32_t c) { return c >= '0' && c <= '9'; };
    std::u32string candidate = text;
    candidate.insert(position, 1, added);
    // Once the text holds anything but digits, only the new character is judged and no limit
    // applies.
    if (!std::ranges::all_of(candidate, isDigit)) return isDigit(added) ? added : 0;

    int64_t value = 0;
    // Stops at 2147483648, one above the largest 32-bit integer, so long input can't overflow.
    for (const char32_t digit : candidate)
        value = std::min<int64_t>(value * 10 + digit - '0', int64_t{std::numeric_limits<int32_t>::max()} + 1);
    const auto replaceBy = [this](int64_t number) {
        const std::string digits = std::to_string(number);
        ReplaceText({digits.begin(), digits.end()});
        return char32_t{0};
    };
    if (value > m_maxValue) return replaceBy(m_maxValue);
    // With a minimum of 10, typing 1 gives 10 at once.
    if (value < m_minValue) return replaceBy(m_minValue);
    // "0" followed by 7 becomes "7"; a second zero is dropped below.
    if (value != 0 && candidate.front() == '0') return replaceBy(value);
    return value == 0 && candidate.size() > 1 ? 0 : added;
}

}  // namespace torvex::game
