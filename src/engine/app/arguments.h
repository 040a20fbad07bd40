// Command-line arguments: "--scene Race --headless --seed 7".
#pragma once

#include "core/prelude.h"

namespace torvex {

class Arguments {
public:
    static void Set(int argc, char** argv);

    static bool Has(std::string_view name);
    static std::string Text(std::string_view name, std::string_view otherwise = "");
    // Throws RangeError, with the word, for what is no number.
    static double Number(std::string_view name, double otherwise);
    static const std::vector<std::string>& All();
    // One warning for each option that the usage text doesn't name.
    static void WarnOfUnknown(const std::string& usage);
};

}  // namespace torvex
