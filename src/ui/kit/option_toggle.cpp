/*
 * Keeps option controls in step with what they switch. OptionToggle reports a change as an event,
 * OverlayToggle opens or closes its overlay, and TiltSensitivitySlider stores the level. Each can
 * also show a state without acting on it, and refreshes use that way, or a control would take its
 * own refresh for the player's choice.
 */
#include "ui/kit/option_toggle.h"

#include "core/events/game_event_codes.h"
#include "engine/uikit/screens/navigation.h"
#include "game/cars/tilt_controls.h"
#include "platform/preferences/vantor_player_prefs.h"
#include "ui/kit/widgets.h"
#include "ui/main/screen_manager.h"

namespace torvex::game {

DESCRIBE(OptionToggle, Component) {
    FIELDS(m_optionType, m_toggle, m_toggleSwitch, m_icon, m_iconOnSprite, m_iconOffSprite, m_label,
           m_labelOnKey, m_labelOffKey, m_labelOnColor, m_labelOffColor);
    OPERATIONS(OnToggleChanged);
}
DESCRIBE(OverlayToggle, Component) {
    FIELDS(m_toggle, m_overlayName, m_toggleText, m_toggleIcon, m_toggleTextOnColor, m_toggleTextOffColor);
    OPERATIONS(OnToggleChanged);
}
DESCRIBE(TabScreenData, Record) {}
DESCRIBE(TiltSensitivitySlider, EventSubscriber) {
    FIELDS(m_slider, m_value);
    OPERATIONS(OnValueChanged);
}

bool OptionToggle::ToggleIsOn() const {
    // The toggle comes first if both are set, and with neither the option reads as off.
    return m_toggle ? m_toggle->IsOn() : m_toggleSwitch && m_toggleSwitch->IsOn();
}

void OptionToggle::SetToggleIsOn(bool isOn) {
    if (m_toggle)
        m_toggle->SetOn(isOn);
    else if (m_toggleSwitch)
        m_toggleSwitch->Set(isOn);
}

void OptionToggle::Show(bool isOn) {
    if (m_toggle) m_toggle->SetOnQuietly(isOn);
    if (m_toggleSwitch) m_toggleSwitch->Set(isOn, false);
    // The quiet setters above don't lead to OnToggleChanged, so the looks are brought up to date
    // here.
    ShowLooks(isOn);
}

void OptionToggle::OnToggleChanged(bool isOn) {
    ShowLooks(isOn);
    // Listeners get the option's type first and its new state second.
    EventRouter::Route(GameUIEventCode::Option_Toggled, List<Value>{m_optionType, isOn});
}

void OptionToggle::ShowLooks(bool isOn) {
    if (const Asset<Sprite>& sprite = isOn ? m_iconOnSprite : m_iconOffSprite; m_icon && sprite)
        m_icon->SetSprite(sprite);
    if (!m_label) return;
    if (const LocalisationKeys key = (isOn ? m_labelOnKey : m_labelOffKey).Value();
        key != LocalisationKeys::None)
        m_label->SetLocalisationKey(key);
    // Clear means that no colour was set, so the label can't be made fully clear this way.
    if (const Colour& colour = isOn ? m_labelOnColor : m_labelOffColor; colour != Colour::kClear)
        m_label->SetTint(colour);
}

void OverlayToggle::SetToggleState(bool isOn, bool setOverlay) {
    SetTint(m_toggleText, isOn ? m_toggleTextOnColor : m_toggleTextOffColor);
    SetTint(m_toggleIcon, isOn ? m_toggleTextOnColor : m_toggleTextOffColor);
    // The colours are already right by now, even when there is no screen manager to ask.
    if (!setOverlay || !ScreenManager::Exists()) return;
    const ScreenResource* const overlay = ScreenManager::Get()->GetOverlayResource(OverlayName());
    // A resource without an instance counts as loading. It isn't open yet, but leaving the tab
    // must close it too, or it could still turn up afterwards.
    const bool isLoading = overlay && !overlay->Instance(),
               isOpen = ScreenManager::Get()->IsOverlayOpen(OverlayName());
    if (isOn && !isOpen) Navigation::OpenOverlay(OverlayName());
    if (!isOn && (isOpen || isLoading)) Navigation::CloseOverlay(OverlayName());
}

Shared<TabScreenData> TabScreenData::Of(const Value& screenPayload) {
    const Value chosen = Navigation::DataOf(screenPayload);
    // A bare overlay name is wrapped with an empty parameter. A payload that is neither a name nor
    // a TabScreenData gives null.
    if (const auto overlay = chosen.If<OverlayNames>()) return Make<TabScreenData>(*overlay);
    return chosen.If<Shared<TabScreenData>>().value_or(nullptr);
}

void OpenFirstTab(const std::vector<Ref<OverlayToggle>>& tabs, OverlayNames wanted, const Value& data) {
    const auto found = std::ranges::find(tabs, wanted, [](const auto& tab) { return tab->OverlayName(); });
    // The list must not be empty, since an unknown name falls back to its front.
    const Ref<OverlayToggle> first = found == tabs.end() ? tabs.front() : *found;
    // All toggles are set quietly before any overlay is touched, so none of them opens or closes
    // one on its own.
    for (const Ref<OverlayToggle>& tab : tabs) tab->Toggle()->SetOnQuietly(tab == first);
    // The other tabs close their overlays, while the chosen one only takes its colours. Its
    // overlay is left to the call below, because SetToggleState has no way to hand over the data.
    for (const Ref<OverlayToggle>& tab : tabs) tab->SetToggleState(tab == first, tab != first);
    if (!ScreenManager::Get()->IsOverlayOpen(first->OverlayName()))
        Navigation::OpenOverlay(first->OverlayName(), data);
}

void TiltSensitivitySlider::Subscribe() {
    for (const GameEventCode code : {GameEventCode::TiltControls_On, GameEventCode::TiltControls_Off})
        SubscribeTo(code, [this] { RefreshData(); });
}

void TiltSensitivitySlider::RefreshData() {
    // A stored level outside the range is shown as the nearest valid one, so 0 appears as 1.
    const int level = std::clamp(TiltControls::TurnSensitivity(), 1, TiltControls::NumberOfSensitivtyLevels);
    SetText(m_value, std::to_string(level));
    if (!m_slider) return;
    m_slider->SetRange(1, TiltControls::NumberOfSensitivtyLevels);
    m_slider->SetValueQuietly(static_cast<float>(level));
    m_slider->SetInteractable(TiltControls::TiltControlsEnabled);
}

void TiltSensitivitySlider::OnValueChanged(float value) {
    // The slider may stop between two levels. Halves go to the even one: 2.5 becomes 2 and 3.5
    // becomes 4.
    const int level = ToInt32(RoundToEven(value));
    TiltControls::SetTurnSensitivity(level);
    VantorPlayerPrefs::SetInt(TiltControls::kTurnSensitivityPrefKey, level);
    // Moves the slider onto the rounded level, quietly, so this method isn't called again.
    RefreshData();
}

}  // namespace torvex::game
