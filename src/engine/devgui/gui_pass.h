// One frame of the immediate-mode GUI: both passes, with Dear ImGui below them. Only this folder uses it.
#pragma once

#include "engine/devgui/gui_layout.h"
#include "engine/uikit/drawing.h"

struct ImDrawList;
struct ImFont;

namespace torvex {

// Positions are panel units from the upper left corner of the screen, y down.
class GuiPass {
public:
    struct Input {
        Vector2 screen{0};
        float pixelsPerUnit = 1;
        std::optional<Vector2> pointer;
        bool isDown = false;
        float wheel = 0;
    };
    // Calls draw twice. Laid-out controls belong inside a GuiArea.
    static void Run(const Input& input, const std::function<void()>& draw);
    // The triangles of the last frame, each with its clip rectangle.
    static void Draw(UiMesh& mesh);
    static bool IsTyping();

    struct Shown {
        GuiEntry::Kind kind;
        std::string text;
        Box place;
    };
    static const std::vector<Shown>& Controls();  // of the last frame, in order

    // ---- for the controls
    static ImFont* FontOf(const GuiStyle& style);
    static Vector2 TextSize(std::string_view text, const GuiStyle& style, float wrapAt);  // 0: one line
    // A rich text between its tags, each piece with the looks that they give it; any other text as it is.
    struct Piece {
        std::string_view text;
        GuiStyle style;
    };
    static std::vector<Piece> PiecesOf(std::string_view text, const GuiStyle& style);
    static ImDrawList& DrawList();  // at Gui::depth
    // Left, top, right and bottom of an image in the texture that the GUI draws with. None in the frame that first asks
    // for it, and for a texture that cameras draw into.
    static std::optional<Vector4> UvOf(const Shared<Texture>& image);
    static GuiEventType EventType();
    static void UseEvent();
    static bool IsPointerDown();

    // The layout pass lists the entry and returns none; the drawing pass finds it. A press may change what follows
    // it: what wasn't measured is none too, and waits for the next frame. A group stays open until End.
    static const GuiEntry* Begin(GuiEntry entry);
    static void End();
    static const GuiEntry* OpenGroup();  // none as for Begin
    static bool IsInRow();
    static void Scroll(const Box& viewport, const Vector2& position);  // the content of the open group

    static Box RectOf(const GuiEntry& entry);  // with the scrolling around it
    static Box Show(GuiEntry::Kind kind, std::string_view text, const Box& rect);
    static Box LastRect();
};

}  // namespace torvex
