// The root of a piece of UI. It lays out and draws everything below it.
#pragma once

#include "engine/uikit/rectangle.h"

namespace torvex {

class Camera;
class CanvasTree;

class Canvas : public UiComponent {
    REGISTERED(Canvas)
public:
    static constexpr Vector2 kReference{1136, 640};

    // Screen lies over everything. World stands where its node is, as large as its Rectangle says: a sign
    // that no part of the scene hides, behind all that is on the screen.
    NESTED_ENUM(Mode, uint8_t, Screen, World)

    Mode m_mode = Mode::Screen;
    int m_order = 0;  // higher ones lie in front
    // Below another canvas: stands in front or behind by its own order, not by its place in the tree.
    bool m_overrideSorting = false;
    // Units that fit on the screen at least; a longer screen shows more. 0 for one unit a pixel, times the scale.
    Vector2 m_referenceResolution = kReference;
    float m_scale = 1;
    bool m_safeArea = false;  // it covers only the display's safe area, and its reference has to fit in there
    Ref<Camera> m_worldCamera;  // one in the world is seen while this is on and sees its node's layer

    Canvas();
    ~Canvas() override;
    bool IsTop() const;  // no canvas stands above it
    Ref<Canvas> Top() const;
    float PixelsPerUnit() const;              // in the world: the size that its letters are drawn for
    std::optional<Matrix4> ToPixels() const;  // from the space of a top canvas; none while nobody sees it
    Box Area() const;                         // of the top canvas, in its own space
    Vector4 SafeInsets() const;  // units between its area and the display's edges: left, bottom, right, top
    void PlaceOnScreen();        // the node of a top canvas, so that one unit of the world is a pixel

    // For code that must read a result at once; the frame does it anyway.
    static void LayoutNow();

    // What lies under a spot of the screen, from front to back: only what takes touches.
    struct Hit {
        Ref<Graphic> graphic;
        bool isInteractable;
    };
    static std::vector<Hit> HitsAt(const Vector2& pixel);
    static bool IsInteractable(const Node& node);  // as the groups above it say

    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void Join(Element& element) override { element.canvas = this; }

    CanvasTree& Tree() { return *m_tree; }  // for the UI kit

private:
    void NotifyCanvasChanged() const;
    std::unique_ptr<CanvasTree> m_tree;
};

}  // namespace torvex
