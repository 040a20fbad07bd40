/*
 * Changes the case of UTF-8 text and sorts characters into white space and punctuation. The text
 * versions decode, change and encode one character at a time through ChangeLetters, with
 * towlower_l and towupper_l under one fixed locale. The two tests ask HarfBuzz for the character's
 * Unicode category instead.
 */
#include "core/letter_case.h"

#include <hb.h>

#include <cwctype>

#include "core/text.h"

namespace torvex {
namespace {

// Whatever the system's language is.
locale_t AllScripts() {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return unicode;
}

// Bytes that aren't sound UTF-8 stay as they are.
template <class Change>
std::string ChangeLetters(std::string_view text, const Change& change) {
    std::string changed;
    while (!text.empty()) {
        try {
            AppendCharacter(changed, change(TakeCharacter(text)));
        } catch (const FormatError&) {
            // Copies one byte and goes on behind it, so the loop advances even on broken input.
            changed += text[0];
            text.remove_prefix(1);
        }
    }
    return changed;
}

}  // namespace

char32_t ToLower(char32_t c) {
    return static_cast<char32_t>(towlower_l(static_cast<wint_t>(c), AllScripts()));
}

std::string ToLower(std::string_view text) {
    return ChangeLetters(text, [](char32_t c) { return ToLower(c); });
}

std::string ToUpper(std::string_view text) {
    return ChangeLetters(text, [](char32_t c) {
        return static_cast<char32_t>(towupper_l(static_cast<wint_t>(c), AllScripts()));
    });
}

bool IsWhiteSpace(char32_t c) {
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    // Tab to carriage return and U+0085 are control characters by category, so they need naming
    // here.
    return (c >= 0x09 && c <= 0x0D) || c == 0x85 || category == HB_UNICODE_GENERAL_CATEGORY_SPACE_SEPARATOR ||
           category == HB_UNICODE_GENERAL_CATEGORY_LINE_SEPARATOR ||
           category == HB_UNICODE_GENERAL_CATEGORY_PARAGRAPH_SEPARATOR;
}

bool IsPunctuation(char32_t c) {
    const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    // Relies on HarfBuzz listing its punctuation categories side by side. Symbols such as $ and +
    // lie outside.
    return category >= HB_UNICODE_GENERAL_CATEGORY_CONNECT_PUNCTUATION &&
           category <= HB_UNICODE_GENERAL_CATEGORY_OPEN_PUNCTUATION;
}

}  // namespace torvex
