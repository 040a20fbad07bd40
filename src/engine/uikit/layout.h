// Layout groups, which position their children, and the sizes that children prefer.
#pragma once

#include "engine/uikit/element.h"

namespace torvex {

// Where something stands in a larger area; also the lines of a text.
ENUM(Alignment, uint8_t, UpperLeft, UpperCentre, UpperRight, MiddleLeft, MiddleCentre, MiddleRight, LowerLeft,
     LowerCentre, LowerRight)

// 0 for left and lower, 0.5 for the middle, 1 for right and upper.
Vector2 FractionOf(Alignment alignment);

// A child is as large as its Rectangle's size says. Where that is 0, it gets what its text, picture or own
// children want. Its position then moves it from its place.
class LayoutGroup : public UiComponent {
    REGISTERED(LayoutGroup)
public:
    Vector4 m_padding{0};  // left, bottom, right, top
    Alignment m_alignment = Alignment::UpperLeft;

    // Along one axis, 0 for x. Children are given in order.
    virtual void Measure(Element& self, const std::vector<Element*>& children, int axis) const = 0;
    virtual void Arrange(const Element& self, const std::vector<Element*>& children, int axis) const = 0;

    void Join(Element& element) override { element.layout = this; }

protected:
    float Before(int axis) const { return axis == 0 ? m_padding.x : m_padding.y; }
    float Around(int axis) const { return axis == 0 ? m_padding.x + m_padding.z : m_padding.y + m_padding.w; }
    // low: from the lower left corner of the group.
    static void Give(const Element& child, int axis, float low, float size);
};

// Children in a line, one behind the other.
class Stack : public LayoutGroup {
    REGISTERED(Stack)
public:
    float m_spacing = 0;
    bool m_expandChildren = false;   // children share what is left over, also those that don't ask for it
    bool m_stretchChildren = false;  // children are as broad as the group

    void Measure(Element& self, const std::vector<Element*>& children, int axis) const override;
    void Arrange(const Element& self, const std::vector<Element*>& children, int axis) const override;

protected:
    virtual int Along() const = 0;
};

class Row : public Stack {  // from left to right
    REGISTERED(Row)
protected:
    int Along() const override { return 0; }
};

class Column : public Stack {  // from top to bottom
    REGISTERED(Column)
protected:
    int Along() const override { return 1; }
};

// Cells of one size, row by row.
class Grid : public LayoutGroup {
    REGISTERED(Grid)
public:
    Vector2 m_cellSize{100};
    Vector2 m_spacing{0};
    int m_columns = 0;  // 0 for as many as fit

    void Measure(Element& self, const std::vector<Element*>& children, int axis) const override;
    void Arrange(const Element& self, const std::vector<Element*>& children, int axis) const override;

private:
    int ColumnsIn(float width) const;
};

// What a child wants of the group above it. Numbers below 0 leave it to its content.
class LayoutItem : public UiComponent {
    REGISTERED(LayoutItem)
public:
    Vector2 m_minSize{-1}, m_preferredSize{-1};
    Vector2 m_grow{0};            // its share of what is left over
    bool m_growsToFit = false;    // its Rectangle's size is only the least: larger content widens it
    bool m_ignoreLayout = false;  // stands where its own Rectangle says

    void Join(Element& element) override { element.item = this; }
};

// Makes its node as large as the content wants.
class FitToContent : public UiComponent {
    REGISTERED(FitToContent)
public:
    bool m_width = true, m_height = true;

    void Join(Element& element) override { element.fit = this; }
};

}  // namespace torvex
