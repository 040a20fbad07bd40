// The field for names, descriptions and numbers of clubs. It refuses what they can't have while the player types.
#pragma once

#include "engine/uikit/widgets/wrappers.h"

namespace torvex::game {

class ClubInputField : public VantorInputField {
    REGISTERED(ClubInputField)
protected:
    char32_t ValidateInput(const std::u32string& text, size_t position, char32_t added) override;

private:
    char32_t ValidateNumber(const std::u32string& text, size_t position, char32_t added);

    // A text always takes letters and digits of any script, and the space.
    bool m_allowHyphens = false, m_allowNewLine = false;
    bool m_allowPunctuation = false;  // but never * and ?, which a search reads as wildcards
    int m_newLineLimit = -1;          // below 0 for none

    bool m_clampIntegerValue = false;  // it holds a number instead
    int32_t m_minValue = 0, m_maxValue = 0;
};

}  // namespace torvex::game
