// Fades pieces of UI in and out.
#pragma once

#include "engine/uikit/graphic.h"
#include "engine/uikit/group.h"

namespace torvex {

struct Fade {
    float alpha = 1;
    float duration = 0.3f;         // seconds
    bool ignoreTimeScale = false;  // goes on in a pause
    bool setActive = false;        // switches the node on before, and off once it can't be seen
};

// A second fade of the same group takes over from where the first one stands.
void CrossFadeAlpha(const Ref<CanvasGroup>& group, const Fade& fade);
// The node's group, or else its graphic. A node with neither is only switched on or off.
void CrossFadeAlpha(const Ref<Node>& node, const Fade& fade);

}  // namespace torvex
