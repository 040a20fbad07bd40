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

    void Execute();  // its action, at once
    ButtonActionType ActionType() const { return m_actionType.Value(); }
    void SetActionType(ButtonActionType type) { m_actionType.SetValue(type); }
    void SetDelayActionTime(float seconds) { m_delayActionBy = seconds; }
    void SetTargetScreen(ScreenNames target) { m_targetScreen.SetValue(target); }
    void SetTargetPopup(PopupNames target) { m_targetPopup.SetValue(target); }
    void PlaySoundByString(const std::string& name);  // for animations

    std::vector<Action> m_customEvents, m_disabledCustomEvents;  // of the action Custom

protected:
    void ShowState() override;

private:
    static constexpr const char *k_clickTrigger = "OnClick", *k_disabledClickTrigger = "OnDisabledClick";

    void FindParentScreen();
    Routine ExecuteDelayed();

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
    Ref<VantorAnimatedUI> m_animManager;
    RoutineHandle m_executeDelayedRoutine;
};

}  // namespace torvex
