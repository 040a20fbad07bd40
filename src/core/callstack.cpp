/*
 * Keeps the addresses of a stack of calls and turns them into text when asked. CallsOfGame picks
 * the game's own addresses; from these come either bare offsets or, through the debug data, names
 * with files and lines. FromException reads such a text back, or one with Java calls in it, and
 * makes shorter lines of it. MungeExceptionString leads an exception through all this.
 */
#include "core/callstack.h"

#include <backtrace.h>
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <cstdlib>
#include <regex>

#include "core/debug.h"
#include "core/list.h"

namespace torvex {
namespace {

// Headings in FromException's lines, where the text passes into Java calls and back.
constexpr std::string_view kGame = "[C++]", kPhone = "[Java]";

struct Call {
    std::string function, parameters, file;
    int line = 0;
};

std::string Demangle(const char* name) {
    // The demangler allocates its result with malloc, hence free. It gives null for names that
    // aren't mangled, such as those of C functions, and these stay as they are.
    const std::unique_ptr<char, decltype(&std::free)> plain(
        abi::__cxa_demangle(name, nullptr, nullptr, nullptr), &std::free);
    return plain ? plain.get() : name;
}

// Behind the bracket that closes the one at a place.
size_t EndOfBracket(std::string_view name, size_t begin, char open, char close) {
    // The place must hold the opening bracket; otherwise the depth is 0 at once and the end is one
    // character on. A bracket that never closes reaches to the end of the name.
    size_t end = begin;
    for (int depth = 0; end < name.size(); ++end) {
        if (name[end] == '>' && name[end - 1] == '-') continue;  // an arrow
        depth += name[end] == open ? 1 : name[end] == close ? -1 : 0;
        if (depth == 0) return end + 1;
    }
    return end;
}

// "void torvex::(anonymous namespace)::Pick<int>(std::vector<int> const&) [clone .cold]" becomes "torvex::Pick" and
// "vector const&": short enough to read, and without the marks of a line of calls.
Call ReadSignature(std::string name) {
    // Goes first, since its round brackets would pass for parameters further down. The mark has 23
    // characters.
    for (size_t at; (at = name.find("(anonymous namespace)::")) != name.npos;) name.erase(at, 23);
    name.resize(std::min(name.find(" [clone"), name.size()));
    for (size_t at; (at = name.find("{lambda(")) != name.npos;)
        name.replace(at, EndOfBracket(name, at, '{', '}') - at, "lambda");
    // The signs of operator< and operator<< are part of the name and stay; any other '<' opens
    // template arguments.
    for (size_t at = 0; (at = name.find('<', at)) != name.npos;)
        if (name.substr(0, at).ends_with("operator") || name.substr(0, at).ends_with("operator<"))
            ++at;
        else
            name.erase(at, EndOfBracket(name, at, '<', '>') - at);

    // The function's own parameters are the last; those before belong to the functions around it.
    size_t begin = name.size();
    // "torvex::Load()::lambda::operator()(int) const" loses the brackets after Load, because "::"
    // follows them, and keeps those of operator(). The next pair is followed by no "::", so its
    // "int" are the parameters.
    for (size_t at = 0; (at = name.find('(', at)) != name.npos;) {
        const size_t end = EndOfBracket(name, at, '(', ')');
        const std::string_view rest = std::string_view(name).substr(end);
        if (name.substr(0, at).ends_with("operator")) {
            at = end;
        } else if (rest.starts_with("::") || rest.starts_with(" const::")) {
            name.erase(at, name.find("::", end) - at);
        } else {
            begin = at;
            break;
        }
    }
    std::string function = name.substr(0, begin), parameters;
    if (begin < name.size())
        parameters = TypeUtils::Name(name.substr(begin + 1, name.rfind(')') - begin - 1));
    // Templates have their result's type in front: in "void torvex::Pick" the blank at 4 ends it.
    // A blank behind "operator", as in "operator bool", belongs to the name.
    if (const size_t result = function.find(' '); function.find("operator") > result)
        function.erase(0, result + 1);
    // FromException takes a function as one word and its parameters up to the first ')', so
    // neither may hold such a character.
    std::erase(function, ' ');
    std::replace(parameters.begin(), parameters.end(), ')', ']');
    return {function, parameters, "?", 0};
}

// Failures show in the results, which then stay empty or "?".
void Ignore(void*, const char*, int) {}

backtrace_state* Program() {
    // Made once and kept, as reading the debug data is slow. The 1 allows use from several
    // threads.
    static backtrace_state* const state = backtrace_create_state(nullptr, 1, &Ignore, nullptr);
    return state;
}

// The calls at one address, innermost first: the compiler may have put a function into its caller. None in a program
// without line numbers, and none of the standard library, which only passes calls on.
std::vector<Call> CallsAt(uintptr_t address) {
    std::vector<Call> calls;
    const auto add = [](void* to, uintptr_t, const char* file, int line, const char* function) {
        // 0 asks for the next call at this address; another value would end the search.
        if (!function || !file || std::string_view(file).find("/include/c++/") != std::string_view::npos)
            return 0;
        Call call = ReadSignature(Demangle(function));
        call.file = file;
        call.line = line;
        static_cast<std::vector<Call>*>(to)->push_back(std::move(call));
        return 0;
    };
    if (Program()) backtrace_pcinfo(Program(), address, add, &Ignore, &calls);
    return calls;
}

// The symbol table has names but neither files nor lines.
Call CallWithoutLine(uintptr_t address) {
    Call call{"?", "", "?", 0};
    const auto take = [](void* to, uintptr_t, const char* name, uintptr_t, uintptr_t) {
        if (name) *static_cast<Call*>(to) = ReadSignature(Demangle(name));
    };
    if (Program()) backtrace_syminfo(Program(), address, take, &Ignore, &call);
    return call;
}

// "torvex::RangeError::RangeError", or "torvex::RangeError::Error" for one that is inherited: the making of an exception
// isn't what went wrong.
bool IsConstructor(const std::string& function) {
    if (function.ends_with("::Error")) return true;
    // In "torvex::RangeError::RangeError" the last part, "::RangeError", also ends what stands
    // before it. The "::" put in front lets "Car::Car" match as well, and a name without any "::"
    // is no constructor.
    const size_t name = std::min(function.rfind("::"), function.size());
    return ("::" + function.substr(0, name)).ends_with(function.substr(name)) && name < function.size();
}

// Of the program, or the library, that an address belongs to; none outside of all.
void* StartOf(void* address) {
    Dl_info info{};
    return dladdr(address, &info) ? info.dli_fbase : nullptr;
}
void* StartOfGame() { return StartOf(reinterpret_cast<void*>(&StartOfGame)); }

// From the folder of the sources on.
std::string ProjectRelativeFileName(std::string path) {
    path = FixSlashes(std::move(path));
    // "/home/src/core/text.cpp" becomes "src/core/text.cpp". The last such folder counts, and
    // "/src/" goes before "/tests/".
    for (const std::string_view folder : {"/src/", "/tests/"})
        if (const size_t at = path.rfind(folder); at != path.npos) return path.substr(at + 1);
    return path;
}

// "vector const&, int" becomes "vector, int": each parameter is cut at its first blank.
std::string TypesOf(const std::string& parameters) {
    std::vector<std::string> types;
    for (std::string parameter : Split(parameters, ',')) {
        parameter.erase(0, parameter.find_first_not_of(' '));
        parameter.resize(std::min(parameter.find(' '), parameter.size()));
        if (parameter.starts_with('.')) parameter.erase(0, 1);
        if (!parameter.empty()) types.push_back(parameter);
    }
    return Join(types, ", ");
}

}  // namespace

Callstack Callstack::Here(int skip) {
    constexpr int kDeepest = 64;
    void* addresses[kDeepest];
    // One more is skipped for Here itself, and never more than there are.
    const int count = backtrace(addresses, kDeepest), from = std::min(skip + 1, count);
    Callstack stack;
    stack.m_addresses = std::make_shared<std::vector<void*>>(addresses + from, addresses + count);
    return stack;
}

std::vector<uintptr_t> Callstack::CallsOfGame() const {
    std::vector<uintptr_t> calls;
    for (void* const returnsTo : m_addresses ? *m_addresses : std::vector<void*>()) {
        // A return address is that of the instruction after the call, which may belong to the next
        // line or even another function. One byte less lies within the call.
        if (StartOf(returnsTo) == StartOfGame())
            calls.push_back(reinterpret_cast<uintptr_t>(returnsTo) - 1);
        else if (!calls.empty())  // the system's own calls may stand around a crash
            break;
    }
    return calls;
}

std::string Callstack::Offsets() const {
    // The system may load the program at another address each time; the distance from its start
    // stays the same.
    const auto start = reinterpret_cast<uintptr_t>(StartOfGame());
    return Join(Map(CallsOfGame(), [&](uintptr_t call) { return Format("0x{0:X}", call - start); }), " ");
}

std::string Callstack::AsString(CallstackFormat format) const {
    std::vector<Call> calls, unnumbered;
    // Calls without lines are used only if not a single address has any. The constructors of the
    // exception are then taken off the top.
    for (const uintptr_t address : CallsOfGame()) {
        calls = Concatenate(std::move(calls), CallsAt(address));
        if (calls.empty()) unnumbered.push_back(CallWithoutLine(address));
    }
    if (calls.empty()) calls = std::move(unnumbered);
    while (!calls.empty() && IsConstructor(calls.front().function)) calls.erase(calls.begin());

    return Join(Map(calls,
                    [&](const Call& call) {
                        // FromException's pattern kCall reads this format, so the two have to
                        // change together.
                        return format == CallstackFormat::Exception
                                   ? Format("  at {0} ({1}) [0x0] in {2}:{3}", call.function, call.parameters,
                                            call.file, call.line)
                                   : Format("{0}({1}) (at {2}:{3})", call.function, TypesOf(call.parameters),
                                            ProjectRelativeFileName(call.file), call.line);
                    }),
                "\n");
}

std::vector<std::string> Callstack::FromException(std::string_view stackText, int drop) {
    // The groups are function, parameters and file with line: "  at torvex::Pick (int) [0x0] in
    // /a/src/x.cpp:7" becomes "torvex::Pick(int) (at src/x.cpp:7)".
    static const std::regex kCall(R"(^\s*at (?:\(wrapper [a-z-]+\) )?(\S+) \(([^)]*)\))"
                                  R"((?: \[0x[\da-f]+\]\s+in\s+(.*?)\s*)?(?: <.*>)?$)");
    static const std::regex kPhoneError(R"(^(java\.lang\.\w+): (.*)$)");
    static const std::regex kPhoneCall("^\t*(?:at .*|Caused by: .*|\\.\\.\\. \\d+ more|Suppressed: .*)$");
    static const std::regex kTab("\t");

    const std::vector<std::string> pieces = Split(stackText, '\n');
    std::vector<std::string> lines;
    bool isOnPhone = false;
    // The last pieces are dropped: of 5 with a drop of 2, the first 3 are read. Adding on the left
    // keeps a drop beyond the size from wrapping around.
    for (size_t i = 0; i + static_cast<size_t>(std::max(drop, 0)) < pieces.size(); ++i) {
        const std::string& piece = pieces[i];
        if (piece.empty()) continue;
        // The first line that doesn't fit a Java stack ends that part and is then read below like
        // any other.
        if (isOnPhone) {
            if (std::regex_match(piece, kPhoneCall)) {
                lines.push_back(std::regex_replace(piece, kTab, "  "));
                continue;
            }
            lines.emplace_back(kGame);
        }
        isOnPhone = false;
        std::smatch parts;
        if (std::regex_match(piece, parts, kCall)) {
            const std::string file = ProjectRelativeFileName(parts[3]);
            lines.push_back(Format("{0}({1})", parts[1].str(), TypesOf(parts[2])));
            if (!file.empty()) lines.back() += " (at " + file + ")";
        } else if (std::regex_match(piece, kPhoneError)) {
            lines.emplace_back(kPhone);
            lines.push_back(std::regex_replace(piece, kTab, "  "));
            isOnPhone = true;
        } else {
            Debug::LogError("Malformed exception callstack line {0}: {1}", i, Quote(piece));
        }
    }
    return lines;
}

std::string Callstack::MungeExceptionString(const std::exception& error, std::string_view prefix, int drop) {
    const auto* known = dynamic_cast<const Error*>(&error);
    // Only the game's own errors carry a stack.
    if (!known) return "";
    // Whoever plays would wait while the lines of the whole program are read.
    if (!Debug::isDebugBuild) return std::string(prefix) + known->Calls().Offsets();
    std::vector<std::string> lines = FromException(known->Calls().AsString(CallstackFormat::Exception), drop);
    // Timed calls pass through the timer's functions, which would only clutter the stack.
    std::erase_if(lines, [](const std::string& line) { return line.starts_with("torvex::CallTimer"); });
    return Join(Map(lines, [&](const std::string& line) { return std::string(prefix) + line; }), "\n");
}

}  // namespace torvex
