// The layout of a page's controls. The layout pass lists them; the drawing pass finds them again in order.
#pragma once

#include "engine/devgui/gui.h"

namespace torvex {

struct GuiEntry {
    enum class Kind : uint8_t { Area, Row, Column, Scroll, Label, Button, Toggle, Slider, Field, Space };

    Kind kind;
    GuiStyle style;
    GuiOptions options;
    std::string text;
    Box area;                            // of an area
    std::array<bool, 2> hasScrollbar{};  // of a scroll view: asked for, or needed
    std::vector<GuiEntry> children;

    Vector2 minimum{0}, preferred{0};
    std::array<bool, 2> expands{};
    Vector2 low{0}, size{0};  // from the upper left corner of the screen, y down, as if nothing were scrolled
    Vector2 contentSize{0};   // the least that a scroll view's content needs
    size_t next = 0;          // the child that the drawing pass comes to

    bool IsGroup() const { return kind <= Kind::Scroll; }
    Vector2 ViewportSize() const;  // without the scrollbars
    Vector2 ScrollRange() const { return glm::max(contentSize - ViewportSize(), Vector2(0)); }
};

constexpr float kGuiToggleSide = 22;

void LayOutGuiArea(GuiEntry& area);

}  // namespace torvex
