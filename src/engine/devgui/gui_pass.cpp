/*
 * Runs the developer pages twice a frame inside one Dear ImGui window and turns what they drew
 * into a mesh. Run refreshes the font atlas, feeds the input, lets the layout pass build the tree
 * of entries, lays out the areas and runs the pages again to draw and take input; Draw then copies
 * the result. Begin gives a control its measured entry only in the second pass, and End closes
 * groups in reverse order. The event, areas, open groups and depth ranges are shared state, so
 * passes can't be nested.
 */
#include "engine/devgui/gui_pass.h"

#include <imgui/imgui.h>

#include <deque>

#include "core/number_text.h"
#include "core/sort.h"
#include "engine/app/clock.h"
#include "engine/input/keys.h"
#include "engine/uikit/font.h"

namespace torvex {
namespace {

constexpr std::pair<ImGuiKey, const char*> kEditingKeys[] = {
    {ImGuiKey_LeftArrow, "Left"}, {ImGuiKey_RightArrow, "Right"}, {ImGuiKey_Home, "Home"},
    {ImGuiKey_End, "End"},        {ImGuiKey_Delete, "Delete"},    {ImGuiKey_Backspace, "Backspace"},
    {ImGuiKey_Enter, "Return"}};

// An image that pages show. It lies beside the letters, since the GUI draws with one texture.
struct AtlasImage {
    Shared<Texture> texture;
    std::optional<Vector4> uv;  // none until it has its place

    // Copies the picture row by row, four bytes a pixel, and keeps its place as fractions of the
    // atlas: 64 pixels from the left of 512 is 0.125.
    void PlaceIn(Pixels& atlas, const ImFontAtlasCustomRect& place) {
        const Pixels& pixels = texture->GetPixels();
        for (int y = 0; y < pixels.height; ++y)
            std::copy_n(pixels.At(0, y), pixels.width * 4, atlas.At(place.X, place.Y + y));
        const Vector2 size(atlas.width, atlas.height), low(place.X, place.Y);
        uv = Vector4(low / size, (low + Vector2(pixels.width, pixels.height)) / size);
    }
};

struct Context {
    ImFont *text = nullptr, *bold = nullptr;
    Shared<Texture> atlas;
    std::vector<AtlasImage> images;
    float fontPixels = 0;

    Context() {
        ImGui::CreateContext();
        ImGuiIO& io = ImGui::GetIO();
        io.IniFilename = io.LogFilename = nullptr;
        ImGui::GetStyle().FrameRounding = 4;
    }
    ~Context() { ImGui::DestroyContext(); }

    // Glyphs are rasterised for the size that they have on the screen.
    void BuildFonts(float pixelsPerUnit) {
        constexpr float kTextSize = GuiStyle().textSize;
        // Whole pixels for a size in panel units: 16 units at 1.5 pixels per unit would be 24
        // pixels. The scale set at the end of the method turns them back into units.
        const float pixels = std::clamp(std::round(kTextSize * pixelsPerUnit), 8.0f, 72.0f);
        const bool hasNewImages =
            std::ranges::any_of(images, [](const AtlasImage& image) { return !image.uv; });
        // The new size is stored before the test can return, and AddFont reads it below. A waiting
        // image forces a rebuild even at the same size.
        if (std::exchange(fontPixels, pixels) == pixels && !hasNewImages) return;

        ImFontAtlas& fonts = *ImGui::GetIO().Fonts;
        fonts.Clear();
        const Shared<Font> textFont = Resources::Load<Font>("text"),
                           boldFont = Resources::Load<Font>("label");
        text = AddFont(textFont);
        bold = AddFont(boldFont);

        // Drops the pictures that only this list still holds. After this the list must keep its
        // order until PlaceIn, because an image and its rectangle in the atlas share an index.
        std::erase_if(images, [](const AtlasImage& image) { return image.texture.IsOnlyOwner(); });
        for (const AtlasImage& image : images)
            fonts.AddCustomRectRegular(image.texture->Width(), image.texture->Height());
        uint8_t* rgba = nullptr;
        int width = 0, height = 0;
        fonts.GetTexDataAsRGBA32(&rgba, &width, &height);
        Pixels all(width, height);
        std::copy_n(rgba, all.rgba.size(), all.rgba.data());
        for (size_t i = 0; i < images.size(); ++i)
            images[i].PlaceIn(all, *fonts.GetCustomRectByIndex(static_cast<int>(i)));
        atlas = Make<Texture>(std::move(all));
        text->Scale = bold->Scale = kTextSize / pixels;
    }

