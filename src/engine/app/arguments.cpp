#include "engine/app/arguments.h"

#include <charconv>

#include "core/error.h"

namespace torvex {
namespace {

std::vector<std::string> g_words;

const std::string* ValueOf(std::string_view name) {
    for (size_t i = 0; i + 1 < g_words.size(); ++i)
        if (g_words[i].starts_with("--") && std::string_view(g_words[i]).substr(2) == name &&
            !g_words[i + 1].starts_with("--"))
            return &g_words[i + 1];
    return nullptr;
}

}  // namespace

void Arguments::Set(int count, char** words) { g_words.assign(words + 1, words + count); }
const std::vector<std::string>& Arguments::All() { return g_words; }

bool Arguments::Has(std::string_view name) {
    return std::any_of(g_words.begin(), g_words.end(), [&](const std::string& word) {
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

}  // namespace torvex
