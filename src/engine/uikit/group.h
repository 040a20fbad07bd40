// Components that affect a whole subtree: fade it, block its input, clip it.
#pragma once

#include "engine/uikit/element.h"

namespace torvex {

class CanvasGroup : public UiComponent {
    REGISTERED(CanvasGroup)
public:
    float Alpha() const { return m_alpha; }
    void SetAlpha(float alpha) { m_alpha = alpha; }

    float m_alpha = 1;
    bool m_isInteractable = true;       // controls answer
    bool m_blocksRaycasts = true;       // touches don't fall through to what lies behind
    bool m_ignoreParentGroups = false;  // groups further up don't count

    void Join(Element& element) override { element.group = this; }
};

// Cuts what stands below at the node's rectangle, or at the shape of the picture beside it.
class Mask : public UiComponent {
    REGISTERED(Mask)
public:
    NESTED_ENUM(Shape, uint8_t, Rectangle, Picture)
    Shape m_shape = Shape::Rectangle;
    float m_radius = 0;             // of the rectangle's corners
    Vector4 m_padding{0};           // how much further in it cuts: left, bottom, right, top
    bool m_showMaskGraphic = true;  // the picture itself, too

    void Join(Element& element) override { element.mask = this; }
};

}  // namespace torvex
