// How the controls of a developer page look, and how large they want to be.
#pragma once

#include "core/registry.h"

namespace torvex {

// Layout options, joined with a bar: Width(120) | Height(40). Lengths are panel units; a line of text is 18 high.
struct GuiOptions {
    std::optional<float> width, height, minWidth;
    std::optional<bool> expandWidth, expandHeight;  // takes a share of what is left over

    GuiOptions operator|(const GuiOptions& other) const {
        return {other.width ? other.width : width, other.height ? other.height : height,
                other.minWidth ? other.minWidth : minWidth,
                other.expandWidth ? other.expandWidth : expandWidth,
                other.expandHeight ? other.expandHeight : expandHeight};
    }
};
inline GuiOptions Width(float width) { return {.width = width}; }
inline GuiOptions Height(float height) { return {.height = height}; }
inline GuiOptions MinWidth(float width) { return {.minWidth = width}; }
inline GuiOptions ExpandWidth(bool expands) { return {.expandWidth = expands}; }
inline GuiOptions ExpandHeight(bool expands) { return {.expandHeight = expands}; }

enum class StripEdge : uint8_t {
    None,
    Left = 1,
    Right = 2,
    Horizontal = 3,
    Top = 4,
    Bottom = 8,
    Vertical = 12,
    All = 15
};

struct GuiStyle {
    REGISTERED_VALUE(GuiStyle)
    Colour background = Colour::kClear;
    Colour text{0.95f, 0.94f, 0.9f};
    Vector4 padding{0}, margin{0};  // inside and outside of the background: left, top, right, bottom
    float alignment = 0;            // of the text: 0 left, 0.5 centre, 1 right
    float textSize = 18;
    bool isBold = false;
    bool wordWrap = false;
    bool richText = false;  // knows <b>, <size=30> and <color=#ff8800> with their ends, and doesn't wrap

    // Changed copies.
    GuiStyle Align(float alignment) const;
    GuiStyle Bold() const;
    GuiStyle Colourise(const Colour& text) const;
    GuiStyle TextSize(float size) const;
    GuiStyle RichText() const;
    GuiStyle Strip(StripEdge edges) const { return StripPadding(edges).StripMargin(edges); }
    GuiStyle StripPadding(StripEdge edges) const;
    GuiStyle StripMargin(StripEdge edges) const;

    static const GuiStyle kLabel, kTitle, kButton, kBox, kField;
};
inline constexpr GuiStyle GuiStyle::kLabel{.padding = {0, 6, 0, 6}, .wordWrap = true};
inline constexpr GuiStyle GuiStyle::kTitle{.padding = {0, 6, 0, 6}, .isBold = true};
inline constexpr GuiStyle GuiStyle::kButton{
    .background = {0.33f, 0.31f, 0.27f}, .padding = {10, 6, 10, 6}, .alignment = 0.5f};
inline constexpr GuiStyle GuiStyle::kBox{.background = {1, 1, 1, 0.06f}, .padding = {8, 8, 8, 8}};
inline constexpr GuiStyle GuiStyle::kField{.background = {0, 0, 0, 0.6f}, .padding = {6, 6, 6, 6}};

// What edges such as a padding take of a rectangle: at its upper left corner, and in all.
inline Vector2 Before(const Vector4& edges) { return Vector2(edges); }
inline Vector2 Around(const Vector4& edges) { return {edges.x + edges.z, edges.y + edges.w}; }

// The styles of controls that name none of their own.
struct GuiSkin {
    REGISTERED_VALUE(GuiSkin)
    GuiStyle label = GuiStyle::kLabel, button = GuiStyle::kButton, box = GuiStyle::kBox,
             textField = GuiStyle::kField;
    Colour accent{0.85f, 1, 0.18f};  // of a toggle's tick and a slider's handle
    std::vector<GuiStyle> customStyles;
};

struct GuiColours {
    static constexpr float Light = 0.85f, Medium = 0.725f, Dark = 0.6f;

    static constexpr Colour White{1, 1, 1};
    static constexpr Colour BrightRed{1, 0.25f, 0.25f};
    static constexpr Colour BrightOrange{1, 0.5f, 0.25f};
    static constexpr Colour BrightYellow{1, 1, 0.25f};
    static constexpr Colour BrightGreen{0.25f, 1, 0.25f};
    static constexpr Colour BrightCyan{0.25f, 1, 1};
    static constexpr Colour BrightSkyBlue{0.25f, 0.5f, 1};
    static constexpr Colour BrightBlue{0.25f, 0.25f, 1};
    static constexpr Colour BrightMagenta{1, 0.25f, 1};
    static constexpr Colour DarkRed{0.5f, 0, 0};
    static constexpr Colour Red{Light, Dark, Dark};
    static constexpr Colour Orange{Light, Medium, Dark};
    static constexpr Colour Yellow{Light, Light, Dark};
    static constexpr Colour Green{Dark, Light, Dark};
    static constexpr Colour Cyan{Dark, Light, Light};
    static constexpr Colour SkyBlue{Dark, Medium, Light};
    static constexpr Colour Blue{Dark, Dark, Light};
    static constexpr Colour Magenta{Light, Dark, Light};
    static constexpr Colour Neutral{Dark, Dark, Dark};
    static constexpr Colour NormalText{0.706f, 0.706f, 0.706f};
    static constexpr Colour LinkText{0.4f, 0.4f, 0.933f};

    static Colour Alpha(const Colour& colour, float alpha) { return colour.WithAlpha(colour.a * alpha); }
};

}  // namespace torvex
