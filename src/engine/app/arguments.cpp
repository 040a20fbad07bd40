/*
 * Keeps the command line and reads it in two ways. Has, Text and Number search the words directly
 * for "--name" and a value behind it, while Get looks in a table of pairs that is parsed at the
 * first question and kept until the next Set. Check holds the same words against the usage text,
 * so it needs Set to have run before.
 */
#include "engine/app/arguments.h"

#include <charconv>
#include <filesystem>
#include <sstream>

#include "core/debug.h"
#include "core/list.h"
#include "core/registry.h"

namespace torvex {
namespace {

std::vector<std::string> g_arguments, g_withProgram;
std::optional<Arguments::Pairs> g_pairs;  // once somebody asked

// The value is the next word unless that starts with "--", so "--scene --headless" gives scene
// none, while "-5" counts as a value. The pointer leads into g_arguments and is good until the
// next Set.
const std::string* ValueOf(std::string_view name) {
    for (size_t i = 0; i + 1 < g_arguments.size(); ++i)
        if (g_arguments[i].starts_with("--") && std::string_view(g_arguments[i]).substr(2) == name &&
            !g_arguments[i + 1].starts_with("--"))
            return &g_arguments[i + 1];
    return nullptr;
}

// "-5" is a number.
bool IsOption(const std::string& word) {
    return word.size() > 1 && word[0] == '-' && word[1] != '.' && !CharExtentions::IsDigit(word[1]);
}

std::string WithoutDashes(const std::string& key) {
    // For a word of dashes alone the search gives npos; the min turns that into an empty key where
    // substr would throw.
    return key.substr(std::min(key.find_first_not_of('-'), key.size()));
}

}  // namespace

// Needs an argc of at least 1, as the second copy starts behind the program's name. Dropping the
// pairs makes the next Get parse the new words.
void Arguments::Set(int argc, char** argv) {
    g_withProgram.assign(argv, argv + argc);
    g_arguments.assign(argv + 1, argv + argc);
    g_pairs.reset();
}
const std::vector<std::string>& Arguments::All() { return g_arguments; }
const std::vector<std::string>& Arguments::WithProgram() { return g_withProgram; }
std::string Arguments::ProgramFolder() {
    // On Linux this link leads to the running executable, whatever the working folder or the first
    // argument says.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().string();
}

std::optional<std::string> Arguments::Get(std::string_view key) {
    // Logging is part of the first parse, so the list appears at most once per Set.
    if (!g_pairs) {
        g_pairs = ParseArgs(g_withProgram);
        std::vector<std::string> lines{Format("Got {0}:", Item(g_pairs->Count(), "application argument"))};
        for (const auto& [name, value] : *g_pairs) AddFormat(lines, "  {0} = {1}", name, value);
        if (!g_pairs->IsEmpty()) Debug::Log(Join(lines, "\n"));
    }
    const std::string* value = g_pairs->Find(std::string(key));
    return value ? std::optional(*value) : std::nullopt;
}

// "game -unittests run --seed=7 --developer --headless" gives unittests = run, seed = 7, and
// developer and headless with empty values.
Arguments::Pairs Arguments::ParseArgs(const std::vector<std::string>& arguments) {
    Pairs pairs;
    for (size_t i = 1; i < arguments.size(); ++i) {
        const std::string& word = arguments[i];
        const size_t equals = word.find('=');
        const bool isLast = i + 1 == arguments.size();
        // Only the first equals sign splits, so "a=b=c" gives a the value "b=c". A word that
        // starts with one has no key and is not split.
        if (equals != word.npos && equals > 0) {
            pairs.Set(WithoutDashes(word.substr(0, equals)), word.substr(equals + 1));
        } else if (word.starts_with("--") && (isLast || IsOption(arguments[i + 1]))) {
            pairs.Set(WithoutDashes(word), "");
        } else {
            // Words with one dash or none take the next word whatever it looks like, and so does
            // "--seed" before "-5". The ++i keeps that value from being read as a key.
            if (isLast) Debug::LogWarning("Missing value after {0} key", Quote(word));
            pairs.Set(WithoutDashes(word), isLast ? "" : arguments[++i]);
        }
    }
    return pairs;
}

// Compares the whole word: "--seed=7" is not "seed" here, only in the pairs.
bool Arguments::Has(std::string_view name) {
    return std::any_of(g_arguments.begin(), g_arguments.end(), [&](const std::string& word) {
        return word.starts_with("--") && std::string_view(word).substr(2) == name;
    });
}

std::string Arguments::Text(std::string_view name, std::string_view otherwise) {
    const std::string* value = ValueOf(name);
    return value ? *value : std::string(otherwise);
}

double Arguments::Number(std::string_view name, double otherwise) {
    const std::string* value = ValueOf(name);
    if (!value) return otherwise;
    double number = 0;
    const auto [end, error] = std::from_chars(value->data(), value->data() + value->size(), number);
    // from_chars stops at the first character that doesn't fit, so "7x" gives 7 without an error;
    // only the comparison of the end catches it.
    if (error != std::errc() || end != value->data() + value->size())
        throw RangeError("--" + std::string(name) + " takes a number, not \"" + *value + "\"");
    return number;
}

void Arguments::Check(const std::string& usage) {
    std::vector<std::string> known, pairs;      // pairs: "-unittests run" is the same as "--unittests=run"
    std::map<std::string, std::string> values;  // by option, what the usage text calls its value
    std::istringstream words(usage);
    // A word in capitals counts as a value only where the text has it one space behind the last
    // option. "--seed N --headless" makes both options known and gives N to the first.
    for (std::string word; words >> word;) {
        const bool isValue = std::ranges::all_of(word, [](unsigned char c) { return std::isupper(c); });
        if (word.starts_with("--"))
            known.push_back(word);
        else if (isValue && !known.empty() && usage.find(known.back() + " " + word) != usage.npos)
            values.emplace(known.back(), word);
        else if (IsOption(word))
            pairs.push_back(WithoutDashes(word));
    }
    for (const std::string& argument : g_arguments) {
        if (!argument.starts_with("--")) continue;
        if (const auto value = values.find(argument); value != values.end()) {
            const std::string* given = ValueOf(std::string_view(argument).substr(2));
            if (!given || given->empty())
                throw RangeError(argument + " lacks its value: " + argument + " " + value->second);
            // Called only for its exception: "--seed x" then fails here and not when somebody
            // first asks for the number.
            if (value->second == "N" || value->second == "SECONDS") Number(argument.substr(2), 0);
        }
        if (std::ranges::count(known, argument) > 0) continue;
        const std::string key = WithoutDashes(argument.substr(0, argument.find('=')));
        // "--unittests=run" passes if the text names "-unittests" but not "--unittests". Options
        // with two dashes in the text are looked up by Text and Number, which don't split at an
        // equals sign.
        if (std::ranges::count(pairs, key) > 0 && std::ranges::count(known, "--" + key) == 0) continue;
        const auto nearest = NearestName(argument, known);
        LogWarning("There is no option " + argument + (nearest ? "; " + *nearest + "?" : ""));
    }
}

}  // namespace torvex
