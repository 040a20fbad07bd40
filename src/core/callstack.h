// Stack traces of the current thread or of an exception, with files and lines.
#pragma once

#include "core/prelude.h"

namespace torvex {

enum class CallstackFormat : uint8_t {
    Engine,     // torvex::game::Garage::Load(int, string) (at src/game/garage.cpp:42)
    Exception,  //   at torvex::game::Garage::Load (int, string) [0x0] in /…/src/game/garage.cpp:42
};

class Callstack {
public:
    // The calls that led here, without the innermost ones. Quick: names are looked up when they are printed.
    static Callstack Here(int skip = 0);

    // Innermost call first, up to where the game's own code was entered.
    std::string AsString(CallstackFormat format = CallstackFormat::Engine) const;

    // What an exception's text of calls says, one short line for each. The outermost ones can be dropped. Calls of
    // the phone's own system may stand among the game's; a line between them tells which are which.
    static std::vector<std::string> FromException(std::string_view stackText, int drop = 0);
    // The same of an Error, each line behind a prefix, without the wrappers of the call timer. Players' logs have a line
    // for "addr2line -Cfipe torvex-racing" instead. Empty for exceptions that don't know where they were thrown.
    static std::string MungeExceptionString(const std::exception& error, std::string_view prefix = "   ",
                                            int drop = 0);

private:
    std::vector<uintptr_t> CallsOfGame() const;
    std::string Offsets() const;  // from the program's start

    std::shared_ptr<const std::vector<void*>> m_addresses;  // copies of an exception share them
};

}  // namespace torvex
