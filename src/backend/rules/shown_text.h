// One check for all that players write and others read: names, and what a club says of itself.
#pragma once

#include "backend/tables.h"

namespace torvex::backend {

bool IsUtf8(std::string_view text);

struct TextRules {
    size_t longest = 40;  // characters
    bool allowsLines = false;
};

// Why others can't be shown it; empty when they can. Bad words are another matter, since their writer may try again.
std::string FaultOf(const std::string& text, const TextRules& rules);

// A name from elsewhere, such as that of an account; empty when nobody may see it.
std::string ShownName(const Tables& tables, const std::string& name);

}  // namespace torvex::backend