    ImFont* AddFont(const Shared<Font>& font) const {
        static constexpr ImWchar kLatinAndCyrillic[] = {0x20, 0x17f, 0x400, 0x45f, 0x200a, 0x2026, 0};
        ImFontAtlas& fonts = *ImGui::GetIO().Fonts;
        ImFontConfig config;
        config.SizePixels = fontPixels;
        config.OversampleH = 1;
        config.PixelSnapH = true;
        const FontFace* face = font ? font->MainFace() : nullptr;
        if (!face) return fonts.AddFontDefault(&config);
        // The bytes belong to the font face; otherwise the atlas would free them when it is
        // cleared.
        config.FontDataOwnedByAtlas = false;
        return fonts.AddFontFromMemoryTTF(const_cast<char*>(face->Bytes().data()),
                                          static_cast<int>(face->Bytes().size()), fontPixels, &config,
                                          kLatinAndCyrillic);
    }
};
Context& TheContext() {
    static Context context;
    return context;
}

struct OpenEntry {
    GuiEntry* entry;  // none for a group that wasn't measured
    Vector2 scrolled{0};
    bool clips = false;
};
struct DepthRange {
    int depth, first, end = 0;  // in the draw list's indices
};

GuiEventType g_event = GuiEventType::Repaint;
std::deque<GuiEntry> g_areas;  // each is laid out by itself; adding one moves no other
size_t g_nextArea = 0;
std::vector<OpenEntry> g_open;
std::vector<GuiPass::Shown> g_controls;
std::vector<DepthRange> g_depths;
Box g_lastRect;

bool IsMeasuring() { return g_event == GuiEventType::Layout; }

// Older versions of Dear ImGui have no key events; they read the arrays.
void FeedKey(auto& io, ImGuiKey key, bool isDown) {
    if constexpr (requires { io.AddKeyEvent(key, isDown); }) {
        io.AddKeyEvent(key, isDown);
    } else {
        io.KeyMap[key] = key;
        io.KeysDown[key] = isDown;
    }
}

void FeedInput(const GuiPass::Input& input) {
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = {input.screen.x, input.screen.y};
    // Dear ImGui needs a step above zero, which a stopped clock wouldn't give.
    io.DeltaTime = std::max(Clock::UnscaledStep(), 1e-4f);
    io.MousePos = input.pointer ? ImVec2(input.pointer->x, input.pointer->y) : ImVec2(-FLT_MAX, -FLT_MAX);
    io.MouseDown[0] = input.isDown;
    io.MouseWheel = input.wheel;
    // Text first: Return ends the editing, and what comes after it would be lost.
    io.AddInputCharactersUTF8(Keys::Typed().c_str());
    // A key that was pressed and let go within one frame still counts as down in it, or the tap
    // would be lost.
    for (const auto& [key, name] : kEditingKeys)
        FeedKey(io, key, Keys::IsDown(name) || Keys::IsPressed(name));
}

void RunPass(GuiEventType event, const std::function<void()>& draw) {
    g_event = event;
    g_lastRect = {};
    g_open = {{nullptr}};
    Guard(nullptr, "the debug panel", draw);
    g_open.clear();
}

// The layout pass appends the entry; the drawing pass takes the next one, if it is of the same kind.
template <class Entries>
GuiEntry* NextIn(Entries& entries, size_t& next, GuiEntry entry) {
    // The pointer stays good while the entry is open. A growing list may move earlier children,
    // but those are closed by then, since new entries go into the innermost open group.
    if (IsMeasuring()) return &entries.emplace_back(std::move(entry));
    // An entry of another kind is not used up, so a control that turns up only in the drawing pass
    // is left out and the next one can still match.
    return next < entries.size() && entries[next].kind == entry.kind ? &entries[next++] : nullptr;
}

void Clip(const Box& rect, bool insideCurrent) {
    ImGui::PushClipRect({rect.low.x, rect.low.y}, {rect.high.x, rect.high.y}, insideCurrent);
    // End pops one clip for each open entry that has this mark, so a group must be open already
    // and may clip only once.
    g_open.back().clips = true;
}

}  // namespace

void GuiPass::Run(const Input& input, const std::function<void()>& draw) {
    TheContext().BuildFonts(input.pixelsPerUnit);
    FeedInput(input);
    ImGui::NewFrame();
    ImGui::SetNextWindowPos({0, 0});
    ImGui::SetNextWindowSize(ImGui::GetIO().DisplaySize);
    ImGui::Begin("Pages", nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoMove |
                     ImGuiWindowFlags_NoScrollWithMouse | ImGuiWindowFlags_NoNav);
    ImGui::PushClipRect({0, 0}, ImGui::GetIO().DisplaySize, false);
    // Keeps the soft edge of shapes one screen pixel wide although they are drawn in panel units:
    // half a unit at 2 pixels per unit.
    ImGui::GetWindowDrawList()->_FringeScale = 1 / input.pixelsPerUnit;

    g_areas.clear();
    g_nextArea = 0;
    RunPass(GuiEventType::Layout, draw);
    for (GuiEntry& area : g_areas) LayOutGuiArea(area);

    g_controls.clear();
    g_depths = {{Gui::depth, 0}};
    RunPass(ImGui::IsMouseClicked(0)    ? GuiEventType::PointerDown
            : ImGui::IsMouseReleased(0) ? GuiEventType::PointerUp
                                        : GuiEventType::Repaint,
            draw);
    g_depths.back().end = ImGui::GetWindowDrawList()->IdxBuffer.Size;
    // Highest depth first, so that the lowest is drawn last and lies in front: 0, 5 and -1 become
    // 5, 0 and -1.
    SortOn(g_depths, [](const DepthRange& range) { return -range.depth; });

    ImGui::PopClipRect();
    ImGui::End();
    ImGui::Render();
}

void GuiPass::Draw(UiMesh& mesh) {
    mesh.picture = TheContext().atlas;
    const ImDrawData* data = ImGui::GetDrawData();
    if (!data || data->CmdListsCount == 0) return;

    const ImDrawList& list = *data->CmdLists[0];  // there is one window
    for (const ImDrawVert& vertex : list.VtxBuffer)
        mesh.vertices.push_back({.position = {vertex.pos.x, vertex.pos.y},
                                 .uv = {vertex.uv.x, vertex.uv.y},
                                 .colour = vertex.col});
    // The clip goes into the vertices because the indices are reordered by depth below, and the
    // commands' ranges no longer fit them then. The list's indices are used unchanged, so the mesh
    // must come in without vertices.
    for (const ImDrawCmd& command : list.CmdBuffer) {
        const ImVec4& clip = command.ClipRect;
        for (unsigned i = command.IdxOffset; i < command.IdxOffset + command.ElemCount; ++i)
            mesh.vertices[list.IdxBuffer[static_cast<int>(i)]].clip = {clip.x, clip.y, clip.z, clip.w};
    }
    for (const DepthRange& range : g_depths)
        mesh.indices.insert(mesh.indices.end(), list.IdxBuffer.Data + range.first,
                            list.IdxBuffer.Data + range.end);
}

// There is no context until TheContext is first used, and GetIO can't be called without one.
bool GuiPass::IsTyping() { return ImGui::GetCurrentContext() && ImGui::GetIO().WantTextInput; }
const std::vector<GuiPass::Shown>& GuiPass::Controls() { return g_controls; }

// ---------------------------------------------------------------- for the controls

ImFont* GuiPass::FontOf(const GuiStyle& style) {
    return style.isBold ? TheContext().bold : TheContext().text;
}

// Cuts rich text into runs of one style, keeping a stack of the styles in force: "a<b>c</b>" gives
// a plain "a" and a bold "c". The pieces are views, so the text must outlive them. They have
// richText off, which keeps TextSize from splitting them again.
std::vector<GuiPass::Piece> GuiPass::PiecesOf(std::string_view text, const GuiStyle& style) {
    GuiStyle plain = style;
    plain.richText = false;
    std::vector<Piece> pieces;
    std::vector<GuiStyle> around{plain};
    while (style.richText && !text.empty()) {
        const size_t end = text[0] == '<' ? text.find('>') : text.npos;
        if (end == text.npos) {
            const size_t next = std::min(text.find('<', 1), text.size());
            pieces.push_back({text.substr(0, next), around.back()});
            text.remove_prefix(next);
            continue;
        }
        const std::string tag(text.substr(1, end - 1));
        if (tag.starts_with('/')) {
            if (around.size() > 1) around.pop_back();
        } else {
            GuiStyle inside = around.back();
            if (tag == "b") inside.isBold = true;
            if (tag.starts_with("size="))
                inside.textSize = TryParseNumber<float>(tag.substr(5)).value_or(inside.textSize);
            if (tag.starts_with("color=")) inside.text = Colour::FromHex(tag.substr(6)).value_or(inside.text);
            // An unknown tag is pushed too, with the style unchanged, so that its closing tag
            // takes off the right level.
            around.push_back(inside);
        }
        text.remove_prefix(end + 1);
    }
    if (!style.richText) pieces.push_back({text, plain});
    return pieces;
}

Vector2 GuiPass::TextSize(std::string_view text, const GuiStyle& style, float wrapAt) {
    if (text.empty()) return {0, style.textSize};
    if (style.richText) {
        Vector2 whole(0, style.textSize);
        for (const Piece& piece : PiecesOf(text, style)) {
            const Vector2 size = TextSize(piece.text, piece.style, 0);
            whole = {whole.x + size.x, std::max(whole.y, size.y)};
        }
        return whole;
    }
    const ImVec2 size = FontOf(style)->CalcTextSizeA(style.textSize, FLT_MAX, std::max(wrapAt, 0.0f),
                                                     text.data(), text.data() + text.size());
    return {std::ceil(size.x) + 1, size.y};
}

std::optional<Vector4> GuiPass::UvOf(const Shared<Texture>& image) {
    std::vector<AtlasImage>& images = TheContext().images;
    const auto known = std::ranges::find(images, image, &AtlasImage::texture);
    if (known != images.end()) return known->uv;
    // A new image only queues here. BuildFonts gives it a place at the start of the next Run, and
    // until then the caller gets no coordinates. One without pixels is never queued.
    if (!image->GetPixels().rgba.empty()) images.push_back({image});
    return std::nullopt;
}

ImDrawList& GuiPass::DrawList() {
    ImDrawList& list = *ImGui::GetWindowDrawList();
    // Ask for the list again after a change of Gui::depth: this call is what closes the old range
    // of indices and opens the next.
    if (g_depths.back().depth != Gui::depth) {
        g_depths.back().end = list.IdxBuffer.Size;
        g_depths.push_back({Gui::depth, list.IdxBuffer.Size});
    }
    return list;
}

GuiEventType GuiPass::EventType() { return g_event; }
void GuiPass::UseEvent() { g_event = GuiEventType::Used; }
bool GuiPass::IsPointerDown() { return ImGui::IsMouseDown(0); }

const GuiEntry* GuiPass::Begin(GuiEntry entry) {
    const bool isArea = entry.kind == GuiEntry::Kind::Area, isGroup = entry.IsGroup();
    // RunPass opens one entry at the bottom, which is enough for an area; anything else needs a
    // group above it. Outside a pass nothing is open, so both throw.
    if (g_open.size() < (isArea ? 1 : 2))
        throw Error("Controls of a developer page can only be drawn by the debug panel");

    GuiEntry* found = nullptr;
    if (isArea)
        found = NextIn(g_areas, g_nextArea, std::move(entry));
    else if (GuiEntry* group = g_open.back().entry)
        found = NextIn(group->children, group->next, std::move(entry));

    // A group is pushed even if no entry was found, so that End stays in balance and its children
    // find nothing either. An area lies on the screen and so starts without the scrolling around
    // it.
    if (isGroup) g_open.push_back({found, isArea ? Vector2(0) : g_open.back().scrolled});
    if (IsMeasuring()) return nullptr;
    if (isArea && found) Clip(found->area, false);
    return found;
}

void GuiPass::End() {
    const OpenEntry closed = g_open.back();
    g_open.pop_back();
    if (closed.clips) ImGui::PopClipRect();
    // The group is popped before this, so a scroll view's rectangle is moved by the scrolling
    // around it and not by its own.
    if (closed.entry && !IsMeasuring()) g_lastRect = RectOf(*closed.entry);
}

const GuiEntry* GuiPass::OpenGroup() { return IsMeasuring() ? nullptr : g_open.back().entry; }
bool GuiPass::IsInRow() {
    return !g_open.empty() && g_open.back().entry && g_open.back().entry->kind == GuiEntry::Kind::Row;
}

void GuiPass::Scroll(const Box& viewport, const Vector2& position) {
    Clip(viewport, true);
    // Begin has already copied the offset of the groups around, so nested views add up: 30 outside
    // and 20 inside move a control by 50.
    g_open.back().scrolled += position;
}

Box GuiPass::RectOf(const GuiEntry& entry) {
    const Vector2 low = entry.low - g_open.back().scrolled;
    return {low, low + entry.size};
}

Box GuiPass::Show(GuiEntry::Kind kind, std::string_view text, const Box& rect) {
    g_controls.push_back({kind, std::string(text), rect});
    return g_lastRect = rect;
}

Box GuiPass::LastRect() { return g_lastRect; }

}  // namespace torvex
