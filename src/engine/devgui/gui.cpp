#include "engine/devgui/gui.h"

#include <imgui/imgui.h>
#include <imgui/imgui_internal.h>

#include "core/format.h"
#include "engine/devgui/gui_pass.h"

namespace torvex {
namespace {

using Kind = GuiEntry::Kind;
constexpr float kRadius = 4;
constexpr Colour kAccent{0.85f, 1, 0.18f};

ImGuiID g_dragged = 0;  // the slider or scroll view that last had the finger; no other view takes it away

ImVec2 ToLibrary(const Vector2& v) { return {v.x, v.y}; }
Colour Product(const Colour& a, const Colour& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
uint32_t Tinted(const Colour& colour) {
    return PackColour(GuiColours::Alpha(Product(colour, Gui::colour), Gui::enabled ? 1 : 0.4f));
}

Box PlaceOf(const GuiEntry& entry) {
    const Vector2 low = entry.low - Vector2(0, GuiPass::scrolled);
    return {low, low + entry.size};
}

void Fill(const Box& place, const Colour& colour) {
    if (!ImGui::IsRectVisible(ToLibrary(place.low), ToLibrary(place.high))) return;
    ImGui::GetWindowDrawList()->AddRectFilled(ToLibrary(place.low), ToLibrary(place.high), Tinted(colour),
                                              kRadius);
}
void FillFace(const Box& place, const Colour& colour) { Fill(place, Product(colour, Gui::backgroundColour)); }

void Write(const Box& place, std::string_view text, const GuiStyle& style) {
    if (text.empty()) return;
    const Vector2 room = place.Size() - style.padding * 2.0f;
    const Vector2 free = room - GuiPass::TextSize(text, style, room.x);
    const ImFont* font = GuiPass::FontOf(style);
    ImGui::GetWindowDrawList()->AddText(
        font, font->FontSize, ToLibrary(place.low + style.padding + free * Vector2(style.alignment, 0.5f)),
        Tinted(style.text), text.data(), text.data() + text.size(), room.x);
}

// The place of the next control; none in the first pass.
std::optional<Box> Next(Kind kind, std::string_view text, const GuiStyle& style, GuiOptions options) {
    const GuiEntry* entry = GuiPass::Begin({kind, style, options, std::string(text)});
    if (!entry) return std::nullopt;
    return GuiPass::Controls().emplace_back(GuiPass::Shown{kind, std::string(text), PlaceOf(*entry)}).place;
}

// Controls are told apart by their order, so a caption may change while it is held.
ImGuiID IdOfLastControl() {
    return ImGui::GetCurrentWindow()->GetID(static_cast<int>(GuiPass::Controls().size()));
}

struct Press {
    bool isClicked = false, isHeld = false, isHovered = false;
};
Press TakePress(const Box& place, ImGuiID id) {
    Press press;
    const ImRect box(ToLibrary(place.low), ToLibrary(place.high));
    if (Gui::enabled && ImGui::ItemAdd(box, id))
        press.isClicked = ImGui::ButtonBehavior(box, id, &press.isHovered, &press.isHeld);
    return press;
}

int Resize(ImGuiInputTextCallbackData* data) {
    std::string& text = *static_cast<std::string*>(data->UserData);
    text.resize(static_cast<size_t>(data->BufTextLen));
    data->Buf = text.data();
    return 0;
}

// How far the wheel or a finger moves a scroll view in this frame. The innermost view takes it.
float TakeScrolling(const Box& place, ImGuiID id) {
    ImGuiIO& io = ImGui::GetIO();
    constexpr float kWheelStep = 48, kDragDistance = 8;
    if (place.Holds({io.MousePos.x, io.MousePos.y}) && io.MouseWheel != 0)
        return -std::exchange(io.MouseWheel, 0) * kWheelStep;

    const ImGuiID held = ImGui::GetActiveID();
    if (held == id && !io.MouseDown[0]) ImGui::ClearActiveID();
    if (!io.MouseDown[0]) return 0;
    if (held == id) {
        ImGui::KeepAliveID(id);
        return -io.MouseDelta.y;
    }
    const Vector2 start(io.MouseClickedPos[0].x, io.MouseClickedPos[0].y);
    if (place.Holds(start) && (held == 0 || held != g_dragged) &&
        std::abs(io.MousePos.y - start.y) > kDragDistance) {
        ImGui::SetActiveID(g_dragged = id, ImGui::GetCurrentWindow());
        return start.y - io.MousePos.y;
    }
    return 0;
}

}  // namespace

// ---------------------------------------------------------------- controls

void Gui::Label(std::string_view text, GuiOptions options) { Label(text, GuiStyle::kLabel, options); }
void Gui::Label(std::string_view text, const GuiStyle& style, GuiOptions options) {
    const std::optional<Box> place = Next(Kind::Label, text, style, options);
    if (!place) return;
    FillFace(*place, style.background);
    Write(*place, text, style);
}

bool Gui::Button(std::string_view text, GuiOptions options) {
    return Button(text, GuiStyle::kButton, options);
}
bool Gui::Button(std::string_view text, const GuiStyle& style, GuiOptions options) {
    const std::optional<Box> place = Next(Kind::Button, text, style, options);
    if (!place) return false;
    const Press press = TakePress(*place, IdOfLastControl());
    FillFace(*place, press.isHeld ? Lerp(style.background, Colour::kBlack, 0.3f)
                                  : Lerp(style.background, Colour::kWhite, press.isHovered ? 0.1f : 0));
    Write(*place, text, style);
    return press.isClicked;
}

bool Gui::Toggle(bool value, std::string_view text, GuiOptions options) {
    const std::optional<Box> place = Next(Kind::Toggle, text, GuiStyle::kLabel, options);
    if (!place) return value;
    value ^= TakePress(*place, IdOfLastControl()).isClicked;
    const Vector2 middle(place->low.x + kGuiToggleSide / 2, place->Centre().y), half(kGuiToggleSide / 2);
    FillFace({middle - half, middle + half}, GuiStyle::kButton.background);
    if (value) Fill({middle - half * 0.55f, middle + half * 0.55f}, kAccent);
    Write({place->low + Vector2(kGuiToggleSide, 0), place->high}, text, GuiStyle::kLabel);
    return value;
}

float Gui::Slider(float value, float least, float most, GuiOptions options) {
    const std::optional<Box> place = Next(Kind::Slider, "", {}, options);
    if (!place) return value;
    constexpr Vector2 kHalfKnob{6, 10};
    const float left = place->low.x + kHalfKnob.x, right = place->high.x - kHalfKnob.x, y = place->Centre().y;
    if (TakePress(*place, IdOfLastControl()).isHeld) {
        g_dragged = IdOfLastControl();
        value = Lerp(least, most, Fraction(ImGui::GetIO().MousePos.x, left, right));
    }
    const Vector2 knob(Lerp(left, right, Fraction(value, least, most)), y);
    FillFace({{left, y - 3}, {right, y + 3}}, GuiStyle::kButton.background);
    Fill({knob - kHalfKnob, knob + kHalfKnob}, kAccent);
    return value;
}

std::string Gui::TextField(std::string text, GuiOptions options) {
    const GuiStyle& style = GuiStyle::kField;
    const std::optional<Box> place = Next(Kind::Field, text, style, options);
    if (!place) return text;
    ImGui::SetCursorScreenPos(ToLibrary(place->low));
    ImGui::SetNextItemWidth(place->Size().x);
    ImGui::PushID(static_cast<int>(GuiPass::Controls().size()));
    ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, ToLibrary(style.padding));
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
    const GuiOptions cell = Width(0) | ExpandWidth(true);  // all alike
    GuiStyle chosen = GuiStyle::kButton;
    chosen.background = chosen.text;
    chosen.text = Colour::kBlack;
    for (int first = 0; first < count; first += columns) {
        const GuiHorizontal row;
        for (int i = first; i < first + columns; ++i)
            if (i >= count)
                FlexibleSpace();
            else if (Button(texts[static_cast<size_t>(i)], i == before ? chosen : GuiStyle::kButton, cell))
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
bool Gui::IsMeasuring() { return GuiPass::IsMeasuring(); }

bool GuiThings::Toggle(bool& value, std::string_view label, GuiOptions options) {
    const bool now = Gui::Toggle(value, label.empty() ? "" : " " + std::string(label), options);
    return std::exchange(value, now) != now;
}

bool GuiThings::Slider(float& value, std::string_view label, float least, float most) {
    const GuiHorizontal row;
    Gui::Label(label, Width(180));
    const float now = Gui::Slider(value, least, most);
    Gui::Label(Format("{0:0.###}", now), Width(64));
    return std::exchange(value, now) != now;
}

// ---------------------------------------------------------------- scopes

GuiGroup::GuiGroup(Way way, GuiAlign align, bool enable, const GuiStyle& style, GuiOptions options)
    : GuiEnable(enable), Align(align) {
    if (const GuiEntry* entry =
            GuiPass::Begin({way == Way::Horizontal ? Kind::Row : Kind::Column, style, options}))
        FillFace(PlaceOf(*entry), style.background);
    if (Align == GuiAlign::Right || Align == GuiAlign::Bottom || Align == GuiAlign::Centre)
        Gui::FlexibleSpace();
}

GuiGroup::~GuiGroup() {
    if (Align == GuiAlign::Left || Align == GuiAlign::Top || Align == GuiAlign::Centre) Gui::FlexibleSpace();
    GuiPass::End();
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

GuiScrollContainer::GuiScrollContainer(GuiScroll& scroll, GuiOptions options) : Scroll(scroll) {
    const GuiEntry* entry = GuiPass::Begin({Kind::Scroll, {}, options});
    if (!entry) return;
    const Box place = PlaceOf(*entry);
    ImGui::PushClipRect(ToLibrary(place.low), ToLibrary(place.high), true);
    m_shownAt = std::round(
        std::clamp(Scroll.GetPosition().y, 0.0f, std::max(entry->contentHeight - entry->size.y, 0.0f)));
    GuiPass::scrolled += m_shownAt;
}

GuiScrollContainer::~GuiScrollContainer() {
    const GuiEntry* entry = GuiPass::OpenGroup();
    GuiPass::End();
    if (!entry) return;
    GuiPass::scrolled -= m_shownAt;
    const Box place = PlaceOf(*entry);
    if (const float range = entry->contentHeight - entry->size.y; range > 0) {
        const float length = std::max(entry->size.y * entry->size.y / entry->contentHeight, 24.0f);
        const Box rail{{place.high.x - GuiScroll::ScrollbarSize, place.low.y}, place.high};
        const float top = Lerp(rail.low.y, rail.high.y - length, m_shownAt / range);
        Fill({{rail.low.x + 7, top}, {rail.high.x, top + length}}, GuiStyle::kButton.background);

        // A finger drags the content; on the rail it drags the bar.
        const ImGuiIO& io = ImGui::GetIO();
        const bool isOnRail =
            io.MouseDown[0] && rail.Holds({io.MouseClickedPos[0].x, io.MouseClickedPos[0].y});
        const float moved = TakeScrolling(place, ImGui::GetID(&Scroll)) *
                            (isOnRail ? -entry->contentHeight / entry->size.y : 1);
        Scroll.SetPosition({0, std::clamp(m_shownAt + moved, 0.0f, range)});
    }
    ImGui::PopClipRect();
}

}  // namespace torvex
