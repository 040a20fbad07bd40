#include "engine/app/arguments.h"

#include <charconv>
#include <sstream>

#include "core/error.h"
#include "core/log.h"
#include "core/registry.h"

namespace torvex {
namespace {

std::vector<std::string> g_arguments;

const std::string* ValueOf(std::string_view name) {
    for (size_t i = 0; i + 1 < g_arguments.size(); ++i)
        if (g_arguments[i].starts_with("--") && std::string_view(g_arguments[i]).substr(2) == name &&
            !g_arguments[i + 1].starts_with("--"))
            return &g_arguments[i + 1];
    return nullptr;
}

}  // namespace

void Arguments::Set(int argc, char** argv) { g_arguments.assign(argv + 1, argv + argc); }
const std::vector<std::string>& Arguments::All() { return g_arguments; }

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
    if (error != std::errc() || end != value->data() + value->size())
        throw RangeError("--" + std::string(name) + " takes a number, not \"" + *value + "\"");
    return number;
}

void Arguments::WarnOfUnknown(const std::string& usage) {
    std::vector<std::string> known;
    std::istringstream words(usage);
    for (std::string word; words >> word;)
        if (word.starts_with("--")) known.push_back(word);
    for (const std::string& argument : g_arguments) {
        if (!argument.starts_with("--") || std::ranges::count(known, argument) > 0) continue;
        const auto nearest = NearestName(argument, known);
        LogWarning("There is no option " + argument + (nearest ? "; " + *nearest + "?" : ""));
    }
}

}  // namespace torvex
