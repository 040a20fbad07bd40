/*
 * Turns the tree of entries that a layout pass has listed into places on the screen. For each
 * axis, Measure goes from the children up and finds the minimum and preferred lengths and whether
 * an entry expands; Arrange then goes from the area down and hands out the real room. The
 * horizontal axis must be finished first, because wrapped texts and scroll views read widths while
 * the vertical one is worked out. The results stay in the entries themselves.
 */
#include "engine/devgui/gui_layout.h"

#include "engine/devgui/gui_pass.h"

namespace torvex {
namespace {

using Kind = GuiEntry::Kind;
constexpr float kGap = 4;
constexpr float kNarrowestWrappedText = 120;
constexpr Vector2 kSliderSize{160, 20};

int AxisOf(const GuiEntry& group) { return group.kind == Kind::Row ? 0 : 1; }

// Flexible spaces only take what is left over: they bring no gap of their own.
bool HasGap(const GuiEntry& entry) {
    return entry.kind != Kind::Space || entry.options.width || entry.options.height;
}
// One gap fewer than the children that bring one, and none for an empty group: a label, a flexible
// space and a button have a single gap of 4.
float Gaps(const GuiEntry& group) {
    return kGap *
           static_cast<float>(std::max<ptrdiff_t>(std::ranges::count_if(group.children, HasGap) - 1, 0));
}

float PreferredByControl(const GuiEntry& entry, int axis) {
    if (entry.kind == Kind::Space) return 0;
    if (entry.kind == Kind::Slider) return kSliderSize[axis];
    if (entry.kind == Kind::Field && axis == 0) return kSliderSize.x;
    if (axis == 0)
        return GuiPass::TextSize(entry.text, entry.style, 0).x +
               (entry.kind == Kind::Toggle ? kGuiToggleSide : 0);
    // The width was set by Arrange on axis 0, so that must have run before. A wrap width of 0
    // means that nothing wraps.
    const float wrapAt = entry.style.wordWrap ? entry.size.x - Around(entry.style.padding).x : 0;
    return GuiPass::TextSize(entry.text, entry.style, wrapAt).y;
}

void Measure(GuiEntry& entry, int axis) {
    float preferred = entry.IsGroup() ? 0 : PreferredByControl(entry, axis);
    // A wrapping text can be squeezed to 120 units but is never widened to them: 300 gives a
    // minimum of 120, while 80 stays 80.
    float minimum =
        axis == 0 && entry.style.wordWrap ? std::min(preferred, kNarrowestWrappedText) : preferred;
    bool expands = entry.kind == Kind::Scroll || (axis == 0 && !entry.IsGroup() && entry.kind != Kind::Space);

    const bool isAlong = entry.IsGroup() && axis == AxisOf(entry);
    for (GuiEntry& child : entry.children) {
        Measure(child, axis);
        preferred = isAlong ? preferred + child.preferred[axis] : std::max(preferred, child.preferred[axis]);
        minimum = isAlong ? minimum + child.minimum[axis] : std::max(minimum, child.minimum[axis]);
        expands |= child.expands[axis];
    }
    const float around = (isAlong ? Gaps(entry) : 0) + Around(entry.style.padding)[axis];
    preferred += around;
    minimum += around;
    // Across, content is squeezed to its minimum before it has to scroll, so texts wrap first. The
    // next line drops the minimum so that the view can be smaller than its content, hence this
    // order.
    if (entry.kind == Kind::Scroll) entry.contentSize[axis] = axis == 0 ? minimum : preferred;
    if (entry.kind == Kind::Scroll) minimum = 0;

    const GuiOptions& options = entry.options;
    const std::optional<float> fixed = axis == 0 ? options.width : options.height;
    entry.minimum[axis] = fixed.value_or(std::max(minimum, axis == 0 ? options.minWidth.value_or(0) : 0));
    entry.preferred[axis] = fixed.value_or(std::max(preferred, entry.minimum[axis]));
    entry.minimum[axis] += Around(entry.style.margin)[axis];
    entry.preferred[axis] += Around(entry.style.margin)[axis];
    entry.expands[axis] =
        (axis == 0 ? options.expandWidth : options.expandHeight).value_or(expands && !fixed);
}

void Arrange(GuiEntry& entry, int axis, float low, float size);

// Children share what is left over, or give up what they have above their minimum.
void ArrangeAlong(GuiEntry& group, int axis, float at, float room) {
    float left = room - Gaps(group), slack = 0, expanding = 0;
    for (const GuiEntry& child : group.children) {
        left -= child.preferred[axis];
        slack += child.preferred[axis] - child.minimum[axis];
        expanding += child.expands[axis] ? 1 : 0;
    }
    bool isFirst = true;
    for (GuiEntry& child : group.children) {
        float length = child.preferred[axis];
        if (left > 0 && child.expands[axis]) length += left / expanding;
        // With a room of 364, a gap of 4 and preferred lengths of 200 and 200, 40 are missing. If
        // the minimums are 120 and 200, the slack is 80, so the first gives up half of its own and
        // gets 160.
        if (left < 0) length = Lerp(length, child.minimum[axis], Fraction(-left, 0, slack));
        if (HasGap(child) && !std::exchange(isFirst, false)) at += kGap;
        // Both edges are rounded while the running position is not, so errors don't add up along
        // the row: 10.4 to 30.7 becomes 10 to 31.
        Arrange(child, axis, std::round(at), std::round(at + length) - std::round(at));
        at += length;
    }
}

void Arrange(GuiEntry& entry, int axis, float low, float size) {
    low += Before(entry.style.margin)[axis];
    size -= Around(entry.style.margin)[axis];
    entry.low[axis] = low;
    entry.size[axis] = size;
    if (entry.kind == Kind::Scroll) {
        const float viewport = entry.ViewportSize()[axis];
        // A scrollbar that was asked for stays even if the content fits. The content is then
        // arranged over its full length, past the viewport if need be.
        entry.hasScrollbar[static_cast<size_t>(axis)] |= entry.contentSize[axis] > viewport;
        size = std::max(viewport, entry.contentSize[axis]);
    }
    const float at = low + Before(entry.style.padding)[axis], room = size - Around(entry.style.padding)[axis];
    if (axis == AxisOf(entry)) return ArrangeAlong(entry, axis, at, room);

    for (GuiEntry& child : entry.children) {
        const float length = child.expands[axis] ? room : std::min(child.preferred[axis], room);
        Arrange(child, axis, at, std::max(length, child.minimum[axis]));
    }
}

}  // namespace

// The vertical scrollbar always has its room: widths are settled before the height is known.
Vector2 GuiEntry::ViewportSize() const {
    const Vector2 scrollbars(GuiScroll::ScrollbarSize, hasScrollbar[0] ? GuiScroll::ScrollbarSize : 0);
    return glm::max(size - scrollbars, Vector2(0));
}

// Widths first, since the height of a text follows from its width.
void LayOutGuiArea(GuiEntry& area) {
    for (int axis = 0; axis < 2; ++axis) {
        Measure(area, axis);
        Arrange(area, axis, area.area.low[axis], area.area.Size()[axis]);
    }
}

}  // namespace torvex
