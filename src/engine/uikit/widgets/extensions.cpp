/*
 * Implements the layout and naming helpers and the callback that a clip event runs. The two layout
 * helpers change the node and its Rectangle together.
 */
#include "engine/uikit/widgets/extensions.h"

#include "engine/object/node_operations.h"

namespace torvex {

DESCRIBE(AnimationEventCallback, Component) { OPERATIONS(InvokeCallback); }
DESCRIBE(PackageGlob, Component) {}
DESCRIBE(RoutineManager, Component) {}

void UIExtensionMethods::SetParentAndStretch(const Component& child, const Ref<Component>& parent,
                                             float padding) {
    if (parent) child.GetNode()->SetParent(parent->GetNode());
    // Stretch takes insets, so the sign is turned: a padding of 5 becomes -5 and reaches 5 beyond
    // each edge.
    GetOrAddComponent<Rectangle>(*child.GetNode())->Stretch(Vector2(-padding), Vector2(-padding));
}

void UIExtensionMethods::CloneOther(Rectangle& rect, const Rectangle& other) {
    Node& node = *rect.GetNode();
    const Node& model = *other.GetNode();
    node.SetParent(model.Parent());
    // The parent is set first because local values count from it. Only z is taken here; CopyLayout
    // does the rest.
    node.SetLocalPosition({Vector2(node.LocalPosition()), model.LocalPosition().z});
    rect.CopyLayout(other);
    node.SetLocalRotation(model.LocalRotation());
    node.SetLocalScale(model.LocalScale());
}

bool UIExtensionMethods::IsValidIndentifier(std::string_view text) {
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    const auto isAllowed = [&](char c) {
        return isDigit(c) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
    };
    // The empty check must come first, as front() needs a character. "_2nd" passes, "2nd" doesn't.
    return !text.empty() && !isDigit(text.front()) && std::all_of(text.begin(), text.end(), isAllowed);
}

void AnimationEventCallback::InvokeCallback() {
    if (const auto callback = m_callback) callback();  // it may set the next one
}

}  // namespace torvex
