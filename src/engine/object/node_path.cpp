/*
 * Finds a node by a path that may leave out levels. The exact path goes first; an absolute one is
 * then resolved below the scene root and after that below the persistent root. Otherwise the path
 * is taken name by name: a direct child wins, then a descendant if it is the only one of that
 * name. The helpers gather descendants for this search and for the message when it fails.
 */
#include "engine/object/node_path.h"

#include "engine/object/lifecycle.h"

namespace torvex {
namespace {

// Depth first, without the node itself; inactive nodes are included.
void CollectDescendants(const Node& node, std::vector<Ref<Node>>& found) {
    for (int i = 0; i < node.ChildCount(); ++i) {
        found.push_back(node.Child(i));
        CollectDescendants(*node.Child(i), found);
    }
}

std::vector<Ref<Node>> DescendantsNamed(const Node& node, std::string_view name) {
    std::vector<Ref<Node>> found;
    CollectDescendants(node, found);
    std::erase_if(found, [&](const Ref<Node>& one) { return one->Name() != name; });
    return found;
}

// Suggests the nearest existing name when there is one, as in "Car has no node Whel; Wheel?".
std::string NoSuchNode(const Node& below, std::string_view name) {
    std::vector<Ref<Node>> all;
    CollectDescendants(below, all);
    std::vector<std::string> names;
    for (const Ref<Node>& node : all) names.push_back(node->Name());
    const auto nearest = NearestName(name, names);
    return below.Name() + " has no node " + std::string(name) + (nearest ? "; " + *nearest + "?" : "");
}

}  // namespace

Ref<Node> ResolvePath(const Node& from, std::string_view path, const Node* scope, std::string* problem) {
    if (const Ref<Node> exact = from.FindNode(path)) return exact;
    if (path.starts_with('/')) {
        // Only the search in the scene gets problem, so the message speaks of the scene. It may be
        // filled even though the persistent root then has the node: read it only when the result
        // is none.
        const Ref<Node> inScene = ResolvePath(Lifecycle::SceneRoot(), path.substr(1), nullptr, problem);
        return inScene ? inScene : ResolvePath(Lifecycle::PersistentRoot(), path.substr(1));
    }

    Ref<Node> node = from.FindNode(".");
    // The scope is cleared after each name, also on continue, so it serves the first name only.
    for (; !path.empty(); scope = nullptr) {
        const size_t slash = std::min(path.find('/'), path.size());
        const std::string_view name = path.substr(0, slash);
        // The last name has no slash after it, and the limit keeps the prefix within the path. For
        // "Confirm/Label" slash is 7, and removing 8 characters leaves "Label".
        path.remove_prefix(std::min(slash + 1, path.size()));
        if (const Ref<Node> child = node->FindNode(name)) {
            node = child;
            continue;
        }

        std::vector<Ref<Node>> found = DescendantsNamed(*node, name);
        // The scope is asked only when nothing below the node matches. Several matches there stay
        // ambiguous and end the search.
        if (found.empty() && scope) found = DescendantsNamed(*scope, name);
        if (found.size() != 1) {
            if (problem)
                *problem = found.empty() ? NoSuchNode(scope ? *scope : *node, name)
                                         : std::string(name) + " may be " + found[0]->Path() + " or " +
                                               found[1]->Path();
            return nullptr;
        }
        node = found[0];
    }
    return node;
}

}  // namespace torvex
