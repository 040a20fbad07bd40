/*
 * Walks, measures and rearranges subtrees through the public interface of Node. NodeWalk keeps a
 * list of steps still to visit and expands a node only when the walk leaves it. A loaded template
 * is named first and then goes through SetParentAndKeepSize, which moves it under its new parent
 * without changing its size in the world. The searches by name and the scale product read the tree
 * and change nothing.
 */
#include "engine/object/node_operations.h"

#include "core/debug.h"
#include "core/list.h"
#include "core/path.h"
#include "engine/object/template.h"

namespace torvex {

NodeWalk::Iterator& NodeWalk::Iterator::operator++() {
    const auto [path, node] = TakeFirst(m_walk->m_ahead);
    // A node that died during its visit adds no children; the walk goes on with what was already
    // ahead.
    if (!node) return *this;
    std::vector<Step> children;
    for (const Ref<Node>& child : node->Children())
        children.emplace_back(path.empty() ? child->Name() : path + "/" + child->Name(), child);
    // Children go to the front, before the node's siblings, which makes the walk depth first.
    // Leaving "Body" turns "Body", "Lights" into "Body/Wheel", "Lights".
    m_walk->m_ahead.insert(m_walk->m_ahead.begin(), children.begin(), children.end());
    return *this;
}

std::string HierarchyPath(const Node& node, int skip) {
    Debug::Assert(skip >= 0, "oops!");
    const std::string path = node.Path();
    // The bool serves as an offset of 1 or 0. Without it the leading slash would yield an empty
    // first name, and skip would count it.
    std::vector<std::string> names = Split(std::string_view(path).substr(path.starts_with('/')), '/');
    // The limit keeps the erase in range: skip 1 on "/Canvas/Panel/Button" leaves "Panel/Button",
    // and skip 5 removes all three names.
    names.erase(names.begin(), names.begin() + std::min<std::ptrdiff_t>(skip, std::ssize(names)));
    return Join(names, "/");
}

Ref<Node> GetNamedChild(const Node& node, std::string_view name) {
    for (int i = 0; i < node.ChildCount(); ++i)
        if (node.Child(i)->Name() == name) return node.Child(i);
    return nullptr;
}

Vector3 ScaleFrom(const Node& current, const Node& ancestor) {
    Vector3 scale = current.LocalScale();
    // Nodes are compared by address. When the ancestor isn't above current, the product runs on
    // through the root.
    for (const Node* node = &current; node != &ancestor;) {
        node = node->Parent().Get();
        if (!node) break;
        scale *= node->LocalScale();
    }
    return scale;
}

void SetAllLayers(Node& node, int layer) {
    node.SetLayer(layer);
    for (const Ref<Node>& child : node.Children()) SetAllLayers(*child, layer);
}

Ref<Node> LoadChildTemplate(const Component& component, const std::string& resourceName) {
    const Ref<Node> node = Instantiate(resourceName);
    if (!node) {
        Debug::LogError(&component, "Failed to load template {0}", Quote(resourceName));
        return nullptr;
    }
    node->SetName(Path::GetFileName(resourceName));
    SetParentAndKeepSize(*node, component.GetNode());
    return node;
}

// The world size is read before the move, as it depends on the parents. A node of size 2 under a
// parent of scale 4 gets the local scale 0.5, so the parent's scale must not be zero on any axis.
void SetParentAndKeepSize(Node& node, const Ref<Node>& parent) {
    const Vector3 size = node.Scale();
    node.SetParent(parent, KeepTransform::World);
    if (parent) node.SetLocalScale(size / parent->Scale());
}

// Meant for counts other than one: a count of 1 would be reported as too many.
void ReportCount(std::string_view type, size_t count, bool warnIfNone) {
    if (count > 0)
        Debug::LogError("Looking for object of type: {0} in scene, but found too many: {1}", type, count);
    else if (warnIfNone)
        Debug::LogWarning("Looking for object of type: {0} in scene, but could not find any", type);
}

}  // namespace torvex
