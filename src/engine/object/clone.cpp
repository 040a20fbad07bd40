/*
 * Copies a node with all below it in two passes. CopyTree first builds the whole copy and notes in
 * Copies which object stands for which original. Then Redirect walks the fields of the copied
 * components and turns references to originals into references to their copies; Settle puts the
 * result under its parent last.
 */
#include "engine/object/clone.h"

#include "engine/object/lifecycle.h"
#include "engine/object/template.h"

namespace torvex {
namespace {

using Copies = std::unordered_map<const Object*, Object*>;  // by their originals

// The start of the whole object, even where Component isn't its first base.
void* AddressOf(Component& component) { return dynamic_cast<void*>(&component); }

void CopyFields(Component& from, Component& to) {
    // Both have the same type, so a field lies equally far in: with the objects at 1000 and 5000
    // the distance is 4000, and the field at 1040 is assigned to the one at 5040.
    const ptrdiff_t distance = static_cast<char*>(AddressOf(to)) - static_cast<char*>(AddressOf(from));
    from.GetType().ForEachField(AddressOf(from), [distance](const Field& field, void* value) {
        field.shape->assign(static_cast<char*>(value) + distance, value);
    });
}

Node* CopyTree(const Node& original, Copies& copies) {
    Node* node = Lifecycle::MakeDetached(original.Name());
    copies[&original] = node;
    node->SetTag(original.Tag());
    node->SetLayer(original.Layer());
    node->SetLocalPose({original.LocalPosition(), original.LocalRotation()});
    node->SetLocalScale(original.LocalScale());
    Lifecycle::SetActiveSelf(*node, original.IsActiveSelf());

    for (Component* component : original.Components()) {
        Component* copy = Lifecycle::AddDetached(*node, component->GetType());
        copies[component] = copy;
        CopyFields(*component, *copy);
        copy->SetEnabled(component->IsEnabled());
    }
    for (const Ref<Node>& child : original.Children()) Lifecycle::AddChild(*node, *CopyTree(*child, copies));
    return node;
}

void Redirect(const Shape& shape, void* value, const Copies& copies) {
    if (&shape == &ShapeOf<Action>())
        return Redirect(ShapeOf<Ref<Component>>(), &static_cast<Action*>(value)->m_target, copies);

    switch (shape.kind) {
        case Shape::Kind::Reference:
            // Null and objects outside the copied tree aren't in the map and stay as they are.
            if (const auto copy = copies.find(shape.object(value)); copy != copies.end())
                shape.setObject(value, copy->second);
            return;
        case Shape::Kind::Inline:
            return shape.type().ForEachField(
                value, [&](const Field& field, void* member) { Redirect(*field.shape, member, copies); });
        case Shape::Kind::Optional:
        case Shape::Kind::Sequence:
        case Shape::Kind::Map:
            for (size_t i = 0; i < shape.count(value); ++i)
                Redirect(*shape.element(), shape.item(value, i), copies);
            return;
        default: return;
    }
}

}  // namespace

Ref<Node> Clone(const Node& original, const Ref<Node>& parent) {
    Copies copies;
    Node* top = CopyTree(original, copies);
    // Waits for the whole tree, as a field may point to a node that is copied later.
    for (const Ref<Component>& component : top->FindAllInChildren<Component>(Inactive::Too))
        component->GetType().ForEachField(AddressOf(*component), [&](const Field& field, void* value) {
            Redirect(*field.shape, value, copies);
        });

    const Ref<Node> clone = top;
    // The top becomes active even if the original is an inactive template.
    Lifecycle::SetActiveSelf(*top, true);
    Lifecycle::Settle(*top, parent ? *parent : Lifecycle::SceneRoot());
    return clone;
}

}  // namespace torvex
