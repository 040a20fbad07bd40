#include "engine/devgui/gui_layout.h"

#include "engine/devgui/gui.h"
#include "engine/devgui/gui_pass.h"

namespace torvex {
namespace {

using Kind = GuiEntry::Kind;
constexpr float kGap = 4;
constexpr Vector2 kSliderSize{100, 24};

int AxisOf(const GuiEntry& group) { return group.kind == Kind::Row ? 0 : 1; }
std::optional<float> FixedLength(const GuiEntry& entry, int axis) {
    return axis == 0 ? entry.options.width : entry.options.height;
}
float Gaps(const GuiEntry& group) {
    return kGap * std::max(static_cast<float>(group.children.size()) - 1, 0.0f);
}

float WantedByControl(const GuiEntry& entry, int axis) {
    if (entry.kind == Kind::Space) return 0;
    if (entry.kind == Kind::Slider) return kSliderSize[axis];
    const float box = entry.kind == Kind::Toggle ? kGuiToggleSide : 0;
    if (axis == 0) return GuiPass::TextSize(entry.text, entry.style, 0).x + box;
    const float room = entry.kind == Kind::Field ? 0 : entry.size.x - entry.style.padding.x * 2 - box;
    return std::max(GuiPass::TextSize(entry.text, entry.style, room).y, box);
}

void Measure(GuiEntry& entry, int axis) {
    float wanted = entry.IsGroup() ? 0 : WantedByControl(entry, axis);
    bool expands = entry.kind == Kind::Scroll || (axis == 0 && !entry.IsGroup() && entry.kind != Kind::Space);
    for (GuiEntry& child : entry.children) {
        Measure(child, axis);
        wanted = axis == AxisOf(entry) ? wanted + child.wanted[axis] : std::max(wanted, child.wanted[axis]);
        expands |= child.expands[axis];
    }
    if (entry.IsGroup() && axis == AxisOf(entry)) wanted += Gaps(entry);
    wanted += entry.style.padding[axis] * 2;
    if (axis == 1) entry.contentHeight = wanted;

    const std::optional<float> fixed = FixedLength(entry, axis);
    entry.wanted[axis] = fixed.value_or(wanted);
    entry.expands[axis] =
        (axis == 0 ? entry.options.expandWidth : entry.options.expandHeight).value_or(expands && !fixed);
}

// A row that is too short shrinks what has no fixed width; a column does so with its scroll views.
bool CanShrink(const GuiEntry& entry, int axis) {
    return !FixedLength(entry, axis) && (axis == 0 || entry.kind == Kind::Scroll);
}

void Place(GuiEntry& entry, int axis, float low, float size) {
    entry.low[axis] = low;
    entry.size[axis] = size;
    float room = size - entry.style.padding[axis] * 2, at = low + entry.style.padding[axis];
    if (entry.kind == Kind::Scroll)
        room = axis == 0 ? room - GuiScroll::ScrollbarSize : std::max(room, entry.contentHeight);
    if (axis != AxisOf(entry)) {
        for (GuiEntry& child : entry.children)
            Place(child, axis, at, child.expands[axis] ? room : std::min(child.wanted[axis], room));
        return;
    }

    float left = room - Gaps(entry), shrinkable = 0, expanding = 0;
    for (const GuiEntry& child : entry.children) {
        left -= child.wanted[axis];
        shrinkable += CanShrink(child, axis) ? child.wanted[axis] : 0;
        expanding += child.expands[axis] ? 1 : 0;
    }
    for (GuiEntry& child : entry.children) {
        float length = child.wanted[axis];
        if (left > 0 && child.expands[axis]) length += left / expanding;
        if (left < 0 && CanShrink(child, axis) && shrinkable > 0)
            length *= std::max(1 + left / shrinkable, 0.0f);
        Place(child, axis, std::round(at), std::round(at + length) - std::round(at));
        at += length + kGap;
    }
}

}  // namespace

void LayOutGui(GuiEntry& top, const Vector2& low, const Vector2& size) {
    for (int axis = 0; axis < 2; ++axis) {
        Measure(top, axis);
        Place(top, axis, low[axis], size[axis]);
    }
}

}  // namespace torvex
