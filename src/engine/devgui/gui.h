// The immediate-mode GUI that developer pages are written with. A page runs twice a frame: a layout pass that only
// measures, then a pass that draws and takes input. A button returns true, and a value changes, only in the second.
//
//   DESCRIBE(FuelManager, Component) { DEVELOPER_PAGE("Fuel"); }      // pages.h has pages without an object
//
//   void FuelManager::OnDeveloperPage() {
//       Gui::Label(Format("Pips: {0}", m_fuel.remaining));
//       GuiHorizontal row(GuiAlign::Left, m_fuel.remaining < m_fuel.max);
//       if (Gui::Button("Refill fuel", Width(120))) Refill();
//       GuiThings::Toggle(m_isFree, "Races are free");
//   }
#pragma once

#include "engine/devgui/style.h"
#include "engine/render/texture.h"
#include "engine/uikit/element.h"

namespace torvex {

// What the running pass is about. A control that takes a press or a release turns it into Used.
enum class GuiEventType : uint8_t { Layout, Repaint, PointerDown, PointerUp, Used };

// Rectangles are panel units from the upper left corner of the screen, y down.
class Gui {
public:
    static void Label(std::string_view text, GuiOptions options = {});  // wraps
    static void Label(std::string_view text, const GuiStyle& style, GuiOptions options = {});
    static bool Button(std::string_view text, GuiOptions options = {});
    static bool Button(std::string_view text, const GuiStyle& style, GuiOptions options = {});
    static bool Button(const Box& rect, std::string_view text, const GuiStyle& style);  // outside the layout

    // These take the value to show and return the new one.
    static bool Toggle(bool value, std::string_view text, GuiOptions options = {});
    static float Slider(float value, float min, float max, GuiOptions options = {});
    static std::string TextField(std::string text, GuiOptions options = {});
    static int SelectionGrid(int selected, const std::vector<std::string>& texts, int columns);

    static void Space(float length);
    static void FlexibleSpace();  // takes what is left over in its row or column

    static bool IsMeasuring();  // the layout pass
    static GuiEventType EventType();
    static Box LastRect();  // of the last control or closed group; only in the drawing pass

    // The scopes below set and restore these.
    static inline bool enabled = true;
    static inline Colour colour, backgroundColour;  // tint all, and only the faces of controls
    static inline int depth = 0;                    // lower ones are drawn in front
    static inline GuiSkin skin;
};

struct GuiThings {
    // True when the developer changed the value.
    static bool Toggle(bool& value, GuiOptions options = {}) { return Toggle(value, "", options); }
    static bool Toggle(bool& value, std::string_view label, GuiOptions options = {});
    // A row of label, slider and value.
    static bool Slider(float& value, std::string_view label, float min, float max);
};

// ---------------------------------------------------------------- scopes: each holds until the end of its block

// Controls inside are enabled only when this and every scope around it says so.
class GuiEnable {
public:
    explicit GuiEnable(bool enable) : Original(Gui::enabled) { Gui::enabled = Original && enable; }
    GuiEnable(const GuiEnable&) = delete;
    ~GuiEnable() { Gui::enabled = Original; }

private:
    const bool Original;
};

// Whatever the scopes around it say.
class GuiForceEnable : GuiEnable {
public:
    explicit GuiForceEnable(bool enabled) : GuiEnable(enabled) { Gui::enabled = enabled; }
};

enum class GuiAlign { None, Left, Right, Top, Bottom, Centre };

// What stands behind the controls of a group: a caption or an image.
struct GuiContent {
    std::string_view text;
    Shared<Texture> image;

    GuiContent() = default;
    explicit GuiContent(std::string_view caption) : text(caption) {}
    explicit GuiContent(Shared<Texture> picture) : image(std::move(picture)) {}
};
template <class T>
concept IsGuiContent = std::is_constructible_v<GuiContent, const T&>;

class GuiGroup : GuiEnable {
public:
    enum class Direction : uint8_t { Horizontal, Vertical };
    virtual ~GuiGroup() = default;

protected:
    GuiGroup(GuiAlign align, bool enable) : GuiEnable(enable), Align(align) {}
    // A derived class opens its group at the end of its constructor, once, and closes it in its destructor.
    void Start(const GuiContent& content, const GuiStyle& style, const GuiOptions& options);
    void Dispose();

    virtual void StartGroup(const GuiContent& content, const GuiStyle& style, const GuiOptions& options) = 0;
    virtual void EndGroup();
    static void StartLine(Direction direction, const GuiContent& content, const GuiStyle& style,
                          const GuiOptions& options);
    static void DrawContent(const Box& rect, const GuiContent& content, const GuiStyle& style);

private:
    void StartAlignment() const;
    void EndAlignment() const;

