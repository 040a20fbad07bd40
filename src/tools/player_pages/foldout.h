// Pieces that the developer pages about the player share.
#pragma once

#include "engine/devgui/pages.h"

namespace torvex::game {

// A button that opens and closes what follows it. The key tells apart foldouts of equal titles.
inline bool Foldout(const std::string& title, const std::string& key) {
    static std::unordered_set<std::string> open;
    const bool wasOpen = open.contains(key);
    if (Gui::Button(title, ExpandWidth(false)) && !open.insert(key).second) open.erase(key);
    return wasOpen;  // both passes of a frame must see the same controls
}

inline bool EnabledButton(std::string_view text, bool isEnabled, float width = 90) {
    const GuiEnable enable(isEnabled);
    return Gui::Button(text, Width(width));
}

}  // namespace torvex::game
