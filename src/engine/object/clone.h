// Copies a part of a scene, as lists do with their item templates.
#pragma once

#include "engine/object/component.h"

namespace torvex {

// An active copy of the node and all below it, with the registered fields of its components. References into the
// original point into the copy; others stay. It is created and enabled like an instantiated template.
Ref<Node> Clone(const Node& original, const Ref<Node>& parent);

template <class T>
Ref<T> Clone(const Ref<T>& original, const Ref<Node>& parent) requires std::is_base_of_v<Component, T> {
    return Clone(*original->GetNode(), parent)->template Find<T>();
}

}  // namespace torvex
