// The canvas's view of its nodes: one flat list in tree order. UI components register themselves in it.
#pragma once

#include "engine/object/component.h"

namespace torvex {

class Canvas;
class CanvasGroup;
class FitToContent;
class Graphic;
class LayoutGroup;
class LayoutItem;
class Mask;
class Rectangle;

struct Box {
    Vector2 low{0}, high{0};

    Vector2 Size() const { return high - low; }
    Vector2 Centre() const { return (low + high) * 0.5f; }
    Vector2 At(const Vector2& share) const { return low + (high - low) * share; }
    bool Holds(const Vector2& point) const {
        return point.x >= low.x && point.x < high.x && point.y >= low.y && point.y < high.y;
    }
    bool Overlaps(const Box& other) const {
        return low.x < other.high.x && other.low.x < high.x && low.y < other.high.y && other.low.y < high.y;
    }
    Box Common(const Box& other) const { return {glm::max(low, other.low), glm::min(high, other.high)}; }
    bool operator==(const Box&) const = default;
};

// From the space of a rectangle into that of its canvas.
struct Affine {
    Vector2 x{1, 0}, y{0, 1}, origin{0};

    Vector2 Direction(const Vector2& v) const { return x * v.x + y * v.y; }
    Vector2 Point(const Vector2& v) const { return Direction(v) + origin; }
    Affine operator*(const Affine& inner) const {
        return {Direction(inner.x), Direction(inner.y), Point(inner.origin)};
    }
    // All zero when the space has no width or height.
    Affine Inverted() const {
        const float area = x.x * y.y - x.y * y.x;
        if (area == 0) return {Vector2(0), Vector2(0), Vector2(0)};
        Affine inverse{Vector2(y.y, -x.y) / area, Vector2(-y.x, x.x) / area, Vector2(0)};
        inverse.origin = -inverse.Direction(origin);
        return inverse;
    }
    bool operator==(const Affine&) const = default;
};

struct Element {
    Node* node = nullptr;
    int parent = -1;  // none for the canvas itself
    int end = 0;      // behind the last element below this one

    Rectangle* rectangle = nullptr;
    Graphic* graphic = nullptr;
    Mask* mask = nullptr;
    CanvasGroup* group = nullptr;
    LayoutGroup* layout = nullptr;
    LayoutItem* item = nullptr;
    FitToContent* fit = nullptr;
    Canvas* canvas = nullptr;  // its own one
    bool hasEffects = false;

    bool isMeasured = false;               // somebody asks how large it wants to be
    Vector2 least{0}, wanted{0}, grow{0};  // sizes, and its share of what is left over

    // ---- results of the layout
    Box area;       // in its own space
    int layer = 0;  // which of the canvas's drawings shows it
    bool takesTouches = true, isInteractable = true;

    // How it is seen; when any of this changes, the triangles are made anew.
    struct Looks {
        Box area;
        Affine toCanvas;
        bool isShown = true;
        float alpha = 1;
        Box clip;
        float clipRadius = 0;
        int pictureMask = -1;  // the element whose picture cuts this one
        bool operator==(const Looks&) const = default;
    } looks;
};

// Base of the components that make up the UI.
class UiComponent : public Component {
public:
    using IsUiComponent = void;
    const Type& GetType() const override { return StaticType(); }
    static const Type& StaticType();

    virtual void Join(Element& element) = 0;
};

}  // namespace torvex
