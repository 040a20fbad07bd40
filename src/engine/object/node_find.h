// The template members of Node that need the definition of Component.
#pragma once

#include "engine/object/component.h"  // which includes this file at its end

namespace torvex {

// Components are tried in the order of m_components. The dynamic_cast lets T be a base class or an
// interface, and one that has died but still stands in the list is passed over.
template <class T>
Ref<T> Node::Find() const {
    for (Component* component : m_components)
        if (T* found = dynamic_cast<T*>(component); found && component->IsAlive()) return found;
    return nullptr;
}

template <class T>
std::vector<Ref<T>> Node::FindAll() const {
    std::vector<Ref<T>> found;
    for (Component* component : m_components)
        if (T* match = dynamic_cast<T*>(component); match && component->IsAlive()) found.push_back(match);
    return found;
}

template <class T>
Ref<T> Node::FindInParents(Inactive inactive) const {
    // An inactive node is passed over but doesn't end the climb: with Skip, an active parent above
    // it can still answer.
    for (const Node* node = this; node; node = node->m_parent)
        if (node->m_isActive || inactive == Inactive::Too)
            if (Ref<T> found = node->Find<T>()) return found;
    return nullptr;
}

template <class Visit>
bool Node::Walk(Inactive inactive, const Visit& visit) const {
    // Leaves out the whole subtree, since nothing below an inactive node is active. The answer is
    // false, so the walk goes on with the next sibling.
    if (!m_isActive && inactive == Inactive::Skip) return false;
    if (visit(*this)) return true;
    for (const Node* child : m_children)
        if (child->Walk(inactive, visit)) return true;
    return false;
}

template <class T>
Ref<T> Node::FindInChildren(Inactive inactive) const {
    Ref<T> found;
    // The assignment does two jobs: it keeps the match, and its test against null tells Walk to
    // stop at the first one.
    Walk(inactive, [&](const Node& node) { return (found = node.Find<T>()) != nullptr; });
    return found;
}

template <class T>
std::vector<Ref<T>> Node::FindAllInChildren(Inactive inactive) const {
    std::vector<Ref<T>> found;
    Walk(inactive, [&](const Node& node) {
        // Answers false even after a match, so that Walk visits the rest too.
        for (const Ref<T>& match : node.FindAll<T>()) found.push_back(match);
        return false;
    });
    return found;
}

// Components of a type and its children, in the order of the tree.
std::vector<Component*> ComponentsOf(const Type& type, Inactive inactive);
std::vector<Component*> ComponentsThat(const std::function<bool(Component&)>& match, Inactive inactive);

template <class T>
std::vector<Ref<T>> All(Inactive inactive) {
    std::vector<Ref<T>> found;
    // A component type is looked up by its Type, and a static_cast is enough. An interface isn't
    // derived from Component, so that branch needs dynamic_cast, both to test and to convert.
    if constexpr (std::is_base_of_v<Component, T>) {
        for (Component* component : ComponentsOf(T::StaticType(), inactive))
            found.push_back(static_cast<T*>(component));
    } else {
        const auto isOne = [](Component& component) { return dynamic_cast<T*>(&component) != nullptr; };
        for (Component* component : ComponentsThat(isOne, inactive))
            found.push_back(dynamic_cast<T*>(component));
    }
    return found;
}

}  // namespace torvex
