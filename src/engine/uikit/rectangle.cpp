/*
 * Works out the box of an anchored UI rectangle and puts its node there. Sizes come down from the
 * top canvas: Area climbs to it through ParentArea, and AreaIn turns a parent's box into this
 * one's. PivotIn gives the node's local position, which PlaceIn writes and remembers in m_placed.
 * A node later found elsewhere was moved from outside, and position absorbs the difference.
 */
#include "engine/uikit/rectangle.h"

#include "engine/uikit/canvas.h"

namespace torvex {

const Type& UiComponent::StaticType() {
    static const Type type{
        .name = "UiComponent", .fullName = "torvex::UiComponent", .base = &Component::StaticType()};
    return type;
}
DESCRIBE(Rectangle, UiComponent) { FIELDS(anchor, pivot, position, size, bleed); }

// A node without a rectangle covers its parent, and so does its space.
Box Rectangle::ParentArea() const {
    for (Ref<Node> node = GetNode()->Parent(); node; node = node->Parent())
        if (const Ref<Rectangle> rectangle = node->Find<Rectangle>()) return rectangle->Area();
    return {};
}

Box Rectangle::Area() const {
    const Ref<Canvas> canvas = Find<Canvas>();
    if (canvas && canvas->IsTop()) return canvas->Area();
    return AreaIn(ParentArea());
}

// The insets widen the parent's own box, so this meets the display's edges where the parent ends
// at the safe area.
Box Rectangle::AnchorArea(const Box& parent) const {
    const Ref<Canvas> canvas = bleed ? FindInParents<Canvas>(Inactive::Too) : nullptr;
    if (!canvas) return parent;
    const Vector4 insets = canvas->Top()->SafeInsets();
    return {parent.low - Vector2(insets), parent.high + Vector2(insets.z, insets.w)};
}

Box Rectangle::AreaIn(const Box& parent) const {
    Vector2 extent = AnchorArea(parent).Size() * (Vector2(anchor.z, anchor.w) - Vector2(anchor)) + size;
    for (int axis = 0; axis < 2; ++axis)
        if (const auto& given = m_givenSize[static_cast<size_t>(axis)]) extent[axis] = *given;
    // A negative size may exceed the space between the anchors; low must not pass high.
    extent = glm::max(extent, Vector2(0));
    return {-pivot * extent, (Vector2(1) - pivot) * extent};
}

Vector2 Rectangle::PivotIn(const Box& parent) const {
    const Box anchors = AnchorArea(parent);
    const Vector2 low = anchors.At(Vector2(anchor)), high = anchors.At({anchor.z, anchor.w});
    Vector2 place = low + (high - low) * pivot + position;
    const Vector2 extent = AreaIn(parent).Size();
    // A given low edge replaces the anchors on its axis, but position and slide still come on top.
    for (int axis = 0; axis < 2; ++axis)
        if (const auto& given = m_givenLow[static_cast<size_t>(axis)])
            place[axis] = parent.low[axis] + *given + pivot[axis] * extent[axis] + position[axis];
    return place + slide;
}

void Rectangle::FollowNode() {
    if (!m_placed || *m_placed == Vector2(GetNode()->LocalPosition())) return;
    const Vector2 moved(GetNode()->LocalPosition());
    // From here on PivotIn yields the spot the node was moved to, so the next PlaceIn leaves it
    // there.
    position += moved - PivotIn(ParentArea());
    m_placed = moved;
}

void Rectangle::PlaceIn(const Box& parent) {
    const Vector3& now = GetNode()->LocalPosition();
    // Before the first placement, or after a reset of m_placed, the fields win over where the node
    // is.
    if (m_placed && *m_placed != Vector2(now)) position += Vector2(now) - PivotIn(parent);
    const Vector2 place = PivotIn(parent);
    if (place != Vector2(now)) GetNode()->SetLocalPosition({place, now.z});
    m_placed = place;
}

void Rectangle::Place() {
    const Ref<Canvas> canvas = Find<Canvas>();
    if (canvas && canvas->IsTop()) return canvas->PlaceOnScreen();
    if (const Ref<Node> parent = GetNode()->Parent())
        if (const Ref<Rectangle> above = parent->FindInParents<Rectangle>(Inactive::Too)) above->Place();
    PlaceIn(ParentArea());
}

bool Rectangle::Holds(const Vector2& pixel) {
    // ToLocal depends on where the node and its parents are, so they are brought up to date first.
    Place();
    return Area().Holds(Vector2(GetNode()->ToLocal({pixel, 0})));
}

std::array<Vector3, 4> Rectangle::WorldCorners() {
    Place();
    const Box area = Area();
    const Node& node = *GetNode();
    return {node.ToWorld({area.low, 0}), node.ToWorld({area.low.x, area.high.y, 0}),
            node.ToWorld({area.high, 0}), node.ToWorld({area.high.x, area.low.y, 0})};
}

void Rectangle::CopyLayout(const Rectangle& other) {
    m_placed.reset();
    anchor = other.anchor;
    pivot = other.pivot;
    position = other.position;
    size = other.size;
    bleed = other.bleed;
}

void Rectangle::Stretch(const Vector2& fromLowerLeft, const Vector2& fromUpperRight) {
    m_placed.reset();  // wherever its node has been moved
    anchor = {0, 0, 1, 1};
    size = -(fromLowerLeft + fromUpperRight);
    // In a parent 400 wide with pivot 0.5, distances of 10 and 30 give size -40 and position -10:
    // from -190 to 170.
    position = fromLowerLeft * (Vector2(1) - pivot) - fromUpperRight * pivot;
}

}  // namespace torvex
