#include "engine/uikit/ui_builder.h"

#include "engine/object/layers.h"

namespace torvex {

Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name) {
    const Ref<Node> node = Node::Make(std::move(name), parent);
    node->SetLayer(Layers::Find("UI").value_or(0));
    return node->Add<Rectangle>();
}

Ref<Rectangle> AddUiChild(const Ref<Node>& parent, std::string name, const Vector2& size,
                          const Vector2& position) {
    const Ref<Rectangle> rectangle = AddUiChild(parent, std::move(name));
    rectangle->SetAnchor(position);
    rectangle->pivot = position;
    rectangle->size = size;
    return rectangle;
}

Ref<Canvas> AddOverlayCanvas(const Ref<Node>& node, const Vector2& referenceSize, int sortingOrder) {
    const Ref<Canvas> canvas = node->Add<Canvas>();
    canvas->m_referenceResolution = referenceSize;
    canvas->m_order = sortingOrder;
    return canvas;
}

Ref<Label> AddText(const Ref<Node>& node, std::string text, float size, const Colour& colour) {
    const Ref<Label> label = node->Add<Label>();
    label->SetText(std::move(text));
    label->SetTextSize(size);
    label->SetTint(colour);
    label->SetAlignment(Alignment::MiddleCentre);
    label->SetFit(Label::Fit::Overflow);
    return label;
}

void AddTextShadows(const Ref<Node>& node, const Vector2& offset) {
    for (const Ref<Label>& label : node->FindAllInChildren<Label>(Inactive::Too))
        label->GetNode()->Add<Shadow>()->m_offset = offset;
}

}  // namespace torvex
