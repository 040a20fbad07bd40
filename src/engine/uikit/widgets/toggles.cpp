/*
 * Drives on/off controls with sounds and animator triggers, and keeps groups of switches in step.
 * A click passes the gesture gate, picks its sound from the old state and then changes the state,
 * which ShowState turns into a trigger. A ToggleSwitch is in its group's list while it is enabled,
 * and Set has the group switch the others off before it shows and announces its own state. The
 * others go off through their own Set, so their callbacks run before those of the switch that went
 * on.
 */
#include "engine/uikit/widgets/toggles.h"

#include "engine/uikit/image.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/control_feedback.h"
#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {

DESCRIBE(VantorToggle, Toggle) {
    FIELDS(m_onClickSound, m_disabledSound, m_animationType, m_customController);
    OPERATIONS(PlaySoundByString);
}
DESCRIBE(VantorTab, VantorToggle) { FIELDS(m_panel); }
DESCRIBE(VantorCanvasTab, VantorToggle) { FIELDS(m_canvas); }
DESCRIBE(ToggleSwitch, Control) {
    FIELDS(m_IsOn, m_toggleSwitchGroup, m_onValueChanged, m_invokeOnValueChangedFromStart, m_onClickSound,
           m_disabledSound, m_animationType, m_customController);
}
DESCRIBE(ToggleSwitchGroup, Component) {
    FIELDS(m_AllowSwitchOff);
    OPERATIONS(SetAllTogglesOff);
}
DESCRIBE(ToggleTester, Component) {
    FIELDS(m_image, m_falseSprite, m_trueSprite);
    OPERATIONS(Set);
}

// ---------------------------------------------------------------- toggles and tabs

void VantorToggle::OnCreate() {
    m_animManager = SetUpAnimator(*this, m_animationType.Value(), m_customController);
    Toggle::OnCreate();
}

// Sound and trigger are chosen before the base class handles the click, while m_isOn still holds
// the old state. A toggle that is already on plays m_disabledSound but still gets the click
// trigger if it can be pressed.
void VantorToggle::OnPointerClick(const PointerEvent& event) {
    if (!GestureController::CanPressButton(0, false)) return;
    const bool isInteractable = CanBePressed();
    PlaySound((isInteractable && !m_isOn ? m_onClickSound : m_disabledSound).Value());
    if (m_animManager) m_animManager->SetTrigger(isInteractable ? k_clickTrigger : k_disabledClickTrigger);
    Toggle::OnPointerClick(event);
}

void VantorToggle::ShowState() {
    Toggle::ShowState();
    // The exchange stores the new state and returns the one shown last. m_shownOn starts empty,
    // which equals neither true nor false, so the first call runs OnToggle and brings a tab's
    // panel or canvas in line; later calls run it only on a change.
    if (std::exchange(m_shownOn, m_isOn) != m_isOn) OnToggle(m_isOn);
    Trigger(NameOf(Shown() == State::Selected ? State::Normal : Shown()) + (m_isOn ? "On" : ""));
}

void VantorToggle::OnToggle(bool isOn) { Trigger(isOn ? "NormalOn" : "Normal"); }

// A name equal to the last one is dropped, so the trigger that OnToggle has just sent is not sent
// again by ShowState.
void VantorToggle::Trigger(std::string name) {
    if (m_animManager && name != m_trigger) m_animManager->SetTrigger(m_trigger = std::move(name));
}

void VantorToggle::PlaySoundByString(const std::string& name) { PlaySoundNamed(name); }

void VantorTab::OnToggle(bool isOn) {
    if (m_panel) m_panel->SetActive(isOn);
    VantorToggle::OnToggle(isOn);
}

void VantorCanvasTab::OnToggle(bool isOn) {
    if (m_canvas) m_canvas->SetEnabled(isOn);
    VantorToggle::OnToggle(isOn);
}

// ---------------------------------------------------------------- switches

void ToggleSwitch::OnCreate() {
    Control::OnCreate();
    m_animManager = SetUpAnimator(*this, m_animationType.Value(), m_customController);
}

void ToggleSwitch::OnEnable() {
    // RegisterToggle ignores a switch that is already listed, so SetGroup and OnEnable can both
    // call it.
    if (m_toggleSwitchGroup) m_toggleSwitchGroup->RegisterToggle(this);
    Control::OnEnable();
}

void ToggleSwitch::OnStart() {
    if (m_invokeOnValueChangedFromStart) Announce();
}

void ToggleSwitch::OnDisable() {
    if (m_toggleSwitchGroup) m_toggleSwitchGroup->UnregisterToggle(this);
    Control::OnDisable();
}

