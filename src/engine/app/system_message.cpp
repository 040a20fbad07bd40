/*
 * Shows an SDL error box with no parent, so no window is needed.
 */
#include "engine/app/system_message.h"

#include <SDL2/SDL.h>

namespace torvex {

void ShowSystemMessage(const std::string& title, const std::string& text) {
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}  // namespace torvex
