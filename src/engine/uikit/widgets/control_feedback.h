// What buttons, toggles and switches share: their animator and their sounds.
#pragma once

#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/names.h"

namespace torvex {

inline constexpr const char *k_clickTrigger = "OnClick", *k_disabledClickTrigger = "OnDisabledClick";

// Gives the control's animator the controller of its animation type. None when it has no VantorAnimatedUI.
Ref<VantorAnimatedUI> SetUpAnimator(const Component& control, ButtonAnimationNames type,
                                    const Asset<AnimatorController>& customController);

void PlaySoundNamed(const std::string& name);  // an unknown one is silent

}  // namespace torvex
