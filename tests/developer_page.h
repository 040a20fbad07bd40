// Reads and presses a developer page as a person would. The panel is open while this lives.
#pragma once

#include "engine/app/app.h"
#include "engine/app/display.h"
#include "engine/devgui/gui_pass.h"
#include "engine/devgui/pages.h"

namespace torvex {

class OpenDeveloperPage {
public:
    explicit OpenDeveloperPage(const std::string& title) {
        DeveloperPanel::Open(title);
        App::RunFrame();
    }
    ~OpenDeveloperPage() { DeveloperPanel::Close(); }

    // Where the first control with that text stands, in pixels; a toggle's text begins with a space.
    static std::optional<Box> PlaceOf(std::string_view text, std::optional<GuiEntry::Kind> kind = {}) {
        const float height = Display::Size().y;
        for (const GuiPass::Shown& control : GuiPass::Controls())
            if (control.text == text && control.kind == kind.value_or(control.kind))
                return Box{{control.place.low.x, height - control.place.high.y},
                           {control.place.high.x, height - control.place.low.y}};
        return std::nullopt;
    }
    static bool Shows(std::string_view text) { return PlaceOf(text).has_value(); }

    // What has scrolled out of sight can't be pressed.
    static void Press(std::string_view text) {
        const std::optional<Box> place = PlaceOf(text);
        ASSERT_TRUE(place) << "the page shows no " << text;
        Drag(place->Centre(), place->Centre());
    }
    static void Drag(const Vector2& from, const Vector2& to) {
        using Kind = WindowEvent::Kind;
        for (const auto& [kind, position] :
             {std::pair{Kind::PointerDown, from}, {Kind::PointerMoved, to}, {Kind::PointerUp, to}}) {
            Touches::Feed({kind, 1, position, ""});
            App::RunFrame();
        }
        App::RunFrame();
    }
};

}  // namespace torvex
