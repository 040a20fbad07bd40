/*
 * Puts canvases, rectangles, texts, images and shadows on nodes, and copies, compares and tests
 * rectangles that exist already. Nothing is kept between calls: a builder adds its component, sets
 * its fields and hands it back, so the caller may go on changing it. Both overlay canvases come
 * from one helper and differ only in how they scale.
 */
#include "engine/uikit/ui_builder.h"

#include "engine/object/layers.h"
#include "engine/render/camera.h"
#include "engine/uikit/group.h"

namespace torvex {
namespace {

Ref<Canvas> AddOverlay(const Ref<Node>& node, int sortingOrder, bool addRaycaster) {
    const Ref<Canvas> canvas = node->Add<Canvas>();
    canvas->m_order = sortingOrder;
    if (!addRaycaster) node->Add<CanvasGroup>()->m_blocksRaycasts = false;
    return canvas;
}

// The limit is on the squared distance, so it stands for about 0.00001: points 0.000005 apart give
// 2.5e-11 and are the same, 0.00002 apart give 4e-10 and are not.
bool IsSame(const Vector2& a, const Vector2& b) {
    const Vector2 distance = a - b;
    return glm::dot(distance, distance) < 9.9999994e-11f;
}

}  // namespace

Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name, const Vector2& offset) {
    const Ref<Node> node = Node::Make(std::move(name), parent);
    // Without a layer called UI, the node lands on layer 0.
    node->SetLayer(Layers::Find("UI").value_or(0));
    const Ref<Rectangle> rectangle = node->Add<Rectangle>();
    rectangle->position = offset;
    return rectangle;
}

Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name, const Vector2& size,
                          const Vector2& position, const Vector2& offset) {
    const Ref<Rectangle> rectangle = AddUiChild(parent, std::move(name), offset);
    // Anchor and pivot share one fraction: with (1, 0.5), the middle of the child's right edge
    // lies on that of its parent, and the offset counts from there.
    rectangle->SetAnchor(position);
    rectangle->pivot = position;
    rectangle->size = size;
    return rectangle;
}

Ref<Canvas> AddOverlayCanvas(const Ref<Node>& node, const Vector2& referenceSize, int sortingOrder,
                             bool addRaycaster) {
    const Ref<Canvas> canvas = AddOverlay(node, sortingOrder, addRaycaster);
    canvas->m_referenceResolution = referenceSize;
    return canvas;
}

Ref<Canvas> AddOverlayCanvas(const Ref<Node>& node, float scale, int sortingOrder, bool addRaycaster) {
    const Ref<Canvas> canvas = AddOverlay(node, sortingOrder, addRaycaster);
    canvas->m_referenceResolution = Vector2(0);
    canvas->m_scale = scale;
    return canvas;
}

Ref<Label> AddText(const Ref<Node>& node, std::string text, const TextLook& look) {
    const Ref<Label> label = node->Add<Label>();
    label->SetText(std::move(text));
    label->SetFont(look.font);
    label->SetTextSize(look.size);
    label->SetTint(look.colour);
    label->SetAlignment(look.alignment);
    label->SetFit(Label::Fit::Overflow);
    return label;
}

Ref<Image> AddImage(const Ref<Node>& node, const Colour& colour) {
    const Ref<Image> image = node->Add<Image>();
    image->SetTint(colour);
    return image;
}

Ref<Shadow> AddShadow(const Ref<Node>& node, const Colour& colour, const Vector2& offset) {
    const Ref<Shadow> shadow = node->Add<Shadow>();
    shadow->m_colour = colour;
    shadow->m_offset = offset;
    return shadow;
}

void AddTextShadows(const Ref<Node>& node, const Colour& colour, const Vector2& offset) {
    // Inactive texts are included, so they have their shadow once they are shown. Labels added
    // after this call get none.
    for (const Ref<Label>& label : node->FindAllInChildren<Label>(Inactive::Too))
        AddShadow(label->GetNode(), colour, offset);
}

void CopyPositionFrom(Rectangle& rectangle, const Rectangle& other) {
    CopyTo(other, rectangle);
    rectangle.GetNode()->SetRotation(other.GetNode()->Rotation());
}

bool SameAs(const Ref<Rectangle>& source, const Ref<Rectangle>& destination) {
    if (!source || !destination) return !source && !destination;
    return IsSame(source->position, destination->position) && IsSame(source->size, destination->size) &&
           IsSame(source->pivot, destination->pivot) &&
           IsSame(Vector2(source->anchor), Vector2(destination->anchor)) &&
           IsSame({source->anchor.z, source->anchor.w}, {destination->anchor.z, destination->anchor.w});
}

Ref<Camera> GetCamera(const Rectangle& rectangle) {
    // Null if there is no canvas above or it has no world camera, so callers must check.
    const Ref<Canvas> canvas = rectangle.FindInParents<Canvas>(Inactive::Too);
    return canvas ? canvas->m_worldCamera : nullptr;
}

bool IsOnScreen(Rectangle& rectangle, const Camera& camera) {
    const std::array<Vector3, 4> corners = rectangle.WorldCorners();
    const Vector2 a(camera.ToScreen(corners[0])), b(camera.ToScreen(corners[2])), size = camera.TargetSize();
    // Off screen only if two opposite corners lie beyond the same side. On a width of 1920, x from
    // -50 to -10 is out, while -50 to 10 stays, and so does -100 to 2000, which covers the whole
    // width.
    for (int axis = 0; axis < 2; ++axis)
        if ((a[axis] < 0 && b[axis] < 0) || (a[axis] >= size[axis] && b[axis] >= size[axis])) return false;
    return true;
}

}  // namespace torvex
