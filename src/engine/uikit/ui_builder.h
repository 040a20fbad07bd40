// Builds UI in code, for developer overlays. The game's screens are templates.
#pragma once

#include "engine/uikit/canvas.h"
#include "engine/uikit/label.h"

namespace torvex {

// A child on the UI layer that is stretched over its parent.
Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name);
// One of a fixed size, anchored and pivoted at a fraction of its parent.
Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name, const Vector2& size,
                          const Vector2& position);

// A screen canvas that scales with the screen; with a reference size of 0 its units are pixels.
Ref<Canvas> AddOverlayCanvas(const Ref<Node>& node, const Vector2& referenceSize, int sortingOrder);

// One centred line that may overflow its rectangle.
Ref<Label> AddText(const Ref<Node>& node, std::string text, float size, const Colour& colour);
// A drop shadow for every text on and below the node.
void AddTextShadows(const Ref<Node>& node, const Vector2& offset);

}  // namespace torvex
