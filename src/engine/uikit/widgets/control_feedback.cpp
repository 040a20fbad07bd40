/*
 * Connects a control to its animator's controller and plays sounds by name, keeping no state
 * between calls.
 */
#include "engine/uikit/widgets/control_feedback.h"

#include "core/enum_utils.h"
#include "engine/uikit/screens/screen_base.h"

namespace torvex {

Ref<VantorAnimatedUI> SetUpAnimator(const Component& control, ButtonAnimationNames type,
                                    const Asset<AnimatorController>& customController) {
    const Ref<VantorAnimatedUI> wrapper = control.Find<VantorAnimatedUI>();
    const Ref<Animator> animator = control.Find<Animator>();
    // A wrapper without an animator is still returned, but no controller is set.
    if (!wrapper || !animator) return wrapper;

    // Custom replaces whatever is there, while a named type such as Default loads its asset only
    // if the animator has no controller yet.
    if (type == ButtonAnimationNames::None)
        animator->SetController({});
    else if (type == ButtonAnimationNames::Custom)
        animator->SetController(customController);
    else if (!animator->HasController())
        animator->SetController(Asset<AnimatorController>("Button" + NameOf(type)));
    return wrapper;
}

void PlaySoundNamed(const std::string& name) {
    PlaySound(EnumUtils::TryParse<SoundClipNames>(name).value_or(SoundClipNames::None));
}

}  // namespace torvex
