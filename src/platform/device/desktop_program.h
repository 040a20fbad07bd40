// Programs of the desktop, such as the browser.
#pragma once

#include <string>
#include <vector>

namespace torvex::game {

// The program's name comes first. No shell reads the arguments. False when there is no such program.
bool StartDesktopProgram(std::vector<std::string> arguments);

}  // namespace torvex::game
