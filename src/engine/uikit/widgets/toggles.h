// On and off. A toggle announces only a change; a switch announces every time that it is set.
#pragma once

#include "core/signal.h"
#include "engine/uikit/control.h"
#include "engine/uikit/screens/names.h"

namespace torvex {

class AnimatorController;
class VantorAnimatedUI;

// Passes the input gate, plays sounds, and triggers its state's name, with "On" behind it while it is on.
class VantorToggle : public Toggle {
    REGISTERED(VantorToggle)
public:
    virtual void OnToggle(bool isOn);  // shows that state; the toggle's own stays
    void PlaySoundByString(const std::string& name);

    void OnCreate() override;
    void OnPointerClick(const PointerEvent& event) override;

    SoundClipNamesClass m_onClickSound = SoundClipNames::None;
    SoundClipNamesClass m_disabledSound = SoundClipNames::None;  // also when it is on already

protected:
    void ShowState() override;

private:
    void Trigger(std::string name);

    ButtonAnimationNamesClass m_animationType = ButtonAnimationNames::Default;
    Asset<AnimatorController> m_customController;
    Ref<VantorAnimatedUI> m_animManager;
    std::optional<bool> m_shownOn;
    std::string m_trigger;  // the last one
};

// Its panel is active only while it is on.
class VantorTab : public VantorToggle {
    REGISTERED(VantorTab)
public:
    void OnToggle(bool isOn) override;

private:
    Ref<Node> m_panel;
};

// Its canvas is enabled only while it is on.
class VantorCanvasTab : public VantorToggle {
    REGISTERED(VantorCanvasTab)
public:
    void OnToggle(bool isOn) override;

private:
    Ref<Canvas> m_canvas;
};

class ToggleSwitchGroup;

class ToggleSwitch : public Control {
    REGISTERED(ToggleSwitch)
public:
    bool IsOn() const { return m_IsOn; }
    void Set(bool isOn, bool sendCallback = true);
    void SetGroup(const Ref<ToggleSwitchGroup>& group);

    Signal<bool>::Token AddValueChangedListener(const std::function<void(bool)>& listener, bool callListener);
    void RemoveValueChangedListener(Signal<bool>::Token listener) { m_listeners.Remove(listener); }

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override { InternalToggle(); }

    SoundClipNamesClass m_onClickSound = SoundClipNames::None;
    SoundClipNamesClass m_disabledSound = SoundClipNames::None;  // also when it is on already

protected:
    void ShowState() override;

private:
    void InternalToggle();
    void Announce();
    void SetAnimation();

    bool m_IsOn = false;
    Ref<ToggleSwitchGroup> m_toggleSwitchGroup;  // it is in the group's list only while it is enabled
    std::vector<Action> m_onValueChanged;        // takes the state
    bool m_invokeOnValueChangedFromStart = true;
    ButtonAnimationNamesClass m_animationType = ButtonAnimationNames::Default;
    Asset<AnimatorController> m_customController;
    Ref<VantorAnimatedUI> m_animManager;
    Signal<bool> m_listeners;
};

// Of its switches, at most one is on.
class ToggleSwitchGroup : public Component {
    REGISTERED(ToggleSwitchGroup)
public:
    void RegisterToggle(const Ref<ToggleSwitch>& toggle);
    void UnregisterToggle(const Ref<ToggleSwitch>& toggle) { std::erase(m_Toggles, toggle); }
    void NotifyToggleOn(const Ref<ToggleSwitch>& toggle);  // switches the others off; throws for a stranger

    bool AnyTogglesOn() const { return !ActiveToggles().empty(); }
    std::vector<Ref<ToggleSwitch>> ActiveToggles() const;
    void SetAllTogglesOff();

    bool m_AllowSwitchOff = false;  // the last one may go off

private:
    std::vector<Ref<ToggleSwitch>> m_Toggles;
};

// Swaps a sprite by a toggle's state.
class ToggleTester : public Component {
    REGISTERED(ToggleTester)
public:
    void Set(bool value);

private:
    Ref<Image> m_image;
    Asset<Sprite> m_falseSprite, m_trueSprite;
};

}  // namespace torvex
