#include "engine/devgui/gui.h"

#include <imgui/imgui.h>
#include <imgui/imgui_internal.h>

#include "core/debug.h"
#include "engine/devgui/gui_pass.h"

namespace torvex {
namespace {

using Kind = GuiEntry::Kind;
constexpr float kRadius = 4;

ImGuiID g_dragged = 0;  // the slider or scroll view that last had the finger; no other view takes it away

ImVec2 ToImGui(const Vector2& v) { return {v.x, v.y}; }
Vector2 FromImGui(const ImVec2& v) { return {v.x, v.y}; }
Colour Product(const Colour& a, const Colour& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
uint32_t Tinted(const Colour& colour) {
    return PackColour(GuiColours::Alpha(Product(colour, Gui::colour), Gui::enabled ? 1 : 0.4f));
}

void Fill(const Box& rect, const Colour& colour) {
    if (!ImGui::IsRectVisible(ToImGui(rect.low), ToImGui(rect.high))) return;
    GuiPass::DrawList().AddRectFilled(ToImGui(rect.low), ToImGui(rect.high), Tinted(colour), kRadius);
}
void FillFace(const Box& rect, const Colour& colour) { Fill(rect, Product(colour, Gui::backgroundColour)); }

void Write(const Box& rect, std::string_view text, const GuiStyle& style) {
    if (text.empty() || !ImGui::IsRectVisible(ToImGui(rect.low), ToImGui(rect.high))) return;
    const Vector2 room = rect.Size() - Around(style.padding);
    const float wrapAt = style.wordWrap ? room.x : 0;
    const Vector2 free = room - GuiPass::TextSize(text, style, wrapAt);
    Vector2 place = rect.low + Before(style.padding) + free * Vector2(style.alignment, 0.5f);
    for (const GuiPass::Piece& piece : GuiPass::PiecesOf(text, style)) {
        GuiPass::DrawList().AddText(GuiPass::FontOf(piece.style), piece.style.textSize, ToImGui(place),
                                    Tinted(piece.style.text), piece.text.data(),
                                    piece.text.data() + piece.text.size(), wrapAt);
        if (style.richText) place.x += GuiPass::TextSize(piece.text, piece.style, 0).x;
    }
}

// As large as it is, or as there is room.
void ShowImage(const Box& rect, const Shared<Texture>& image, const GuiStyle& style) {
    const std::optional<Vector4> uv = image ? GuiPass::UvOf(image) : std::nullopt;
    const Vector2 room = rect.Size() - Around(style.padding);
    if (!uv || room.x <= 0 || room.y <= 0) return;
    const Vector2 whole(image->Width(), image->Height());
    const Vector2 size = whole * std::min({1.0f, room.x / whole.x, room.y / whole.y});
    const Vector2 low = rect.low + Before(style.padding) + (room - size) * Vector2(style.alignment, 0.5f);
    GuiPass::DrawList().AddImage(ImGui::GetIO().Fonts->TexID, ToImGui(low), ToImGui(low + size),
                                 {uv->x, uv->y}, {uv->z, uv->w}, Tinted(Colour::kWhite));
}

// The rectangle of the next control; none in the layout pass.
std::optional<Box> Next(Kind kind, std::string_view text, const GuiStyle& style, GuiOptions options) {
    const GuiEntry* entry = GuiPass::Begin({kind, style, options, std::string(text)});
    if (!entry) return std::nullopt;
    return GuiPass::Show(kind, text, GuiPass::RectOf(*entry));
}

// Controls are told apart by their order, so a caption may change while it is held.
ImGuiID IdOfLastControl() {
    return ImGui::GetCurrentWindow()->GetID(static_cast<int>(GuiPass::Controls().size()));
}

struct Press {
    bool isClicked = false, isHeld = false, isHovered = false;
};
Press TakePress(const Box& rect) {
    Press press;
    const ImGuiID id = IdOfLastControl();
    const ImRect box(ToImGui(rect.low), ToImGui(rect.high));
    if (!Gui::enabled || !ImGui::ItemAdd(box, id)) return press;

    const bool wasHeld = ImGui::GetActiveID() == id;
    press.isClicked = ImGui::ButtonBehavior(box, id, &press.isHovered, &press.isHeld);
    if (press.isHeld != wasHeld) GuiPass::UseEvent();
    return press;
}

bool DrawButton(const Box& rect, std::string_view text, const GuiStyle& style) {
    const Press press = TakePress(rect);
    FillFace(rect, press.isHeld ? Lerp(style.background, Colour::kBlack, 0.3f)
                                : Lerp(style.background, Colour::kWhite, press.isHovered ? 0.1f : 0));
    Write(rect, text, style);
    return press.isClicked;
}

int Resize(ImGuiInputTextCallbackData* data) {
    std::string& text = *static_cast<std::string*>(data->UserData);
    text.resize(static_cast<size_t>(data->BufTextLen));
    data->Buf = text.data();
    return 0;
}

// How far a finger drags a scroll view in this frame. The innermost view takes the drag.
Vector2 HandleDrag(const Box& view, ImGuiID id) {
    constexpr float kDragDistance = 8;
    const ImGuiIO& io = ImGui::GetIO();
    const ImGuiID held = ImGui::GetActiveID();
    if (held == id && !io.MouseDown[0]) ImGui::ClearActiveID();
    if (!io.MouseDown[0]) return Vector2(0);
    if (held == id) {
        ImGui::KeepAliveID(id);
        return FromImGui(io.MouseDelta);
    }
    const Vector2 start = FromImGui(io.MouseClickedPos[0]), moved = FromImGui(io.MousePos) - start;
    if (!view.Holds(start) || (held != 0 && held == g_dragged) || glm::length(moved) <= kDragDistance)
        return Vector2(0);
    ImGui::SetActiveID(g_dragged = id, ImGui::GetCurrentWindow());
    return moved;
}

float TakeWheel(const Box& view) {
    constexpr float kWheelStep = 48;
    ImGuiIO& io = ImGui::GetIO();
    return view.Holds(FromImGui(io.MousePos)) ? std::exchange(io.MouseWheel, 0) * kWheelStep : 0;
}

Vector4 Without(Vector4 sides, StripEdge edges) {
    constexpr StripEdge kSides[] = {StripEdge::Left, StripEdge::Top, StripEdge::Right, StripEdge::Bottom};
    for (int i = 0; i < 4; ++i)
        if ((static_cast<int>(edges) & static_cast<int>(kSides[i])) != 0) sides[i] = 0;
    return sides;
}

// The strip at the lower (axis 0) or right (axis 1) edge of a view.
Box ScrollbarOf(const Box& view, const Box& visible, int axis) {
    return axis == 0 ? Box{{view.low.x, visible.high.y}, {visible.high.x, view.high.y}}
                     : Box{{visible.high.x, view.low.y}, {view.high.x, visible.high.y}};
}

void DrawScrollbar(Box bar, int axis, float visibleShare, float position) {
    constexpr float kShortestThumb = 24, kInset = 7;
    const float length = std::max(bar.Size()[axis] * visibleShare, kShortestThumb);
    bar.low[axis] = Lerp(bar.low[axis], bar.high[axis] - length, position);
    bar.high[axis] = bar.low[axis] + length;
    bar.low[1 - axis] += kInset;
    Fill(bar, Gui::skin.button.background);
}

}  // namespace

// ---------------------------------------------------------------- styles

DESCRIBE_VALUE(GuiStyle) {
    FIELDS(background, text, padding, margin, alignment, textSize, isBold, wordWrap, richText);
}
DESCRIBE_VALUE(GuiSkin) { FIELDS(label, button, box, textField, accent, customStyles); }

GuiStyle GuiStyle::Align(float newAlignment) const {
    GuiStyle copy = *this;
    copy.alignment = newAlignment;
    return copy;
}
GuiStyle GuiStyle::Bold() const {
    GuiStyle copy = *this;
    copy.isBold = true;
    return copy;
}
GuiStyle GuiStyle::Colourise(const Colour& newText) const {
    GuiStyle copy = *this;
    copy.text = newText;
    return copy;
}
GuiStyle GuiStyle::TextSize(float newSize) const {
    GuiStyle copy = *this;
    copy.textSize = newSize;
    return copy;
}
GuiStyle GuiStyle::RichText() const {
    GuiStyle copy = *this;
    copy.richText = true;
    copy.wordWrap = false;
    return copy;
}
GuiStyle GuiStyle::StripPadding(StripEdge edges) const {
    GuiStyle copy = *this;
    copy.padding = Without(copy.padding, edges);
    return copy;
}
GuiStyle GuiStyle::StripMargin(StripEdge edges) const {
    GuiStyle copy = *this;
    copy.margin = Without(copy.margin, edges);
    return copy;
}

// ---------------------------------------------------------------- controls

void Gui::Label(std::string_view text, GuiOptions options) { Label(text, skin.label, options); }
void Gui::Label(std::string_view text, const GuiStyle& style, GuiOptions options) {
    const std::optional<Box> rect = Next(Kind::Label, text, style, options);
    if (!rect) return;
    FillFace(*rect, style.background);
    Write(*rect, text, style);
}

bool Gui::Button(std::string_view text, GuiOptions options) { return Button(text, skin.button, options); }
bool Gui::Button(std::string_view text, const GuiStyle& style, GuiOptions options) {
    const std::optional<Box> rect = Next(Kind::Button, text, style, options);
    return rect && DrawButton(*rect, text, style);
}
bool Gui::Button(const Box& rect, std::string_view text, const GuiStyle& style) {
    return !IsMeasuring() && DrawButton(GuiPass::Show(Kind::Button, text, rect), text, style);
}

bool Gui::Toggle(bool value, std::string_view text, GuiOptions options) {
    GuiStyle style = skin.label;
    style.wordWrap = false;
    const std::optional<Box> rect = Next(Kind::Toggle, text, style, options);
    if (!rect) return value;
    value ^= TakePress(*rect).isClicked;
    const Vector2 middle(rect->low.x + kGuiToggleSide / 2, rect->Centre().y), half(kGuiToggleSide / 2);
    FillFace({middle - half, middle + half}, skin.button.background);
    if (value) Fill({middle - half * 0.55f, middle + half * 0.55f}, skin.accent);
    Write({rect->low + Vector2(kGuiToggleSide, 0), rect->high}, text, style);
    return value;
}

float Gui::Slider(float value, float min, float max, GuiOptions options) {
    const std::optional<Box> rect = Next(Kind::Slider, "", {}, options);
    if (!rect) return value;
    constexpr Vector2 kHalfHandle{6, 10};
    const float left = rect->low.x + kHalfHandle.x, right = rect->high.x - kHalfHandle.x,
                y = rect->Centre().y;
    if (TakePress(*rect).isHeld) {
        g_dragged = IdOfLastControl();
        value = Lerp(min, max, Fraction(ImGui::GetIO().MousePos.x, left, right));
    }
    const Vector2 handle(Lerp(left, right, Fraction(value, min, max)), y);
    FillFace({{left, y - 3}, {right, y + 3}}, skin.button.background);
    Fill({handle - kHalfHandle, handle + kHalfHandle}, skin.accent);
    return value;
}

std::string Gui::TextField(std::string text, GuiOptions options) {
    const GuiStyle& style = skin.textField;
    const std::optional<Box> rect = Next(Kind::Field, text, style, options);
    if (!rect) return text;
    ImGui::SetCursorScreenPos(ToImGui(rect->low));
    ImGui::SetNextItemWidth(rect->Size().x);
    ImGui::PushID(static_cast<int>(GuiPass::Controls().size()));
    ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, ToImGui(Before(style.padding)));
    ImGui::PushStyleColor(ImGuiCol_FrameBg, Tinted(style.background));
    ImGui::PushStyleColor(ImGuiCol_Text, Tinted(style.text));
    ImGui::InputText("##text", text.data(), text.capacity() + 1,
                     ImGuiInputTextFlags_CallbackResize | (enabled ? 0 : ImGuiInputTextFlags_ReadOnly),
                     Resize, &text);
    ImGui::PopStyleColor(2);
    ImGui::PopStyleVar();
    ImGui::PopID();
    return text;
}

int Gui::SelectionGrid(int selected, const std::vector<std::string>& texts, int columns) {
    const int count = static_cast<int>(texts.size()), before = selected;
    columns = std::max(columns, 1);
    GuiStyle chosen = skin.button.Colourise(Colour::kBlack);
    chosen.background = skin.button.text;
    float widest = 0;
    for (const std::string& text : texts) widest = std::max(widest, GuiPass::TextSize(text, chosen, 0).x);
    const GuiOptions cell = Width(widest + Around(chosen.padding).x) | ExpandWidth(true);

    for (int first = 0; first < count; first += columns) {
        const GuiHorizontal row;
        for (int i = first; i < first + columns; ++i)
            if (i >= count)
                GuiPass::Begin({Kind::Space, {}, cell});
            else if (Button(texts[static_cast<size_t>(i)], i == before ? chosen : skin.button, cell))
                selected = i;
    }
    return selected;
}

void Gui::Space(float length) {
    GuiPass::Begin({Kind::Space, {}, GuiPass::IsInRow() ? Width(length) : Height(length)});
}
void Gui::FlexibleSpace() {
    GuiPass::Begin({Kind::Space, {}, GuiPass::IsInRow() ? ExpandWidth(true) : ExpandHeight(true)});
}

bool Gui::IsMeasuring() { return EventType() == GuiEventType::Layout; }
GuiEventType Gui::EventType() { return GuiPass::EventType(); }
Box Gui::LastRect() { return GuiPass::LastRect(); }

bool GuiThings::Toggle(bool& value, std::string_view label, GuiOptions options) {
    const bool now = Gui::Toggle(value, label.empty() ? "" : " " + std::string(label), options);
    return std::exchange(value, now) != now;
}

bool GuiThings::Slider(float& value, std::string_view label, float min, float max) {
    const GuiHorizontal row;
    Gui::Label(label, Width(180));
    const float now = Gui::Slider(value, min, max);
    Gui::Label(Format("{0:0.###}", now), Width(80));
    return std::exchange(value, now) != now;
}

// ---------------------------------------------------------------- scopes

void GuiGroup::Start(const GuiContent& content, const GuiStyle& style, const GuiOptions& options) {
    if (std::exchange(Started, true)) throw Error("Start() called again!");
    StartGroup(content, style, options);
    StartAlignment();
}

void GuiGroup::Dispose() {
    if (!std::exchange(Started, false)) return;
    EndAlignment();
    EndGroup();
}

void GuiGroup::EndGroup() { GuiPass::End(); }

void GuiGroup::StartLine(Direction direction, const GuiContent& content, const GuiStyle& style,
                         const GuiOptions& options) {
    const Kind kind = direction == Direction::Horizontal ? Kind::Row : Kind::Column;
    if (const GuiEntry* entry = GuiPass::Begin({kind, style, options}))
        DrawContent(GuiPass::RectOf(*entry), content, style);
}

void GuiArea::StartGroup(const GuiContent& content, const GuiStyle& style, const GuiOptions&) {
    if (const GuiEntry* entry = GuiPass::Begin({.kind = Kind::Area, .style = style, .area = Area}))
        DrawContent(entry->area, content, style);
}

void GuiGroup::DrawContent(const Box& rect, const GuiContent& content, const GuiStyle& style) {
    FillFace(rect, style.background);
    ShowImage(rect, content.image, style);
    Write(rect, content.text, style);
}

void GuiGroup::StartAlignment() const {
    if (Align == GuiAlign::Right || Align == GuiAlign::Bottom || Align == GuiAlign::Centre)
        Gui::FlexibleSpace();
}
void GuiGroup::EndAlignment() const {
    if (Align == GuiAlign::Left || Align == GuiAlign::Top || Align == GuiAlign::Centre) Gui::FlexibleSpace();
}

GuiColour::GuiColour(Colour& tint, const Colour& colour, Mode mode) : m_tint(tint), Original(tint) {
    switch (mode) {
        case Mode::Replace: tint = colour; break;
        case Mode::Tint: tint = Product(colour, Original); break;
        case Mode::Additive:
            tint = {tint.r + colour.r, tint.g + colour.g, tint.b + colour.b, tint.a + colour.a};
            break;
    }
}

GuiSkinOverride::GuiSkinOverride(std::string_view styleName, const GuiStyle& style) {
    const Field* field = GuiSkin::StaticType().FindField(styleName);
    if (!field || field->shape != &ShapeOf<GuiStyle>()) {
        Debug::LogError("Failed to get property \"{0}\" in type {1}", styleName, GuiSkin::StaticType().name);
        return;
    }
    m_slot = static_cast<GuiStyle*>(field->In(&Gui::skin));
    Original = std::exchange(*m_slot, style);
}

// ---------------------------------------------------------------- scroll views

Vector2 GuiScroll::GetPosition() {
    if (Gui::IsMeasuring()) Scrolled = std::exchange(Position, PendingPosition) != PendingPosition;
    return Position;
}

GuiScrollContainer::GuiScrollContainer(GuiScroll& scroll, const GuiStyle& style, bool alwaysShowHorizontal,
                                       bool alwaysShowVertical, GuiOptions options)
    : Scroll(scroll) {
    const Vector2 position = Scroll.GetPosition();
    const GuiEntry* entry = GuiPass::Begin({.kind = Kind::Scroll,
                                            .style = style,
                                            .options = options,
                                            .hasScrollbar = {alwaysShowHorizontal, alwaysShowVertical}});
    if (!entry) return;

    Scroll.ContainerRect = GuiPass::RectOf(*entry);
    Scroll.VisibleRect = {Scroll.ContainerRect.low, Scroll.ContainerRect.low + entry->ViewportSize()};
    FillFace(Scroll.ContainerRect, style.background);
    Position = glm::round(glm::clamp(position, Vector2(0), entry->ScrollRange()));
    GuiPass::Scroll(Scroll.VisibleRect, Position);
}

GuiScrollContainer::~GuiScrollContainer() {
    const GuiEntry* entry = GuiPass::OpenGroup();
    if (entry) Scroll.LastContentRect = Gui::LastRect();
    GuiPass::End();
    if (!entry) return;

    // A finger drags the content; on a scrollbar it drags the thumb.
    const Box& view = Scroll.ContainerRect;
    const Vector2 range = entry->ScrollRange(), visible = entry->ViewportSize();
    Vector2 moved = range == Vector2(0) ? Vector2(0) : -HandleDrag(view, ImGui::GetID(&Scroll));
    for (int axis = 0; axis < 2; ++axis) {
        if (!entry->hasScrollbar[static_cast<size_t>(axis)] || visible[axis] <= 0) continue;
        const Box bar = ScrollbarOf(view, Scroll.VisibleRect, axis);
        const float visibleShare = visible[axis] / (visible[axis] + range[axis]);
        DrawScrollbar(bar, axis, visibleShare, Fraction(Position[axis], 0, range[axis]));
        if (bar.Holds(FromImGui(ImGui::GetIO().MouseClickedPos[0]))) moved[axis] /= -visibleShare;
    }
    if (range.y > 0) moved.y -= TakeWheel(view);
    if (moved != Vector2(0)) Scroll.UpdatePosition(glm::clamp(Position + moved, Vector2(0), range));
}

}  // namespace torvex
