/*
 * Turns a press into one of several actions, such as opening a screen or popup, or toggling a list
 * item. A click passes the gesture gate, gives sound and animation, and then reaches Execute at
 * once or after m_delayActionBy seconds. Execute chooses between the normal and the disabled
 * action and hands it to the parent screen or item; some actions go to the event router when there
 * is no parent screen. The parents are looked up beforehand, on creation and whenever the action
 * type or the place in the tree changes.
 */
#include "engine/uikit/widgets/vantor_button.h"

#include "core/events/event_router.h"
#include "engine/app/app.h"
#include "engine/app/clock.h"
#include "engine/uikit/screens/screen_base.h"
#include "engine/uikit/widgets/control_feedback.h"
#include "engine/uikit/widgets/gesture_controller.h"

namespace torvex {

DESCRIBE(VantorButton, Button) {
    FIELDS(m_actionType, m_disabledActionType, m_targetScreen, m_disabledTargetScreen, m_targetPopup,
           m_disabledTargetPopup, m_delayActionBy, m_onClickSound, m_disabledSound, m_animationType,
           m_hapticFeedback, m_parentScreen, m_parentItem, m_customEvents, m_disabledCustomEvents,
           m_customController, m_allowMultitouch);
    OPERATIONS(DelayedOnPointerClick, PlaySoundByString);
}

void VantorButton::OnCreate() {
    Button::OnCreate();
    FindParentScreen();
    FindParentItem();
    m_animManager = SetUpAnimator(*this, ButtonAnimationType(), m_customController);
    // Execute passes a Custom action to Button::OnPointerClick instead of invoking m_customEvents
    // itself, so the events have to be in m_onPressed.
    if (ActionType() == ButtonActionType::Custom) m_onPressed = m_customEvents;
}

void VantorButton::OnDisable() {
    CheckForInvokeMethods();
    Button::OnDisable();
}

void VantorButton::CheckForInvokeMethods() const {
    // Disabling just the component leaves the node active and logs nothing. ExecuteDelayed clears
    // its handle before it acts, so a button hidden by its own action is not reported either.
    if (m_executeDelayedRoutine.IsRunning() && !GetNode()->IsActive())
        Debug::LogError("Button disabled or destroyed while invoking! {0}", GetNode()->Name());
}

void VantorButton::SetActionType(ButtonActionType type) {
    m_actionType.SetValue(type);
    // The new type may need a parent that the old one did not. A parent that is already set is
    // kept.
    FindParentScreen();
    FindParentItem();
}
void VantorButton::SetDisabledActionType(ButtonActionType type) {
    m_disabledActionType.SetValue(type);
    FindParentScreen();
    FindParentItem();
}

bool VantorButton::ActionRequiresParentScreen() const {
    const auto needsIt = [](ButtonActionType type) {
        // Depends on the order of the enum: a value placed between GoToScreen and Next also gets a
        // parent screen. ToggleSelected lies apart and needs the screen as well as the item,
        // because it reports the selection there.
        return (type >= ButtonActionType::GoToScreen && type <= ButtonActionType::Next) ||
               type == ButtonActionType::ToggleSelected;
    };
    return needsIt(ActionType()) || needsIt(DisabledActionType());
}
bool VantorButton::ActionRequiresParentItem() const {
    const auto needsIt = [](ButtonActionType type) {
        return type == ButtonActionType::ToggleExpanded || type == ButtonActionType::ToggleSelected;
    };
    return needsIt(ActionType()) || needsIt(DisabledActionType());
}

void VantorButton::FindParentScreen() {
    if (!m_parentScreen && ActionRequiresParentScreen())
        m_parentScreen = FindInParents<ScreenEventCollector>(Inactive::Too);
}
void VantorButton::FindParentItem() {
    if (!m_parentItem && ActionRequiresParentItem())
        m_parentItem = FindInParents<ItemEventCollector>(Inactive::Too);
}

void VantorButton::OnParentChanged() {
    // The old parents are dropped first, since the Find methods leave a parent that is set alone.
    // One that no action requires is kept, as it would not be looked up again.
    if (ActionRequiresParentScreen()) m_parentScreen = nullptr;
    if (ActionRequiresParentItem()) m_parentItem = nullptr;
    FindParentScreen();
    FindParentItem();
}

void VantorButton::ShowState() {
    if (m_animManager) m_animManager->WakeAnimator();
    Button::ShowState();
}

void VantorButton::PlaySoundByString(const std::string& name) { PlaySoundNamed(name); }

// ---------------------------------------------------------------- a press

void VantorButton::OnPointerDown(const PointerEvent& event) {
    Button::OnPointerDown(event);
    if (m_hapticFeedback != HapticFeedbackType::None)
        EventRouter::Route(VantorUIEventCode::HapticFeedback, m_hapticFeedback);
}

void VantorButton::OnPointerClick(const PointerEvent& event) {
    if (!GestureController::CanPressButton(m_delayActionBy, m_allowMultitouch)) return;
    const bool isOn = CanBePressed();
    PlaySound((isOn ? m_onClickSound : m_disabledSound).Value());
    if (m_animManager) m_animManager->SetTrigger(isOn ? k_clickTrigger : k_disabledClickTrigger);
    if (m_delayActionBy <= 0) return Execute(event);
    // Another click during the wait starts the delay afresh and replaces the stored event, so the
    // action runs once.
    Stop(m_executeDelayedRoutine);
    m_eventData = event;
    m_executeDelayedRoutine = Start(ExecuteDelayed());
}

Routine VantorButton::ExecuteDelayed() {
    // The wait begins with the current frame's step and lasts at least one frame. With steps of
    // 0.02 and a delay of 0.05 it counts 0.02, 0.04, 0.06 and acts two frames after the click.
    float waited = Clock::UnscaledStep();
    do {
        co_await NextFrame();
        waited += Clock::UnscaledStep();
    } while (waited < m_delayActionBy);
    m_executeDelayedRoutine = {};  // its action may well hide the button
    DelayedOnPointerClick();
}

void VantorButton::DelayedOnPointerClick() {
    // Called directly, this runs the action early and stops the waiting routine, so that it does
    // not run twice. Called from ExecuteDelayed, the handle is already empty and the running
    // routine does not stop itself.
    Stop(std::exchange(m_executeDelayedRoutine, {}));
    Execute(std::exchange(m_eventData, std::nullopt));
}

void VantorButton::Execute(const std::optional<PointerEvent>& click) {
    // Asked again here, because the button may have been disabled during the delay; the disabled
    // action then runs although the click sound was played.
    const bool isOn = CanBePressed();
    const ScreenNames screen = (isOn ? m_targetScreen : m_disabledTargetScreen).Value();
    const PopupNames popup = (isOn ? m_targetPopup : m_disabledTargetPopup).Value();
    const Ref<Node> self = GetNode();
    const Ref<ScreenEventCollector> parent = m_parentScreen;

    switch ((isOn ? m_actionType : m_disabledActionType).Value()) {
        case ButtonActionType::GoToScreen:
            // The parent screen comes first and is told which button asked; the router is the way
            // out for a button outside a screen. Close, Confirm, Cancel, Prev and Next have no
            // such way out and do nothing without a parent.
            if (parent) return parent->GoToScreen(screen, self);
            return EventRouter::Route(VantorUIEventCode::GoToScreen,
                                      EventPayloadGoToScreen{screen, {}, true});
        case ButtonActionType::OpenPopup:
            if (parent) return parent->OpenPopup(popup, self);
            return EventRouter::Route(VantorUIEventCode::OpenPopup, popup);
        case ButtonActionType::OnBackButton:
            if (parent) return parent->OnBackButton();
            return EventRouter::Route(VantorUIEventCode::RaycastAndBack);
        case ButtonActionType::Close:
            if (parent) parent->Close();
            return;
        case ButtonActionType::Confirm:
            if (parent) parent->Confirm(self);
            return;
        case ButtonActionType::Cancel:
            if (parent) parent->Cancel(self);
            return;
        case ButtonActionType::Prev:
            if (parent) parent->Prev(self);
            return;
        case ButtonActionType::Next:
            if (parent) parent->Next(self);
            return;
        case ButtonActionType::QuitApp: return App::Quit();
        case ButtonActionType::Custom:
            if (!isOn) return InvokeAll(m_disabledCustomEvents);
            // The base class needs the event. There is none when DelayedOnPointerClick is called
            // with no click waiting, and that case is logged.
            if (click) return Button::OnPointerClick(*click);
            return Debug::LogError("PointerEventData is null when invoking OnPointerClick! {0}",
                                   self->Name());
        case ButtonActionType::ToggleExpanded:
            if (m_parentItem) m_parentItem->ToggleExpanded();
            return;
        case ButtonActionType::ToggleSelected: return ToggleSelected();
        case ButtonActionType::None: return;
    }
}

void VantorButton::ToggleSelected() {
    if (m_parentItem) m_parentItem->ToggleSelected();
    if (!m_parentItem || !m_parentScreen) return;
    // The item has been toggled by now, so IsSelected gives the new state, which the screen is
    // told. Without a screen the item still toggles, but nothing is reported.
    if (m_parentItem->IsSelected())
        m_parentScreen->Select(m_parentItem->Index(), m_parentItem->GetNode());
    else
        m_parentScreen->Deselect(m_parentItem->Index(), m_parentItem->GetNode());
}

}  // namespace torvex
