// The panel that lists the developer pages. It lies over the game, which runs on, and takes its own presses.
#pragma once

#include "engine/devgui/gui.h"
#include "engine/uikit/graphic.h"
#include "engine/uikit/pointer.h"

namespace torvex {

class DeveloperPanel : public Graphic, public PressTarget, public WheelTarget {
    REGISTERED(DeveloperPanel)
public:
    static constexpr std::string_view kKey = "F1";

    // A page without an object: const bool kHasPage = DeveloperPanel::AddPage("Language", RenderDebugPanel);
    // Components bring theirs along, with DEVELOPER_PAGE, for as long as they live. Pages of one title are joined.
    static bool AddPage(std::string title, std::function<void()> draw);
    static std::vector<std::string> Titles();  // by the alphabet

    static void OpenByKey();                         // from now on the key opens and closes the panel
    static void Open(const std::string& page = "");  // on that page, or where it was
    static void Close();
    static bool IsOpen();
    static bool IsTyping();  // a text field has the keyboard

    void OnUpdate() override;
    bool IsHit(const Vector2& point) const override;
    void Draw(UiMesh& mesh, const Box& area, const UiPixels& pixels) override;
    void OnPointerDown(const PointerEvent& event) override { m_finger = event.finger; }
    void OnWheel(const PointerEvent& event) override { m_wheel += event.delta.y; }

private:
    Box Covered() const;  // from the upper left corner of the screen, y down
    void DrawPanel();
    void DrawPage();

    std::string m_page;
    GuiScroll m_titleScroll, m_pageScroll;
    std::optional<int> m_finger;  // that came down on the panel
    float m_wheel = 0;
};

}  // namespace torvex
