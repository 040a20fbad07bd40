// A template may leave a widget out. What is meant for it is then skipped, here once for all screens.
#pragma once

#include "engine/uikit/label.h"

namespace torvex::game {

inline void SetActive(const Ref<Node>& node, bool isActive) {
    if (node) node->SetActive(isActive);
}
template <class T>
void SetActive(const Ref<T>& widget, bool isActive) {
    if (widget) widget->GetNode()->SetActive(isActive);
}

}  // namespace torvex::game