void ToggleSwitch::SetGroup(const Ref<ToggleSwitchGroup>& group) {
    if (group == m_toggleSwitchGroup) return;
    if (m_toggleSwitchGroup) m_toggleSwitchGroup->UnregisterToggle(this);
    m_toggleSwitchGroup = group;
    // A disabled switch only remembers its group; OnEnable puts it in the list later. An enabled
    // one has to be registered before NotifyToggleOn, which throws for a switch that is not
    // listed.
    if (!group || !IsActiveAndEnabled()) return;
    group->RegisterToggle(this);
    if (m_IsOn) group->NotifyToggleOn(this);
}

void ToggleSwitch::OnPointerClick(const PointerEvent&) {
    if (!GestureController::CanPressButton(0, false)) return;
    PlaySound((CanBePressed() && !m_IsOn ? m_onClickSound : m_disabledSound).Value());
    InternalToggle();
}

void ToggleSwitch::InternalToggle() {
    if (IsActiveAndEnabled() && CanBePressed()) Set(!m_IsOn);
}

void ToggleSwitch::Set(bool isOn, bool sendCallback) {
    m_IsOn = isOn;
    if (const Ref<ToggleSwitchGroup> group = m_toggleSwitchGroup; group && IsActiveAndEnabled()) {
        // Without m_AllowSwitchOff, the last switch that is on turns itself back on. This relies
        // on m_IsOn being assigned first: if A goes off alone, AnyTogglesOn finds none and A is on
        // again, and announces true. If B goes on, B already counts as on when the group calls A's
        // Set(false), so A stays off.
        m_IsOn |= !group->m_AllowSwitchOff && !group->AnyTogglesOn();
        if (m_IsOn) group->NotifyToggleOn(this);
    }
    ShowState();
    if (sendCallback) Announce();
}

void ToggleSwitch::Announce() {
    // Copied, so that the listeners hear the same state as m_onValueChanged even if a callback
    // there sets the switch again.
    const bool isOn = m_IsOn;
    InvokeAll(m_onValueChanged, Value(isOn));
    m_listeners(isOn);
}

Signal<bool>::Token ToggleSwitch::AddValueChangedListener(const std::function<void(bool)>& listener,
                                                          bool callListener) {
    // This call comes before the listener is added, so a Set made inside it does not reach the
    // listener a second time.
    if (callListener) listener(m_IsOn);
    return m_listeners.Add(listener);
}

void ToggleSwitch::ShowState() {
    m_isSelected = m_IsOn;
    Control::ShowState();
    SetAnimation();
}

void ToggleSwitch::SetAnimation() {
    if (!m_animManager) return;
    m_animManager->SetBool("IsOn", m_IsOn);
    m_animManager->SetTrigger(m_IsOn ? "NormalOn" : "Normal");
}

void ToggleSwitchGroup::RegisterToggle(const Ref<ToggleSwitch>& toggle) {
    if (std::ranges::find(m_Toggles, toggle) == m_Toggles.end()) m_Toggles.push_back(toggle);
}

// The others' callbacks run inside this call and may change the group.
void ToggleSwitchGroup::NotifyToggleOn(const Ref<ToggleSwitch>& toggle) {
    if (!toggle || std::ranges::find(m_Toggles, toggle) == m_Toggles.end())
        throw Error(Format("ToggleSwitch {0} is not part of ToggleGroup {1}",
                           toggle ? toggle->Path() : "none", Path()));
    // Walks a copy, because a callback that registers or unregisters a switch would invalidate
    // iterators into m_Toggles. Switches that are off already get Set(false) too, and announce it.
    for (const Ref<ToggleSwitch>& other : std::vector(m_Toggles))
        if (other && other != toggle) other->Set(false);
}

std::vector<Ref<ToggleSwitch>> ToggleSwitchGroup::ActiveToggles() const {
    std::vector<Ref<ToggleSwitch>> active = m_Toggles;
    std::erase_if(active, [](const Ref<ToggleSwitch>& toggle) { return !toggle || !toggle->IsOn(); });
    return active;
}

void ToggleSwitchGroup::SetAllTogglesOff() {
    // Without this permission the rule in Set would turn the last switch on again. The old setting
    // returns once the loop is done.
    const bool allowed = std::exchange(m_AllowSwitchOff, true);
    for (const Ref<ToggleSwitch>& toggle : std::vector(m_Toggles))
        if (toggle) toggle->Set(false);
    m_AllowSwitchOff = allowed;
}

void ToggleTester::Set(bool value) {
    if (m_image) m_image->SetSprite(value ? m_trueSprite : m_falseSprite);
}

}  // namespace torvex
