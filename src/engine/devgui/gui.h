// What developer pages are written with. A page runs twice a frame: one pass measures, one draws and takes input.
// A button answers true, and a value changes, only in the second.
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

namespace torvex {

class Gui {
public:
    static void Label(std::string_view text, GuiOptions options = {});  // wraps
    static void Label(std::string_view text, const GuiStyle& style, GuiOptions options = {});
    static bool Button(std::string_view text, GuiOptions options = {});
    static bool Button(std::string_view text, const GuiStyle& style, GuiOptions options = {});

    // These take the value to show and answer with the new one.
    static bool Toggle(bool value, std::string_view text, GuiOptions options = {});
    static float Slider(float value, float least, float most, GuiOptions options = {});
    static std::string TextField(std::string text, GuiOptions options = {});
    static int SelectionGrid(int selected, const std::vector<std::string>& texts, int columns);

    static void Space(float length);
    static void FlexibleSpace();  // takes what is left over in its row or column

    static bool IsMeasuring();  // the first pass

    // The scopes below set and restore these.
    static inline bool enabled = true;
    static inline Colour colour, backgroundColour;  // tint all, and only the faces of controls
};

struct GuiThings {
    // True when the developer changed the value.
    static bool Toggle(bool& value, GuiOptions options = {}) { return Toggle(value, "", options); }
    static bool Toggle(bool& value, std::string_view label, GuiOptions options = {});
    // A row of label, slider and value.
    static bool Slider(float& value, std::string_view label, float least, float most);
};

// ---------------------------------------------------------------- scopes: each holds until the end of its block

// Controls inside answer only when this and every scope around it says so.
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

class GuiGroup : GuiEnable {
public:
    enum class Way : uint8_t { Horizontal, Vertical };
    ~GuiGroup();

protected:
    GuiGroup(Way way, GuiAlign align, bool enable, const GuiStyle& style, GuiOptions options);

private:
    const GuiAlign Align;
};

template <GuiGroup::Way way>
class GuiGroupOf : public GuiGroup {
public:
    explicit GuiGroupOf(GuiOptions options = {}) : GuiGroupOf(GuiAlign::None, options) {}
    explicit GuiGroupOf(GuiAlign align, GuiOptions options = {}) : GuiGroupOf(align, true, options) {}
    explicit GuiGroupOf(bool enable, GuiOptions options = {}) : GuiGroupOf(GuiAlign::None, enable, options) {}
    explicit GuiGroupOf(const GuiStyle& style, GuiOptions options = {})
        : GuiGroupOf(GuiAlign::None, style, options) {}
    GuiGroupOf(GuiAlign align, bool enable, GuiOptions options = {})
        : GuiGroup(way, align, enable, {}, options) {}
    GuiGroupOf(GuiAlign align, const GuiStyle& style, GuiOptions options = {})
        : GuiGroup(way, align, true, style, options) {}
    GuiGroupOf(bool enable, const GuiStyle& style, GuiOptions options = {})
        : GuiGroup(way, GuiAlign::None, enable, style, options) {}
};
using GuiHorizontal = GuiGroupOf<GuiGroup::Way::Horizontal>;
using GuiVertical = GuiGroupOf<GuiGroup::Way::Vertical>;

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

class GuiScroll;

class GuiScrollContainer {
public:
    GuiScrollContainer(GuiScroll& scroll, GuiOptions options);
    GuiScrollContainer(const GuiScrollContainer&) = delete;
    ~GuiScrollContainer();

private:
    GuiScroll& Scroll;
    float m_shownAt = 0;  // the position in this frame
};

// A column that scrolls up and down. Its owner keeps it: const auto list = m_scroll.Container(Height(200));
class GuiScroll {
public:
    static constexpr float ScrollbarSize = 15;

    [[nodiscard]] GuiScrollContainer Container(GuiOptions options = {}) { return {*this, options}; }
    Vector2 GetPosition() const { return Position; }
    void SetPosition(const Vector2& position) { Position = position; }

private:
    Vector2 Position{0};
};

}  // namespace torvex
