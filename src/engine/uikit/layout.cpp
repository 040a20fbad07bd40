/*
 * Sizes and places the children of a group, one axis at a time, in lines (Stack) and in grids.
 * Measure sums up what the children need at least and what they want, and leaves both in the
 * group's own Element. Arrange reads the group's area and hands each child its low edge and size
 * through Give. The width must be settled before the height is measured, since a grid's number of
 * rows follows from it. Distances run from the left and from the top until FromLow converts them.
 */
#include "engine/uikit/layout.h"

#include "engine/uikit/rectangle.h"

namespace torvex {
namespace {

// Space runs from the left, but from the top.
float FromLow(int axis, float distance, float size, float whole) {
    // A child's low edge counts from below: 10 from the top of a group 300 high, a child of 40
    // gets 300 - 10 - 40 = 250.
    return axis == 0 ? distance : whole - distance - size;
}

}  // namespace

DESCRIBE(LayoutGroup, UiComponent) { FIELDS(m_padding, m_alignment); }
DESCRIBE(Stack, LayoutGroup) { FIELDS(m_spacing, m_expandChildren, m_stretchChildren); }
DESCRIBE(Row, Stack) {}
DESCRIBE(Column, Stack) {}
DESCRIBE(Grid, LayoutGroup) { FIELDS(m_cellSize, m_spacing, m_columns); }
DESCRIBE(LayoutItem, UiComponent) {
    FIELDS(m_minSize, m_preferredSize, m_grow, m_growsToFit, m_ignoreLayout);
}
DESCRIBE(FitToContent, UiComponent) { FIELDS(m_width, m_height); }

// Relies on the order of Alignment, three to a row with the upper row first. LowerCentre is 7: x
// is 7 % 3 * 0.5 = 0.5, and y is 1 - 2 * 0.5 = 0.
Vector2 FractionOf(Alignment alignment) {
    const int place = static_cast<int>(alignment);
    return {static_cast<float>(place % 3) * 0.5f, 1 - static_cast<float>(place / 3) * 0.5f};
}

void LayoutGroup::Give(const Element& child, int axis, float low, float size) {
    child.rectangle->m_givenLow[static_cast<size_t>(axis)] = low;
    child.rectangle->m_givenSize[static_cast<size_t>(axis)] = size;
}

// ---------------------------------------------------------------- rows and columns

void Stack::Measure(Element& self, const std::vector<Element*>& children, int axis) const {
    float least = 0, wanted = 0;
    for (const Element* child : children) {
        if (axis == Along()) {
            least += child->least[axis];
            wanted += child->wanted[axis];
        } else {
            least = std::max(least, child->least[axis]);
            wanted = std::max(wanted, child->wanted[axis]);
        }
    }
    // One gap fewer than children. Without the check for none, size() - 1 would wrap round to a
    // huge number.
    const float gaps =
        axis == Along() && !children.empty() ? m_spacing * static_cast<float>(children.size() - 1) : 0;
    self.least[axis] = least + gaps + Around(axis);
    self.wanted[axis] = wanted + gaps + Around(axis);
}

void Stack::Arrange(const Element& self, const std::vector<Element*>& children, int axis) const {
    const float whole = self.area.Size()[axis], room = std::max(whole - Around(axis), 0.0f);
    const float share =
        axis == 0 ? FractionOf(m_alignment).x : 1 - FractionOf(m_alignment).y;  // from left, from top
    const float before = axis == 0 ? m_padding.x : m_padding.w;
    if (axis != Along()) {
        for (const Element* child : children) {
            const bool isBroad = m_stretchChildren || child->grow[axis] > 0;
            // The child's least size wins over the room, so it may stick out. room - size is then
            // below 0, and a share of 0.5 lets it stick out equally on both sides.
            const float size =
                isBroad ? room : std::min(child->wanted[axis], std::max(room, child->least[axis]));
            Give(*child, axis, FromLow(axis, before + (room - size) * share, size, whole), size);
        }
        return;
    }

    float least = 0, wanted = 0, grow = 0;
    for (const Element* child : children) {
        least += child->least[axis];
        wanted += child->wanted[axis];
        grow += m_expandChildren ? std::max(child->grow[axis], 1.0f) : child->grow[axis];
    }
    const float gaps = children.empty() ? 0 : m_spacing * static_cast<float>(children.size() - 1);
    const float left = room - gaps - wanted;
    // Too little room: all give way alike, down to the least that they need.
    const float shrink = left < 0 && wanted > least ? std::min(-left / (wanted - least), 1.0f) : 0;
    // Alignment matters only while no child grows; otherwise the children use up what is left
    // over.
    float at = before + (left > 0 && grow == 0 ? left * share : 0);
    for (const Element* child : children) {
        // With room for 130, children that want 100 and 60 and need 50 and 60 give a shrink of 30
        // / 50 = 0.6, so they get 70 and 60. At a shrink of 1 they stay at their least and may run
        // over the end.
        float size = Lerp(child->wanted[axis], child->least[axis], shrink);
        const float part = m_expandChildren ? std::max(child->grow[axis], 1.0f) : child->grow[axis];
        if (left > 0 && grow > 0) size += left * part / grow;
        Give(*child, axis, FromLow(axis, at, size, whole), size);
        at += size + m_spacing;
    }
}

// ---------------------------------------------------------------- grids

int Grid::ColumnsIn(float width) const {
    if (m_columns > 0) return m_columns;
    // n columns have only n - 1 gaps, so one gap is added to the width: 320 with cells of 100 and
    // gaps of 10 gives 330 / 110 = 3.
    const float fitting = (width - Around(0) + m_spacing.x) / std::max(m_cellSize.x + m_spacing.x, 1e-3f);
    // The small addition keeps an exact fit from losing a column to rounding. However narrow the
    // group, there is one column, so callers can divide by the result.
    return std::clamp(ToInt32(std::clamp(fitting + 1e-3f, 1.0f, 1e6f)), 1, 1'000'000);
}

void Grid::Measure(Element& self, const std::vector<Element*>& children, int axis) const {
    const int count = static_cast<int>(children.size());
    const int columns = axis == 1 ? ColumnsIn(self.area.Size().x) : m_columns > 0 ? m_columns : count;
    const int cells = axis == 0 ? std::min(columns, count) : (count + columns - 1) / std::max(columns, 1);
    const float length =
        cells == 0 ? 0 : static_cast<float>(cells) * (m_cellSize[axis] + m_spacing[axis]) - m_spacing[axis];
    self.wanted[axis] = length + Around(axis);
    // With a free number of columns the grid wants all children in one row, but can do with a
    // single column. Its height has nothing to give.
    self.least[axis] = axis == 0 && m_columns == 0 ? m_cellSize.x + Around(0) : self.wanted[axis];
}

void Grid::Arrange(const Element& self, const std::vector<Element*>& children, int axis) const {
    const int count = static_cast<int>(children.size());
    const int columns = ColumnsIn(self.area.Size().x);
    const int cells = axis == 0 ? std::min(columns, count) : (count + columns - 1) / columns;
    const float whole = self.area.Size()[axis];
    const float length = static_cast<float>(cells) * (m_cellSize[axis] + m_spacing[axis]) - m_spacing[axis];
    const float share = axis == 0 ? FractionOf(m_alignment).x : 1 - FractionOf(m_alignment).y;
    // The block of cells is aligned as a whole, so a last row that isn't full starts at the same
    // left edge as the others.
    const float start = (axis == 0 ? m_padding.x : m_padding.w) + (whole - Around(axis) - length) * share;
    for (int i = 0; i < count; ++i) {
        const int cell = axis == 0 ? i % columns : i / columns;
        const float at = start + static_cast<float>(cell) * (m_cellSize[axis] + m_spacing[axis]);
        Give(*children[static_cast<size_t>(i)], axis, FromLow(axis, at, m_cellSize[axis], whole),
             m_cellSize[axis]);
    }
}

}  // namespace torvex
