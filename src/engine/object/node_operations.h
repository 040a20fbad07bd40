// Helpers for nodes and their subtrees.
#pragma once

#include "engine/object/component.h"

namespace torvex {

// A node and everything below it, each node before its children. A node's children are read only when the next one is
// asked for, so the tree may change meanwhile; what was destroyed shows none.
//
//     for (const auto& [path, node] : NodeWalk(car)) …        "", "Body", "Body/Wheel", "Lights"
//     for (const auto& [path, node] : NodeWalk(car, true)) …  "Car", "Car/Body", …
class NodeWalk {
public:
    using Step = std::pair<std::string, Ref<Node>>;

    explicit NodeWalk(const Ref<Node>& top, bool longName = false)
        : m_ahead{{longName ? top->Name() : "", top}} {}

    class Iterator {
    public:
        explicit Iterator(NodeWalk* walk) : m_walk(walk) {}
        const Step& operator*() const { return m_walk->m_ahead.front(); }
        Iterator& operator++();
        bool operator==(std::default_sentinel_t) const { return m_walk->m_ahead.empty(); }

    private:
        NodeWalk* m_walk;
    };
    Iterator begin() { return Iterator(this); }
    std::default_sentinel_t end() const { return {}; }

private:
    std::vector<Step> m_ahead;  // the first one is where the walk stands
};

// "Canvas/Panel/Button" without its first names; empty when all are left out.
std::string HierarchyPath(const Node& node, int skip = 0);
Ref<Node> GetNamedChild(const Node& node, std::string_view name);  // direct children only
// The local scales from a node up to an ancestor together, both included. Ends at the root.
Vector3 ScaleFrom(const Node& current, const Node& ancestor);
inline bool IsAncestorOf(const Node& node, const Ref<Node>& other) {
    return other && other->IsChildOf(node);
}  // of itself too
void SetAllLayers(Node& node, int layer);  // with everything below

template <class T>
Ref<T> GetOrAddComponent(Node& node) {
    const Ref<T> found = node.Find<T>();
    return found ? found : node.Add<T>();
}

// The one nearest to the root, on the component's own node or above.
template <class T>
Ref<T> GetParentmostComponent(const Component& component) {
    Ref<T> topmost;
    for (Ref<Node> node = component.GetNode(); node; node = node->Parent())
        if (const Ref<T> found = node->Find<T>()) topmost = found;
    return topmost;
}

// Position, rotation and size in the world stay as they are.
void SetParentAndKeepSize(Node& node, const Ref<Node>& parent);

// A template below the component's node. It keeps the place in the world that the template gives it.
Ref<Node> LoadChildTemplate(const Component& component, const std::string& resourceName);
template <class T>
Ref<T> LoadChildTemplate(const Component& component, const std::string& resourceName) {
    const Ref<Node> node = LoadChildTemplate(component, resourceName);
    return node ? node->Find<T>() : nullptr;
}

void ReportCount(std::string_view type, size_t count, bool warnIfNone);
// The only one in the scene. Logs when there are more, and on request when there is none.
template <class T>
Ref<T> FindObjectOfType(bool warnIfNone) {
    const std::vector<Ref<T>> found = All<T>();
    if (found.size() != 1) ReportCount(TypeNameOf<T>(), found.size(), warnIfNone);
    return found.empty() ? nullptr : found.front();
}

}  // namespace torvex
