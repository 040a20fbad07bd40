// A button that is held rather than clicked. It tells its screen of the start, of each action and of the end. Keys
// can press it as a finger would.
#pragma once

#include "engine/uikit/screens/screen_events.h"
#include "engine/uikit/widgets/event_trigger.h"

namespace torvex {

class AnimatorController;
class Image;
class VantorAnimatedUI;

class VantorRapidActionButton : public VantorEventTrigger {
    REGISTERED(VantorRapidActionButton)
public:
    NESTED_ENUM(RapidActionButtonState, int32_t, None = -1, Normal, Pressed, Disabled,
                Cooldown)  // its triggers

    bool Interactable() const { return m_interactable; }
    void SetInteractable(bool isInteractable) { m_interactable = isInteractable; }
    RapidActionType ActionType() const { return m_actionType.Value(); }
    void SetActionType(RapidActionType type) { m_actionType.SetValue(type); }
    RapidActionButtonState State() const { return m_currentState; }
    void PlaySoundByString(const std::string& name);  // for animations

    float m_cooldownTime = 0.5f;  // seconds of game time between repeated actions
    std::string m_customActionString = "custom1";
    Ref<Image> m_cooldownGauge;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void OnParentChanged() override;

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;

protected:
    virtual bool ActionRequiresParentScreen() const { return ActionType() != RapidActionType::None; }
    virtual bool ActionHasCooldown() const;  // repeats while it is held
    virtual void OnStateChange(RapidActionButtonState state);

private:
    void SetPressed(bool isPressed);
    void StartAction();
    void CheckNextTrigger();
    void Act();
    void UpdateCooldown();
    void UpdateInput();
    bool IsUncovered() const;
    void UpdatePressure();
    void UpdateState();
    std::string CustomText() const;

    bool m_interactable = true;
    RapidActionTypeClass m_actionType;
    ScreenNamesClass m_targetScreen;
    PopupNamesClass m_targetPopup;
    std::vector<std::string> m_keyMappings;
    bool m_useCooldownState = false, m_useCooldownGauge = false;
    Ref<ScreenEventCollector> m_parentScreen;  // the nearest one when none is set
    ButtonAnimationNamesClass m_animationType = ButtonAnimationNames::Default;
    Asset<AnimatorController> m_customController;
    SoundClipNamesClass m_buttonDownSound = SoundClipNames::None, m_buttonUpSound = SoundClipNames::None,
                        m_triggerSound = SoundClipNames::None, m_disabledSound = SoundClipNames::None;

    bool m_isPressureSensitive = false;
    bool m_useBlendTree = true;  // the animator gets the pressure, from 0 to 1 between these two
    float m_minPressure = 0, m_maxPressure = 2;
    float m_sampleTime = 0.016f;

    Ref<VantorAnimatedUI> m_animManager;
    RapidActionButtonState m_currentState = RapidActionButtonState::None;
    bool m_isPressed = false, m_isKeyPressed = false, m_isCoolingDown = false;
    bool m_isAccepted = false;  // the screen let this press start
    int m_finger = 0;
    double m_nextTrigger = -1;                                                    // game time
    double m_nextPressureUpdate = 0, m_enableTime = 0, m_noStateChangeUntil = 0;  // real time
};

}  // namespace torvex
