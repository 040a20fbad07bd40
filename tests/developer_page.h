// Reads and presses a developer page as a person would. The debug panel exists while this lives.
#pragma once

#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/app/display.h"
#include "engine/devgui/debug_panel.h"
#include "engine/devgui/gui_pass.h"
#include "engine/devgui/pages.h"
#include "engine/input/touches.h"

namespace torvex {

class OpenDeveloperPage {
public:
    // The game runs on, so that a test can wait for what a press starts.
    explicit OpenDeveloperPage(const std::string& title) {
        const float scale = Clock::Scale();
        DeveloperPanel::Open(title);
        Clock::SetScale(scale);
        App::RunFrame();
        App::RunFrame();  // scrolled to the page
    }
    ~OpenDeveloperPage() {
        const float scale = Clock::Scale();
        if (DebugPanel::Instance()) DestroyNow(DebugPanel::Instance()->GetNode());
        Clock::SetScale(scale);
    }

    // In pixels from the lower left corner.
    static Box PixelsOf(const GuiPass::Shown& control) {
        const float ratio = DebugPanel::Instance()->ScreenRatio, height = Display::Size().y;
        return {{control.place.low.x * ratio, height - control.place.high.y * ratio},
                {control.place.high.x * ratio, height - control.place.low.y * ratio}};
    }
    // Of the first control with that text, or the first one behind another; a toggle's text begins with a space.
    static std::optional<Box> PlaceOf(std::string_view text, std::optional<GuiEntry::Kind> kind = {},
                                      std::string_view behind = "") {
        bool isBehind = behind.empty();
        for (const GuiPass::Shown& control : GuiPass::Controls()) {
            if (isBehind && control.text == text && control.kind == kind.value_or(control.kind))
                return PixelsOf(control);
            isBehind |= control.text == behind;
        }
        return std::nullopt;
    }
    static bool Shows(std::string_view text) { return PlaceOf(text).has_value(); }

    // Scrolls to it first.
    static void Press(std::string_view text, std::string_view behind = "") {
        std::optional<Box> place = PlaceOf(text, {}, behind);
        ASSERT_TRUE(place) << "the page shows no " << text;
        const Vector2 screen = Display::Size();
        const float top = screen.y - 64 * DebugPanel::Instance()->ScreenRatio, bottom = 32;
        const bool isTopButton = place->high.y == screen.y;
        if (!isTopButton && DebugPanel::IsOpen() && (place->Centre().y < bottom || place->Centre().y > top)) {
            const Vector2 margin(16, screen.y / 2);
            Drag(margin, margin + Vector2(0, screen.y / 2 - place->Centre().y));
            place = PlaceOf(text, {}, behind);
        }
        Drag(place->Centre(), place->Centre());
    }
    // A page keeps what an earlier test has unfolded; another press would fold it.
    static void Unfold(std::string_view title, std::string_view content) {
        if (!Shows(content)) Press(title);
    }
    static void Drag(const Vector2& from, const Vector2& to) {
        Feed(WindowEvent::Kind::PointerDown, from);
        Feed(WindowEvent::Kind::PointerMoved, to);
        Feed(WindowEvent::Kind::PointerUp, to);
        App::RunFrame();
    }
    static void Feed(WindowEvent::Kind kind, const Vector2& position) {
        Touches::Feed({kind, 1, position, ""});
        App::RunFrame();
    }
};

}  // namespace torvex
