// The button of all screens. It needs no code behind it: its template says where it leads. One that can't be pressed
// has a second set of everything, to say why.
#pragma once

#include "engine/uikit/control.h"
#include "engine/uikit/screens/animated_ui.h"
#include "engine/uikit/screens/screen_events.h"

namespace torvex {

ENUM(HapticFeedbackType, int32_t, SelectionChange, ImpactLight, ImpactMedium, ImpactHeavy, Success, Warning,
     Failure, None)

class VantorButton : public Button {
    REGISTERED(VantorButton)
public:
    void OnCreate() override;
    void OnDisable() override;
    void OnParentChanged() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnSubmit() override { OnPointerClick({}); }

    void Execute(const std::optional<PointerEvent>& click);  // its action, at once
    void DelayedOnPointerClick();  // the same for the click that waits, without the rest of the delay
    void PlaySoundByString(const std::string& name);  // for animations

    ButtonActionType ActionType() const { return m_actionType.Value(); }
    void SetActionType(ButtonActionType type);
    ButtonActionType DisabledActionType() const { return m_disabledActionType.Value(); }
    void SetDisabledActionType(ButtonActionType type);
    float DelayActionTime() const { return m_delayActionBy; }
    void SetDelayActionTime(float seconds) { m_delayActionBy = seconds; }
    SoundClipNames OnClickSound() const { return m_onClickSound.Value(); }
    void SetOnClickSound(SoundClipNames sound) { m_onClickSound.SetValue(sound); }
    SoundClipNames DisabledSound() const { return m_disabledSound.Value(); }
    void SetDisabledSound(SoundClipNames sound) { m_disabledSound.SetValue(sound); }
    ButtonAnimationNames ButtonAnimationType() const { return m_animationType.Value(); }
    ScreenNames TargetScreen() const { return m_targetScreen.Value(); }
    void SetTargetScreen(ScreenNames target) { m_targetScreen.SetValue(target); }
    ScreenNames DisabledTargetScreen() const { return m_disabledTargetScreen.Value(); }
    PopupNames TargetPopup() const { return m_targetPopup.Value(); }
    PopupNames DisabledTargetPopup() const { return m_disabledTargetPopup.Value(); }

    // The nearest collectors above it, as far as its actions need them and the template names none.
    bool ActionRequiresParentScreen() const;
    bool ActionRequiresParentItem() const;
    void FindParentScreen();
    void FindParentItem();

    std::vector<Action> m_customEvents, m_disabledCustomEvents;  // of the action Custom

protected:
    void ShowState() override;

private:
    Routine ExecuteDelayed();
    void ToggleSelected();
    void CheckForInvokeMethods() const;

    ButtonActionTypeClass m_actionType, m_disabledActionType;
    ScreenNamesClass m_targetScreen, m_disabledTargetScreen;
    PopupNamesClass m_targetPopup, m_disabledTargetPopup;
    float m_delayActionBy = 0;  // seconds of real time between the press and the action
    SoundClipNamesClass m_onClickSound = SoundClipNames::None, m_disabledSound = SoundClipNames::None;
    ButtonAnimationNamesClass m_animationType = ButtonAnimationNames::Default;
    HapticFeedbackType m_hapticFeedback = HapticFeedbackType::None;
    Asset<AnimatorController> m_customController;
    bool m_allowMultitouch = false;  // may be pressed right after another button

    Ref<ScreenEventCollector> m_parentScreen;
    Ref<ItemEventCollector> m_parentItem;
    Ref<VantorAnimatedUI> m_animManager;
    std::optional<PointerEvent> m_eventData;  // the click whose action is delayed
    RoutineHandle m_executeDelayedRoutine;
};

}  // namespace torvex
