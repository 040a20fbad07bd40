// One root canvas with all below it: the flattened list, its layout and its geometry. Internal to the UI kit.
#pragma once

#include "engine/uikit/canvas.h"
#include "engine/uikit/drawing.h"

namespace torvex {

class CanvasTree {
public:
    explicit CanvasTree(Canvas& top) : m_top(top) {}

    // Sizes from the children up, places from the parents down.
    void Layout();
    // Tells the components whose rectangle has another size than before; false when there are none.
    bool NotifyResized();

    // Brings the triangles up to date.
    void Draw();
    struct Layer {
        int order = 0;
        Canvas* canvas = nullptr;
        bool isShown = true, isChanged = true;
        UiDrawing drawing;
    };
    std::vector<std::unique_ptr<Layer>>& Layers() { return m_layers; }
    void RedrawAll();

    const std::vector<Element>& Elements() const { return m_elements; }
    // Where a spot of the screen lies in the space of the canvas.
    Vector2 FromScreen(const Vector2& pixel) const;

private:
    void Collect();
    void Collect(Node& node, int parent);
    int LayerOf(Canvas& canvas);
    const std::vector<Element*>& ChildrenOf(int index);  // until the next call
    void Measure(int axis);
    void Arrange(int axis);
    void Resolve();  // where all stands, and how it is seen
    Element::Looks LooksOf(int index);
    void Append(UiDrawing& drawing, int element);
    size_t AppendOneKind(const UiDrawing& drawing, const Graphic& graphic, UiBatch batch,
                         std::span<const uint32_t> indices);
    UiPixels PixelsOf(const Element::Looks& looks) const;
    UiBatch BatchFor(int mask) const;  // the element whose picture cuts, below 0 for none

    Canvas& m_top;
    uint64_t m_uiVersion = 0;
    float m_pixels = 1;
    UiMesh m_mesh;  // of one graphic after the other
    UiBatcher m_batcher;
    std::vector<Element> m_elements;
    std::vector<Element*> m_children;
    std::vector<std::unique_ptr<Layer>> m_layers;
    std::vector<Ref<Node>> m_resized;
};

}  // namespace torvex
