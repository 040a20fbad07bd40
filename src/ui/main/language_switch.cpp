/*
 * Lists the available languages as buttons and switches to the one pressed, with no restart. The
 * page is drawn anew on each call, and a press is handled in the same pass that draws its button.
 */
#include "ui/main/language_switch.h"

#include "core/events/event_router.h"
#include "engine/devgui/pages.h"
#include "engine/uikit/localisation/texts.h"
#include "game/base/game.h"
#include "game/clubs/language_profanity_manager.h"

namespace torvex::game {

// The initialiser registers the page at program start; the variable itself is never read.
[[maybe_unused]] static const bool kHasPage =
    DeveloperPanel::AddPage("Language", LanguageSwitch::RenderDebugPanel);

void LanguageSwitch::RenderDebugPanel() {
    const GuiVertical page;
    // A copy, so the loop goes on skipping the old language after a switch.
    const std::string current = Languages::Current();
    Gui::Label("Current language: " + current);
    if (Languages::Available().empty()) return Gui::Label("No languages available to switch to!");

    Gui::Label("Switch language to:");
    const auto list = m_scrollPos.Container(Height(150));
    for (const std::string& code : Languages::Available()) {
        if (code == current) continue;
        const GuiHorizontal row;
        Gui::Space(20);
        if (!Gui::Button(code, Width(125))) continue;
        // The language changes first, because the refresh at the end makes screens fetch their
        // texts again.
        Languages::SwitchTo(code);
        if (Game::Exists()) Game::ProfanityManager()->ReInitializeProfanityController(code);
        EventRouter::Route(VantorUIEventCode::RefreshContent);  // for the texts that screens fill themselves
    }
}

}  // namespace torvex::game