    const GuiAlign Align;
    bool Started = false;
};

template <GuiGroup::Direction direction>
class GuiGroupOf : public GuiGroup {
public:
    explicit GuiGroupOf(GuiOptions options = {}) : GuiGroupOf(GuiAlign::None, options) {}
    explicit GuiGroupOf(GuiAlign align, GuiOptions options = {}) : GuiGroupOf(align, true, options) {}
    explicit GuiGroupOf(bool enable, GuiOptions options = {}) : GuiGroupOf(GuiAlign::None, enable, options) {}
    GuiGroupOf(GuiAlign align, bool enable, GuiOptions options = {})
        : GuiGroupOf(align, enable, GuiContent(), {}, options) {}
    explicit GuiGroupOf(const GuiStyle& style, GuiOptions options = {})
        : GuiGroupOf(GuiAlign::None, style, options) {}
    GuiGroupOf(GuiAlign align, const GuiStyle& style, GuiOptions options = {})
        : GuiGroupOf(align, true, GuiContent(), style, options) {}
    GuiGroupOf(bool enable, const GuiStyle& style, GuiOptions options = {})
        : GuiGroupOf(GuiAlign::None, enable, GuiContent(), style, options) {}
    template <IsGuiContent C>
    GuiGroupOf(const C& content, const GuiStyle& style, GuiOptions options = {})
        : GuiGroupOf(GuiAlign::None, true, GuiContent(content), style, options) {}
    GuiGroupOf(GuiAlign align, bool enable, const GuiContent& content, const GuiStyle& style,
               GuiOptions options = {})
        : GuiGroup(align, enable) {
        Start(content, style, options);
    }
    ~GuiGroupOf() override { Dispose(); }

private:
    void StartGroup(const GuiContent& content, const GuiStyle& style, const GuiOptions& options) override {
        StartLine(direction, content, style, options);
    }
};
using GuiHorizontal = GuiGroupOf<GuiGroup::Direction::Horizontal>;
using GuiVertical = GuiGroupOf<GuiGroup::Direction::Vertical>;

// A column on a rectangle of the screen. It takes no space in the group around it.
class GuiArea : public GuiGroup {
public:
    explicit GuiArea(const Box& area, GuiAlign align = GuiAlign::None, bool enable = true)
        : GuiArea(area, align, enable, GuiContent(), {}) {}
    GuiArea(const Box& area, bool enable) : GuiArea(area, GuiAlign::None, enable) {}
    GuiArea(const Box& area, const GuiStyle& style, GuiAlign align = GuiAlign::None, bool enable = true)
        : GuiArea(area, align, enable, GuiContent(), style) {}
    template <IsGuiContent C>
    GuiArea(const Box& area, const C& content, const GuiStyle& style)
        : GuiArea(area, GuiAlign::None, true, GuiContent(content), style) {}
    GuiArea(const Box& area, GuiAlign align, bool enable, const GuiContent& content, const GuiStyle& style)
        : GuiGroup(align, enable), Area(area) {
        Start(content, style, {});
    }
    ~GuiArea() override { Dispose(); }

private:
    void StartGroup(const GuiContent& content, const GuiStyle& style, const GuiOptions& options) override;

