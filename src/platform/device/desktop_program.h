// Programs of the desktop, such as the browser.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

namespace torvex::game {

// What the desktop lets others do with new files. The game's own are for nobody else, and so it changes its mask.
inline mode_t desktopFileMask = 022;

// The program's name comes first. No shell reads the arguments. False when there is no such program.
bool StartDesktopProgram(std::vector<std::string> arguments);

// The game itself, anew and in place of this one.
[[noreturn]] void StartAgain(std::vector<std::string> arguments);

}  // namespace torvex::game
