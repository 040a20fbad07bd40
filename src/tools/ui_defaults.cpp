/*
 * Lists the style component's fields for the engine, finds its animations by name and keeps the
 * tools' flags in the local settings called UIDefaults. A flag's value in the enum picks its key
 * in kFlagKeys, so the two lists must change together. The hit zone flag has a second source, the
 * debug switch of InvisibleHitZone: reading takes either of them, and the developer page writes
 * both.
 */
#include "tools/ui_defaults.h"

#include "core/local_settings.h"
#include "engine/devgui/gui.h"
#include "engine/devgui/pages.h"
#include "engine/uikit/widgets/hit_zone.h"

namespace torvex::game {
namespace {

using Defaults = VantorUIDefaults;

// In the order of the flags.
constexpr const char* kFlagKeys[] = {"UIDEF_CHARACTER",    "UIDEF_PARAGRAPH", "UIDEF_AUDIO",
                                     "UIDEF_FEEDBACK",     "UIDEF_ADVANCED",  "UIDEF_EXTRAS",
                                     "UIDEF_SHOW_HITZONES"};

// The first match in list order wins, so a later duplicate is out of reach. Blanks are taken from
// the stored name and not from the one asked for: with dropsBlanks, a stored "Fade In" answers to
// "fadein" but not to "fade in".
Shared<AnimatorController> FindAnimation(const std::vector<Defaults::StandardAnimation>& animations,
                                         const std::string& name, bool dropsBlanks) {
    // std::tolower is undefined for negative values, which a plain char can hold for letters
    // beyond ASCII.
    const auto lower = [](char letter) { return std::tolower(static_cast<unsigned char>(letter)); };
    for (const Defaults::StandardAnimation& animation : animations) {
        std::string own = animation.m_animationName;
        if (dropsBlanks) std::erase(own, ' ');
        if (std::ranges::equal(own, name, {}, lower, lower)) return animation.m_controller.Get();
    }
    return nullptr;
}

}  // namespace

DESCRIBE_VALUE(VantorUIDefaults::StandardAnimation) { FIELDS(m_animationName, m_controller); }
DESCRIBE_VALUE(VantorUIDefaults::UIAnimationsBlock) { FIELDS(m_buttons, m_screens); }
DESCRIBE_VALUE(VantorUIDefaults::UIDefaultsBlock) {
    FIELDS(m_onClickSound, m_disabledSound, m_overlays, m_buttonDelay);
}
DESCRIBE_VALUE(VantorUIDefaults::UICanvasBlock) {
    FIELDS(m_splitCanvases, m_scaleMode, m_screenMatchMode, m_referenceResolution, m_matchWidthOrHeight);
}
DESCRIBE_VALUE(VantorUIDefaults::UISkinBlock) {
    FIELDS(m_font, m_defaultSprite, m_knobSprite, m_squareSprite, m_closeSprite, m_frameSprite,
           m_downArrowSprite, m_panelSprite, m_dropShadowSprite, m_roundedSprite, m_panelColor,
           m_inputBlockerColor, m_textColor);
}
DESCRIBE_VALUE(VantorUIDefaults::UIAdvancedBlock) {
    FIELDS(m_layer, m_textProDefault, m_UIMaterial, m_fontMaterial);
}
DESCRIBE(VantorUIDefaults, Component) {
    FIELDS(m_animations, m_defaults, m_canvas, m_skin, m_advanced, m_tags, m_filterNames);
}

bool VantorUIDefaults::GetFlag(Flag flag) {
    if (flag == Flag::ShowHitZones && InvisibleHitZone::Debug()) return true;
    // For a key that was not saved yet: the two text parts start unfolded, the rest off.
    const bool isOnAtFirst = flag == Flag::ExpandTextCharacter || flag == Flag::ExpandTextParagraph;
    return LocalSettings("UIDefaults").GetBool(kFlagKeys[static_cast<size_t>(flag)], isOnAtFirst);
}

void VantorUIDefaults::SetFlag(Flag flag, bool isOn) {
    LocalSettings settings("UIDefaults");
    settings.SetBool(kFlagKeys[static_cast<size_t>(flag)], isOn);
    settings.Save();
    // GetFlag would go on answering true if the debug switch stayed on.
    if (flag == Flag::ShowHitZones && !isOn) InvisibleHitZone::SetDebug(false);
}

Shared<AnimatorController> VantorUIDefaults::FindButtonAnimByName(const std::string& name) const {
    return FindAnimation(m_animations.m_buttons, name, true);
}

Shared<AnimatorController> VantorUIDefaults::FindScreenAnimByName(const std::string& name) const {
    return FindAnimation(m_animations.m_screens, name, false);
}

// ---------------------------------------------------------------- the developer page

namespace {

void RenderDebugPanel() {
    bool isOn = InvisibleHitZone::Debug();
    if (!GuiThings::Toggle(isOn, "Show hit zones")) return;
    Defaults::SetFlag(Defaults::Flag::ShowHitZones, isOn);
    InvisibleHitZone::SetDebug(isOn);
}

// The variable exists for its initialiser, which adds the page during static initialisation.
[[maybe_unused]] const bool kHasPage = DeveloperPanel::AddPage("UI defaults", RenderDebugPanel);

}  // namespace

}  // namespace torvex::game
