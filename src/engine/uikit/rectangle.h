// The anchored rectangle of a UI node. Units are those of its canvas; x points right, y up.
#pragma once

#include "engine/uikit/element.h"

namespace torvex {

// A node below a canvas that has no rectangle covers its parent.
class Rectangle : public UiComponent {
    REGISTERED(Rectangle)
public:
    // Left, bottom, right and top edge as shares of the parent. The rectangle stretches between them; where they
    // meet in a point, it keeps its distance from it.
    Vector4 anchor{0, 0, 1, 1};
    Vector2 pivot{0.5f};  // the spot of its own that position places, and that it turns about
    Vector2 position{0};  // from the anchor; inside a row, column or grid: from the place that this gives
    Vector2 size{0};      // on top of what lies between the anchors

    bool bleed = false;  // reaches beyond the safe area: its anchors count from the display's edges
    Vector2 slide{0};    // on top of the position, while it moves in

    // What it covers in its own space: the pivot is 0.
    Box Area() const;
    Vector2 Extent() const { return Area().Size(); }
    // Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> WorldCorners();
    // Whether a spot of the screen, in pixels, lies in it.
    bool Holds(const Vector2& pixel);

    void SetAnchor(const Vector2& point) { anchor = {point, point}; }
    // Edges at fixed distances from those of the parent.
    void Stretch(const Vector2& fromLowerLeft = Vector2(0), const Vector2& fromUpperRight = Vector2(0));

    void CopyLayout(const Rectangle& other);

    // Puts the node where the fields say, parents first. The layout does this once a frame. A node that was moved
    // by its own place since then keeps it: position follows.
    void Place();

    void OnParentChanged() override { FollowNode(); }
    void Join(Element& element) override { element.rectangle = this; }

private:
    friend class CanvasTree;
    friend class LayoutGroup;
    Box ParentArea() const;
    Box AnchorArea(const Box& parent) const;
    Box AreaIn(const Box& parent) const;
    Vector2 PivotIn(const Box& parent) const;
    void PlaceIn(const Box& parent);
    void FollowNode();

    // What a row, column, grid or fitting has decided, for each axis; none where the fields decide.
    std::array<std::optional<float>, 2> m_givenLow, m_givenSize;  // from the parent's lower left corner
    std::optional<Vector2> m_placed;                              // where the node was put
    std::optional<Vector2> m_toldExtent;                          // as its components know it
};

}  // namespace torvex
