// How game code gets its pages into the debug panel. The engine knows none of them. There are three ways:
//  - a component says DEVELOPER_PAGE("Fuel") and draws in OnDeveloperPage (gui.h has an example);
//  - a page without an object uses AddPage;
//  - a class marks its members and has its page built for it (debuggable_class.h).
#pragma once

#include "engine/devgui/gui.h"

namespace torvex {

class DeveloperPanel {
public:
    static constexpr std::string_view kKey = "F1";

    // const bool kHasPage = DeveloperPanel::AddPage("Language", RenderDebugPanel);
    // Pages of one title are joined into one section.
    static bool AddPage(std::string_view title, void (*draw)());

    // Creates the DebugPanel with its button, its overlay and all pages, unless it exists.
    static void Create();
    static void OpenByKey();  // from now on the key opens and closes the panel, and creates it when needed
    static void Open(const std::string& page);  // or several, with commas between them
    static bool IsTyping();                     // a text field has the keyboard
};

#ifndef TORVEX_DEVELOPMENT
inline bool DeveloperPanel::AddPage(std::string_view, void (*)()) { return false; }
inline void DeveloperPanel::Create() {}
inline void DeveloperPanel::OpenByKey() {}
inline void DeveloperPanel::Open(const std::string&) {}
inline bool DeveloperPanel::IsTyping() { return false; }
#endif

}  // namespace torvex