    const Box Area;
};

class GuiColour {
public:
    enum class Mode { Replace, Tint, Additive };
    explicit GuiColour(const Colour& colour, Mode mode = Mode::Replace)
        : GuiColour(Gui::colour, colour, mode) {}
    GuiColour(const GuiColour&) = delete;
    ~GuiColour() { m_tint = Original; }

protected:
    GuiColour(Colour& tint, const Colour& colour, Mode mode);

private:
    Colour& m_tint;
    const Colour Original;
};

class GuiBackground : public GuiColour {
public:
    explicit GuiBackground(const Colour& colour, Mode mode = Mode::Replace)
        : GuiColour(Gui::backgroundColour, colour, mode) {}
};

class GuiDepth {
public:
    GuiDepth(int depth, bool absolute) : Original(Gui::depth) {
        Gui::depth = absolute ? depth : Original + depth;
    }
    GuiDepth(const GuiDepth&) = delete;
    ~GuiDepth() { Gui::depth = Original; }

private:
    const int Original;
};

// Replaces a named style of the skin, such as "button". An unknown name is logged and changes nothing.
class GuiSkinOverride {
public:
    GuiSkinOverride(std::string_view styleName, const GuiStyle& style);
    GuiSkinOverride(const GuiSkinOverride&) = delete;
    ~GuiSkinOverride() {
        if (m_slot) *m_slot = Original;
    }

private:
    GuiStyle* m_slot = nullptr;
    GuiStyle Original;
};

// ---------------------------------------------------------------- scroll views

enum class GuiScrollFlags : uint8_t { None, AlwaysShowHorizontal, AlwaysShowVertical, AlwaysShowScrollbars };

class GuiScroll;

class GuiScrollContainer {
public:
    GuiScrollContainer(GuiScroll& scroll, const GuiStyle& style, bool alwaysShowHorizontal,
                       bool alwaysShowVertical, GuiOptions options);
    GuiScrollContainer(const GuiScrollContainer&) = delete;
    ~GuiScrollContainer();

private:
    GuiScroll& Scroll;
    Vector2 Position{0};  // as shown in this frame
};

// A scroll view on a rectangle of the screen, over content of a fixed size.
class GuiScrollFixedContainer {
public:
    GuiScrollFixedContainer(GuiScroll& scroll, const Box& containerRect, float width, float height,
                            bool alwaysShowHorizontal, bool alwaysShowVertical)
        : m_area(containerRect),
          m_view(scroll, {}, alwaysShowHorizontal, alwaysShowVertical, {}),
          m_content(Width(width) | Height(height)) {}

private:
    GuiArea m_area;
    GuiScrollContainer m_view;
    GuiVertical m_content;
};

// The state of a scroll view. Its owner keeps it: const auto list = m_scroll.Container(Height(200));
// The wheel and a dragging finger move it; a drag presses nothing.
class GuiScroll {
public:
    static constexpr float ScrollbarSize = 15;

    explicit GuiScroll(GuiScrollFlags flags = GuiScrollFlags::None, const GuiStyle& style = {})
        : DefaultStyle(style) {
        SetFlags(flags);
    }
    explicit GuiScroll(const Vector2& startPosition, GuiScrollFlags flags = GuiScrollFlags::None)
        : GuiScroll(flags) {
        SetPosition(startPosition);
    }
    void SetFlags(GuiScrollFlags flags) {
        DefaultAlwaysShowHorizontal = (static_cast<int>(flags) & 1) != 0;
        DefaultAlwaysShowVertical = (static_cast<int>(flags) & 2) != 0;
    }

    // What isn't given is as the scroll view was made.
    [[nodiscard]] GuiScrollContainer Container(GuiOptions options = {}) {
        return Container(DefaultAlwaysShowHorizontal, DefaultAlwaysShowVertical, options);
    }
    [[nodiscard]] GuiScrollContainer Container(bool alwaysShowHorizontal, bool alwaysShowVertical,
                                               GuiOptions options = {}) {
        return Container(DefaultStyle, alwaysShowHorizontal, alwaysShowVertical, options);
    }
    [[nodiscard]] GuiScrollContainer Container(const GuiStyle& style, bool alwaysShowHorizontal,
                                               bool alwaysShowVertical, GuiOptions options = {}) {
        return {*this, style, alwaysShowHorizontal, alwaysShowVertical, options};
    }
    [[nodiscard]] GuiScrollFixedContainer FixedContainer(const Box& containerRect, float width, float height,
                                                         std::optional<bool> alwaysShowHorizontal = {},
                                                         std::optional<bool> alwaysShowVertical = {}) {
        return {*this,
                containerRect,
                width,
                height,
                alwaysShowHorizontal.value_or(DefaultAlwaysShowHorizontal),
                alwaysShowVertical.value_or(DefaultAlwaysShowVertical)};
    }

    // Both passes of a frame see the same position: a pending one applies in the next layout pass.
    Vector2 GetPosition();
    void SetPosition(const Vector2& position) { Position = PendingPosition = position; }
    void UpdatePosition(const Vector2& position) { PendingPosition = position; }

    // As last drawn: the whole view, the view without its scrollbars, and the last control in it.
    Box ContainerRect, VisibleRect, LastContentRect;
    bool Scrolled = false;  // in this frame

private:
    friend class GuiScrollContainer;
    Vector2 Position{0}, PendingPosition{0};
    bool DefaultAlwaysShowHorizontal = false, DefaultAlwaysShowVertical = false;
    GuiStyle DefaultStyle;
};

}  // namespace torvex

#ifndef TORVEX_DEVELOPMENT
#include "engine/devgui/gui_release.h"
#endif
