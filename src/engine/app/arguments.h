// Command-line arguments: "--scene Race --headless --seed 7". And where the program lies.
#pragma once

#include "core/shared.h"

namespace torvex {

class Arguments {
public:
    static void Set(int argc, char** argv);

    static bool Has(std::string_view name);
    static std::string Text(std::string_view name, std::string_view otherwise = "");
    // Throws RangeError, with the word, for what is no number.
    static double Number(std::string_view name, double otherwise);
    static const std::vector<std::string>& All();
    static const std::vector<std::string>& WithProgram();  // the program's name first
    static std::string ProgramFolder();                    // without a slash at the end

    // ---- pairs, for arguments that a launcher passes: "-unittests run", "unittests=run", "--unittests=run"
    using Pairs = OrderedMap<std::string, std::string>;
    static std::optional<std::string> Get(std::string_view key);
    // The first argument is left out. Keys lose their leading dashes. A word in front of another option, such as
    // "--developer --headless", is a switch and has no value.
    static Pairs ParseArgs(const std::vector<std::string>& arguments);

    // One warning for each option that the usage text doesn't name. Throws RangeError for one without its value, which
    // the text names in capitals: "--data FOLDER"; N and SECONDS are numbers.
    static void Check(const std::string& usage);
};

}  // namespace torvex
