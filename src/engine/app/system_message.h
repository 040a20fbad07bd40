// Tells the player something when the game has no window yet.
#pragma once

#include <string>

namespace torvex {

// Waits until he has closed it. Returns at once without a display.
void ShowSystemMessage(const std::string& title, const std::string& text);

}  // namespace torvex
