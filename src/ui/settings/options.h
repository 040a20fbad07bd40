// The player's options: where each is stored, and who is told of a change. All screens with switches share this.
#pragma once

#include "ui/kit/option_toggle.h"

namespace torvex::game::Options {

inline constexpr const char* kHasSeenNewSocialButtonsPrefsKey = "HasSeenNewSocialButtons";

bool IsOffered(OptionType option);  // to this player, on this device
bool IsOn(OptionType option);
void Set(OptionType option, bool isOn);  // nothing happens when it stands so already

// Hides the switches that aren't offered and sets the others. The slider may be none.
void Show(const std::vector<Ref<OptionToggle>>& toggles, const Ref<TiltSensitivitySlider>& slider);
// Acts on the payload of Option_Toggled. listener: the class that an error names.
void OnToggled(const Value& payload, const char* listener);

}  // namespace torvex::game::Options
