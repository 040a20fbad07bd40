// Builds UI in code, for developer overlays and a few generated widgets. The game's screens are templates.
#pragma once

#include "engine/uikit/canvas.h"
#include "engine/uikit/image.h"
#include "engine/uikit/widgets/text_float.h"

namespace torvex {

// ---------------------------------------------------------------- nodes

// A child on the UI layer that is stretched over its parent, or lies that far aside of it.
Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name, const Vector2& offset = Vector2(0));
// One of a fixed size, anchored and pivoted at a fraction of its parent.
Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name, const Vector2& size,
                          const Vector2& position, const Vector2& offset = Vector2(0));

// A canvas over the screen that scales with it, or whose units are so many pixels. Without a raycaster, touches go
// through everything on it.
Ref<Canvas> AddOverlayCanvas(const Ref<Node>& node, const Vector2& referenceSize, int sortingOrder,
                             bool addRaycaster = true);
Ref<Canvas> AddOverlayCanvas(const Ref<Node>& node, float scale, int sortingOrder, bool addRaycaster = true);

// ---------------------------------------------------------------- groups, which keep their children's sizes

template <class T>
Ref<T> AddGroup(const Ref<Node>& node, const Vector2& pivot, Alignment alignment) {
    node->Find<Rectangle>()->pivot = pivot;
    const Ref<T> group = node->Add<T>();
    group->m_alignment = alignment;
    return group;
}
inline Ref<Row> AddHorizontalGroup(const Ref<Node>& node, const Vector2& pivot, Alignment alignment) {
    return AddGroup<Row>(node, pivot, alignment);
}
inline Ref<Column> AddVerticalGroup(const Ref<Node>& node, Alignment alignment,
                                    const Vector2& pivot = Vector2(0.5f)) {
    return AddGroup<Column>(node, pivot, alignment);
}
// The node becomes as large as its content wants.
inline Ref<FitToContent> AddContentFitter(const Ref<Node>& node) { return node->Add<FitToContent>(); }

// ---------------------------------------------------------------- what is seen; none of it takes touches

struct TextLook {
    Asset<Font> font = Fonts::GetInstance().DefaultFont;
    float size = static_cast<float>(Fonts::GetInstance().DefaultFontSize);
    Colour colour = Colour::kWhite;
    Alignment alignment = Alignment::MiddleLeft;
};
// One line that may overflow its rectangle: AddText(node, "Paused", {.size = 48})
Ref<Label> AddText(const Ref<Node>& node, std::string text, const TextLook& look = {});
Ref<Image> AddImage(const Ref<Node>& node, const Colour& colour);

inline constexpr Colour DefaultShadowColour{0, 0, 0, 0.5f};
inline constexpr Vector2 DefaultShadowOffset{1, -1};
Ref<Shadow> AddShadow(const Ref<Node>& node, const Colour& colour = DefaultShadowColour,
                      const Vector2& offset = DefaultShadowOffset);
// One for every text on and below the node.
void AddTextShadows(const Ref<Node>& node, const Colour& colour = DefaultShadowColour,
                    const Vector2& offset = DefaultShadowOffset);

// ---------------------------------------------------------------- rectangles

inline void CopyTo(const Rectangle& source, Rectangle& destination) { destination.CopyLayout(source); }
// Lies in its own parent as the other one does in its, and is turned in the world like it.
void CopyPositionFrom(Rectangle& rectangle, const Rectangle& other);
bool SameAs(const Ref<Rectangle>& source, const Ref<Rectangle>& destination);  // two missing ones, too
Ref<Camera> GetCamera(const Rectangle& rectangle);  // that sees its canvas in the world; none on the screen
inline Vector3 WorldPivot(Rectangle& rectangle) {
    rectangle.Place();
    return rectangle.GetNode()->Position();
}
bool IsOnScreen(Rectangle& rectangle, const Camera& camera);  // whether any of it may be seen

}  // namespace torvex
