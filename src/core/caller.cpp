/*
 * Cuts the compiler's text for a function down to its qualified name, in steps whose order
 * matters.
 */
#include "core/caller.h"

namespace torvex {
namespace {

void EraseAll(std::string& text, std::string_view what) {
    for (size_t at; (at = text.find(what)) != text.npos;) text.erase(at, what.size());
}

// "Pool<Car>::Take" becomes "Pool::Take".
void EraseTemplateArguments(std::string& text) {
    for (size_t from; (from = text.find('<')) != text.npos;) {
        size_t to = from;
        int depth = 0;
        do depth += text[to] == '<' ? 1 : text[to] == '>' ? -1 : 0;
        while (++to < text.size() && depth > 0);
        text.erase(from, to - from);
    }
}

}  // namespace

// The compiler gives "static void torvex::Garage::Load(int)::(anonymous class)::operator()() const [T = int]".
std::string FunctionName(const std::source_location& place) {
    std::string name = place.function_name();
    // Has to come before the cut at the first bracket, which would otherwise end the name here.
    EraseAll(name, "(anonymous namespace)::");
    name.resize(std::min(name.find("::(anonymous class)"), name.size()));
    name.resize(std::min(name.find('('), name.size()));
    EraseTemplateArguments(name);
    // What stands before the last blank, star or ampersand is the result's type. Without any, npos
    // + 1 is 0 and all stays.
    return name.substr(name.find_last_of(" *&") + 1);
}

}  // namespace torvex
