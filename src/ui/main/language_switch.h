// The developers' page that changes the language while the game runs.
#pragma once

#include "engine/devgui/gui.h"

namespace torvex::game {

class LanguageSwitch {
public:
    static void RenderDebugPanel();

private:
    static inline GuiScroll m_scrollPos;
};

}  // namespace torvex::game
