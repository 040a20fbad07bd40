// Where the controls of a page stand. The first pass of a page lists them; the second finds them again in order.
#pragma once

#include "engine/devgui/style.h"

namespace torvex {

struct GuiEntry {
    enum class Kind : uint8_t { Row, Column, Scroll, Label, Button, Toggle, Slider, Field, Space };

    Kind kind;
    GuiStyle style;
    GuiOptions options;
    std::string text;
    std::vector<GuiEntry> children;

    Vector2 wanted{0};
    std::array<bool, 2> expands{};
    Vector2 low{0}, size{0};  // from the upper left corner of the screen, y down, as if nothing were scrolled
    float contentHeight = 0;  // of a scroll view
    size_t next = 0;          // the child that the second pass comes to

    bool IsGroup() const { return kind <= Kind::Scroll; }
};

constexpr float kGuiToggleSide = 22;

// Widths first, since the height of a text follows from its width.
void LayOutGui(GuiEntry& top, const Vector2& low, const Vector2& size);

}  // namespace torvex
