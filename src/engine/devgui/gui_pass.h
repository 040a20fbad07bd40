// One frame of the developer pages: both passes, with Dear ImGui below them. Only this folder uses it.
#pragma once

#include "engine/devgui/gui_layout.h"
#include "engine/uikit/drawing.h"

struct ImFont;

namespace torvex {

// Places are units of the panel from the upper left corner of the screen, y down.
class GuiPass {
public:
    struct Input {
        Vector2 screen{0};
        std::optional<Vector2> pointer;
        bool isDown = false;
        float wheel = 0;
    };
    static void Run(const Input& input, const Box& area, const std::function<void()>& draw);
    // The triangles of the last frame, each with the box that cuts it.
    static void Draw(UiMesh& mesh);
    static bool IsTyping();

    struct Shown {
        GuiEntry::Kind kind;
        std::string text;
        Box place;
    };
    static std::vector<Shown>& Controls();  // of the last frame, in order

    static ImFont* FontOf(const GuiStyle& style);
    static Vector2 TextSize(std::string_view text, const GuiStyle& style, float wrapAt);  // 0: one line

    // ---- for the controls
    static bool IsMeasuring();
    // Lists the entry, and answers none; in the second pass finds it. A press may change what follows it: what
    // wasn't measured is none too, and waits for the next frame. A group stays open until End.
    static const GuiEntry* Begin(GuiEntry entry);
    static void End();
    static const GuiEntry* OpenGroup();  // none as for Begin
    static bool IsInRow();
    static inline float scrolled = 0;  // by all open scroll views
};

}  // namespace torvex
